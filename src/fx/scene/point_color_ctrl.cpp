/*
 * Keeps a colour and an unlock progress for each point of a map image and sends both lists to the
 * image's material. The setters change the lists, and the Update methods send them whole.
 * StartPlayUnlockAni picks a point's way, onUpdate moves the progress along its parts, and
 * enterPart steps from one part to the next until the callback is due.
 */
#include "fx/scene/point_color_ctrl.h"

#include "engine/canvas/image.h"
#include "engine/frame/clock.h"
#include "engine/render/material.h"

namespace kvrn {

void PointColorCtrl::onCreated() {
  if (!_attachImage) _attachImage = object().get<Image>();
  if (_attachImage) mMat = _attachImage->material();
  // They hold what it was told before it was first shown.
  UpdateColorArray();
  UpdateUnlockProgressArray();
}

// --- Lists ---

void PointColorCtrl::InitArrays() {
  // Brings both lists back to full length, all white and unlocked, whatever they held before.
  mColorList.assign(kMaxColorArrayCount, kWhite);
  mUnlockUProgressList.assign(kMaxColorArrayCount, kUnlocked);
  UpdateColorArray();
  UpdateUnlockProgressArray();
}

void PointColorCtrl::UpdateColorArray() {
  // Without a material the lists still keep their values, and onCreated sends them later.
  if (!mMat) return;
  std::vector<Vec4> colors;
  for (Color color : mColorList) colors.push_back(toVec4(color));
  mMat->setVectors("_ColorArray", std::move(colors));
}

void PointColorCtrl::UpdateUnlockProgressArray() {
  if (mMat) mMat->setNumbers("_UnlockProgressArray", mUnlockUProgressList);
}

void PointColorCtrl::SetColorIndex(int32_t idx, Color color, bool immediatelyUpdateMat) {
  if (idx >= 0 && idx < std::ssize(mColorList)) mColorList[idx] = color;
  // Pass false to change several points and then send them with one UpdateColorArray.
  if (immediatelyUpdateMat) UpdateColorArray();
}

void PointColorCtrl::SetUnlockProgressAtIndex(int32_t idx, float value, bool immediatelyUpdateMat) {
  if (idx >= 0 && idx < std::ssize(mUnlockUProgressList)) mUnlockUProgressList[idx] = value;
  if (immediatelyUpdateMat) UpdateUnlockProgressArray();
}

// --- Unlocking ---

void PointColorCtrl::StartPlayUnlockAni(int32_t idx, float unlockSpeed,
                                        const Callback<void(int32_t)>& onFinishPlayUnlockAni) {
  if (idx < 0 || idx >= std::ssize(mUnlockUProgressList)) return;
  auto way = std::ranges::find(ItemRectList, idx, &PointColorItemRectList::Idx);
  // A point with no way leaves a running animation and its callback untouched, as nothing has been
  // changed yet.
  if (way == ItemRectList.end()) return;
  UnlockAniSpeed = unlockSpeed;
  UnlockIdx = idx;
  OnFinishPlayUnlockAni = onFinishPlayUnlockAni;
  IsUnlocking = true;
  // A copy, so the progress made here does not alter the list and the same point can be played
  // again from its start.
  CrtUnlockItemRect = *way;
  // With no parts at all this unlocks the point and calls back at once, before the method returns.
  enterPart(0);
}

void PointColorCtrl::onUpdate() {
  if (!IsUnlocking) return;
  auto& [idx, parts, part, progress] = CrtUnlockItemRect;
  // With parts 0 to 0.3 and 0.5 to 1 at speed 0.5, the first takes 0.6 seconds, then the progress
  // jumps to 0.5, and the second takes 1 second. The frame that reaches 1 writes kUnlocked
  // instead.
  progress += engine::clock().frameTime() * UnlockAniSpeed;
  if (part < std::ssize(parts) && progress < parts[part].MaxX) {
    SetUnlockProgressAtIndex(UnlockIdx, progress, true);
  } else {
    enterPart(part + 1);
  }
}

// Starts a part at its MinX, dropping what the last frame overshot. Past the last part it writes
// kUnlocked, before the callback is called, so the callback already finds the point unlocked.
void PointColorCtrl::enterPart(int32_t part) {
  auto& way = CrtUnlockItemRect;
  way.mAreaRangeIdx = part;
  const bool isThere = part < std::ssize(way.ItemRectList);
  if (isThere) way.mUnlockProgress = way.ItemRectList[part].MinX;
  SetUnlockProgressAtIndex(UnlockIdx, isThere ? way.mUnlockProgress : kUnlocked, true);
  if (!isThere) InvokeOnFinishAction();
}

// When called from outside during an animation, this ends it early and leaves the point at the
// progress last written.
void PointColorCtrl::InvokeOnFinishAction() {
  IsUnlocking = false;  // the callback may start the next one
  OnFinishPlayUnlockAni(UnlockIdx);
}

// --- Descriptions ---

void PointColorCtrl::PointColorItemRect::describe(Class<PointColorItemRect>& c) {
  c.name("PointColorCtrl.PointColorItemRect").constructor<>();
  c.constructor<[](float minX, float maxX) { return PointColorItemRect{minX, maxX}; }>();
  c.fields<&PointColorItemRect::MinX, &PointColorItemRect::MaxX>();
}

void PointColorCtrl::PointColorItemRectList::describe(Class<PointColorItemRectList>& c) {
  c.name("PointColorCtrl.PointColorItemRectList").constructor<>();
  c.constructor<[](int32_t idx, const std::vector<PointColorItemRect>& itemRectList) {
    return PointColorItemRectList{idx, itemRectList};
  }>();
  c.fields<&PointColorItemRectList::Idx, &PointColorItemRectList::ItemRectList>();
  // The running position is not stored; enterPart sets it anew whenever an animation starts.
  c.field<&PointColorItemRectList::mAreaRangeIdx>().stored(false);
  c.field<&PointColorItemRectList::mUnlockProgress>().stored(false);
}

void PointColorCtrl::describe(Class<PointColorCtrl>& c) {
  c.name("PointColorCtrl").base<Component>();
  c.fields<&PointColorCtrl::kMaxColorArrayCount, &PointColorCtrl::_attachImage>();
  c.field<&PointColorCtrl::mMat>().stored(false);
  c.field<&PointColorCtrl::mColorList>().stored(false);
  c.field<&PointColorCtrl::mUnlockUProgressList>().stored(false);
  c.field<&PointColorCtrl::ItemRectList>();
  c.field<&PointColorCtrl::UnlockIdx>().stored(false);
  c.field<&PointColorCtrl::IsUnlocking>().stored(false);
  c.field<&PointColorCtrl::UnlockAniSpeed>();
  c.field<&PointColorCtrl::CrtUnlockItemRect>().stored(false);
  c.field<&PointColorCtrl::OnFinishPlayUnlockAni>().stored(false);
  c.methods<&PointColorCtrl::InitArrays, &PointColorCtrl::SetColorIndex,
            &PointColorCtrl::SetUnlockProgressAtIndex, &PointColorCtrl::UpdateColorArray,
            &PointColorCtrl::UpdateUnlockProgressArray, &PointColorCtrl::StartPlayUnlockAni,
            &PointColorCtrl::InvokeOnFinishAction>();
}

}  // namespace kvrn
