// Small tools for work on the game's speed: a timer for one scope, a place for a profiler's texts,
// and a thorough clean-up of the memory.
#pragma once

#include "core/singleton.h"

namespace kvrn {

using namespace engine;

// Logs how long it took from here to Dispose.
class SSTimer final : public Object {
 public:
  static void describe(Class<SSTimer>& c);

  explicit SSTimer(const std::string& tag);
  void Dispose();

 private:
  const std::string _tag;
  const int64_t begun_;
};

// Does nothing unless GlobalSwitchManager::TURN_ON_PROFILER_SWITCHER is on.
class ProfilerInfoLogger final : public Object, public Singleton<ProfilerInfoLogger> {
 public:
  static void describe(Class<ProfilerInfoLogger>& c);

  enum class LogoutMethod : int32_t { eLog = 1, eFile = 2 };

  void LogoutInfo(const std::string& content, LogoutMethod method, const std::string& fileName);
  // Replaces that file of the persistent data folder.
  void DumpFile(const std::string& content, const std::string& fileName);
};

// The launch scene brings it along.
class UWAManager final : public Component {
 public:
  static void describe(Class<UWAManager>& c);

  static UWAManager* Instance();

  // Over the next frames: frees what the scripts have dropped, then all assets that nobody uses.
  void TryGC();

  void onCreated() override;

 private:
  static inline Ref<UWAManager> _instance;
};

}  // namespace kvrn
