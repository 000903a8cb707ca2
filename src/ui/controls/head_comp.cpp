/*
 * Builds a player's head from a shared template and keeps the ids of what it shows: picture,
 * medal, VIP mark, frame, frame effect and title. InitComponent copies the template, findParts
 * looks up its parts, and layOut fits them to this object's size. The loading is left to scripts:
 * Set methods store values, Update methods notify the scripts, and Replace methods do both.
 * LoadWithCallback awaits all parts, which OneLoadSucc ticks off one by one. OwnerId ties loaded
 * assets to this head, so that the release at the end can find them.
 */
#include "ui/controls/head_comp.h"

#include "core/global_switch_manager.h"
#include "core/script/lua_notify_handler.h"
#include "engine/base/hash.h"
#include "engine/canvas/canvas.h"
#include "engine/canvas/image.h"
#include "engine/render/textures/texture.h"
#include "fx/effect_mgr.h"
#include "resources/resource_manager.h"
#include "ui/lists/components_below.h"
#include "ui/lists/rect_clip_sync.h"
#include "ui/manager/elements.h"
#include "ui/manager/ui_manager.h"

namespace kvrn {

HeadComp::HeadComp() {
  if (auto& fix = constructorHotfix<HeadComp>) fix(this);
}

// --- Setting up ---

void HeadComp::SetOwnerId(const Value& wndOwnerId) {
  if (auto& fix = hotfix<&HeadComp::SetOwnerId>) return fix(this, wndOwnerId);
  // Has to happen while OwnerId still names the old owner, since the assets are released by that
  // id.
  if (ENABLE_CLEAN_UP_OWNERID && !OwnerId.isNone()) ResetResources();
  // The fresh id keeps heads with the same window apart: two heads of "Rank" get different owners,
  // so releasing one leaves the other's assets alone.
  OwnerId = wndOwnerId.toText() + "_" + newGuid();
}

void HeadComp::InitComponent() {
  if (auto& fix = hotfix<&HeadComp::InitComponent>) return fix(this);
  if (!GlobalSwitchManager::TURN_ON_MODULE_HEADCOMP_SWITCHER) return;
  // Makes a component that is used again after a release go through the full release the next
  // time; see onReleased.
  isMarkDestroy = false;
  // Without a manager there is no template to copy, and layOut runs only if a view is already
  // there.
  if (HeadCompManager::Inst) view = copy(HeadCompManager::Inst->Template, &transform());
  if (view) layOut();
}

void HeadComp::findParts() {
  auto object = [](SceneObject* root, const char* path) {
    return UIManager::Motor_FindQGUIGameObject(root, path);
  };
  auto image = [](SceneObject* root, const char* path) {
    return _Motor_GetQGUIElement<Image>(root, path);
  };
  ImgHead = image(view, "");
  Barrier = image(view, "Barrier");
  HighLight = image(view, "HighLight");
  ScrollRootGo = object(view, "Head_Roll_New");
  DynamicHeadRoot = object(view, "Comp_DynamicHeadRoot");
  // Not every template has these.
  auto anchor = [this](const char* path) {
    Transform* found = view->transform().find(path);
    return found ? &found->object() : nullptr;
  };
  WTAFXPoint = anchor("WTAFXPoint");
  WTAOutFXPoint = anchor("WTAOutFXPoint");
  OrnamentRootGo = object(view, "OrnamentRoot");
  // The parts from here on lie below the ornament root. Without it they keep the values they had,
  // which may be null, so the code that uses them tests for that.
  if (!OrnamentRootGo) return;
  ImgHeadFrame = image(OrnamentRootGo, "HeadFrame");
  HeadFrameFxPivot = object(OrnamentRootGo, "HeadFrameEffect");
  MedalGo = object(OrnamentRootGo, "Xunzhang");
  ImgMedal = image(OrnamentRootGo, "Xunzhang/HeadMedal");
  VipGo = object(OrnamentRootGo, "VIP");
  ImgVip = image(OrnamentRootGo, "VIP");
  TitleGo = object(OrnamentRootGo, "Master");
}

// Centres the view on this object, with anchors and pivot in the middle and scale, position and
// rotation neutral, so that nothing is left of the template's own placement. The parts are found
// next, because the scaling after that works on them.
void HeadComp::layOut() {
  RectTransform& rect = view->transform().makeRect();
  for (auto set :
       {&RectTransform::setAnchorMin, &RectTransform::setAnchorMax, &RectTransform::setPivot}) {
    (rect.*set)(Vec2(0.5f));
  }
  rect.setLocalScale(Vec3(1));
  rect.setLocalPosition(Vec3(0));
  rect.setLocalRotation(Quat());
  findParts();

  // The template is made for a head of that width.
  constexpr float kDesignedWidth = 188;
  const Vec2 size = transform().makeRect().size();
  // Only the width counts. A head 94 wide gives 0.5: frame and frame effect shrink to half their
  // scale, and the barrier becomes 100 by 100.
  const float factor = size.x / kDesignedWidth;
  rect.setSize(size);
  // Multiplies the scale the part already has: 1.2 in the template becomes 0.6 with a factor of
  // 0.5. It is meant for a fresh copy, as a second run on the same view would shrink the part
  // again.
  auto scale = [&](Transform& part) { part.setLocalScale(part.localScale() * factor); };
  if (ImgHeadFrame) scale(ImgHeadFrame->transform());
  if (HeadFrameFxPivot) scale(HeadFrameFxPivot->transform());
  if (Barrier) Barrier->transform().rect()->setSize(Vec2(200 * factor));

  // A clip area given through SetRectClipSync takes precedence over one found among the parents.
  if (!ClipSync) ClipSync = GetComponentFromParent<RectClipSync>(&object());
  if (DynamicHeadRoot) DynamicHeadRoot->setActive(false);
  // Comes last, because the scripts get the whole head and may use any part of it, which by now is
  // found and sized.
  updateAll();
}

// --- What it shows ---

void HeadComp::SetWndCanvas(engine::Canvas* canvas) {
  if (auto& fix = hotfix<&HeadComp::SetWndCanvas>) return fix(this, canvas);
  Canvas = canvas;
}
void HeadComp::SetVisableInMask(const Value& mask) {
  if (auto& fix = hotfix<&HeadComp::SetVisableInMask>) return fix(this, mask);
  VisiableInMask = mask;
}
void HeadComp::SetRectClipSync(RectClipSync* clipSync) {
  if (auto& fix = hotfix<&HeadComp::SetRectClipSync>) return fix(this, clipSync);
  ClipSync = clipSync;
}
void HeadComp::SetLoadCallback(const Callback<void()>& callback) {
  if (auto& fix = hotfix<&HeadComp::SetLoadCallback>) return fix(this, callback);
  headLoadCallback = callback;
}
void HeadComp::SetTitleLoadCallback(const Callback<void(SceneObject*)>& callback) {
  if (auto& fix = hotfix<&HeadComp::SetTitleLoadCallback>) return fix(this, callback);
  TitleLoadCallback = callback;
}
// Like the other setters, this stores values and changes nothing on the screen; the matching
// Update method does that. Values set before InitComponent are not lost, since layOut updates
// everything at the end.
void HeadComp::SetHeadImage(int32_t headImage, const std::string& imageUrl) {
  if (auto& fix = hotfix<&HeadComp::SetHeadImage>) return fix(this, headImage, imageUrl);
  HeadImage = headImage;
  ImageUrl = imageUrl;
}
void HeadComp::SetMedal(int32_t medalId) {
  if (auto& fix = hotfix<&HeadComp::SetMedal>) return fix(this, medalId);
  MedalId = medalId;
}
void HeadComp::SetVip(int32_t vipLevel, int32_t vipHideFlag) {
  if (auto& fix = hotfix<&HeadComp::SetVip>) return fix(this, vipLevel, vipHideFlag);
  VipLevel = vipLevel;
  VipHideFlag = vipHideFlag;
}
void HeadComp::SetHeadFrame(int32_t headFrameId) {
  if (auto& fix = hotfix<&HeadComp::SetHeadFrame>) return fix(this, headFrameId);
  HeadFrameId = headFrameId;
}
void HeadComp::SetHeadFrameEffect(int32_t headFrameEffectId) {
  if (auto& fix = hotfix<&HeadComp::SetHeadFrameEffect>) return fix(this, headFrameEffectId);
  HeadFrameEffectId = headFrameEffectId;
}
void HeadComp::SetTitleId(int32_t titleId) {
  if (auto& fix = hotfix<&HeadComp::SetTitleId>) return fix(this, titleId);
  TitleId = titleId;
}
void HeadComp::SetMedalLayerOffset(int32_t offset) {
  if (auto& fix = hotfix<&HeadComp::SetMedalLayerOffset>) return fix(this, offset);
  MedalLayerOffset = offset;
}
void HeadComp::SetVipLayerOffset(int32_t offset) {
  if (auto& fix = hotfix<&HeadComp::SetVipLayerOffset>) return fix(this, offset);
  VipLayerOffset = offset;
}
void HeadComp::SetTitleLayerOffset(int32_t offset) {
  if (auto& fix = hotfix<&HeadComp::SetTitleLayerOffset>) return fix(this, offset);
  TitleLayerOffset = offset;
}

// The scripts may do what they like to the head.
template <auto notification>
void HeadComp::update(bool isOn) {
  // Without a view the notification is dropped, which layOut makes up for once there is one. A
  // part that is switched off still has its values stored; just the scripts don't hear of it.
  if (isOn && view) notifyGuarded<notification>(this);
}

void HeadComp::UpdateHeadMedal() {
  if (auto& fix = hotfix<&HeadComp::UpdateHeadMedal>) return fix(this);
  update<&LuaNotifyHandler::UpdateHeadMedal>(
      GlobalSwitchManager::TURN_ON_MODULE_HEADCOMP_MEDAL_SWITCHER);
}
void HeadComp::UpdateHeadImage() {
  if (auto& fix = hotfix<&HeadComp::UpdateHeadImage>) return fix(this);
  update<&LuaNotifyHandler::UpdateHeadImage>(
      GlobalSwitchManager::TURN_ON_MODULE_HEADCOMP_HEADIMAGE_SWITCHER);
}
void HeadComp::UpdateVip() {
  if (auto& fix = hotfix<&HeadComp::UpdateVip>) return fix(this);
  update<&LuaNotifyHandler::UpdateVip>(GlobalSwitchManager::TURN_ON_MODULE_HEADCOMP_VIP_SWITCHER);
}
void HeadComp::UpdateHeadFrame() {
  if (auto& fix = hotfix<&HeadComp::UpdateHeadFrame>) return fix(this);
  update<&LuaNotifyHandler::UpdateHeadFrame>(
      GlobalSwitchManager::TURN_ON_MODULE_HEADCOMP_HEADFRAME_SWITCHER);
}
void HeadComp::UpdateHeadFrameEffect() {
  if (auto& fix = hotfix<&HeadComp::UpdateHeadFrameEffect>) return fix(this);
  update<&LuaNotifyHandler::UpdateHeadFrameEffect>(
      GlobalSwitchManager::TURN_ON_MODULE_HEADCOMP_HEADFRAMEEFFECT_SWITCHER);
}
void HeadComp::UpdateTitleInfo() {
  if (auto& fix = hotfix<&HeadComp::UpdateTitleInfo>) return fix(this);
  update<&LuaNotifyHandler::UpdateTitleInfo>(
      GlobalSwitchManager::TURN_ON_MODULE_HEADCOMP_TITLE_SWITCHER);
}

void HeadComp::updateAll() {
  UpdateHeadMedal();
  UpdateHeadImage();
  UpdateVip();
  UpdateHeadFrame();
  UpdateHeadFrameEffect();
  UpdateTitleInfo();
}

// Goes through the two public methods, so a hotfix of either takes effect here as well. The other
// Replace methods work the same way.
void HeadComp::ReplaceHeadImage(int32_t headImage, const std::string& imageUrl) {
  if (auto& fix = hotfix<&HeadComp::ReplaceHeadImage>) return fix(this, headImage, imageUrl);
  SetHeadImage(headImage, imageUrl);
  UpdateHeadImage();
}
void HeadComp::ReplaceMedal(int32_t medalId) {
  if (auto& fix = hotfix<&HeadComp::ReplaceMedal>) return fix(this, medalId);
  SetMedal(medalId);
  UpdateHeadMedal();
}
void HeadComp::ReplaceVip(int32_t vipLevel, int32_t vipHideFlag) {
  if (auto& fix = hotfix<&HeadComp::ReplaceVip>) return fix(this, vipLevel, vipHideFlag);
  SetVip(vipLevel, vipHideFlag);
  UpdateVip();
}
void HeadComp::ReplaceHeadFrame(int32_t headFrameId) {
  if (auto& fix = hotfix<&HeadComp::ReplaceHeadFrame>) return fix(this, headFrameId);
  SetHeadFrame(headFrameId);
  UpdateHeadFrame();
}
void HeadComp::ReplaceHeadFrameEffect(int32_t headFrameEffectId) {
  if (auto& fix = hotfix<&HeadComp::ReplaceHeadFrameEffect>) return fix(this, headFrameEffectId);
  SetHeadFrameEffect(headFrameEffectId);
  UpdateHeadFrameEffect();
}
void HeadComp::ReplaceTitleInfo(int32_t titleId) {
  if (auto& fix = hotfix<&HeadComp::ReplaceTitleInfo>) return fix(this, titleId);
  SetTitleId(titleId);
  UpdateTitleInfo();
}
void HeadComp::ReplaceTitleInfo_Ex(int32_t titleId, const Callback<void(SceneObject*)>& callback) {
  if (auto& fix = hotfix<&HeadComp::ReplaceTitleInfo_Ex>) return fix(this, titleId, callback);
  // Set before the update, since the scripts may need the callback as soon as they are notified.
  // It stays set for later changes of the title.
  SetTitleLoadCallback(callback);
  ReplaceTitleInfo(titleId);
}

// Stores all values, marks the parts that need no loading as done and then updates everything.
// With medal 3, VIP level 5 hidden by flag 1, and 0 for frame, frame effect and title, only the
// medal and the head are awaited.
void HeadComp::LoadWithCallback(int32_t medalId, int32_t headImage, const std::string& imageUrl,
                                int32_t vipLevel, int32_t vipHideFlag, int32_t headFrameId,
                                int32_t headFrameEffectId, int32_t titleId,
                                const Callback<void()>& loadSucc) {
  if (auto& fix = hotfix<&HeadComp::LoadWithCallback>) {
    return fix(this, medalId, headImage, imageUrl, vipLevel, vipHideFlag, headFrameId,
               headFrameEffectId, titleId, loadSucc);
  }
  SetLoadCallback(loadSucc);
  SetMedal(medalId);
  SetHeadImage(headImage, imageUrl);
  SetVip(vipLevel, vipHideFlag);
  SetHeadFrame(headFrameId);
  SetHeadFrameEffect(headFrameEffectId);
  SetTitleId(titleId);
  // What has nothing to load is there. The head always has.
  loadState = {{Medal, MedalId == 0},
               {Head, false},
               {Frame, HeadFrameId == 0},
               {FrameEffect, HeadFrameEffectId == 0},
               {Vip, VipLevel == 0 || VipHideFlag == 1},
               {Title, TitleId == 0}};
  // The states have to be in place before this: a script may report a part from within the update,
  // and filling the table afterwards would wipe that report out.
  updateAll();
}

// Ticks off one part and calls the callback once none is open. After LoadWithCallback this can't
// happen before the head itself is reported, as that one always starts as open.
void HeadComp::OneLoadSucc(int32_t part) {
  if (auto& fix = hotfix<&HeadComp::OneLoadSucc>) return fix(this, part);
  if (part == Head && ImgHead) ImgHead->setEnabled(true);
  loadState[part] = true;
  // The callback is kept after the call, so a later report, such as for a replaced medal, calls it
  // again while all parts are done.
  if (std::all_of(loadState.begin(), loadState.end(), [](auto& one) { return one.second; })) {
    headLoadCallback();
  }
}

void HeadComp::CompSetActive(bool active) {
  if (auto& fix = hotfix<&HeadComp::CompSetActive>) return fix(this, active);
  object().setActive(active);
}
void HeadComp::SetOrnamentRootActive(bool active) {
  if (auto& fix = hotfix<&HeadComp::SetOrnamentRootActive>) return fix(this, active);
  if (OrnamentRootGo) OrnamentRootGo->setActive(active);
}
Image* HeadComp::GetImageHead() {
  if (auto& fix = hotfix<&HeadComp::GetImageHead>) return fix(this);
  return ImgHead;
}

// --- Letting go ---

void HeadComp::ResetResources() {
  // Cleans up and then gives the images the manager's shared materials: a separate one for the
  // head, the empty one for frame, VIP mark and medal. Without a manager it stops after the
  // cleaning.
  if (auto& fix = hotfix<&HeadComp::ResetResources>) return fix(this);
  if (!ENABLE_CLEAN_UP) return;
  CleanUpResources();
  const Ref<HeadCompManager>& heads = HeadCompManager::Inst;
  if (!heads) return;
  if (ImgHead) ImgHead->setMaterial(heads->MaterialPlayerHead);
  for (Image* image : {ImgHeadFrame.get(), ImgVip.get(), ImgMedal.get()}) {
    if (image) image->setMaterial(heads->MaterialEmpty);
  }
}

static void giveBackClipMaterials(SceneObject& object) {
  // Inactive objects are included, because parts that are hidden at the moment can hold clip
  // materials, too.
  forEachBelow<RectClipTracker>(object, Search::InactiveToo,
                                [](RectClipTracker& tracker) { tracker.CleanupMaterials(); });
}

// Lets go of the clip materials below this object, of the assets under OwnerId and of the object's
// effects. The view and its parts stay, so the head can be filled again.
void HeadComp::CleanUpResources() {
  if (auto& fix = hotfix<&HeadComp::CleanUpResources>) return fix(this);
  if (!ENABLE_CLEAN_UP) return;
  giveBackClipMaterials(object());
  releaseAssets();
  CEffectMgr::Inst()->ClearUIFX(&object());
}

void HeadComp::releaseAssets() {
  // With the new pool manager nothing is released by owner here, and a head that never got an
  // owner has no id to release by.
  if (!ENABLE_CLEAN_UP || GlobalSwitchManager::ENABLE_NEW_POOL_MANAGER || OwnerId.isNone()) return;
  ResourceManager::Instance()->DestroyOrCancelAllAsset(OwnerId);
}

// Clears the effects part by part and also hides the dynamic head and the two anchors. The VIP
// mark, the frame and the title stay as active as they were.
void HeadComp::ClearFxHandler() {
  if (auto& fix = hotfix<&HeadComp::ClearFxHandler>) return fix(this);
  auto clear = [](SceneObject* object) {
    if (object) CEffectMgr::Inst()->ClearUIFX(object);
  };
  clear(VipGo);
  if (ImgHeadFrame) clear(&ImgHeadFrame->object());
  clear(HeadFrameFxPivot);
  clear(TitleGo);
  for (const auto& part : {DynamicHeadRoot, WTAFXPoint, WTAOutFXPoint}) {
    clear(part);
    if (part) part->setActive(false);
  }
}

// Touches the clip materials of the medal alone; its assets and effects stay.
void HeadComp::CleanHeadMedal() {
  if (auto& fix = hotfix<&HeadComp::CleanHeadMedal>) return fix(this);
  if (MedalGo) giveBackClipMaterials(*MedalGo);
}

void HeadComp::DestroySelf() {
  if (auto& fix = hotfix<&HeadComp::DestroySelf>) return fix(this);
  // At once: until the frame ends, the object may get another head.
  onReleased();
  // Only the view and this component are destroyed, while the object itself stays. If onReleased
  // is called again on the way, the mark set above limits it to the assets.
  destroy(view);
  destroy(this);
}

// True from the first onReleased until InitComponent runs again, so whoever finishes loading late
// can tell that the head has been given up.
bool HeadComp::IsMarkDestroy() {
  if (auto& fix = hotfix<&HeadComp::IsMarkDestroy>) return fix(this);
  return isMarkDestroy;
}

// The first call does the full release. Further ones, until InitComponent takes the mark back,
// release assets and nothing else.
void HeadComp::onReleased() {
  // What the scripts have asked for since it was given up goes back, too.
  if (std::exchange(isMarkDestroy, true)) return releaseAssets();
  // Dropped first, so that a report arriving from now on no longer reaches whoever was waiting for
  // the head.
  headLoadCallback = nullptr;
  // Called separately because it works even with ENABLE_CLEAN_UP off, when CleanUpResources
  // returns at once.
  ClearFxHandler();
  CleanUpResources();
}

// --- Descriptions ---

void HeadCompManager::describe(Class<HeadCompManager>& c) {
  c.name("HeadCompManager").base<Component>();
  c.fields<&HeadCompManager::Inst, &HeadCompManager::Template, &HeadCompManager::MaterialEmpty,
           &HeadCompManager::MaterialPlayerHead>();
}

void HeadComp::describe(Class<HeadComp>& c) {
  using H = HeadComp;
  c.name("HeadComp").base<Component>();
  c.fields<&H::ENABLE_CLEAN_UP, &H::ENABLE_CLEAN_UP_OWNERID, &H::ImgHead, &H::ImgHeadFrame,
           &H::ImgMedal, &H::ImgVip, &H::Barrier, &H::HighLight, &H::OrnamentRootGo, &H::MedalGo,
           &H::VipGo, &H::TitleGo, &H::ScrollRootGo, &H::HeadFrameFxPivot, &H::WTAFXPoint,
           &H::WTAOutFXPoint, &H::DynamicHeadRoot, &H::HeadImage, &H::ImageUrl, &H::MedalId,
           &H::VipLevel, &H::VipHideFlag, &H::HeadFrameId, &H::HeadFrameEffectId, &H::TitleId,
           &H::MedalLayerOffset, &H::VipLayerOffset, &H::TitleLayerOffset, &H::VisiableInMask,
           &H::Canvas, &H::TitleLoadCallback, &H::HeadImageLoadCallback, &H::LoadinHeadTexFinish,
           &H::ClipSync>();
  // A copy of the object holds no assets.
  c.field<&H::OwnerId>().stored(false);
  c.methods<&H::SetOwnerId, &H::SetWndCanvas, &H::SetVisableInMask, &H::SetRectClipSync,
            &H::SetLoadCallback, &H::SetTitleLoadCallback, &H::SetHeadImage, &H::SetMedal,
            &H::SetVip, &H::SetHeadFrame, &H::SetHeadFrameEffect, &H::SetTitleId,
            &H::SetMedalLayerOffset, &H::SetVipLayerOffset, &H::SetTitleLayerOffset,
            &H::InitComponent, &H::UpdateHeadMedal, &H::UpdateHeadImage, &H::UpdateVip,
            &H::UpdateHeadFrame, &H::UpdateHeadFrameEffect, &H::UpdateTitleInfo,
            &H::ReplaceHeadImage, &H::ReplaceMedal, &H::ReplaceVip, &H::ReplaceHeadFrame,
            &H::ReplaceHeadFrameEffect, &H::ReplaceTitleInfo, &H::ReplaceTitleInfo_Ex,
            &H::LoadWithCallback, &H::OneLoadSucc, &H::CompSetActive, &H::SetOrnamentRootActive,
            &H::GetImageHead, &H::ResetResources, &H::CleanUpResources, &H::ClearFxHandler,
            &H::CleanHeadMedal, &H::DestroySelf, &H::IsMarkDestroy>();
  c.state<&HeadComp::view, &HeadComp::loadState, &HeadComp::headLoadCallback,
          &HeadComp::isMarkDestroy>();
}

}  // namespace kvrn
