// Keeps book of the localised texts that are really shown.
#pragma once

#include "core/singleton.h"

namespace kvrn {

using namespace engine;

// Each version of the game has a record of its own, which survives restarts. Nothing happens before
// `Initialize` has succeeded.
class LocalizeBooker : public Object, public Singleton<LocalizeBooker> {
 public:
  static void describe(Class<LocalizeBooker>& c);

  void Initialize(int32_t defaultMaxSize);  // how many texts there are
  void Set(int32_t luaIndex);               // from 1
  void Save();
  void UploadLocalize();

 private:
  Bytes _cachedBytes;  // a bit for each text, the lowest first
  std::string _prefsKey;
  bool _initialized = false;
};

}  // namespace kvrn
