/*
 * Uncovers a card by giving the cover's material the points where it was scratched. While the
 * state is eStart or eErasing, onUpdate either lets touchState follow the finger or takes the next
 * step along the preset points. Points are kept in a Path, whose index counts steps, two for each
 * vector, and the number of vectors in use goes to the cover and the masks alike. ResetEraserState
 * sizes and empties that list before a new round. The second class keeps the preset way apart from
 * the finger's stroke and can fade the cover out.
 */
#include "ui/controls/ui_eraser_texture.h"

#include "engine/canvas/image.h"
#include "engine/device/input.h"
#include "engine/render/camera.h"
#include "engine/render/material.h"
#include "fx/scene/main_camera.h"
#include "ui/controls/scratch_card_touch_state.h"
#include "ui/controls/scratch_mask_pool.h"
#include "ui/manager/ui_manager.h"

namespace kvrn {

// --- The cover ---

Material* UIEraserTexture::cover() const {
  Material* material = m_ScratchImg ? m_ScratchImg->material() : nullptr;
  // The default material is shared, so it counts as none: values written for one card would reach
  // other graphics that use it.
  return material == Graphic::defaultMaterial() ? nullptr : material;
}

void UIEraserTexture::tellMasks(int32_t count) {
  for (Material* material : maskMat) {
    if (material) material->setNumber("_ScratchPointNum", static_cast<float>(count));
  }
}

void UIEraserTexture::clear(Path& path) const {
  // The list has its full length from the start, so the material gets an array of the same size
  // with every new point. A maxCount of 1500 gives 1000 vectors, a negative one gives none.
  path.points.assign(std::clamp(maxCount, 0, 1000), Vec4(0));
  path.index = 0;
}

void UIEraserTexture::SetState(int32_t iState) {
  m_CurState = static_cast<EraserState>(iState);
  if (m_CurState == EraserState::eStart) ResetEraserState();
}

void UIEraserTexture::ResetEraserState() {
  // Cleared first, so that the zeros passed on below replace the points of the last round in the
  // material.
  clear(stroke_);
  if (Material* material = cover()) {
    material->setNumber("_ScratchPointNum", 0);
    material->setNumber("_ScratchAlpha", 1);
    material->setVectors("_ScratchPoints", stroke_.points);
  }
  tellMasks(0);
  bIsMoving = bIsAutoMove = false;
  m_CurState = EraserState::eStart;
}

void UIEraserTexture::EraseAll() {
  if (Material* material = cover()) material->setNumber("_ScratchPointNum", 0);
  ResetBaseParameters();
}

void UIEraserTexture::ResetBaseParameters() {
  tellMasks(0);
  m_CurState = EraserState::eErasedAll;
  bIsMoving = bIsAutoMove = false;
  ResetScratchMarkInfo();
}

// --- The stroke ---

void UIEraserTexture::onUpdate() {
  if (m_CurState != EraserState::eStart && m_CurState != EraserState::eErasing) return;
  // The preset way takes precedence when both flags are set.
  if (bIsAutoMove)
    AutoGenerateMaskGo();
  else if (bIsMoving && touchState)
    touchState->follow();
}

void UIEraserTexture::GenerateMaskGo(Vec2 pos) {
  const Camera* camera = UIMainCamera::Main();
  const Vec3 place = camera ? camera->screenToWorld(Vec3(pos, 0)) : Vec3(pos, 0);
  auto& [points, index] = stroke_;
  if (index > 0 && glm::distance(place, Vec3(points[(index - 1) / 2])) < sampleFreq) return;
  const size_t pair = index / 2;
  // Once the vectors are used up, further points are dropped.
  if (pair >= points.size()) return;
  const bool isSecond = index % 2 == 1;
  // Two points share a vector: the first goes to x and y with zeros behind it, the second to z and
  // w. Index 4 opens vector 2, and index 5 completes it.
  points[pair] = isSecond ? Vec4(Vec2(points[pair]), Vec2(place)) : Vec4(Vec2(place), Vec2(0));
  ++index;
  tellMasks(pair + 1);
  if (Material* material = cover()) {
    material->setNumber("_ScratchPointNum", static_cast<float>(pair + 1));
    material->setVectors("_ScratchPoints", points);
  }
}

void UIEraserTexture::AutoGenerateMaskGo() {
  // Here the preset way writes into the finger's own list and goes on from its index.
  follow(stroke_, "_ScratchPointNum", "_ScratchPoints");
}

void UIEraserTexture::follow(Path& path, const char* countName, const char* pointsName) {
  const size_t count = std::min(_DefaultScratchPoints.size(), path.points.size());
  // Five preset points last ten frames: index 0 and 1 both copy point 0, and index 10 meets the
  // end.
  const size_t pair = path.index / 2;
  // The end is reported but not stored, so it is reported again each frame until the state or
  // AutoMove is changed.
  if (pair >= count) return OnStateChanged(static_cast<int32_t>(EraserState::eErasedAll));
  path.points[pair] = _DefaultScratchPoints[pair];
  ++path.index;  // each of them stays for two frames
  tellMasks(pair + 1);
  if (Material* material = cover()) {
    material->setNumber(countName, static_cast<float>(pair + 1));
    material->setVectors(pointsName, path.points);
  }
}

// --- The cells ---

void UIEraserTexture::ResetScratchMarkInfo() {
  if (touchState) touchState->ResetScratchMarkInfo();
}

int32_t UIEraserTexture::GetCurrMarkCount() {
  return touchState ? touchState->GetScratchGridCount() : 0;
}

int32_t UIEraserTexture::GetMaxMarkCount() { return ScratchCardTouchState::CARD_MAX_CELL_COUNT; }

void UIEraserTexture::DumpMarkInfo() {
  if (touchState) touchState->DumpMarkInfo();
}

void UIEraserTexture::onDestroyed() {
  // Dropped so that nothing is reported from a component that is going away.
  OnStateChanged = nullptr;
  ResetScratchMarkInfo();
}

// --- UIEraserTextureAutoOpt ---

void UIEraserTextureAutoOpt::UpdateScratchImage() {
  m_ScratchImg = object().get<Image>();
  // The material of the image just found may hold other values, so it starts again from zero.
  ResetEraserState();
}

void UIEraserTextureAutoOpt::ResetEraserState() {
  // The fade has to end first, or it would go on lowering the alpha that is set back to 1 below.
  endFade();
  UIEraserTexture::ResetEraserState();
  clear(way_);
  if (Material* material = cover()) {
    material->setNumber("_AutoScratchPointNum", 0);
    material->setVectors("_AutoScratchPoints", way_.points);
  }
}

void UIEraserTextureAutoOpt::AutoGenerateMaskGo() {
  follow(way_, "_AutoScratchPointNum", "_AutoScratchPoints");
}

void UIEraserTextureAutoOpt::EraseAllByTween() {
  endFade();
  static constexpr const char* kCounts[] = {"_AutoScratchPointNum", "_ScratchPointNum"};
  auto fade = [self = Ref(this)](float value) {
    // The cover is looked up at each step, because the component or its material may have gone or
    // changed during the fade.
    Material* material = self ? self->cover() : nullptr;
    if (!material || !material->has(kCounts[0]) || !material->has(kCounts[1])) return;
    const bool isScratched = material->number(kCounts[0]) > 0 || material->number(kCounts[1]) > 0;
    // A card without any points has nothing to fade, so its cover vanishes at the first step.
    material->setNumber("_ScratchAlpha", isScratched ? value : 0);
  };
  fade_ = UIManager::Motor_TweenKitFloat(fade, 1, 0, alphaDuration, 0);
  if (fade_) {
    // The fade reads both counts at every step, so they are set to 0 only when it is complete.
    fade_->onComplete([self = Ref(this)] {
      Material* material = self ? self->cover() : nullptr;
      for (const char* count : kCounts) {
        if (material && material->has(count)) material->setNumber(count, 0);
      }
    });
  }
  // EraseAll would set _ScratchPointNum to 0 at once, and a card scratched only by finger would
  // then vanish without a fade. The state is eErasedAll from here on, while the fade still runs.
  ResetBaseParameters();
}

void UIEraserTextureAutoOpt::endFade() {
  // The member is emptied before the tween is killed, so the old fade can't be found or killed a
  // second time.
  UIManager::Motor_KillTweener(std::exchange(fade_, nullptr), false);
}

// --- Descriptions ---

namespace {
using S = EraserState;
static const Enumeration states(
    "Kvrn.UI.EraserState",
    constants<S::eStart, S::eErasing, S::eErasedAll, S::eLock, S::ePointerClicked>);
}  // namespace

void UIEraserTexture::describe(Class<UIEraserTexture>& c) {
  using T = UIEraserTexture;
  c.name("UIEraserTexture").base<Component>();
  c.fields<&T::m_ScratchImg, &T::maskMat, &T::maxCount, &T::sampleFreq, &T::alphaDuration,
           &T::_DefaultScratchPoints, &T::touchState, &T::m_MaskPool, &T::OnStateChanged>();
  c.property<&T::EraseState, &T::setEraseState>();
  c.property<&T::Moving, &T::setMoving>();
  c.property<&T::AutoMove, &T::setAutoMove>();
  c.property<&T::ScratchGridCount, &T::setScratchGridCount>();
  c.methods<&T::SetState, &T::ResetEraserState, &T::AutoGenerateMaskGo, &T::GenerateMaskGo,
            &T::EraseAll, &T::ResetBaseParameters, &T::ResetScratchMarkInfo, &T::GetCurrMarkCount,
            &T::GetMaxMarkCount, &T::DumpMarkInfo>();
}

void UIEraserTextureAutoOpt::describe(Class<UIEraserTextureAutoOpt>& c) {
  c.name("UIEraserTextureAutoOpt").base<UIEraserTexture>();
  c.methods<&UIEraserTextureAutoOpt::UpdateScratchImage,
            &UIEraserTextureAutoOpt::EraseAllByTween>();
}

}  // namespace kvrn
