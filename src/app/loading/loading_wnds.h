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

class CLaunchProgressBar;
class IFX;
class Letterfall;
class QGUISlicedProgressBar;

// What they have in common. Their parts are set in their templates; each may be missing.
class LoadingWnd : public Component {
 public:
  virtual void UpdateProgress(float progress) = 0;  // 0..1
  void LoadUIFinished();
  virtual void HideLoadingView();

  Ref<Image> tipsIcon;
  bool m_ResInited = false;

  void onEnabled() override { UpdateProgress(0); }
  void onStarted() override;
  void onUpdate() override;
  void onDestroyed() override;

 protected:
  // As long as something loads.
  void showOrHide();
  virtual void beforeHideIsTold() {}

 private:
  const Callback<void()> uiFinished_ = [this] { LoadUIFinished(); };
};

// And the two that can show a tip of the scripts.
class LoadingWndWithTip : public LoadingWnd {
 public:
  void UpdateProgress(float progress) override;
  void UpdateComponent(int32_t sceneType);
  virtual void UpdateLoadingBg(int32_t sceneType) = 0;

  Ref<CLaunchProgressBar> progressBar;
  Ref<Label> tipsLabel;
  Ref<Letterfall> tipsTyper;

  void onStarted() override;
  void onUpdate() override;

 protected:
  virtual const std::string& tip() const = 0;
  virtual float progress() const;
};

// For ordinary levels.
class CLoadingWnd final : public LoadingWndWithTip {
 public:
  static void describe(Class<CLoadingWnd>& c);

  static inline Ref<CLoadingWnd> Inst;
  static inline std::string Tip;

  void UpdateLoadingBg(int32_t sceneType) override;

  Ref<SceneObject> newLoadingObj;  // the decorated background

  void onCreated() override;

 private:
  const std::string& tip() const override { return Tip; }
};

// For levels of the story: an aeroplane flies round the earth.
class CStoryModeLoadingWnd final : public LoadingWndWithTip {
 public:
  static void describe(Class<CStoryModeLoadingWnd>& c);

  static inline Ref<CStoryModeLoadingWnd> Inst;
  static inline std::string Tip;

  void UpdateLoadingBg(int32_t sceneType) override;
  void ClearFx();

  Ref<SceneObject> storyLoadingObj, earthBirthObj, smokeObj, airplaneObj;
  float airplaneDuration = 10;  // seconds for one round
  Ref<IFX> earthFxHandler, smokeFxHandler;
  Ref<Tween> airplaneTweener;

  void onCreated() override;
  void onDestroyed() override;

 private:
  const std::string& tip() const override { return Tip; }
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

  Ref<QGUISlicedProgressBar> progressBar;
  Ref<Label> textProgress;
  Ref<SceneObject> newLoadingObj;

  void onCreated() override;
  void onDestroyed() override;

 private:
  const Callback<void(float)> processed_ = [this](float progress) {
    OnLoadingSceneProcess(progress);
  };
};

}  // namespace kvrn
