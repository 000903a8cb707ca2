#include "platform/sdk_records.h"

#include "engine/base/json.h"
#include "engine/base/log.h"
#include "engine/base/numbers.h"
#include "engine/base/text.h"
#include "engine/device/java.h"
#include "engine/object/hotfix.h"

namespace kvrn {

namespace {

using enum OrderStatus;
static const Enumeration statuses(
    "HxPlexaSdk.Motor3d.OrderStatus",
    constants<OS_PREPARING, OS_SDK_CHECKING, OS_SDK_CHECK_OK, OS_SDK_CHECK_ERR, OS_GS_CHECKING,
              OS_GS_CHECK_OK, OS_GS_CHECK_ERR, OS_WRONG_PRODUCT_ID>);

enum class Presence { Needed, Optional };

// What an order is in JSON, for writing and reading.
template <class Order, class Visit>
void eachEntry(Order& order, const Visit& visit) {
  using O = HxOrderInfo;
  using enum Presence;
  visit(O::ORDER_ID, order.orderId, Needed);
  visit(O::ORDER_SDK_ID, order.sdkOrderId, Needed);
  visit(O::PRODUCT_ID, order.productId, Needed);
  visit(O::PRODUCT_PRICE, order.productCurrentPrice, Needed);
  visit(O::PRODUCT_COUNT, order.productCount, Needed);
  visit(O::ORDER_DESC, order.orderDesc, Needed);
  visit(O::ORDER_STATUS, order.orderStatus, Needed);
  visit(O::ORDER_ERR_REASON, order.orderErrReason, Needed);
  visit(O::ORDER_ETC, order.orderEtc, Optional);
  visit(O::ORDER_JFEXT, order.jfExtInfo, Optional);
  visit(O::SIGNATURE, order.signature, Optional);
  visit(O::ORDER_CHANNEL, order.orderChannel, Optional);
  visit(O::TRANSACTION_RECEIPT, order.transactionReceipt, Optional);
  visit(O::USER_DATA, order.userData, Optional);
}

template <class T>
Json written(const T& value) {
  if constexpr (std::is_same_v<T, float>)
    return decimalValue(value);
  else if constexpr (std::is_enum_v<T>)
    return static_cast<int32_t>(value);
  else
    return value;
}

// Numbers may also come as texts.
template <class T>
void read(const Json& json, const std::string& key, T& value) {
  if constexpr (std::is_same_v<T, std::string>) {
    value = jsonGet<std::string>(json, key);
  } else {
    std::string text = jsonPlainText(jsonMember(json, key));
    std::optional<std::conditional_t<std::is_same_v<T, float>, float, int32_t>> number;
    if constexpr (std::is_same_v<T, float>)
      number = parseFloat(text);
    else
      number = parseInteger(text);
    if (!number) throw JsonError("no number at \"" + key + "\"");
    value = static_cast<T>(*number);
  }
}

template <class R>
R callRawSdkApi(const std::string& apiName, const JavaArguments& args) {
  const std::string& className = HxOrderInfo::SDK_JAVA_CLASS_ORDERINFO;
  log::info("Motor3D callRawSdkApi" + className + apiName + " calling...");
  return JavaClass(className).callStatic<R>(apiName, args);
}

Ref<HxProduct> addProduct(const std::string& id, const std::optional<std::string>& name,
                          float price, int32_t eRatio) {
  auto& product = HxOrderInfo::productList[id];
  if (product) throw std::invalid_argument("the product \"" + id + "\" is registered already");
  product = make<HxProduct>();
  product->id = id;
  product->name = name;
  product->price = price;
  product->eRatio = eRatio;
  return product;
}

}  // namespace

std::string nameOf(OrderStatus status) {
  int32_t number = static_cast<int32_t>(status);
  std::string_view name = statuses.name(number);
  return name.empty() ? std::to_string(number) : std::string(name);
}

Json HxOrderInfo::ToJsonData() const {
  Json json;
  eachEntry(*this, [&](auto& key, auto& value, Presence) { json[key] = written(value); });
  return json;
}

Ref<HxOrderInfo> HxOrderInfo::FromJsonData(const Json& json) {
  auto order = make<HxOrderInfo>();
  eachEntry(*order, [&](auto& key, auto& value, Presence presence) {
    if (presence == Presence::Needed || getData(json, key)) read(json, key, value);
  });
  return order;
}

const Json* HxOrderInfo::getData(const Json& json, Text key) {
  auto found = json.find(key);
  return found == json.end() ? nullptr : &*found;
}

void HxOrderInfo::regProduct(Text pId, OptionalText pName, float pPrice, int32_t eRatio) {
  addProduct(pId, pName, pPrice, eRatio);
  callRawSdkApi<void>("regProduct", {pId, pName, pPrice, eRatio});
}

void HxOrderInfo::regProduct(Text pId, OptionalText pName, float pPrice, int32_t eRatio,
                             const Dict& sdkPids) {
  addProduct(pId, pName, pPrice, eRatio)->sdkPids = sdkPids;
  Json json{{PRODUCT_ID, pId},
            {PRODUCT_NAME, pName ? Json(*pName) : Json()},
            {PRICE, decimalValue(pPrice)},
            {ERATIO, eRatio},
            {SDKPIDS, Json::object()}};
  for (auto& [channel, product] : sdkPids) json[SDKPIDS][channel] = product.text();
  callRawSdkApi<void>("regProduct", {jsonText(json)});
}

Ref<HxProduct> HxOrderInfo::getProduct(Text pId) {
  auto found = productList.find(pId);
  return found == productList.end() ? nullptr : found->second;
}

bool HxOrderInfo::hasProduct(OptionalText pId) { return callRawSdkApi<bool>("hasProduct", {pId}); }

Json QueryRankInfo::ToJsonData() const {
  return {{QUERY_RANK_TYPE, queryRankType}, {QUERY_RANK_Scope, queryRankScope}};
}

Json AccountInfo::toJsonData() const {
  return {{ACOUNT_ID, accountId}, {ID_TYPE, idType},       {NICKNAME, nickname}, {ICON, icon},
          {IN_GAME, inGame},      {RANK_SCORE, rankScore}, {RANK, rank}};
}

Ref<AccountInfo> AccountInfo::fromJsonData(const Json& json) {
  auto account = make<AccountInfo>();
  account->accountId = jsonGet<std::string>(json, ACOUNT_ID);
  account->idType = jsonGet<std::string>(json, ID_TYPE);
  account->nickname = jsonGet<std::string>(json, NICKNAME);
  account->icon = jsonGet<std::string>(json, ICON);
  account->remark = jsonGet<std::string>(json, REMARK);
  // These may also come as texts.
  auto plain = [&](const std::string& key) { return jsonPlainText(jsonMember(json, key)); };
  const std::string inGame = lowerInvariant(plain(IN_GAME));
  const auto score = parseDouble(plain(RANK_SCORE));
  const auto rank = parseInteger<int64_t>(plain(RANK));
  if ((inGame != "true" && inGame != "false") || !score || !rank) {
    throw JsonError("the account \"" + account->accountId + "\" has no proper rank");
  }
  account->inGame = inGame == "true";
  account->rankScore = *score;
  account->rank = *rank;
  return account;
}

std::vector<Ref<AccountInfo>> AccountInfo::ListFromJsonData(const Json& list) {
  if (!list.is_array()) throw JsonError("no list of accounts");
  std::vector<Ref<AccountInfo>> accounts;
  for (auto& json : list) accounts.push_back(fromJsonData(json));
  return accounts;
}

Json ShareInfo::ToJsonData() const {
  return {{"toUser", toUser},
          {"title", title},
          {"desc", desc},
          {"image", image},
          {"text", text},
          {"link", link},
          {"toUserList", jsonText(Json(toUserList))},  // a text, too
          {"m3dshareThumb", m3dshareThumb},
          {"m3dShareBitmap", m3dShareBitmap},
          {"scope", shareScope},
          {"type", shareType},
          {"shareChannel", shareChannel}};
}

// --- For the scripts, to whom JSON is a text ---

void HxProduct::describe(Class<HxProduct>& c) {
  c.name("HxPlexaSdk.Motor3d.HxProduct").constructor<>();
  c.fields<&HxProduct::id, &HxProduct::name, &HxProduct::price, &HxProduct::eRatio,
           &HxProduct::sdkPids, &HxProduct::payChannel>();
}

void HxOrderInfo::describe(Class<HxOrderInfo>& c) {
  c.name("HxPlexaSdk.Motor3d.HxOrderInfo").constructor<>();
  c.fields<&HxOrderInfo::orderId, &HxOrderInfo::sdkOrderId, &HxOrderInfo::productId,
           &HxOrderInfo::productCurrentPrice, &HxOrderInfo::productCount, &HxOrderInfo::orderDesc,
           &HxOrderInfo::orderStatus, &HxOrderInfo::orderErrReason, &HxOrderInfo::orderEtc,
           &HxOrderInfo::jfExtInfo, &HxOrderInfo::signature, &HxOrderInfo::orderChannel,
           &HxOrderInfo::transactionReceipt, &HxOrderInfo::userData>();
  c.method<[](HxOrderInfo& order) { return jsonText(order.ToJsonData()); }>("ToJsonData");
  c.function<[](const std::string& json) { return FromJsonData(parseJson(json)); }>("FromJsonData");
  c.method<overload<void(Text, OptionalText, float, int32_t)>(&HxOrderInfo::regProduct)>();
  c.method<overload<void(Text, OptionalText, float, int32_t, const Dict&)>(
      &HxOrderInfo::regProduct)>();
  c.methods<&HxOrderInfo::getProduct, &HxOrderInfo::hasProduct>();
  c.fields<&HxOrderInfo::productList, &HxOrderInfo::SDK_JAVA_CLASS_ORDERINFO,
           &HxOrderInfo::ORDER_ID, &HxOrderInfo::ORDER_SDK_ID, &HxOrderInfo::PRODUCT_ID,
           &HxOrderInfo::PRODUCT_PRICE, &HxOrderInfo::PRODUCT_COUNT, &HxOrderInfo::ORDER_DESC,
           &HxOrderInfo::ORDER_STATUS, &HxOrderInfo::ORDER_ERR_REASON, &HxOrderInfo::ORDER_ETC,
           &HxOrderInfo::ORDER_JFEXT, &HxOrderInfo::SIGNATURE, &HxOrderInfo::ORDER_CHANNEL,
           &HxOrderInfo::USER_DATA, &HxOrderInfo::TRANSACTION_RECEIPT, &HxOrderInfo::PRODUCT_NAME,
           &HxOrderInfo::PRICE, &HxOrderInfo::ERATIO, &HxOrderInfo::SDKPIDS>();
}

void QueryRankInfo::describe(Class<QueryRankInfo>& c) {
  c.name("HxPlexaSdk.Motor3d.QueryRankInfo").constructor<>();
  c.fields<&QueryRankInfo::queryRankType, &QueryRankInfo::queryRankScope>();
  c.method<[](QueryRankInfo& rank) { return jsonText(rank.ToJsonData()); }>("ToJsonData");
  c.fields<&QueryRankInfo::QUERY_RANK_TYPE_SCORE, &QueryRankInfo::QUERY_RANK_TYPE_GRADE,
           &QueryRankInfo::QUERY_RANK_SCOPE_ALL, &QueryRankInfo::QUERY_RANK_SCOPE_FRIEND,
           &QueryRankInfo::QUERY_RANK_TYPE, &QueryRankInfo::QUERY_RANK_Scope>();
}

void AccountInfo::describe(Class<AccountInfo>& c) {
  using A = AccountInfo;
  c.name("HxPlexaSdk.Motor3d.AccountInfo").constructor<>();
  c.fields<&A::accountId, &A::idType, &A::nickname, &A::icon, &A::inGame, &A::rankScore, &A::rank,
           &A::remark>();
  c.method<[](A& account) { return jsonText(account.toJsonData()); }>("toJsonData");
  c.function<[](const std::string& json) { return fromJsonData(parseJson(json)); }>("fromJsonData");
  c.function<[](const std::string& json) { return ListFromJsonData(parseJson(json)); }>(
      "ListFromJsonData");
  c.fields<&A::ACOUNT_ID, &A::ID_TYPE, &A::NICKNAME, &A::ICON, &A::IN_GAME, &A::RANK_SCORE,
           &A::RANK, &A::REMARK, &A::UNKNOWN>();
}

void ShareInfo::describe(Class<ShareInfo>& c) {
  using S = ShareInfo;
  c.name("HxPlexaSdk.Motor3d.ShareInfo").constructor<>();
  c.fields<&S::shareScope, &S::shareType, &S::toUser, &S::title, &S::desc, &S::image, &S::text,
           &S::link, &S::toUserList, &S::m3dshareThumb, &S::m3dShareBitmap, &S::shareChannel,
           &S::shareCommunity, &S::localImage>();
  c.method<[](S& share) { return jsonText(share.ToJsonData()); }>("ToJsonData");
  c.fields<&S::SCOPE_TOUSER, &S::SCOPE_MULTIUSER, &S::SCOPE_CIRCLE, &S::TYPE_INVITE, &S::TYPE_IMAGE,
           &S::TYPE_LINK, &S::TYPE_VIDEO>();
}

}  // namespace kvrn
