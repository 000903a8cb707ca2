/*
 * Turns a progress from 0 to 1 into the fill of a picture or into the length of a rectangle.
 * Setters first pass the value through held, which limits it and makes 0 of NaN; most bars then
 * resize at once, while the simple one waits for onLateUpdate. Two of the bars also compare the
 * progress with the last one drawn in onLateUpdate, to catch values written past the setter. The
 * layout methods set the full length that later progress is measured against, and they don't apply
 * the current progress themselves. A separate component copies its own size to another rectangle.
 */
#include "ui/controls/progress_bars.h"

#include "engine/base/log.h"
#include "engine/canvas/image.h"

namespace kvrn {

namespace {

// Also of what isn't a number, such as a share of nothing.
float held(float progress) { return progress > 0 ? std::min(progress, 1.f) : 0; }

// Axis 0 is the width, 1 the height. With redraw the object ends up active, whatever it was
// before.
void resize(RectTransform& rect, int axis, float length, bool redraw) {
  rect.setSize(axis, length);
  if (!redraw) return;
  const Ref<SceneObject> object = &rect.object();
  object->setActive(false);
  // Switching it off may run code that destroys it, hence the reference and this test.
  if (object) object->setActive(true);
}

}  // namespace

// --- QGUIProgressBar ---

void QGUIProgressBar::setProgress(float progress) { mProgress = held(progress); }

void QGUIProgressBar::UpdateProgressForce(float progress) {
  setProgress(progress);
  // setProgress only stores the value here; this writes it to the picture.
  onLateUpdate();
}

void QGUIProgressBar::onLateUpdate() {
  if (progressBar) progressBar->setFillAmount(mProgress);
}

// --- QGUISlicedProgressBar ---

void QGUISlicedProgressBar::setProgress(float progress) {
  // Setting both keeps onLateUpdate from drawing the same value again.
  m_LastProgress = mProgress = held(progress);
  draw();
}

void QGUISlicedProgressBar::onLateUpdate() {
  // mProgress is a described field too, so it can change without setProgress. Such a value is
  // found here, limited and drawn.
  if (std::abs(mProgress - m_LastProgress) >= 0.000001f) setProgress(mProgress);
}

void QGUISlicedProgressBar::draw() {
  if (!progressBar) return;
  // With mMaxWidth 200 and mMinWidth 10, a progress of 0.5 gives 100, while 0.02 gives 4 and is
  // raised to 10. Even 0 leaves the least length.
  const float length = std::max(mMinWidth, mProgress * mMaxWidth);
  resize(*progressBar->transform().rect(), bWidth ? 0 : 1, length, Fix_Progress_Update);
}

void QGUISlicedProgressBar::UpdateProgressContent(float maxWidth) {
  const int axis = bWidth ? 0 : 1;
  Transform* parent = transform().parent();
  Transform* grandparent = parent ? parent->parent() : nullptr;
  if (parent && parent->rect()) parent->rect()->setSize(axis, maxWidth);
  if (grandparent && grandparent->rect()) grandparent->rect()->setSize(axis, maxWidth);
  // For 200 with a rightBorder of 2 its own rectangle gets 198, while progress is still measured
  // against the full 200. The picture keeps its length until the next draw.
  transform().makeRect().setSize(axis, maxWidth - rightBorder);
  mMaxWidth = maxWidth;
}

void QGUISlicedProgressBar::SetProgressWidth(float p) {
  // Limited only upwards. mProgress stays as it is, so the next setProgress replaces this length.
  if (progressBar) progressBar->transform().rect()->setSize(bWidth ? 0 : 1, std::min(p, mMaxWidth));
}

// --- QGUIAdvancedSlicedProgressBar ---

void QGUIAdvancedSlicedProgressBar::setProgress(float progress) {
  m_LastProgress = curProgress = held(progress);
  draw();
}

void QGUIAdvancedSlicedProgressBar::onLateUpdate() {
  // Compares with the last value drawn and not with that of the last frame, so small steps add up:
  // three of 0.0004 make 0.0012 and pass EPS. A call of setProgress draws whatever the difference.
  if (std::abs(curProgress - m_LastProgress) >= EPS) setProgress(curProgress);
}

void QGUIAdvancedSlicedProgressBar::draw() {
  if (!maskRect) return;
  // maxValue comes from Modify or SetMaxWidth; while it is still 0, the mask gets just minValue.
  resize(*maskRect, axis(), std::max(minValue, curProgress * maxValue), Fix_Progress_Update);
}

// Lays out background, mask and picture for the current fillMethod and borders. The mask is left
// at its full length, so the progress has to be set again afterwards to show.
void QGUIAdvancedSlicedProgressBar::Modify(float length) {
  if (length < 0) {
    if (!backgroundRect) return log::error("backgroundRect is null", this);
    length = backgroundRect->size()[axis()];
  }
  if (!progressBarRect || !maskRect || !backgroundRect) return;

  // The edge where it begins, and how far the mask stands from it and from the middle.
  Vec2 anchor(0.5f), place;
  // Unequal borders move the middle of the space between them: 10 on the left and 4 on the right
  // shift it by 3 to the right.
  const Vec2 shift = Vec2(leftBorder - rightBorder, bottomBorder - topBorder) * 0.5f;
  switch (fillMethod) {
    case FillMethod::LeftToRight:
      anchor.x = 0;
      place = {leftBorder, shift.y};
      break;
    case FillMethod::RightToLeft:
      anchor.x = 1;
      // Negative, because the offset is taken from the right edge and leads inwards. TopToBottom
      // does the same from the top.
      place = {-rightBorder, shift.y};
      break;
    case FillMethod::BottomToTop:
      anchor.y = 0;
      place = {shift.x, bottomBorder};
      break;
    case FillMethod::TopToBottom:
      anchor.y = 1;
      place = {shift.x, -topBorder};
      break;
    default:
      // An unknown direction leaves before any rectangle has been touched.
      return;
  }
  Vec2 size = backgroundRect->size();
  // Only the filling direction takes the new length; across it the background keeps its size.
  size[axis()] = length;
  backgroundRect->setSize(axis(), length);
  size -= Vec2(leftBorder + rightBorder, topBorder + bottomBorder);
  auto layOut = [&](RectTransform& rect, Vec2 position) {
    // Anchors and pivot all lie on the starting edge, so that a later change of length in draw
    // leaves that edge in place and moves the opposite one.
    rect.setAnchorMin(anchor);
    rect.setAnchorMax(anchor);
    rect.setPivot(anchor);
    rect.setAnchoredPosition(position);
    rect.setSize(size);
  };
  layOut(*maskRect, place);
  layOut(*progressBarRect, Vec2(0));
  // The length without borders: 100 with 10 and 4 gives 86, which is what the mask gets at a
  // progress of 1.
  maxValue = size[axis()];
}

void QGUIAdvancedSlicedProgressBar::SetFillMethodInfo(FillMethod method, float left, float right,
                                                      float top, float bottom) {
  // Only stores the values. Modify has to follow to lay the bar out by them, yet draw already uses
  // the axis of the new direction.
  fillMethod = method;
  if (left >= 0) leftBorder = left;
  if (right >= 0) rightBorder = right;
  if (top >= 0) topBorder = top;
  if (bottom >= 0) bottomBorder = bottom;
}

// --- QGUIAdpterSlicedProgressBar ---

void QGUIAdpterSlicedProgressBar::setProgress(float progress) {
  mProgress = held(progress);
  SetProgressWidth(mProgress);
}

void QGUIAdpterSlicedProgressBar::SetProgressWidth(float p) {
  // Here p is a share and not a length, and it isn't limited when called directly. With mMaxWidth
  // 200, Edge 2 and p 0.5 the mask gets 98.
  if (Mask) resize(*Mask, 0, (mMaxWidth - 2 * Edge) * p, Fix_Progress_Update);
}

void QGUIAdpterSlicedProgressBar::UpdateProgressContent(float maxWidth) {
  mMaxWidth = maxWidth;
  // The mask and the picture are shorter than the background by Edge at both ends: 200 with an
  // Edge of 2 leaves 196.
  const float inner = maxWidth - 2 * Edge;
  if (Bg) Bg->setSize(0, maxWidth);
  if (Mask) {
    Mask->setSize(0, inner);
    Mask->setAnchoredPosition({Edge, 0});
  }
  if (!progressBar) return;
  RectTransform& front = *progressBar->transform().rect();
  front.setSize(0, inner);
  front.setAnchoredPosition(Vec2(0));
}

// --- QGUISizeFollow ---

void QGUISizeFollow::onSizeChanged() {
  const RectTransform* own = transform().rect();
  // Setting ActiveFollow alone copies nothing; that waits for the next change of size or for being
  // enabled. A size of 100 by 40 with AdJustSize 10, 0 gives the target 110 by 40.
  if (ActiveFollow && TargetRectTransform && own) {
    TargetRectTransform->setSize(own->size() + AdJustSize);
  }
}

// --- Descriptions ---

namespace {
using FillMethod = QGUIAdvancedSlicedProgressBarFillMethod;
static const Enumeration fillMethods("QGUIAdvancedSlicedProgressBarFillMethod",
                                     constants<FillMethod::LeftToRight, FillMethod::RightToLeft,
                                               FillMethod::BottomToTop, FillMethod::TopToBottom>);
}  // namespace

void QGUIProgressBar::describe(Class<QGUIProgressBar>& c) {
  using B = QGUIProgressBar;
  c.name("QGUIProgressBar").base<Component>();
  c.field<&B::progressBar>();
  c.property<&B::Progress, &B::setProgress>().stored();
  c.method<&B::UpdateProgressForce>();
}

void QGUISlicedProgressBar::describe(Class<QGUISlicedProgressBar>& c) {
  using B = QGUISlicedProgressBar;
  c.name("QGUISlicedProgressBar").base<Component>();
  c.fields<&B::Fix_Progress_Update, &B::progressBar, &B::bWidth, &B::mMaxWidth, &B::mMinWidth,
           &B::rightBorder, &B::mProgress>();
  c.property<&B::Progress, &B::setProgress>();
  c.property<&B::MaxWidth>();
  c.methods<&B::UpdateProgressContent, &B::SetProgressWidth, &B::SetFrontImage, &B::SetMaxWidth,
            &B::SetMinWidth, &B::GetProgressBarImg>();
}

void QGUIAdvancedSlicedProgressBar::describe(Class<QGUIAdvancedSlicedProgressBar>& c) {
  using B = QGUIAdvancedSlicedProgressBar;
  c.name("QGUIAdvancedSlicedProgressBar").base<Component>();
  c.fields<&B::Fix_Progress_Update, &B::EPS, &B::backgroundRect, &B::maskRect, &B::progressBarRect,
           &B::fillMethod, &B::leftBorder, &B::rightBorder, &B::topBorder, &B::bottomBorder,
           &B::maxValue, &B::minValue, &B::curProgress>();
  c.property<&B::Progress, &B::setProgress>();
  c.property<&B::MaxWidth>();
  c.methods<&B::Modify, &B::SetBackgroundRect, &B::SetMaskRect, &B::SetProgressBarRect,
            &B::SetFillMethodInfo, &B::SetMaxWidth, &B::SetMinWidth, &B::FastFixInEditor>();
}

void QGUIAdpterSlicedProgressBar::describe(Class<QGUIAdpterSlicedProgressBar>& c) {
  using B = QGUIAdpterSlicedProgressBar;
  c.name("QGUIAdpterSlicedProgressBar").base<Component>();
  c.fields<&B::Fix_Progress_Update, &B::Bg, &B::Mask, &B::progressBar, &B::mMaxWidth, &B::mMinWidth,
           &B::Edge, &B::mProgress>();
  c.property<&B::Progress, &B::setProgress>();
  // Read through lambdas, as the class has no getters of these names.
  c.property<[](const B& bar) { return bar.mMaxWidth; }>("MaxWidth");
  c.property<[](const B& bar) { return bar.mMinWidth; }>("MinWidth");
  c.methods<&B::UpdateProgressContent, &B::SetProgressWidth, &B::SetFrontImage, &B::SetMaxWidth,
            &B::SetMinWidth, &B::GetProgressBarImg>();
}

void QGUISizeFollow::describe(Class<QGUISizeFollow>& c) {
  c.name("QGUISizeFollow").base<Component>();
  c.fields<&QGUISizeFollow::TargetRectTransform, &QGUISizeFollow::ActiveFollow,
           &QGUISizeFollow::AdJustSize>();
}

}  // namespace kvrn
