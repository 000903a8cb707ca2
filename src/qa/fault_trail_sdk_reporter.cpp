/*
 * Turns error lines of the log into events and sends them through the engine's ErrorReporter.
 * While the component is enabled, report() gets the lines of the main thread, drops plain ones,
 * warnings and those that follow too closely, and lets exceptionOf() shape the rest into a type, a
 * message and frames. The callback set in onCreated() adds the data on device and player.
 * ReportLuaError() takes a shorter way and hands its text straight to the ErrorReporter.
 */
#include "qa/fault_trail_sdk_reporter.h"

#include "app/app_client.h"
#include "app/game_main.h"
#include "core/helpers/utilities.h"
#include "core/script/lua_host_manager.h"
#include "engine/base/log_event.h"
#include "engine/base/pattern.h"
#include "engine/device/device.h"
#include "engine/device/error_reporter.h"
#include "engine/frame/clock.h"
#include "engine/scene/scene_object.h"
#include "net/ip_country_service_mgr.h"
#include "platform/event_post_manager.h"

namespace kvrn {

namespace {

constexpr double kInterval = 0.5;  // seconds from one error that counts to the next

// The same for the whole run.
const std::string& deviceIdentifier() {
  static std::string identifier;
  // The saved identifier comes first, the device's own stands in for it. Whatever isn't empty is
  // kept; an empty result is tried again at the next call.
  if (identifier.empty()) D::guarded([] { identifier = CAppClient::LoadUUIDFromLocal(); });
  if (identifier.empty()) identifier = Device::identifier;
  return identifier;
}

void complete(ErrorEvent& event) {
  // "1.4.0" with patch 12 becomes "1.4.0p12". An empty release stays empty rather than turning
  // into a bare "p12".
  if (!event.release.empty()) event.release += "p" + std::to_string(GameMain::GetAppPatchVersion());

  const std::string& version = Device::applicationVersion;
  event.tags.set("deviceUniqueIdentifier", deviceIdentifier());
  // Unlike the event's own release, this tag carries the application's identifier and no patch
  // number.
  event.tags.set("release", Device::applicationIdentifier + "-" + version);
  event.tags.set("environment", "release-" + version);
  event.tags.set("countryCode", IPCountryServiceMgr::Instance().GetCountryCode());

  event.extras.set("motorVersion", Device::engineVersion);
  event.extras.set("gameVersion", version);
  event.extras.set("screenOrientation", nameOf(Device::orientation()));

  event.user.set("email", EventPostManager::GetRoleId());  // his number
  event.user.set("serverGroupId", Utilities::ServerGroupID());
}

// Of the scripts' form "share/Deck.lua:12: in function 'deal'"; other lines stand as they are.
std::vector<ErrorFrame> framesOf(const std::string& stack) {
  // The example above splits into "share/Deck.lua", 12 and "function 'deal'": the "in " is matched
  // but left out of the third group.
  static const Pattern place("^(.+?):(\\d+): (?:in )?(.*)$");
  std::vector<ErrorFrame> frames;
  for (const std::string& text : split(stack, "\n")) {
    const std::string line(trim(text));
    if (line.empty() || line == "stack traceback:") continue;
    const std::u16string units = utf16(line);
    PatternMatch match;
    if (place.find(units, &match) != Pattern::Result::Found) {
      // "[C]: in function 'error'" has no line number, so it is kept whole.
      frames.push_back({line});
      continue;
    }
    frames.push_back(
        {utf8(match.text(3)), utf8(match.text(1)), parseInteger(utf8(match.text(2))).value_or(0)});
  }
  return frames;
}

// "LUA: " begins what scripts report: a line that names the error, and a text that begins with a
// sign of its own.
ErrorException scriptException(std::string_view text) {
  // "LUA: deal failed\n#trace" gives the type "LUA: deal failed" and the value "trace". Without a
  // line break the whole text is the type, and the limit on end + 1 keeps substr() from throwing.
  const size_t end = std::min(text.find('\n'), text.size());
  std::string_view value = text.substr(std::min(end + 1, text.size()));
  if (!value.empty()) takeCharacter(value);
  return {std::string(text.substr(0, end)), std::string(value), {}};
}

ErrorException exceptionOf(const LogLine& line) {
  if (line.kind == LogKind::Exception) {  // "type: message"
    const size_t colon = line.text.find(": ");
    // Without ": " the whole text is the type. Otherwise the first one splits: "IOError: disk:
    // full" gives "IOError" and "disk: full".
    if (colon == line.text.npos) return {line.text, "", framesOf(line.stack)};
    return {line.text.substr(0, colon), line.text.substr(colon + 2), framesOf(line.stack)};
  }
  if (line.text.starts_with("LUA: ")) return scriptException(line.text);
  std::string stack = line.stack;
  const std::string scripts = LuaHostManager::PrintLuaStack();
  // These answers hold no script frames. Any other is put after the line's own stack, so that
  // framesOf() makes one list of both.
  if (!scripts.empty() && scripts != "No Lua traceback" && scripts != "stack traceback:") {
    stack += "\n" + scripts;
  }
  return {std::string(nameOf(line.kind)), line.text, framesOf(stack)};
}

}  // namespace

FaultTrailSdkReporter* FaultTrailSdkReporter::Instance() {
  // Searches again at each call until one is found.
  if (!_instance) _instance = findComponent<FaultTrailSdkReporter>();
  return _instance;
}

void FaultTrailSdkReporter::onCreated() {
  object().surviveSceneChanges();
  _faultTrailSdk = object().get<ErrorReporter>();
  _faultTrailSdk->release = Device::applicationVersion;
  _faultTrailSdk->complete = [&sdk = *_faultTrailSdk](ErrorEvent& event) {
    // Asked for each event, so a change of the setting counts from the next one on.
    if (sdk.sendsPersonalData) event.deviceName = Device::name;
    complete(event);
  };
}

void FaultTrailSdkReporter::onEnabled() {
  // The lambda holds a plain `this`, so onDisabled() must remove it; the number kept here is what
  // it removes it by.
  listener_ = log::mainThreadLines().add([this](const LogLine& line) { report(line); });
}

void FaultTrailSdkReporter::onDisabled() { log::mainThreadLines().remove(listener_); }

void FaultTrailSdkReporter::ReportLuaError(const std::string& stackTrace) {
  _faultTrailSdk->sendMessage(stackTrace);
}

void FaultTrailSdkReporter::report(const LogLine& line) {
  if (line.kind == LogKind::Log || line.kind == LogKind::Warning) return;
  // Stands before the time check, so that an error met while the reporter is inactive doesn't use
  // up the interval.
  if (!_faultTrailSdk || !_faultTrailSdk->isActive()) return;
  const double now = engine::clock().realTime();
  // Errors at 10.0, 10.3 and 10.6 send the first and the third. The second is dropped, not queued,
  // and doesn't move lastTime_, so a steady stream still gets one through about every half second.
  if (now - lastTime_ < kInterval) return;
  lastTime_ = now;
  ErrorEvent event;
  event.exceptions.push_back(exceptionOf(line));
  _faultTrailSdk->send(std::move(event));
}

void FaultTrailSdkReporter::describe(Class<FaultTrailSdkReporter>& c) {
  c.name("FaultTrailSdkReporter").base<Component>().needs<ErrorReporter>();
  c.property<&FaultTrailSdkReporter::Instance>();
  c.method<&FaultTrailSdkReporter::ReportLuaError>();
}

}  // namespace kvrn
