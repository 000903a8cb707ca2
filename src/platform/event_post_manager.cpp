/*
 * Completes the client's events with the values common to all and hands them to CAppClient. `post`
 * rewrites the text values, logs the event and passes it to `send` on the single instance; the
 * cached dictionary takes the same way. Tables from the scripts go straight to `send`, so they are
 * neither rewritten nor logged here. `send` asks the scripts for the player's id, which means that
 * any post can run script code.
 */
#include "platform/event_post_manager.h"

#include "app/app_client.h"
#include "app/game_main.h"
#include "core/helpers/extensions.h"
#include "core/helpers/utilities.h"
#include "core/script/lua_host_manager.h"
#include "core/singleton.h"
#include "engine/base/secrets.h"
#include "engine/frame/clock.h"
#include "engine/object/described_json.h"

namespace kvrn {

EventPostManager* EventPostManager::Inst() { return Singleton<EventPostManager>::Instance(); }

EventPostManager::EventPostManager() {
  // Taken when the single instance is made; AppRunTime counts from here.
  APP_START_TIME_STAMP = Utilities::GetClientUTCTimeMillisecond();
}

void EventPostManager::post(const std::string& eventName, Dict body) {
  D::guarded([&] {
    for (auto& [key, value] : body) {
      if (value.kind() == ValueKind::Text) body.set(key, withSafeAddresses(value.text()));
    }
    if (!Utilities::IsEvtq() && !DISABLE_LOG) D::Log(eventName + " " + jsonText(toJson(body)));
    Inst()->send(eventName, std::move(body));
  });
}

Dict& EventPostManager::GetCacheDict() {
  // Drops what an earlier filling may have left, so that it can't slip into the next event.
  _cacheBodyDict.clear();
  return _cacheBodyDict;
}

void EventPostManager::RequestWriteClientPlayerEventForHostside(const std::string& eventName,
                                                                Dict& bodyDic) {
  // Only the address is compared. Another dictionary is reported as an error, but is still posted
  // and emptied.
  if (&bodyDic != &_cacheBodyDict) {
    D::LogError("RequestWriteClientPlayerEventForHostside use not cached dict eventName: " +
                eventName);
  }
  // Taken out first: scripts that run meanwhile may post events of their own.
  post(eventName, std::exchange(bodyDic, {}));
}

void EventPostManager::RequestWriteClientPlayerEventForLua(const std::string& eventName,
                                                           const ScriptTable& bodyInfo) {
  D::guarded([&] {
    Dict body;
    if (bodyInfo) {
      for (auto& [key, value] : bodyInfo.entries()) {
        if (key.kind() == ValueKind::Text) body.set(key.text(), value);
      }
    }
    send(eventName, std::move(body));
  });
}

void EventPostManager::send(const std::string& eventName, Dict body) {
  uint64_t now = Utilities::GetClientUTCTimeMillisecond();
  // Set after the caller's own values, so these win where a key is the same.
  body.set("VersionName", Extensions::GetVersionName());
  body.set("UUID", CAppClient::LoadUUIDFromLocal());
  body.set("_roleId", GetRoleId());
  // Both times are unsigned: with a start at 5000 and a clock put back to 4000, min yields 4000
  // and the result is 0, not a huge number.
  body.set("AppRunTime", now - std::min(now, APP_START_TIME_STAMP));  // the clock may go back
  body.set("RequestServerTime", GameMain::g_App_GetGlobalTime());
  body.set("MotorTime", static_cast<int32_t>(std::llrint(engine::clock().preciseTime() * 1000)));
  body.set("eventName", eventName);
  CAppClient::PostPlexaSDKEVTQ("PlayFab", body);
}

const std::string& EventPostManager::GetMemoryTimeUUID() {
  if (_memoryTimeUUID.empty()) _memoryTimeUUID = Utilities::GetSafeUUID();
  return _memoryTimeUUID;
}

std::string EventPostManager::GetRoleId() {
  std::string id;
  // Asked anew for each event. If the call throws, the id stays empty and the event still goes
  // out.
  D::guarded([&] { id = notify<&LuaNotifyHandler::GameMain_GetMainPlayerId>(); });
  return id;
}

void EventPostManager::describe(Class<EventPostManager>& c) {
  c.name("EventPostManager");
  c.property<&EventPostManager::Inst>();
  c.method<&EventPostManager::RequestWriteClientPlayerEventForLua>().defaults({nullptr});
  c.methods<&EventPostManager::GetMemoryTimeUUID, &EventPostManager::GetRoleId>();
  c.fields<&EventPostManager::APP_START_TIME_STAMP, &EventPostManager::DISABLE_LOG,
           &EventPostManager::ENABLE_AUREX_BI>();
}

}  // namespace kvrn
