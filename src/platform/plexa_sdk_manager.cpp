/*
 * Collects reports as JSON texts and hands them to the SDK from the frame update, and passes order
 * and feature questions on to SdkM3d. EVTQ builds a record, EVTQJsonStr puts it at the end of a
 * static queue, and onUpdate empties that queue through FlushCacheEVTQList. Reports can be queued
 * before a component has started, but they leave only while one gets updates. onStarted tells the
 * SDK which scene object takes its answers.
 */
#include "platform/plexa_sdk_manager.h"

#include "app/game_main.h"
#include "core/helpers/utilities.h"
#include "core/logger.h"
#include "engine/base/log.h"
#include "engine/device/input.h"
#include "engine/frame/clock.h"
#include "engine/object/described_json.h"
#include "launch/patch/patch_mgr.h"
#include "platform/sdk_m3d.h"

namespace kvrn {

namespace {

// What JSON has no form for goes out as its text.
Json reported(const Value& value) {
  // Lists and dictionaries call this again for each item, so an object or a callable deep inside
  // them becomes text as well.
  switch (value.kind()) {
    case ValueKind::Object:
    case ValueKind::Callable:
      return value.toText();
    case ValueKind::Float:
    case ValueKind::Double:
      // JSON has no infinity or NaN, so such a number goes out as text and a finite one as a
      // number.
      return std::isfinite(value.number()) ? toJson(value) : Json(value.toText());
    case ValueKind::List: {
      Json list = Json::array();
      for (auto& item : value.list()) list.push_back(reported(item));
      return list;
    }
    case ValueKind::Dict: {
      Json object = Json::object();
      for (auto& [key, item] : value.dict()) object[key] = reported(item);
      return object;
    }
    default:
      return toJson(value);
  }
}

// A missing text becomes null, so its key stays in the record.
Json orNull(const std::optional<std::string>& text) { return text ? Json(*text) : Json(); }

}  // namespace

void PlexaSdkManager::EVTQ(const std::string& type, const Dict& dic) {
  // The SDK is asked when the report is queued, not when it leaves. If one of these calls throws,
  // nothing is queued.
  Json record{{"project", "kt4"},
              {"source", orNull(SdkM3d::getAppChannel())},
              {"type", type},
              {"imei", orNull(SdkM3d::getMobileIMEI())},
              {"udid", orNull(SdkM3d::getUdid())},
              {"app_ver", std::to_string(GameMain::GetAppGameVersion())}};
  for (auto& [key, value] : dic) {
    // A key counts as present even when its value is null, so `dic` can't fill in a missing imei.
    // With {type: 7, level: 5}, type keeps the argument's text and only level is added.
    if (!record.contains(key)) record[key] = reported(value);
  }
  EVTQJsonStr(jsonText(record));
}

void PlexaSdkManager::EVTQJsonStr(const std::string& jsonStr) {
  if (jsonStr.empty()) return D::LogError("!!! EVTQJsonStr jsonStr == null");
  CacheEVTQList.push_back(jsonStr);
}

// Example with a wait of 3: three reports are queued at time 10. The first leaves and the rest
// begins at 10. Up to and including 13 nothing happens; in the next frame the other two leave
// together and the rest is cleared, so later reports no longer wait.
void PlexaSdkManager::FlushCacheEVTQList() {
  double now = engine::clock().realTime();
  if (CacheEVTQList.empty() || (restsSince_ && now <= *restsSince_ + EVTQ_WAIT_TIME)) return;
  // Set before sending, because an exception from hxEVTQ skips the last line and so leaves the
  // rest in force.
  restsSince_ = now;  // also when the SDK fails
  // Counted before the loop, so a report that is queued during sending waits for a later frame.
  // Until one report has got through, each attempt sends a single one.
  size_t count = hasSent_ ? CacheEVTQList.size() : 1;
  for (; count > 0; --count) {
    SdkM3d::hxEVTQ(CacheEVTQList.front());
    // Removed only after hxEVTQ has returned: if it throws, the report stays first and is tried
    // again after the rest.
    CacheEVTQList.pop_front();
  }
  // exchange gives the old value: false after the very first report, which keeps the rest, and
  // true after later ones, which ends it.
  if (std::exchange(hasSent_, true)) restsSince_.reset();
}

void PlexaSdkManager::checkOrder(const std::string& productId, const std::string& orderDesc,
                                 const std::string& jfExt) {
  // Without a login the order goes no further than this log line; the caller gets no sign of it.
  if (!SdkM3d::hasLogin()) return log::info("You hasn't login");
  auto order = make<HxOrderInfo>();
  order->productId = productId;
  order->orderDesc = orderDesc;
  order->jfExtInfo = jfExt;
  SdkM3d::hxCheckOrder(order);
}

void PlexaSdkManager::finishedOrders() {
  std::string text = "finishedOrders: ";
  for (auto& order : SdkM3d::getCheckedOrders()) text += "OrderId:" + order->orderId + "\n";
  log::info(text);
}

void PlexaSdkManager::clearOrdersList() {
  // getCheckedOrders returns a list of its own, so removing orders doesn't disturb the loop.
  for (auto& order : SdkM3d::getCheckedOrders()) SdkM3d::removeCheckedOrders(order->orderId);
}

std::string PlexaSdkManager::GetMediaPath() { return PatchMgr::MediaPath(); }
bool PlexaSdkManager::HasPersonalInfoList() { return HasFeature("MODE_HAS_PERSONALINFOLIST"); }
bool PlexaSdkManager::HasFeature(const std::string& feature) { return SdkM3d::hasFeature(feature); }

void PlexaSdkManager::onStarted() {
  // Has to come before the assignment, which overwrites the earlier instance that is checked here.
  Utilities::CheckMultipleInst(Inst);
  Inst = this;
  ActiveTime = engine::clock().unscaledTime();
  log::info("====setPropStr====");
  // Must be the name that startPlatform gives the host, or the SDK's answers go to another object.
  SdkM3d::setCallbackModule("PlexaSdkManager");
}

void PlexaSdkManager::onUpdate() {
  bool leaves = Input::keyDown(Key::Escape) || Input::keyDown(Key::Home);
  // HasFeature is a call into Java, so the keys are tested first and the SDK is asked only in a
  // frame where one went down.
  if (leaves && HasFeature("FEATURE_EXIT_VIEW")) SdkM3d::hxOpenExitView();
  FlushCacheEVTQList();
}

void PlexaSdkManager::describe(Class<PlexaSdkManager>& c) {
  c.name("PlexaSdkManager").base<Component>();
  c.field<&PlexaSdkManager::Inst>();
  c.field<&PlexaSdkManager::ActiveTime>().stored(false);
  // The default belongs to `dic`, so scripts can report a type alone.
  c.method<&PlexaSdkManager::EVTQ>().defaults({nullptr});
  c.method<&PlexaSdkManager::EVTQJsonStr>();
  c.field<&PlexaSdkManager::EVTQ_WAIT_TIME>();
  c.methods<&PlexaSdkManager::checkOrder, &PlexaSdkManager::finishedOrders,
            &PlexaSdkManager::clearOrdersList, &PlexaSdkManager::GetMediaPath,
            &PlexaSdkManager::HasPersonalInfoList, &PlexaSdkManager::HasFeature>();
}

}  // namespace kvrn
