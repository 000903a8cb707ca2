// Makes the main object, loads what every game needs, and hands over to the scripts.
#pragma once

#include "engine/frame/routine.h"
#include "engine/scene/component.h"

namespace kvrn {

using namespace engine;

class GameLauncher final : public Component {
 public:
  static void describe(Class<GameLauncher>& c);

  static constexpr const char* MAIN_ASSET_NAME = "assets/res/mainprefab_cn/main.prefab";
  static constexpr const char* MAIN_BUNDLE_NAME =
      "assets/res/mainprefab_cn/main.prefab.assetbundle";
  static constexpr const char* LOADINGWND_ASSET_NAME = "Assets/Res/UI/Prefab/Loading.prefab";
  static constexpr const char* CARDTABLE_ASSET_NAME =
      "Assets/Res/Character/NPC/ZOLOCard/Prefab/CardTablePrefab.prefab";
  static constexpr const char* CARDTEMPLATE_ASSET_NAME =
      "Assets/Res/Character/NPC/ZOLOCard/Prefab/CardBend.prefab";
  static constexpr const char* CARDACTIONTEMPLATE_ASSET_NAME =
      "Assets/Res/Character/NPC/ZOLOCard/Prefab/ZoloCardActionTemplate.prefab";

  // The launch window's bar: the part that the loads have reached. Time adds to it.
  float StartClientProcess = 0;

  static void UpdateProgress(float progress);
  static void SetSucceeded();
  static void SetFailed();

  void onStarted() override;

 private:
  static Routine start(Ref<GameLauncher> self);
  static Routine PreloadResource(Ref<GameLauncher> self);
  static Routine StartClientNew(Ref<GameLauncher> self);
  static Routine loadClient(Ref<GameLauncher> self);
  static Routine LoadLoading();
  bool isLoginShown() const;

  bool startUpReturned_ = false;
};

}  // namespace kvrn
