// Where the application begins: shows the logo while it loads what the launch window needs, and
// starts that window.
#pragma once

#include "engine/frame/routine.h"

namespace engine {
class Font;
class Image;
}  // namespace engine

namespace kvrn {

using namespace engine;

class CLaunchPatchWnd;
class CLaunchProgressBar;

class CLaunchCtrl final : public Component {
 public:
  static void describe(Class<CLaunchCtrl>& c);

  static inline Ref<CLaunchCtrl> Inst;
  static constexpr const char* CLaunchCtrl_OWNER = "CLaunchCtrl";

  void onCreated() override;
  void onDestroyed() override;

  Ref<Image> m_FirstLogo, m_SecLogo;  // the second one may be missing
  Ref<CLaunchPatchWnd> m_LaunchWnd;
  Ref<CLaunchProgressBar> m_LaunchProgressBar;

 private:
  void StartActivatGame();
  void StartSplash();
  Routine DoLaunchAni();
  Routine ShowSplashEnumerator();

  void _TryLoadLanguageData();
  void _TryLoadLocalData();
  void _TryLoadBuildConfig();

  RoutineHandle m_LoadLanguageDataCo, m_LoadLocalDataCo;
};

}  // namespace kvrn
