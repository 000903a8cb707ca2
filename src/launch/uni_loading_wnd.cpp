/*
 * Shows the loading window and adds up the progress of several modules into one bar.
 * StartShowLoading takes a share for each module and listens to its event; each value that arrives
 * is stored, and the bar is drawn again from the weighted sum. The two maps of shares and values
 * are the shared state, and stopListening clears both together with the listeners. The splash
 * variant shows the same window behind a picture that stays for a minimum time.
 */
#include "launch/uni_loading_wnd.h"

#include "app/loading/loading_special_warm_manager.h"
#include "core/helpers/utilities.h"
#include "core/logger.h"
#include "core/time/coroutine_starter.h"
#include "engine/base/scalars.h"
#include "engine/canvas/canvas.h"
#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "engine/render/camera.h"
#include "engine/scene/scene_object.h"
#include "engine/text/font.h"
#include "launch/launch_controls.h"
#include "ui/manager/ui_manager.h"

namespace kvrn {

namespace {

void show(const Ref<SceneObject>& object, bool visible) {
  if (object) object->setActive(visible);
}

}  // namespace

void UniLoadingWnd::onCreated() {
  Utilities::CheckMultipleInst(Inst);
  Inst = this;
  // Kept in a member because the same callback has to be given to RemoveListener later. The event
  // can still come when the window is gone, hence the test.
  onText_ = [self = Ref<UniLoadingWnd>(this)](const std::string& text) {
    if (self) self->OnLoadingTextChange(text);
  };
  object().surviveSceneChanges();
}

void UniLoadingWnd::onStarted() {
  EventManager::AddListener<std::string>(EnumEventType::OnLoadingTextChange, onText_);
}

void UniLoadingWnd::onDestroyed() { stopListening(); }

void UniLoadingWnd::stopListening() {
  // Whoever else listens to these modules isn't told any more either.
  for (auto& [type, share] : m_ModuleProgressDic) EventManager::RemoveAllListener(type);
  // The maps may be cleared only after the loop above, which needs their keys to know which
  // listeners to remove.
  m_CurProgressDic.clear();
  m_ModuleProgressDic.clear();
  EventManager::RemoveListener<std::string>(EnumEventType::OnLoadingTextChange, onText_);
}

void UniLoadingWnd::StartShowLoading(const std::map<EnumEventType, float>& listenModule,
                                     float startProgress) {
  // Ends the run before this one, so its modules can't move the new bar. It also removes the text
  // listener, which ShowView then adds again.
  stopListening();
  ShowView();
  m_ModuleProgressDic = listenModule;
  m_StartProgress = clamp(startProgress, 0.0f, 1.0f);
  // The modules share what the start leaves over. With a start of 0.2 they have 0.8, so a module
  // with share 0.5 that has finished brings the bar to 0.2 + 0.5 * 0.8 = 0.6.
  m_MaxProgress = 1 - m_StartProgress;
  showProgress();
  for (auto& [type, share] : listenModule) {
    EventManager::AddListener<float>(type, [self = Ref<UniLoadingWnd>(this), type](float value) {
      if (self) self->OnProgressUpdate(type, value);
    });
  }
}

static Routine splash(Ref<UniLoadingWnd> self) {
  show(self->m_SplashRoot, true);
  auto* background = CLoadingSpecialWarmManager::Instance();
  if (background) background->WarmLoading(nullptr, false);
  // The picture stays for at least a second and a half, and longer while the warming is still
  // running.
  co_await seconds(1.5f);
  while (background && background->IsLoading()) co_await nextFrame();
  // The window may have been destroyed during the wait.
  if (!self) co_return;
  show(self->m_SplashRoot, false);
  show(self->m_NewLoading, true);
}

// Takes the map by value, since the routine may go on after the caller's map is gone.
static Routine showWithSplash(Ref<UniLoadingWnd> self, std::map<EnumEventType, float> listenModule,
                              float startProgress) {
  self->StartShowLoading(listenModule, startProgress);
  co_await startRoutine(*Ref(CoroutineStarter::Instance()), splash(self));
}

Routine UniLoadingWnd::StartShowLoading_Splash(const std::map<EnumEventType, float>& listenModule,
                                               float startProgress) {
  return showWithSplash(this, listenModule, startProgress);
}

void UniLoadingWnd::ShowView() {
  object().setActive(true);
  EventManager::AddListener<std::string>(EnumEventType::OnLoadingTextChange, onText_);
}

void UniLoadingWnd::HideView() {
  object().setActive(false);
  stopListening();
}

void UniLoadingWnd::OnProgressUpdate(EnumEventType eventType, float value) {
  // The newest value replaces the one before, so modules report their whole progress from 0 to 1
  // and not the step since the last time.
  m_CurProgressDic[eventType] = value;
  showProgress();
}

// Computed anew from all stored values each time. Modules that haven't reported add nothing, and a
// type without a share is logged and left out. The bar reaches 1 only if the shares add up to 1.
float UniLoadingWnd::m_CurProgress() {
  float sum = 0;
  for (auto& [type, value] : m_CurProgressDic) {
    auto share = m_ModuleProgressDic.find(type);
    if (share == m_ModuleProgressDic.end())
      D::LogError("no key" + std::to_string(static_cast<int32_t>(type)));
    else
      sum += value * share->second;
  }
  return sum * m_MaxProgress + m_StartProgress;
}

void UniLoadingWnd::showProgress() {
  if (progressBar) progressBar->SetProgress(m_CurProgress());
}

void UniLoadingWnd::OnLoadingTextChange(const std::string& str) {
  if (tipsLabel) tipsLabel->setText(str);
}

void UniLoadingWnd::Init(Font* m_Font) {
  // A null font keeps the one that the label has; the text is reset in either case.
  if (m_Font && tipsLabel) tipsLabel->setFont(m_Font);
  ResetLoadingText();
}

void UniLoadingWnd::ActiveProgressGo(bool b) { show(loadingProgressGo, b); }
void UniLoadingWnd::SetIntroContainer(bool active) { show(m_IntroContainer, active); }

void UniLoadingWnd::SetFirstSplashVisible() {
  show(m_SplashRoot, true);
  if (m_FirstLogo) m_FirstLogo->object().setActive(true);
}

void UniLoadingWnd::moveTo(Camera& camera) {
  Canvas* canvas = Canvas::above(transform());
  if (!canvas) return;
  // The window leaves its former camera for good, so that camera's whole object is destroyed. The
  // test against `camera` keeps a second call with the same one from destroying it.
  if (canvas->camera() && canvas->camera() != &camera) destroy(&canvas->camera()->object());
  canvas->setCamera(&camera);
  canvas->setOwnSorting(true);
  canvas->setSortingOrder(0);
  canvas->setSortingLayerName(EnumSortingLayer::eMessage);
}

void UniLoadingWnd::BroadCastProgress(EnumEventType eventType, float value) {
  EventManager::Broadcast(eventType, value);
}

void UniLoadingWnd::describe(Class<UniLoadingWnd>& c) {
  using W = UniLoadingWnd;
  c.name("UniLoadingWnd").base<Component>();
  c.fields<&W::Inst, &W::loadingProgressGo, &W::progressBar, &W::tipsLabel, &W::m_SplashRoot,
           &W::m_FirstLogo, &W::m_IntroContainer, &W::m_NewLoading>();
  c.methods<&W::StartShowLoading, &W::StartShowLoading_Splash, &W::ShowView, &W::HideView,
            &W::OnProgressUpdate>();
  c.property<&W::m_CurProgress>();
  c.methods<&W::OnLoadingTextChange, &W::ResetLoadingText, &W::Init, &W::ActiveProgressGo,
            &W::SetIntroContainer, &W::SetFirstSplashVisible, &W::BroadCastProgress>();
}

}  // namespace kvrn
