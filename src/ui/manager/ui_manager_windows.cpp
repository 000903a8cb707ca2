// The life of windows and of the views inside them.
#include "core/defines.h"
#include "core/event_manager.h"
#include "core/helpers/utility.h"
#include "core/logger.h"
#include "engine/canvas/canvas.h"
#include "engine/canvas/fit_to_content.h"
#include "engine/canvas/image.h"
#include "engine/frame/routine.h"
#include "media/timeline/timeline_load_manager.h"
#include "resources/resource_exceptions.h"
#include "resources/resource_manager.h"
#include "ui/manager/ui_helpers.h"
#include "ui/manager/ui_manager.h"

namespace kvrn {

namespace {

// Loads, shows and closes windows, and the sub-views inside them, by identifier. A request is
// first recorded, then its template is fetched, copied, activated and passed to OnViewLoadFinish
// or OnCompLoadFinish, which report through the callbacks. The record links the steps: a window
// that arrives without one counts as closed and is destroyed. Templates taken from the resource
// manager have to be given back under the same path and owner. Since hooks and listeners can end a
// window midway, the code holds it in a Ref and tests it again.
ResourceManager& resources() { return *ResourceManager::Instance(); }

// A step of making a window, as a sample of the profiler.
template <class Step>
void sampled(const char* what, const std::string& name, Step&& step) {
  // Both samples of the pair are taken around the step, so a step must not suspend a routine in
  // between.
  Utility::BeginProfileSample(what + name);
  step();
  Utility::EndProfileSample();
}

// Gives null for an unknown identifier, so callers treat a missing entry and an empty Ref alike.
template <class T>
T* living(const std::map<int32_t, Ref<T>>& objects, int32_t id) {
  auto found = objects.find(id);
  return found == objects.end() ? nullptr : found->second.get();
}

}  // namespace

// --- Asking for a window ---

void UIManager::LoadWidget(int32_t nWidgetId, int32_t nWidgetType,
                           const std::optional<std::string>& szVariableName, int32_t nTblIndex,
                           bool hideOnClose, bool hideDisableMask2D, bool instantiateSafeDelay) {
  if (auto& fix = hotfix<&UIManager::LoadWidget>) {
    return fix(nWidgetId, nWidgetType, szVariableName, nTblIndex, hideOnClose, hideDisableMask2D,
               instantiateSafeDelay);
  }
  if (!instance) return;
  // The record has to be stored before LoadViewNew runs: a window that is there already goes
  // straight to OnViewLoadFinish, which takes a missing record as "closed". A new request replaces
  // the older record of the same identifier.
  auto info = make<UIWndInfo>();
  info->m_nWidgetId = nWidgetId;
  info->m_nWidgetType = nWidgetType;
  info->m_szVariableName = szVariableName;
  info->m_nTblIndex = nTblIndex;
  instance->m_dicWndInfo[nWidgetId] = info;
  instance->LoadViewNew(nWidgetId, nWidgetType, hideOnClose, hideDisableMask2D,
                        instantiateSafeDelay);
}

// Goes one of three ways: a loaded window runs through the finishing steps again, a load under way
// or a type without a path ends here, and otherwise the template is fetched.
void UIManager::LoadViewNew(int32_t id, int32_t type, bool hideOnClose, bool hideDisableMask2D,
                            bool instantiateSafeDelay) {
  if (auto& fix = hotfix<&UIManager::LoadViewNew>) {
    return fix(this, id, type, hideOnClose, hideDisableMask2D, instantiateSafeDelay);
  }
  if (SceneObject* view = living(m_dicLoaded, id)) {
    return OnViewLoadFinish(id, type, view, hideOnClose, hideDisableMask2D);
  }
  const std::string path = UIDefine::GetHWndPath(type).value_or("");
  if (m_dicLoading.contains(id) || path.empty()) return;

  // The answer may come after the manager has ended, so the callbacks hold a Ref and test it.
  const Ref<UIManager> self = this;
  resources()
      .GetAsset<SceneObject>(path, UI_MANAGER_OWNER_NAME)
      ->OnPromiseEvent(
          [=](const Ref<SceneObject>& asset) {
            if (!self) return;
            self->SpawnGameWindow(id, type, hideOnClose, hideDisableMask2D, asset,
                                  instantiateSafeDelay);
          },
          [=](const Failure& failure) {
            resources().LogException()(failure);
            if (!self) return;
            // What failed has to be given back before it can be asked for again.
            if (!failure.as<ResourceCancelException>()) {
              resources().DestroyOrCancelAssetIgnoreError(path, UI_MANAGER_OWNER_NAME);
            }
            // A null view leads OnViewLoadFinish into its failure branch, so success and failure
            // end in the same method.
            self->OnViewLoadFinish(id, type, nullptr, hideOnClose, hideDisableMask2D);
          });
}

// --- Making it ---

void UIManager::SpawnGameWindow(int32_t id, int32_t type, bool hideOnClose, bool hideDisableMask2D,
                                SceneObject* asset, bool instantiateSafeDelay) {
  if (auto& fix = hotfix<&UIManager::SpawnGameWindow>) {
    return fix(this, id, type, hideOnClose, hideDisableMask2D, asset, instantiateSafeDelay);
  }
  // The delayed way puts a frame between copying and activating, which spreads the work; the other
  // does both within this call.
  if (instantiateSafeDelay) {
    startRoutine(*this,
                 SpawnGameWindowDelayOneFrame(id, type, hideOnClose, hideDisableMask2D, asset));
  } else {
    SpawnGameWindowOld(id, type, hideOnClose, hideDisableMask2D, asset);
  }
}

namespace {

Ref<SceneObject> copyWindow(const SceneObject& asset, Transform* root) {
  Ref<SceneObject> view;
  sampled("--ui instantiate ", asset.name(),
          [&] { view = copy(&asset, Vec3(0), Quat(1, 0, 0, 0), root); });
  return view;
}

// An active window is skipped, so no sample is taken for nothing.
void activate(const Ref<SceneObject>& view, const std::string& assetName) {
  if (!view || view->activeSelf()) return;
  sampled("--ui active ", assetName, [&] { view->setActive(true); });
}

}  // namespace

void UIManager::SpawnGameWindowOld(int32_t id, int32_t type, bool hideOnClose,
                                   bool hideDisableMask2D, SceneObject* asset) {
  if (auto& fix = hotfix<&UIManager::SpawnGameWindowOld>) {
    return fix(this, id, type, hideOnClose, hideDisableMask2D, asset);
  }
  // Kept as a string, so the samples after the copying don't need the asset again.
  const std::string name = Ref(asset)->name();
  const Ref<SceneObject> view = copyWindow(*asset, CommonUIRoot);
  activate(view, name);
  sampled("--ui finish logic ", name,
          [&] { OnViewLoadFinish(id, type, view, hideOnClose, hideDisableMask2D); });
}

// Isn't a coroutine itself: it checks for a hotfix at the call and then returns the routine that
// the lambda inside makes.
Routine UIManager::SpawnGameWindowDelayOneFrame(int32_t id, int32_t type, bool hideOnClose,
                                                bool hideDisableMask2D, SceneObject* asset) {
  if (auto& fix = hotfix<&UIManager::SpawnGameWindowDelayOneFrame>) {
    return fix(this, id, type, hideOnClose, hideDisableMask2D, asset);
  }
  // The values are parameters and not captures. Parameters are copied into the coroutine's frame,
  // whereas captures would vanish with this temporary lambda at the first suspension.
  return [](Ref<UIManager> self, int32_t id, int32_t type, bool hideOnClose, bool hideDisableMask2D,
            Ref<SceneObject> asset) -> Routine {
    const std::string name = asset->name();
    const Ref<SceneObject> view = copyWindow(*asset, self->CommonUIRoot);
    // The window may be closed during this frame. Its record is gone then, and OnViewLoadFinish
    // destroys the copy.
    co_await nextFrame();
    activate(view, name);
    sampled("--ui finish logic ", name,
            [&] { self->OnViewLoadFinish(id, type, view, hideOnClose, hideDisableMask2D); });
  }(this, id, type, hideOnClose, hideDisableMask2D, asset);
}

// The common end of a load, for new windows, failed ones and those that were loaded before. It
// sorts out failure and closing first, then records the window, fits it to its parent, hides it
// and hands it to m_loadWidgetOk.
void UIManager::OnViewLoadFinish(int32_t id, int32_t type, SceneObject* view, bool hideOnClose,
                                 bool hideDisableMask2D) {
  if (auto& fix = hotfix<&UIManager::OnViewLoadFinish>) {
    return fix(this, id, type, view, hideOnClose, hideDisableMask2D);
  }
  // Comes first, so that the test for an empty queue further down no longer counts this window.
  m_dicLoading.erase(id);
  // Held by a Ref, because a listener or hook below may close the window and thereby remove the
  // record, whose values are still needed for the callback.
  const Ref<UIWndInfo> request = living(m_dicWndInfo, id);
  if (!view) {
    D::LogError("Load UIModule Error:" + UIDefine::GetHWndPath(type).value_or(""));
    // Without a record the request has been withdrawn, and there is nobody to tell of the failure.
    if (!request) return;
    return m_loadWidgetFail(id, request->m_nWidgetType, false, request->m_szVariableName,
                            request->m_nTblIndex);
  }
  if (!request) {  // closed before it was there
    destroy(view);
    if (auto path = UIDefine::GetHWndPath(type)) {
      // The template was fetched for this request, so it is given back along with the unwanted
      // copy.
      resources().DestroyOrCancelAssetIgnoreError(*path, UI_MANAGER_OWNER_NAME);
    }
    return;
  }
  const Ref<SceneObject> window = view;
  // A listener may open a window that is there already: that is no second end of the loading.
  static bool isBeingTold = false;
  // The flag is exchanged just when nothing is loading. If a listener opens a window that is there
  // already, the inner call finds true, skips the broadcast and goes on with its own window.
  if (m_dicLoading.empty() && !std::exchange(isBeingTold, true)) {
    EventManager::Broadcast(EnumEventType::UILoadingQueueFinish);
    isBeingTold = false;
  }
  if (!window) return;  // a listener has ended it

  // The first window of an identifier stays the loaded one. If two loads for 7 both end,
  // m_dicLoaded keeps the first and copies_ holds both.
  if (!living(m_dicLoaded, id)) m_dicLoaded[id] = window;
  auto [begin, end] = copies_.equal_range(id);
  // A loaded window comes through here again when it is asked for once more; it must not be
  // entered twice, as CloseViewNew gives back one template per entry.
  if (std::none_of(begin, end, [&](auto& one) { return one.second.window == window; })) {
    copies_.emplace(id, WindowCopy{window, type});
  }

  ResetAspectRatioFitterAnchorMax(window);
  stretchOverParent(window);
  const Ref<WidgetInfo> info = UIDefine::GetHWndInfo(type);
  Canvas* canvas = window->get<Canvas>();
  if (canvas && info && info->m_sortingInLayer > 0) {
    // The layer moves the window up by whole gaps: order 3 in layer 2 becomes 3 plus twice
    // ORDER_IN_LAYER_GAP, so the order within a layer is kept.
    canvas->setSortingOrder(canvas->sortingOrder() + info->m_sortingInLayer * ORDER_IN_LAYER_GAP);
  }
  if (canvas && window->layer() == LayerDefine::Default && !IsCameraShowLayer(window->layer())) {
    D::LogWarning("nobody sees " + window->toText() + ": its layer is \"Default\"");
  }
  // The window is handed over hidden. With hideOnClose the object stays active and its canvas is
  // switched off; otherwise the whole object is deactivated.
  if (window->activeSelf()) {
    if (hideOnClose) {
      Motor_SetCanvasEnable(window, false);
      // Tested again, because switching the canvas off may have ended the window.
      if (hideDisableMask2D && window) Motor_SetRectMask2DEnable(window, false);
    } else {
      window->setActive(false);
    }
  }
  if (!window) return;  // its own hooks have ended it
  if (!m_loadWidgetOk) {
    D::LogWarning("nobody shows " + window->toText() +
                  ": there was no \"LoadWidgetOkCallback\" when the main script ended");
  }
  // The type comes from the record, not from the argument. Without a WidgetInfo both flags that
  // depend on it are false.
  m_loadWidgetOk(window, id, request->m_nWidgetType, info && info->m_bIswindow,
                 request->m_szVariableName, request->m_nTblIndex,
                 info && info->m_bIsFullScreenOpaque);
}

void UIManager::ResetAspectRatioFitterAnchorMax(SceneObject* view) {
  if (auto& fix = hotfix<&UIManager::ResetAspectRatioFitterAnchorMax>) return fix(this, view);
  if (!view) return D::LogError("ResetAspectRatioFitterAnchorMax: there is no view");
  for (KeepAspect* fitter : view->getAllBelow<KeepAspect>()) {
    // Just these two modes are touched. Their upper anchor goes to (1, 1), the far corner of the
    // parent; fitters in other modes keep their anchors.
    if (fitter->mode() == AspectMode::FitInParent || fitter->mode() == AspectMode::EnvelopeParent) {
      fitter->transform().makeRect().setAnchorMax(Vec2(1));
    }
  }
}

// Static, so it can be asked before there is a manager; the answer is false then.
bool UIManager::IsLoaded(int32_t wndid) {
  if (auto& fix = hotfix<overload<bool(int32_t)>(&UIManager::IsLoaded)>) return fix(wndid);
  return instance && living(instance->m_dicLoaded, wndid);
}

// Also sets val when the window isn't loaded, to null, so an old value doesn't survive the call.
bool UIManager::IsLoaded(int32_t wndid, Ref<SceneObject>& val) {
  if (auto& fix = hotfix<overload<bool(int32_t, Ref<SceneObject>&)>(&UIManager::IsLoaded)>) {
    return fix(this, wndid, val);
  }
  val = living(m_dicLoaded, wndid);
  return val != nullptr;
}

bool UIManager::IsLoading() {
  if (auto& fix = hotfix<&UIManager::IsLoading>) return fix(this);
  return !m_dicLoading.empty();
}

// --- Closing it ---

void UIManager::UnloadWidget(int32_t nWidgetId, const Value& ownerId) {
  if (auto& fix = hotfix<&UIManager::UnloadWidget>) return fix(nWidgetId, ownerId);
  if (instance) instance->CloseViewNew(nWidgetId, ownerId);
}

// Closes a window with its copies and gives back what was fetched for them, then what ownerId
// holds.
void UIManager::CloseViewNew(int32_t id, const Value& ownerId) {
  if (auto& fix = hotfix<&UIManager::CloseViewNew>) return fix(this, id, ownerId);
  // A load under way is given up here. This also removes the record, so a window that arrives all
  // the same is destroyed by OnViewLoadFinish.
  if (m_dicLoading.erase(id)) DestroyOrCancelQGUIView(id);
  auto found = m_dicLoaded.find(id);
  if (found == m_dicLoaded.end()) return;
  const Ref<SceneObject> view = found->second;
  // Taken out before anything is destroyed, so hooks that ask for this window find it gone
  // already.
  m_dicLoaded.erase(found);

  // Each copy stands for a request of its own. The last one's template is given back below, by the
  // record of the request.
  auto [begin, end] = copies_.equal_range(id);
  const Ref<UIWndInfo> request = living(m_dicWndInfo, id);
  for (auto copy = begin; copy != end; ++copy) {
    const auto& [window, type] = copy->second;
    destroy(window);
    // With three copies the first two give back their templates here, and the third leaves that to
    // DestroyOrCancelQGUIView, which makes three in all.
    if (std::next(copy) != end) {
      resources().DestroyOrCancelAssetIgnoreError(UIDefine::GetHWndPath(type).value_or(""),
                                                  UI_MANAGER_OWNER_NAME);
    } else if (request) {
      // DestroyOrCancelQGUIView takes its path from the record's type. The record holds the type
      // of the newest request, which may differ from that of the last copy, so it is set here
      // first.
      request->m_nWidgetType = type;
    }
  }
  copies_.erase(begin, end);

  destroy(view);
  DestroyOrCancelQGUIView(id);
  // Comes last, when the windows that may still show the owner's assets have been told to go.
  resources().DestroyOrCancelAllAsset(ownerId);
}

// Gives back one template and removes the record. A second call for the same identifier finds no
// record, logs an error and gives nothing back.
void UIManager::DestroyOrCancelQGUIView(int32_t widgetId) {
  if (auto& fix = hotfix<&UIManager::DestroyOrCancelQGUIView>) return fix(this, widgetId);
  D::guarded([&] {
    const Ref<UIWndInfo> request = living(m_dicWndInfo, widgetId);
    if (!request) return D::LogErrorFormat("Unable to locate {0}", widgetId);
    const std::string path = UIDefine::GetHWndPath(request->m_nWidgetType).value_or("");
    if (path.empty()) {
      D::LogErrorFormat("assetPath == null typeId: {0}", request->m_nWidgetType);
    } else {
      resources().DestroyOrCancelAsset(path, UI_MANAGER_OWNER_NAME);
    }
    // The record also goes when there is no path, because its absence is what marks the window as
    // closed.
    m_dicWndInfo.erase(widgetId);
  });
}

void UIManager::CloseAllViews() {
  if (auto& fix = hotfix<&UIManager::CloseAllViews>) return fix(this);
  // Loads are stopped first, then the windows that are there are destroyed.
  StopLoadingUIs();
  // The map is emptied before the loop runs, so hooks that change m_dicLoaded can't disturb the
  // iteration. The copies below are treated the same way.
  for (auto& [id, view] : std::exchange(m_dicLoaded, {})) destroy(view);
  for (auto& [id, copy] : std::exchange(copies_, {})) destroy(copy.window);
}

void UIManager::StopLoadingUIs() {
  if (auto& fix = hotfix<&UIManager::StopLoadingUIs>) return fix(this);
  // Emptied before cancelling, so a load that reports back meanwhile finds the map already clear.
  for (auto& [id, load] : std::exchange(m_dicLoading, {})) {
    CCoroutineMgr::Inst().CancelCoroutine(load);
  }
}

void UIManager::CleanupRef(SceneObject* asset) {
  if (auto& fix = hotfix<&UIManager::CleanupRef>) return fix(this, asset);
  CleanupInstanceRef(asset);
}

// Takes materials, textures and timelines off the object without destroying it.
void UIManager::CleanupInstanceRef(SceneObject* asset) {
  if (auto& fix = hotfix<&UIManager::CleanupInstanceRef>) return fix(this, asset);
  CleanImage(asset);
  CleanRawImage(asset);
  TimelineLoadManager::ClearTimeline(asset, false);
}

void UIManager::CleanImage(SceneObject* asset) {
  if (auto& fix = hotfix<&UIManager::CleanImage>) return fix(this, asset);
  if (!asset) return;
  // Inactive children are included, as hidden images hold on to their materials just the same.
  for (Image* image : asset->getAllBelow<Image>(Search::InactiveToo)) image->setMaterial(nullptr);
}

void UIManager::CleanRawImage(SceneObject* asset) {
  if (auto& fix = hotfix<&UIManager::CleanRawImage>) return fix(this, asset);
  if (!asset) return;
  for (RawImage* image : asset->getAllBelow<RawImage>(Search::InactiveToo)) {
    image->setTexture(nullptr);
    image->setMaterial(nullptr);
  }
}

// --- Views inside windows ---

void UIManager::LoadComponent(int32_t uniqueId, int32_t compTypeId, SceneObject* parent,
                              const std::string& resPath, const Value& owner) {
  if (auto& fix = hotfix<&UIManager::LoadComponent>) {
    return fix(uniqueId, compTypeId, parent, resPath, owner);
  }
  // Without a manager nothing is recorded, and neither callback runs.
  if (!instance) return;
  auto info = make<UICompInfo>();
  info->m_UniqueId = uniqueId;
  info->m_CompTypeId = compTypeId;
  // A missing parent is accepted here, but OnCompLoadFinish will then destroy the view and report
  // a failure.
  info->m_Parent = parent ? &parent->transform() : nullptr;
  info->m_Path = resPath;
  instance->m_CompInfoDic[uniqueId] = info;
  instance->LoadComp(uniqueId, compTypeId, resPath, owner);
}

void UIManager::LoadComp(int32_t id, int32_t typeId, const std::string& resPath,
                         const Value& owner) {
  if (auto& fix = hotfix<&UIManager::LoadComp>) return fix(this, id, typeId, resPath, owner);
  // A view that is there already is finished again, which moves it to the parent named in the new
  // record.
  if (SceneObject* view = living(m_CompLoaded, id)) {
    return OnCompLoadFinish(id, typeId, view, resPath);
  }
  if (m_CompLoading.contains(id) || resPath.empty()) return;

  const Ref<UIManager> self = this;
  // Shared with the callbacks and read when the template arrives, because dropSubViewRequest may
  // exchange the identifier and type while it waits.
  const auto request = std::make_shared<SubViewRequest>(SubViewRequest{id, typeId, resPath, owner});
  // Added at the end, so the list runs from the oldest request to the newest; dropSubViewRequest
  // relies on that order.
  subViewRequests_.push_back(request);
  resources()
      .GetAsset<SceneObject>(resPath, owner)
      ->OnPromiseEvent(
          [self, request](const Ref<SceneObject>& asset) {
            if (!self) return;
            std::erase(self->subViewRequests_, request);
            // Copied without a parent; OnCompLoadFinish attaches it once it has checked that the
            // parent is still there.
            const Ref<SceneObject> view = copy(asset, Vec3(0), Quat(1, 0, 0, 0));
            if (view && !view->activeSelf()) view->setActive(true);
            // Tested again, because activating the view runs its hooks, and these may end the
            // manager.
            if (self) self->OnCompLoadFinish(request->id, request->typeId, view, request->path);
          },
          [self, request](const Failure& failure) {
            resources().LogException()(failure);
            if (!self) return;
            std::erase(self->subViewRequests_, request);
            self->m_CompLoading.erase(request->id);
            self->m_loadCompFail(request->id, request->typeId);
          });
}

// Several sub-views may wait for one template. Giving it back cancels the oldest request, so that
// one is to be the request of the view that isn't wanted any more.
void UIManager::dropSubViewRequest(int32_t id, UICompInfo& info) {
  auto own = std::ranges::find(subViewRequests_, id, &SubViewRequest::id);
  // The view has arrived or failed already, so there is nothing to exchange.
  if (own == subViewRequests_.end()) return;
  info.m_Parent = nullptr;  // for a template that comes all the same
  auto isSame = [&](auto& request) {
    return request->path == (*own)->path && request->owner == (*own)->owner;
  };
  // Finds something in any case, as the view's own request matches itself.
  SubViewRequest& oldest = **std::ranges::find_if(subViewRequests_, isSame);
  // If 4 and then 9 wait for the same template and 9 is dropped, the older request becomes 9 and
  // the newer one 4. The cancelling hits the older, and 4 still gets its view. If the dropped one
  // is the oldest, nothing changes.
  std::swap(oldest.id, (*own)->id);
  std::swap(oldest.typeId, (*own)->typeId);
}

// The common end for sub-views: it reports a failure, or hangs the view into its parent and
// reports success.
void UIManager::OnCompLoadFinish(int32_t id, int32_t typeId, SceneObject* view,
                                 const std::string& resPath) {
  if (auto& fix = hotfix<&UIManager::OnCompLoadFinish>) return fix(this, id, typeId, view, resPath);
  m_CompLoading.erase(id);
  const Ref<UICompInfo> info = living(m_CompInfoDic, id);
  if (!view) {
    D::LogError("Load UIModule Error:" + resPath);
    return m_loadCompFail(id, typeId);
  }
  if (!info || !info->m_Parent || isDoomed(info->m_Parent)) {  // its window has been closed
    destroy(view);
    return m_loadCompFail(id, typeId);
  }
  // The first view stays the recorded one when a second arrives for the same identifier.
  if (!living(m_CompLoaded, id)) m_CompLoaded[id] = view;

  const Ref<SceneObject> held = view;
  RectTransform& rect = view->transform().makeRect();
  rect.setParent(info->m_Parent);
  // Changing the parent may end the view, and the rect belongs to it, so this test has to come
  // before the rect is used again.
  if (!held) return;
  // Set after the change of parent, so that the view ends up in the middle of the new parent at
  // its normal scale.
  rect.setAnchorMin(Vec2(0.5f));
  rect.setAnchorMax(Vec2(0.5f));
  rect.setPivot(Vec2(0.5f));
  rect.setLocalScale(Vec3(1));
  rect.setAnchoredPosition3D(Vec3(0));
  m_loadCompOk(held, id, typeId);
}

static void UnLoadComponent(int32_t uniqueId, const std::string& selfOwner,
                            const std::string& parentOwner) {
  if (UIManager::instance) UIManager::instance->UnLoadComp(uniqueId, selfOwner, parentOwner);
}

void UIManager::UnLoadComp(int32_t id, const std::string& selfOwner,
                           const std::string& parentOwner) {
  if (auto& fix = hotfix<&UIManager::UnLoadComp>) return fix(this, id, selfOwner, parentOwner);
  if (const Ref<UICompInfo> info = living(m_CompInfoDic, id)) {
    // Has to come before the template is given back, since that cancels the oldest request for
    // this path and owner.
    dropSubViewRequest(id, *info);
    if (!info->m_Path.empty()) {
      // The template was fetched under the owner passed to LoadComponent, so parentOwner has to be
      // that same one.
      resources().DestroyOrCancelAssetIgnoreError(info->m_Path, parentOwner);
    }
  } else {
    // Just the template can't be given back without a record; the view and the assets of selfOwner
    // are still dealt with below.
    D::LogError("!!! Not find info: " + std::to_string(id));
  }
  if (auto found = m_CompLoaded.find(id); found != m_CompLoaded.end()) {
    const Ref<SceneObject> view = found->second;
    m_CompLoaded.erase(found);
    destroy(view);
  }
  resources().DestroyOrCancelAllAsset(selfOwner);
}

// For a view that exists already. The record gets neither path nor parent, so UnLoadComp has no
// template to give back for it.
void UIManager::BindComponentWithView(int32_t uniqueId, SceneObject* view) {
  if (auto& fix = hotfix<&UIManager::BindComponentWithView>) return fix(uniqueId, view);
  if (!instance) return;
  auto info = make<UICompInfo>();
  info->m_UniqueId = uniqueId;
  instance->m_CompInfoDic[uniqueId] = info;
  instance->OnCompBindViewdFinish(uniqueId, view);
}

void UIManager::OnCompBindViewdFinish(int32_t id, SceneObject* view) {
  if (auto& fix = hotfix<&UIManager::OnCompBindViewdFinish>) return fix(this, id, view);
  // Reports success at once with type 0. The view isn't entered in m_CompLoaded, so UnLoadComp
  // doesn't destroy it.
  m_loadCompOk(view, id, 0);
}

void UIManager::UnBindComponentWithView(int32_t uniqueId, const std::string& selfOwner) {
  if (auto& fix = hotfix<&UIManager::UnBindComponentWithView>) return fix(uniqueId, selfOwner);
  if (instance) instance->UnBindCompWithView(uniqueId, selfOwner);
}

// Gives back what was loaded for selfOwner and leaves the view itself alone, as it wasn't made
// here.
void UIManager::UnBindCompWithView(int32_t id, const std::string& selfOwner) {
  if (auto& fix = hotfix<&UIManager::UnBindCompWithView>) return fix(this, id, selfOwner);
  resources().DestroyOrCancelAllAsset(selfOwner);
}

void UIManager::describeWindows(Class<UIManager>& c) {
  c.fields<&UIManager::m_dicLoaded, &UIManager::m_dicLoading, &UIManager::m_dicWndInfo,
           &UIManager::m_CompLoaded, &UIManager::m_CompLoading, &UIManager::m_CompInfoDic>();
  c.methods<&UIManager::LoadWidget, &UIManager::UnloadWidget>();
  // The two forms of IsLoaded are described one by one, because the bare name doesn't tell the
  // compiler which is meant.
  c.method<overload<bool(int32_t)>(&UIManager::IsLoaded)>();
  c.method<overload<bool(int32_t, Ref<SceneObject>&)>(&UIManager::IsLoaded)>();
  c.methods<&UIManager::IsLoading, &UIManager::LoadComponent, &UnLoadComponent,
            &UIManager::BindComponentWithView, &UIManager::UnBindComponentWithView,
            &UIManager::CleanupRef, &UIManager::LoadViewNew, &UIManager::SpawnGameWindow,
            &UIManager::SpawnGameWindowOld, &UIManager::SpawnGameWindowDelayOneFrame,
            &UIManager::OnViewLoadFinish, &UIManager::CloseViewNew,
            &UIManager::DestroyOrCancelQGUIView, &UIManager::CloseAllViews,
            &UIManager::StopLoadingUIs, &UIManager::ResetAspectRatioFitterAnchorMax,
            &UIManager::CleanupInstanceRef, &UIManager::CleanImage, &UIManager::CleanRawImage,
            &UIManager::LoadComp, &UIManager::OnCompLoadFinish, &UIManager::UnLoadComp,
            &UIManager::OnCompBindViewdFinish, &UIManager::UnBindCompWithView>();
}

}  // namespace kvrn
