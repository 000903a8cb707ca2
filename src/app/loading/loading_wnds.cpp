/*
 * Covers the screen while a level loads and uncovers it once the loading manager has nothing more
 * to load. UpdateComponent shows the window if something loads, sets up its background and puts
 * the bar at 0. From then on the ordinary and the story window read the progress themselves on
 * each update, while the one for the top contest waits for events. LoadUIFinished, called when the
 * queue of the UI is done, ends in HideLoadingView, which takes the window down and then tells the
 * scripts. All of them go by the shared state in CLoadingMgr.
 */
#include "app/loading/loading_wnds.h"

#include "app/loading/loading_mgr.h"
#include "core/event_manager.h"
#include "core/helpers/utilities.h"
#include "core/local_data.h"
#include "core/script/lua_host_manager.h"
#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "engine/frame/transform_tweens.h"
#include "fx/effect_mgr.h"
#include "fx/scene/scene_launcher.h"
#include "launch/launch_controls.h"
#include "launch/patch/patch_mgr.h"
#include "resources/resource_manager.h"
#include "ui/controls/progress_bars.h"
#include "ui/text/letterfall.h"

namespace kvrn {

namespace {

void show(const Ref<SceneObject>& object, bool shown) {
  if (object) object->setActive(shown);
}
// Switches the object that carries the component, so whatever else sits on that object goes with
// it.
template <class T>
requires std::is_base_of_v<Component, T>
void show(const Ref<T>& part, bool shown) {
  if (part) part->object().setActive(shown);
}

// The check runs before the assignment, while Inst still names an earlier window if there is one.
// The newest window then takes its place.
template <class Window>
void registerWindow(Window& window) {
  Utilities::CheckMultipleInst(Window::Inst);
  Window::Inst = &window;
}

}  // namespace

// --- What they have in common ---

void LoadingWnd::onStarted() {
  UpdateProgress(0);
  // Stays until onDestroyed, so a hidden window hears the event too; HideLoadingView sorts that
  // case out.
  EventManager::AddListener<>(EnumEventType::UILoadingQueueFinish, uiFinished_);
}

void LoadingWnd::onUpdate() {
  // The exchange returns the old value, so the size is set on the first update and not again while
  // the flag stays up. A size delta of 0 makes the window as large as the span of its anchors.
  if (std::exchange(m_ResInited, true)) return;
  if (RectTransform* place = transform().rect()) place->setSizeDelta({0, 0});
}

void LoadingWnd::onDestroyed() {
  EventManager::RemoveListener<>(EnumEventType::UILoadingQueueFinish, uiFinished_);
}

void LoadingWnd::showOrHide() { object().setActive(CLoadingMgr::IsLoading()); }

// The flag goes down first, because HideLoadingView asks the manager whether anything still loads
// and leaves the window up if so.
void LoadingWnd::LoadUIFinished() {
  CLoadingMgr::isLoadingUI = false;
  HideLoadingView();
}

// Does nothing while something loads or when the window is off already. Without the second test,
// hidden windows that hear the event would tell the scripts as well.
void LoadingWnd::HideLoadingView() {
  if (CLoadingMgr::IsLoading() || !object().activeSelf()) return;
  UpdateProgress(0);
  object().setActive(false);
  if (CLoadingMgr::mLoading) CLoadingMgr::mLoading->setProgress(0);
  // The story window drops its effects here, before the scripts hear of the hiding, so a handler
  // that shows the window again finds nothing left over.
  beforeHideIsTold();
  notifyGuarded<&LuaNotifyHandler::CMetaSceneHandler_OnLoadingHide>();
}

// --- Those that can show a tip ---

void LoadingWndWithTip::onStarted() {
  LoadingWnd::onStarted();
  show(tipsIcon, !tip().empty());  // it starts when it is shown for the first time
}

void LoadingWndWithTip::onUpdate() {
  LoadingWnd::onUpdate();
  // Without a loading there is no progress to read, and the bar keeps its last value.
  if (CLoadingMgr::mLoading)
    UpdateProgress(progress());
  else
    D::Log("CLoadingMgr.mLoading == null");
}

// Needs mLoading, which onUpdate has tested before it calls this.
float LoadingWndWithTip::progress() const { return CLoadingMgr::mLoading->Progress(); }
void LoadingWndWithTip::UpdateProgress(float progress) {
  if (progressBar) progressBar->SetProgress(progress);
}

// UpdateLoadingBg has to run before the tip is handled: the ordinary window hides the label there,
// and the story window fills it with a hint. A tip then shows the label and replaces its text;
// with an empty tip, what UpdateLoadingBg did to the label stands.
void LoadingWndWithTip::UpdateComponent(int32_t sceneType) {
  showOrHide();
  UpdateLoadingBg(sceneType);
  UpdateProgress(0);
  const bool hasTip = !tip().empty();
  show(tipsIcon, hasTip);
  if (!hasTip) return;
  if (tipsLabel) tipsLabel->setText(tip());
  show(tipsLabel, true);
}

// --- For ordinary levels ---

void CLoadingWnd::onCreated() { registerWindow(*this); }

void CLoadingWnd::UpdateLoadingBg(int32_t) {
  show(newLoadingObj, true);
  show(tipsLabel, false);
  show(tipsTyper, false);
  show(progressBar, true);
}

// --- For levels of the story ---

void CStoryModeLoadingWnd::onCreated() { registerWindow(*this); }

void CStoryModeLoadingWnd::onDestroyed() {
  // The base version takes the listener off; without this call the event would still reach a
  // destroyed window.
  LoadingWnd::onDestroyed();
  ClearFx();
  // A newer window may have registered meanwhile, so Inst is cleared only if it still names this
  // one.
  if (Inst == this) Inst = nullptr;
}

// The mean of the level and the scene launcher: 0.8 and 0.4 give 0.6. Without a launcher the level
// counts alone.
float CStoryModeLoadingWnd::progress() const {
  const float level = LoadingWndWithTip::progress();
  const auto& launcher = SceneLauncher::Inst;
  return launcher ? (level + launcher->LoadingProgress()) / 2 : level;
}

void CStoryModeLoadingWnd::UpdateLoadingBg(int32_t) {
  show(storyLoadingObj, true);
  show(tipsLabel, true);
  show(tipsTyper, true);
  show(progressBar, false);
  // Asks the scripts for the hint in the language of the local data. An answer that isn't text
  // leaves the label as it was.
  const Value hint = LuaHostManager::Ask(
      "g_GetLocalizeDesignData",
      {"LanguageText", PatchMgr::Inst()->GetLocalData()->m_Language, "STORY_LOADING_HINT"});
  if (tipsLabel && hint.kind() == ValueKind::Text) tipsLabel->setText(hint.text());
  if (tipsTyper) tipsTyper->TypeText("...", true, 0.5f);

  // This may run again without a hiding in between. The old effects and the old turn go first, or
  // they would keep running with no handler left to stop them.
  ClearFx();
  auto add = [](const std::string& effect, SceneObject* place) {
    return CEffectMgr::Inst()->AddUIFXByPath("fx/ui/prefab/" + effect + ".prefab", place, true, 0,
                                             0, 1, -1, 1, 1, 1, false, true);
  };
  earthFxHandler = add("juqing_jiazai_jiemian", earthBirthObj);
  smokeFxHandler = add("juqing_jiazai_yanwu", smokeObj);
  if (!airplaneObj) return;
  // A turn to 360 degrees ends where it began, hence the mode that goes all the way round. Linear
  // easing keeps the speed even from one round to the next; with the default of 10 seconds that is
  // 36 degrees a second. It repeats until ClearFx kills it.
  airplaneTweener =
      tweenLocalRotation(airplaneObj->transform(), {0, 0, 360}, airplaneDuration, RotateMode::Full);
  airplaneTweener->setEase(ease::Linear);
  airplaneTweener->setLoops(-1);
}

void CStoryModeLoadingWnd::beforeHideIsTold() {
  // Back to 0, so that the next flight starts from the same angle wherever this one stopped.
  if (airplaneObj) airplaneObj->transform().setLocalEuler(Vec3(0));
  ClearFx();
}

// Each member is emptied before its effect or tween is ended, so a second call finds nothing to
// do. Hiding, destruction and a new background all come through here.
void CStoryModeLoadingWnd::ClearFx() {
  for (auto* handler : {&earthFxHandler, &smokeFxHandler}) {
    if (Ref effect = std::exchange(*handler, nullptr)) effect->Destroy();
  }
  if (auto turning = std::exchange(airplaneTweener, nullptr)) turning->kill();
}

// --- For the top contest ---

void CTopcontestLoadingWnd::onCreated() { registerWindow(*this); }

void CTopcontestLoadingWnd::onDestroyed() {
  LoadingWnd::onDestroyed();
  EventManager::RemoveListener<float>(EnumEventType::OnLoadingSceneProces, processed_);
}

void CTopcontestLoadingWnd::UpdateProgress(float progress) {
  if (progressBar) progressBar->setProgress(progress);
  // The share becomes a percentage with two decimals: 0.25 is written as 25.00%.
  if (textProgress) textProgress->setText(formatText("{0:F2}%", {progress * 100}));
}

void CTopcontestLoadingWnd::UpdateComponent(int32_t) {
  showOrHide();
  show(newLoadingObj, true);
  UpdateProgress(0);
  // Removed first, so that repeated calls leave one listener and not several. Adding and removing
  // use the same member, processed_.
  EventManager::RemoveListener<float>(EnumEventType::OnLoadingSceneProces, processed_);
  EventManager::AddListener<float>(EnumEventType::OnLoadingSceneProces, processed_);
}

// LoadUIFinished gets here too, as the method is virtual.
void CTopcontestLoadingWnd::HideLoadingView() {
  EventManager::RemoveListener<float>(EnumEventType::OnLoadingSceneProces, processed_);
  LoadingWnd::HideLoadingView();
}

// --- Descriptions ---

namespace {

// A template, because each window class has its own Inst and the bars differ in type. A window
// class needs all the members named here to use it.
template <class Window>
void describeCommon(Class<Window>& c) {
  c.template base<Component>();
  c.template fields<&Window::Inst, &Window::progressBar, &Window::tipsIcon>();
  c.template state<&Window::m_ResInited>();
  c.template methods<&Window::UpdateComponent, &Window::UpdateProgress, &Window::HideLoadingView,
                     &Window::LoadUIFinished>();
}

}  // namespace

void CLoadingWnd::describe(Class<CLoadingWnd>& c) {
  c.name("Kvrn.UI.CLoadingWnd");
  describeCommon(c);
  c.fields<&CLoadingWnd::Tip, &CLoadingWnd::tipsLabel, &CLoadingWnd::tipsTyper,
           &CLoadingWnd::newLoadingObj>();
  c.method<&CLoadingWnd::UpdateLoadingBg>();
}

// The effects and the tween aren't listed, as UpdateLoadingBg makes them at run time.
void CStoryModeLoadingWnd::describe(Class<CStoryModeLoadingWnd>& c) {
  c.name("Kvrn.UI.CStoryModeLoadingWnd");
  describeCommon(c);
  c.fields<&CStoryModeLoadingWnd::Tip, &CStoryModeLoadingWnd::tipsLabel,
           &CStoryModeLoadingWnd::tipsTyper, &CStoryModeLoadingWnd::storyLoadingObj,
           &CStoryModeLoadingWnd::earthBirthObj, &CStoryModeLoadingWnd::smokeObj,
           &CStoryModeLoadingWnd::airplaneObj, &CStoryModeLoadingWnd::airplaneDuration>();
  c.methods<&CStoryModeLoadingWnd::UpdateLoadingBg, &CStoryModeLoadingWnd::ClearFx>();
}

void CTopcontestLoadingWnd::describe(Class<CTopcontestLoadingWnd>& c) {
  c.name("Kvrn.UI.CTopcontestLoadingWnd");
  describeCommon(c);
  c.fields<&CTopcontestLoadingWnd::textProgress, &CTopcontestLoadingWnd::newLoadingObj>();
  c.method<&CTopcontestLoadingWnd::OnLoadingSceneProcess>();
}

}  // namespace kvrn
