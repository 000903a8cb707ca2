// Operations that the scripts find as plain functions.
#pragma once

#include "engine/script/script_env.h"

namespace kvrn {

using namespace engine;

class RegCommon {
 public:
  static void describe(Class<RegCommon>& c);

  static void RegFunctions(ScriptEnv& env);
  static int32_t CopyStringToClipboard(const std::optional<std::string>& text);
};

class RegCoreClient {
 public:
  static void describe(Class<RegCoreClient>& c);

  static void LoadLocalScene(int32_t scene_id, const std::string& scene_name, int32_t scene_type);
  static void Motor_DestroyLocalScene();
  // Of the main camera: 2 switches the bloom, 4 takes the colours out.
  static void Motor_SetPostProcessState(int32_t ppType, bool bEnable);

  static void AppSetLastReachability();
  static bool AppNetworkNotReachable() { return false; }
  static int32_t GetLastNetworkState();
  static int32_t GetNetworkState();
  static std::string Motor_GetLocalIp_lua();
};

}  // namespace kvrn
