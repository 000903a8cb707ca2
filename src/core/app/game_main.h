// The component that stands for the whole client.
#pragma once

#include "engine/scene/component.h"

namespace kvrn {

using namespace engine;

class GameMain : public Component {
 public:
  static void describe(Class<GameMain>& c);

  static inline Ref<GameMain> Inst;

  // The numbers of the program, of the content and of its latest patch. -1 for what a build for
  // development lacks.
  static int32_t GetAppEngineVersion();
  static int32_t GetAppGameVersion();
  static int32_t GetAppPatchVersion();

  static uint32_t g_App_GetGlobalTime();  // of the game servers, in seconds since 1970

  void onCreated() override;
  void onDestroyed() override;
};

}  // namespace kvrn
