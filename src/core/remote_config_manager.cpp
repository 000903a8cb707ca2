/*
 * Keeps one integer in the engine's settings as the flag. The value 1 reads as set and anything
 * else as not set, including the 0 that clearing writes.
 */
#include "core/remote_config_manager.h"

#include "engine/base/settings.h"

namespace kvrn {

namespace {

constexpr char kUrgent[] = "RemoteConfig_PlayerPrefs_Urgent";

}  // namespace

RemoteConfigManager& RemoteConfigManager::Instance() {
  static RemoteConfigManager instance;
  return instance;
}

bool RemoteConfigManager::HasUrgentFlag() const { return engine::settings().getInt(kUrgent) == 1; }
void RemoteConfigManager::SetUrgentFlag() { engine::settings().set(kUrgent, 1); }
void RemoteConfigManager::ClearUrgentFlag() { engine::settings().set(kUrgent, 0); }

}  // namespace kvrn
