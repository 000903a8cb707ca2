/*
 * Shows the objects of a list of files and plays their animations, for looking them over. A click
 * on a file loads its object; OnSkelanLoaded() puts a copy on display and lists the animations of
 * its skeletons. From then on onUpdate() plays whatever is due by raising the click of that
 * animation's row. The two indices carry the state: equal curPlayAniIdx and nextPlayAniIdx mean
 * that an animation is due, and playing it moves the second one on. stopTick holds all this back
 * while an object loads.
 */
#include "qa/gt_skelan_view_mgr.h"

#include <filesystem>

#include "core/defines.h"
#include "core/logger.h"
#include "engine/animation/canvas_skeleton.h"
#include "engine/animation/world_skeleton.h"
#include "engine/base/text.h"
#include "engine/canvas/canvas.h"
#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "engine/content/bundle.h"
#include "engine/widgets/toggle.h"
#include "fx/parts/effect_parts.h"
#include "launch/patch/patch_mgr.h"
#include "media/timeline/skelan_manager.h"
#include "resources/resource_manager.h"
#include "ui/lists/better_lists.h"

namespace kvrn {

namespace {

constexpr const char* kOwner = "GTSkelanViewMgr";

// The rows that exist under the list at this moment. Callers go by the index stored in each row,
// not by the place in this vector.
template <class Info>
std::vector<Info*> shownRows(const Ref<BetterListView>& list) {
  return list->parameters.content->object().getAllBelow<Info>();
}

void onClick(const SceneObject& row, Callback<void()> action) {
  const Ref<Button> button = row.get<Button>();
  // A row that is refreshed for another entry must lose its former action, or one click would run
  // both.
  button->click->removeAll();
  button->click->add(std::move(action));
}

}  // namespace

void GTSkelanViewMgr::onStarted() {
  if (!skelanFilesData || !skelanItem || !aniItem || !loopSkelanList) return;
  InitializeResourceManager();
  selectSkelanName->setText("");
  selectSkelanPath->setText("");
  // Set before Fill(), which may ask for rows at once.
  loopSkelanList->notifyCallback->UpdateListItem = [this](BetterListItemViewsHolder* view) {
    RefreshLoopSkelanEvent(view->GetItemIndex(), *view->Root());
  };
  loopSkelanList->Fill(static_cast<int32_t>(skelanFilesData->skelanPaths.size()));
  int32_t index = 0;
  // Inactive toggles count too, since leaving them out would shift the numbers of those behind
  // them.
  for (Toggle* toggle : options->object().getAllBelow<Toggle>(Search::InactiveToo)) {
    // Numbered from 1 in the order found. OnToggleChanged() casts the number to a
    // GTEnumSkPlayType, so the order of the toggles in the scene must match that enum.
    toggle->changed->add([self = Ref(this), index = ++index](bool isOn) {
      if (self) self->OnToggleChanged(isOn, index);
    });
  }
}

// In a scene of its own, nobody else has opened the content.
void GTSkelanViewMgr::InitializeResourceManager() {
  if (ResourceManager::Instance()->Initialized) return;
  PatchMgr* content = PatchMgr::Inst();
  content->InitializeResourceManager();
  _manifestBundle = content->_manifestBundle;
  _routeAssetBundle = content->_routeAssetBundle;
}

void GTSkelanViewMgr::onDestroyed() {
  for (auto& list : {loopSkelanList, loopAniList}) {
    if (!list) continue;
    // The callbacks of both lists hold a plain `this`, so they must not outlive this component.
    list->notifyCallback->UpdateListItem = {};
    list->Fill(0);
  }
}

// --- Objects ---

void GTSkelanViewMgr::RefreshLoopSkelanEvent(int32_t index, SceneObject& row) {
  const Ref<GTSkelanFileInfo> info = row.get<GTSkelanFileInfo>();
  onClick(row, [self = Ref(this), info] { self->OnSkelanItemClick(0, info); });
  const std::string number = std::to_string(index + 1);
  row.setName(number);
  info->index = index;
  info->skelanPath = skelanFilesData->skelanPaths.at(index);
  // "Assets/fx/hero.prefab" gives "hero", which the first row shows as "1.hero".
  info->skelanName = std::filesystem::path(info->skelanPath).stem();
  info->txName->setText(number + "." + info->skelanName);
  info->bg->setColor(index == selectFileIndex ? selectTabColor : leftBarColor);
}

void GTSkelanViewMgr::OnDrag() {
  // Recolours the rows that exist now; those refreshed later get their colour by the same rule in
  // RefreshLoopSkelanEvent().
  for (auto* row : shownRows<GTSkelanFileInfo>(loopSkelanList)) {
    row->bg->setColor(row->index == selectFileIndex ? selectTabColor : leftBarColor);
  }
}

void GTSkelanViewMgr::OnSkelanItemClick(int32_t, GTSkelanFileInfo* item) {
  if (!item) return;
  selectSkelanName->setText(item->skelanName);
  selectSkelanPath->setText(replaceAll(item->skelanPath, "Assets/", ""));
  // Before OnDrag(), which colours the rows by it.
  selectFileIndex = item->index;
  OnDrag();
  // Keeps onUpdate() from starting animations of the former object while the new one loads.
  stopTick = true;
  skelanLoading->setActive(true);
  // An object that was chosen before may arrive after this one.
  const int32_t choice = ++choice_;
  ResourceManager::Instance()
      ->GetAsset<SceneObject>(item->skelanPath, kOwner)
      ->OnPromiseEvent(
          [self = Ref(this), choice](const Ref<SceneObject>& asset) {
            // Choosing A and then B numbers them 1 and 2. If A arrives late, its 1 no longer
            // equals choice_ and it is dropped. The component itself may also be gone by then.
            if (self && choice == self->choice_) self->OnSkelanLoaded(asset);
          },
          [path = item->skelanPath](const Failure&) {
            D::LogError("Load skelan failed: " + path);
          });
}

void GTSkelanViewMgr::OnSkelanLoaded(const SceneObject* asset) {
  destroy(selectSkelanGo);
  selectSkelanGo = copy(asset, displayParent);
  selectSkelanGo->setActive(true);
  // Read while the copy still has the layer it came with, since OnSkelanAniClick() moves it to
  // UIFX. The scale below depends on it.
  selectSkelanLayer = selectSkelanGo->layer();
  Transform& place = selectSkelanGo->transform();
  // The copy brings the place and rotation of its source, which could put it out of view.
  place.setLocalPosition(Vec3(0));
  place.setLocalRotation(Quat(1, 0, 0, 0));
  // What stands in the scene is made in metres, a canvas counts pixels.
  place.setLocalScale(Vec3(selectSkelanLayer == LayerDefine::Default ? 100 : 1));
  skelanLoading->setActive(false);

  // The entries point to nodes of the object destroyed above.
  skelanDetails.clear();
  // Makes one entry for each animation, not for each skeleton: two skeletons with three animations
  // each give six. A skeleton without data is passed over.
  auto list = [&]<class Skeleton>(const std::vector<Skeleton*>& skeletons, GTEnumSkType type) {
    for (Skeleton* skeleton : skeletons) {
      if (!skeleton->data()) continue;
      for (auto& animation : skeleton->data()->animations) {
        skelanDetails.push_back({&skeleton->object(), animation.name, type});
      }
    }
  };
  // Canvas skeletons come first, then those of the world. This order gives the animations their
  // indices, and so the order of playing in turn.
  list(selectSkelanGo->getAllBelow<CanvasSkeleton>(Search::InactiveToo),
       GTEnumSkType::eSkeletonGraphic);
  list(selectSkelanGo->getAllBelow<WorldSkeleton>(Search::InactiveToo),
       GTEnumSkType::eSkeletonAnimation);
  totalAniLen = static_cast<int32_t>(skelanDetails.size());
  // Equal indices make the first animation due at the next update.
  curPlayAniIdx = nextPlayAniIdx = 0;
  loopAniList->notifyCallback->UpdateListItem = [this](BetterListItemViewsHolder* view) {
    refreshAnimation(view->GetItemIndex(), *view->Root());
  };
  loopAniList->Fill(totalAniLen);
  // Last, when the list and the indices belong to the new object.
  stopTick = false;
}

// --- Animations ---

void GTSkelanViewMgr::refreshAnimation(int32_t index, SceneObject& row) {
  const Ref<GTSkelanAniInfo> info = row.get<GTSkelanAniInfo>();
  onClick(row, [self = Ref(this), info] { self->OnSkelanAniClick(info); });
  const GTSkelanDetail& detail = skelanDetails.at(index);
  row.setName(detail.aniName);
  info->index = index;
  info->skelanNode = detail.skelanNode;
  info->aniName = detail.aniName;
  info->type = detail.type;
  info->txName->setText(detail.aniName);
  info->bg->setColor(index == curPlayAniIdx ? selectTabColor : rightTabColor);
}

void GTSkelanViewMgr::onUpdate() {
  // With both at 2, animation 2 is due. Raising the second to 3 keeps it from being started again
  // in the next frame.
  if (stopTick || curPlayAniIdx != nextPlayAniIdx) return;
  // Before the click: what it plays may end at once.
  ++nextPlayAniIdx;
  for (auto* row : shownRows<GTSkelanAniInfo>(loopAniList)) {
    // Goes through the button so that an automatic start does exactly what a tester's click does.
    if (row->index == curPlayAniIdx) return row->object().get<Button>()->click->raise();
  }
}

void GTSkelanViewMgr::OnSkelanAniClick(GTSkelanAniInfo* item) {
  if (!selectSkelanGo || !item || !item->skelanNode) return;
  const int32_t index = curPlayAniIdx = item->index;
  // A click by hand comes without onUpdate(), so the indices must be set apart here too, or the
  // animation would start a second time.
  nextPlayAniIdx = index + 1;
  for (auto* row : shownRows<GTSkelanAniInfo>(loopAniList)) {
    row->bg->setColor(row->index == index ? selectTabColor : rightTabColor);
  }
  selectSkelanGo->setLayer(LayerDefine::UIFX);
  item->skelanNode->setLayer(LayerDefine::UIFX);
  // The search took in inactive skeletons, so this node may still be switched off.
  item->skelanNode->setActive(true);
  // Other skeletons of the object may still be playing: only the end of this one counts.
  auto completed = [self = Ref(this), preview = selectSkelanGo, index] {
    // The end counts only while playing in turn, for the object still on display and the animation
    // still current.
    if (!self || self->optionType != GTEnumSkPlayType::eInTurnPlay ||
        self->selectSkelanGo != preview || self->curPlayAniIdx != index) {
      return;
    }
    // With three animations, index 2 is followed by (2 + 1) % 3 = 0. Setting both indices alike
    // only marks the next one as due; onUpdate() starts it.
    self->curPlayAniIdx = self->nextPlayAniIdx = (index + 1) % std::max(self->totalAniLen, 1);
  };
  // Loops in loop mode only. The mode is read here, at the start, so a change of it needs the
  // replay that OnToggleChanged() asks for.
  SG_PlayAnimation(item->type, item->skelanNode, item->aniName, 0,
                   optionType == GTEnumSkPlayType::eLoopPlay, completed);
}

void GTSkelanViewMgr::SG_PlayAnimation(GTEnumSkType type, SceneObject* go,
                                       const std::string& animationName, int32_t trackIndex,
                                       bool bLoop, const Callback<void()>& completeCB) {
  // Only skeletons of the world need this: their renderer is given the sorting of a canvas on the
  // displayed object.
  if (type == GTEnumSkType::eSkeletonAnimation && selectSkelanGo) {
    selectSkelanGo->getOrAdd<FXComponentLaunch>();
    // Added at the first such animation of an object; later ones find it there.
    if (!selectSkelanGo->get<Canvas>()) {
      auto* canvas = selectSkelanGo->add<Canvas>();
      canvas->setOwnSorting(true);
      canvas->setSortingLayerName("MainUI");
      canvas->setSortingOrder(110);
    }
    // In front of the window that it is shown in.
    if (auto* renderer = go->get<Renderer>()) {
      const auto* canvas = selectSkelanGo->get<Canvas>();
      renderer->sortingLayer = canvas->sortingLayer();
      renderer->sortingOrder = canvas->sortingOrder();
    }
  }
  SkelanManager::Play(go, animationName, completeCB, bLoop, trackIndex);
}

void GTSkelanViewMgr::OnToggleChanged(bool isOn, int32_t index) {
  // Switching a toggle off leaves no mode, so what is playing ends without a successor.
  optionType = isOn ? static_cast<GTEnumSkPlayType>(index) : GTEnumSkPlayType::eNone;
  if (isOn) nextPlayAniIdx = curPlayAniIdx;  // plays it again
}

// --- Descriptions ---

void GTSkelanFilesData::describe(Class<GTSkelanFilesData>& c) {
  c.name("GTSkelanFilesData").base<Asset>();
  c.fields<&GTSkelanFilesData::dirs, &GTSkelanFilesData::skelanPaths>();
}

void GTSkelanFileInfo::describe(Class<GTSkelanFileInfo>& c) {
  c.name("GTSkelanFileInfo").base<Component>();
  // The other members are not described, because RefreshLoopSkelanEvent() fills them for each row.
  c.fields<&GTSkelanFileInfo::bg, &GTSkelanFileInfo::txName>();
}

void GTSkelanAniInfo::describe(Class<GTSkelanAniInfo>& c) {
  c.name("GTSkelanAniInfo").base<Component>();
  // Here too the rest is filled in by code, in refreshAnimation().
  c.fields<&GTSkelanAniInfo::bg, &GTSkelanAniInfo::txName>();
}

void GTSkelanViewMgr::describe(Class<GTSkelanViewMgr>& c) {
  using M = GTSkelanViewMgr;
  c.name("GTSkelanViewMgr").base<Component>();
  c.fields<&M::skelanFilesData, &M::loopSkelanList, &M::loopAniList, &M::skelanItem, &M::aniItem,
           &M::selectSkelanName, &M::selectSkelanPath, &M::skelanLoading, &M::options,
           &M::displayParent, &M::leftBarColor, &M::rightTabColor, &M::selectTabColor>();
  c.methods<&M::OnSkelanItemClick, &M::OnSkelanAniClick, &M::OnDrag>();
}

}  // namespace kvrn
