/*
 * Places a payment order with a signed web request and blocks the calling thread until the answer
 * or the time limit. The form is signed together with the time and the path, then sent, and the
 * answer becomes a Payment with either an order id or an error text.
 */
#include "platform/order_apply.h"

#include "core/service_keys.h"
#include "engine/base/date_time.h"
#include "engine/base/hash.h"
#include "engine/base/json.h"
#include "engine/web/web_request.h"

namespace kvrn {

constexpr float kLongestWait = 30;  // seconds, in which the game stands still

Ref<Payment> OrderApply::apply(const std::string& uid, const std::string& goods_name,
                               const std::string& price) {
  const NamedTexts form = {{"uid", uid}, {"goods_name", goods_name}, {"price", price}};
  const std::string path = "/quorpay/games/" + serviceKey("OrderApply.GameId") + "/orders";
  const std::string time = std::to_string(static_cast<int64_t>(DateTime::utcNow().unixSeconds()));

  // The service signs the values as they are, without escaping them.
  std::string query;
  // Keeps the order of the form: uid 7, goods gem and price 5 give "uid=7&goods_name=gem&price=5".
  // Another order would give another signature.
  for (auto& [name, value] : form) query += (query.empty() ? "" : "&") + name + "=" + value;
  const std::string signature = base64(hmac(DigestKind::Sha1, serviceKey("OrderApply.ApiKey"),
                                            "POST\n" + time + "\n" + query + "\n" + path));

  const auto request = make<WebRequest>("POST", serviceKey("OrderApply.BaseUrl") + path);
  request->secureOnly = true;
  request->setForm(form);
  request->setHeader("Content-Type", "application/x-www-form-urlencoded; charset=utf-8");
  request->setHeader("Authorization", "QUORPAY :" + signature);
  // Has to be the very string that was signed; reading the clock again could give the next second
  // and spoil the signature.
  request->setHeader("X-Quorpay-Timestamp", time);
  request->waitBlocking(kLongestWait);

  auto payment = make<Payment>();
  payment->error_msg = request->errorText();
  // success is still false and order_id empty here.
  if (!payment->error_msg.empty()) return payment;
  payment->order_id = jsonGet<std::string>(jsonMember(parseJson(request->text()), "order"), "id");
  payment->success = true;
  return payment;
}

void Payment::describe(Class<Payment>& c) {
  c.name("HxPlexaSdk.Motor3d.Payment").base<Object>();
  c.fields<&Payment::success, &Payment::order_id, &Payment::error_msg>();
}

void OrderApply::describe(Class<OrderApply>& c) {
  c.name("HxPlexaSdk.Motor3d.OrderApply");
  c.method<&OrderApply::apply>();
}

}  // namespace kvrn
