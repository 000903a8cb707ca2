// The windows that cover the screen while a level comes. The loading manager shows the one that
// belongs to the level; it hides when neither the level nor the windows of the UI load any more.
#pragma once

#include "engine/object/callback.h"
#include "engine/scene/scene_object.h"

namespace engine {
class Image;
class Label;
class Tween;
}  // namespace engine

namespace kvrn {

using namespace engine;

// What they have in common. Their parts are set in their templates; each may be missing.
class LoadingWnd : public Component {
 public:
  virtual void UpdateProgress(float progress);  // 0..1
  void LoadUIFinished();
  virtual void HideLoadingView();

  Ref<Component> progressBar;
  Ref<Image> tipsIcon;
  bool m_ResInited = false;

  void onStarted() override;
  void onUpdate() override;
  void onDestroyed() override;

 protected:
  // As long as something loads.
  void showOrHide();
  virtual float progress() const;
  virtual void beforeHideIsTold() {}

 private:
  const Callback<void()> uiFinished_ = [this] { LoadUIFinished(); };
};

// For ordinary levels.
class CLoadingWnd final : public LoadingWnd {
 public:
  static void describe(Class<CLoadingWnd>& c);

  static inline Ref<CLoadingWnd> Inst;
  static inline std::string Tip;  // set by the scripts

  void UpdateComponent(int32_t sceneType);
  void UpdateLoadingBg(int32_t sceneType);

  Ref<Label> tipsLabel;
  Ref<Component> tipsTyper;
  Ref<SceneObject> newLoadingObj;  // the decorated background

  void onCreated() override;
  void onEnabled() override { UpdateProgress(0); }
  void onStarted() override;
};

// For levels of the story: an aeroplane flies round the earth.
class CStoryModeLoadingWnd final : public LoadingWnd {
 public:
  static void describe(Class<CStoryModeLoadingWnd>& c);

  static inline Ref<CStoryModeLoadingWnd> Inst;
  static inline std::string Tip;

  void UpdateComponent(int32_t sceneType);
  void UpdateLoadingBg(int32_t sceneType);
  void ClearFx();

  Ref<Label> tipsLabel;
  Ref<Component> tipsTyper;
  Ref<SceneObject> storyLoadingObj, earthBirthObj, smokeObj, airplaneObj;
  float airplaneDuration = 10;  // seconds for one round
  Ref<Object> earthFxHandler, smokeFxHandler;
  Ref<Tween> airplaneTweener;

  void onCreated() override;
  void onEnabled() override { UpdateProgress(0); }
  void onStarted() override;
  void onDestroyed() override;

 private:
  float progress() const override;
  void beforeHideIsTold() override;
};

// For the top contest. Its bar follows the notices of the loading.
class CTopcontestLoadingWnd final : public LoadingWnd {
 public:
  static void describe(Class<CTopcontestLoadingWnd>& c);

  static inline Ref<CTopcontestLoadingWnd> Inst;

  void UpdateProgress(float progress) override;
  void UpdateComponent(int32_t sceneType);
  void HideLoadingView() override;
  void OnLoadingSceneProcess(float progress) { UpdateProgress(progress); }

  Ref<Label> textProgress;
  Ref<SceneObject> newLoadingObj;

  void onCreated() override;
  void onEnabled() override { UpdateProgress(0); }
  void onUpdate() override;
  void onDestroyed() override;

 private:
  const Callback<void(float)> processed_ = [this](float progress) {
    OnLoadingSceneProcess(progress);
  };
};

}  // namespace kvrn
