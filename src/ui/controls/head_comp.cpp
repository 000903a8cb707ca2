#include "ui/controls/head_comp.h"

#include "core/global_switch_manager.h"
#include "engine/base/hash.h"
#include "engine/canvas/canvas.h"
#include "resources/resource_manager.h"
#include "ui/lists/rect_clip_sync.h"

namespace kvrn {

HeadComp::HeadComp() {
  if (auto& fix = constructorHotfix<HeadComp>) fix(this);
}

void HeadComp::SetOwnerId(const Value& wndOwnerId) {
  if (auto& fix = hotfix<&HeadComp::SetOwnerId>) return fix(this, wndOwnerId);
  const Value old = std::exchange(OwnerId, wndOwnerId.toText() + "_" + newGuid());
  if (!old.isNone()) ResourceManager::Instance()->DestroyOrCancelAllAsset(old);
}

void HeadComp::SetWndCanvas(engine::Canvas* canvas) {
  if (auto& fix = hotfix<&HeadComp::SetWndCanvas>) return fix(this, canvas);
  Canvas = canvas;
}

void HeadComp::SetVisableInMask(bool mask) {
  if (auto& fix = hotfix<&HeadComp::SetVisableInMask>) return fix(this, mask);
  VisiableInMask = mask;
}

void HeadComp::SetRectClipSync(RectClipSync* clipSync) {
  if (auto& fix = hotfix<&HeadComp::SetRectClipSync>) return fix(this, clipSync);
  ClipSync = clipSync;
}

void HeadComp::InitComponent() {
  if (auto& fix = hotfix<&HeadComp::InitComponent>) return fix(this);
  if (!GlobalSwitchManager::TURN_ON_MODULE_HEADCOMP_SWITCHER) return;
  isMarkDestroy = false;
  if (HeadCompManager::Inst) view = copy(HeadCompManager::Inst->Template, &transform());
}

void HeadComp::ResetResources() {
  if (auto& fix = hotfix<&HeadComp::ResetResources>) return fix(this);
  if (!OwnerId.isNone()) ResourceManager::Instance()->DestroyOrCancelAllAsset(OwnerId);
}

void HeadComp::DestroySelf() {
  if (auto& fix = hotfix<&HeadComp::DestroySelf>) return fix(this);
  isMarkDestroy = true;
  destroy(view);
  destroy(this);
}

bool HeadComp::IsMarkDestroy() {
  if (auto& fix = hotfix<&HeadComp::IsMarkDestroy>) return fix(this);
  return isMarkDestroy;
}

void HeadComp::onDestroyed() {
  isMarkDestroy = true;
  if (!OwnerId.isNone()) ResourceManager::Instance()->DestroyOrCancelAllAsset(OwnerId);
}

void HeadCompManager::describe(Class<HeadCompManager>& c) {
  c.name("HeadCompManager").base<Component>();
  c.field<&HeadCompManager::Inst>();
  c.field<&HeadCompManager::Template>();
}

void HeadComp::describe(Class<HeadComp>& c) {
  c.name("HeadComp").base<Component>();
  // A copy of the object holds no assets.
  c.field<&HeadComp::OwnerId>().stored(false);
  c.field<&HeadComp::Canvas>();
  c.field<&HeadComp::VisiableInMask>();
  c.field<&HeadComp::ClipSync>();
  c.method<&HeadComp::SetOwnerId>();
  c.method<&HeadComp::SetWndCanvas>();
  c.method<&HeadComp::SetVisableInMask>();
  c.method<&HeadComp::SetRectClipSync>();
  c.method<&HeadComp::InitComponent>();
  c.method<&HeadComp::ResetResources>();
  c.method<&HeadComp::DestroySelf>();
  c.method<&HeadComp::IsMarkDestroy>();
}

}  // namespace kvrn
