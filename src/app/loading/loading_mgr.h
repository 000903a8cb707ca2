// Changes the engine's scene behind a loading window, one level after the other.
#pragma once

#include "engine/frame/routine.h"
#include "engine/scene/scene_object.h"

namespace kvrn {

using namespace engine;

class LoadingProgress;

// A level that has been asked for.
class LoadingContext final : public Object {
 public:
  static void describe(Class<LoadingContext>& c);

  int32_t m_sceneId = 0;
  std::string m_levelName;  // "" to unload the one that is there
  bool m_bWaitUI = false;   // the window also waits for the windows that load
  bool m_bNeedNotLoading = false;
};

class CLoadingMgr {
 public:
  static void describe(Class<CLoadingMgr>& c);

  // The assets' owner.
  static constexpr const char* Identifier = "CLoadingMgr";
  static constexpr const char* STORYMODE_LOADINGWND_ASSET_NAME =
      "ui/Prefab/storymodeloading.prefab";
  static constexpr const char* TOPCONTEST_LOADINGWND_ASSET_NAME =
      "ui/Prefab/topcontestloading.prefab";

  // The scene type decides which window shows: 2 is a story, 3 the top contest.
  static void LoadLevel(int32_t nSceneId, const std::string& levelName, int32_t sceneType,
                        bool waitUI, bool bWait);
  static bool IsLoading() { return isLoadingUI || isLoadingScene; }
  static bool IsStoryModeLevel(int32_t sceneType) { return sceneType == 2; }
  static bool IsTopContestLevel(int32_t sceneType) { return sceneType == 3; }

  static inline std::vector<Ref<LoadingContext>> m_LoadingQueue;  // the first one is being loaded
  static inline std::string m_CurrentLevelName = "Loading";       // the last one that was begun
  static Ref<LoadingProgress> mLoading;
  static inline bool isLoadingUI = false;
  static inline bool isLoadingScene = false;

  // The two windows for special levels are there only between these calls.
  static void LoadStoryModeLoadingRes();
  static void LoadTopContestLoadingRes();
  static void ClearStoryModeLoadingRes();
  static void ClearTopcontestLoadingRes();
  static inline RoutineHandle mStoryLoadingCoroutine, mTopcontestLoadingCoroutine;
  // A hidden copy of a loading window's template, which fills the screen once it is shown.
  static SceneObject* placeWindow(const SceneObject& asset);

  // Tell the scripts.
  static void BeforeLoadSceneFinished(int32_t nSceneId, const std::string& levelName);
  static void LoadSceneFinished(const std::string& levelName);
  static void TryHideLoading();

  // Ask them. False and none without an answer.
  static bool IsLoadingTopContestInGameScene();
  static std::optional<std::string> GetLoadingTopContestInGameSceneBg();

 private:
  static void start(const Ref<LoadingContext>& level, int32_t sceneType);
  static Routine load(Ref<LoadingContext> level, int32_t sceneType);
  static Routine loadAgain(Ref<LoadingContext> level, int32_t sceneType);
  static Routine finishParts(Ref<LoadingContext> level, bool tellsProgress);
  static void complete(const Ref<LoadingContext>& level, int32_t sceneType);
};

}  // namespace kvrn
