// Client events: what the client reports of its use, each a name with a few values.
//
//   EventPostManager::post("client_app_dns_fail", {{"host", host}, {"code", code}});
//
// Names begin with "client_app_". What every event tells (version, device, player, times) is added
// here. Posting never throws.
#pragma once

#include "engine/object/description.h"
#include "engine/script/script_value.h"

namespace kvrn {

using namespace engine;

class EventPostManager : public Object {
 public:
  static void describe(Class<EventPostManager>& c);

  static EventPostManager* Inst();
  EventPostManager();

  static void post(const std::string& eventName, Dict body = {});

  // The same in two steps: fill the dictionary, then post it. It is one for all, so nobody else may
  // come between; posting empties it.
  Dict& GetCacheDict();
  void RequestWriteClientPlayerEventForHostside(const std::string& eventName, Dict& bodyDic);
  // The entries with text keys; no table is fine.
  void RequestWriteClientPlayerEventForLua(const std::string& eventName,
                                           const ScriptTable& bodyInfo);

  const std::string& GetMemoryTimeUUID();  // of this run
  static std::string GetRoleId();          // the player's; "" before the scripts know him

  static inline uint64_t APP_START_TIME_STAMP = 0;  // milliseconds since 1970
  static inline bool DISABLE_LOG = false;
  static inline bool ENABLE_AUREX_BI = true;  // for the scripts

 private:
  void send(const std::string& eventName, Dict body);

  Dict _cacheBodyDict;
  std::string _memoryTimeUUID;
};

}  // namespace kvrn
