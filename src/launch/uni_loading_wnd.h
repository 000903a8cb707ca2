// A loading window that stays when scenes go. It hears how far things are through the client's
// notices: each module has one, and a share of the bar.
#pragma once

#include <map>

#include "core/event_manager.h"
#include "engine/frame/routine.h"

namespace engine {
class Camera;
class Font;
class Image;
class Label;
}  // namespace engine

namespace kvrn {

class CLaunchProgressBar;

class UniLoadingWnd final : public Component {
 public:
  static void describe(Class<UniLoadingWnd>& c);

  static inline Ref<UniLoadingWnd> Inst;

  // Shows the window for these modules alone; the bar begins at `startProgress`.
  void StartShowLoading(const std::map<EnumEventType, float>& listenModule, float startProgress);
  Routine StartShowLoading_Splash(const std::map<EnumEventType, float>& listenModule,
                                  float startProgress);
  void ShowView();
  void HideView();

  void OnProgressUpdate(EnumEventType eventType, float value);
  float m_CurProgress();
  void OnLoadingTextChange(const std::string& str);
  void ResetLoadingText() { OnLoadingTextChange(""); }

  void Init(Font* m_Font);
  void ActiveProgressGo(bool b);
  void SetIntroContainer(bool active);
  void SetFirstSplashVisible();
  // Leaves the camera that it has brought along for that of the widgets.
  void moveTo(Camera& camera);
  void BroadCastProgress(EnumEventType eventType, float value);

  void onCreated() override;
  void onStarted() override;
  void onDestroyed() override;

  Ref<SceneObject> loadingProgressGo;
  Ref<CLaunchProgressBar> progressBar;
  Ref<Label> tipsLabel;
  Ref<SceneObject> m_SplashRoot;
  Ref<Image> m_FirstLogo;
  Ref<SceneObject> m_IntroContainer, m_NewLoading;  // may be missing

  std::map<EnumEventType, float> m_ModuleProgressDic;  // the shares
  std::map<EnumEventType, float> m_CurProgressDic;     // what was reported last, 0..1
  float m_StartProgress = 0, m_MaxProgress = 1;

 private:
  void stopListening();
  void showProgress();

  Callback<void(std::string)> onText_;  // one for all times, so that it is found again
};

}  // namespace kvrn
