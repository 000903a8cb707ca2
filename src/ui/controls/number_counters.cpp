/*
 * Runs a displayed number to its goal over time, either as text in a label or as a row of digit
 * pictures. In both variants a starting method stores the range and enables the component, and
 * onUpdate derives the current number from the time that has passed. On arrival the component
 * disables itself before it calls the end callback, so that the callback can start the next run.
 * The onRenewed listeners drop the callbacks that are still held.
 */
#include "ui/controls/number_counters.h"

#include "core/logger.h"
#include "engine/base/numbers.h"
#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "engine/frame/clock.h"
#include "engine/render/textures/sprite.h"
#include "engine/scene/renewal.h"

namespace kvrn {

// --- QGUINumJump ---

void QGUINumJump::Play(int32_t startNum, int32_t endNum, float duration,
                       const std::string& formatStr, const Callback<void()>& endCb) {
  // This also clears elapseTime and ignoreTimeScale, so a caller that wants unscaled time has to
  // set ignoreTimeScale after Play.
  Reset();
  this->startNum = startNum;
  this->endNum = endNum;
  this->duration = duration;
  this->formatStr = formatStr;
  this->endCb = endCb;
  setEnabled(true);
}

void QGUINumJump::Reset() {
  startNum = endNum = 0;
  duration = elapseTime = 0;
  ignoreTimeScale = false;
  formatStr.clear();
  endCb = nullptr;
}

static const ListenerId renewing = onRenewed<QGUINumJump>([](QGUINumJump& self) {
  self.endCb = nullptr;
  if (self.hasStarted()) self.setEnabled(false);  // scripts have added it: others are as designed
});

void QGUINumJump::onUpdate() {
  const Clock& clock = engine::clock();
  elapseTime += ignoreTimeScale ? clock.unscaledFrameTime() : clock.frameTime();
  // From 100 to 200 in 2 seconds, 0.5 seconds give 0.25 and so 125. A duration of 0 fails this
  // test in the first update and goes straight to the end.
  if (elapseTime >= 0 && elapseTime < duration) {
    return show(static_cast<int32_t>(std::lerp(
        static_cast<double>(startNum), static_cast<double>(endNum), elapseTime / duration)));
  }
  // The order matters: Reset sets endNum to 0 and drops endCb, so the number is shown and the
  // callback copied before it.
  show(endNum);
  setEnabled(false);
  const Callback<void()> callback = endCb;
  Reset();
  callback();  // may start the next one
}

void QGUINumJump::show(int32_t number) {
  if (!textLabel) textLabel = object().get<Label>();
  if (!textLabel) return;
  std::string text = std::to_string(number);
  try {
    if (!formatStr.empty()) text = formatText(formatStr, {number});
  } catch (const FormatError& error) {
    // The text still holds the plain number from above, which is shown instead.
    D::LogException(error, this);
    formatStr.clear();  // would fail in every frame
  }
  textLabel->setText(text);
}

// --- NumJumpChange ---

void NumJumpChange::onCreated() {
  for (Image* image : object().getAllBelow<Image>()) m_ImgNumArr.push_back(image);
  // What it was told before it was first shown.
  if (jump_ == 0) setEnabled(false);
  // UpdateNumView may have run while the list of pictures was still empty; it kept the number in
  // shown_, and here it is drawn.
  if (shown_) UpdateNumView(*shown_);
}

const ListenerId NumJumpChange::renewing_ = onRenewed<NumJumpChange>([](NumJumpChange& self) {
  self.m_Callback = nullptr;
  self.m_UpdateCallback = nullptr;
  self.setEnabled(false);
});

void NumJumpChange::StartUpdateNum(int32_t startNum, int32_t endNum, float duration,
                                   const Callback<void(int32_t)>& updateCallback,
                                   const Callback<void()>& callback) {
  m_StartNum = startNum;
  m_EndNum = endNum;
  // From 0 to 50 in 2 seconds makes 25 a second. Subtracting as floats keeps far apart ends from
  // overflowing int32_t.
  m_ChangeSpeed = (static_cast<float>(endNum) - static_cast<float>(startNum)) / duration;
  m_UpdateCallback = updateCallback;
  m_Callback = callback;
  start();
}

// Runs again from m_StartNum to m_EndNum with the m_ChangeSpeed in force.
void NumJumpChange::Execute() {
  m_UpdateCallback = nullptr;
  m_Callback = nullptr;
  start();
}

void NumJumpChange::start() {
  // A new count tells an onUpdate that is still on the stack that its jump is over.
  ++jump_;
  m_StartTime = engine::clock().preciseTime();
  setEnabled(true);
  // Shows the first number now and not with the next frame.
  onUpdate();
}

void NumJumpChange::onUpdate() {
  // Whoever is told may start the next jump, or end this one.
  auto goesOn = [self = Ref(this), jump = jump_] {
    return self && self->enabled() && self->jump_ == jump;
  };
  // At 25 a second from 0, half a second gives 12.5, cut to 12. An infinite or NaN result fails
  // the comparison below, which then picks m_EndNum.
  const double now = m_StartNum + std::trunc((engine::clock().preciseTime() - m_StartTime) *
                                             static_cast<double>(m_ChangeSpeed));
  // Without a duration the speed has no number.
  const int32_t number = now < m_EndNum ? static_cast<int32_t>(now) : m_EndNum;
  // Only a number that differs from the last one is reported, and m_LastNum is kept from one jump
  // to the next.
  if (std::exchange(m_LastNum, number) != number) m_UpdateCallback(number);
  if (!goesOn()) return;
  if (number == m_EndNum) return JumpToEnd(true);
  UpdateNumView(number);
}

void NumJumpChange::JumpToEnd(bool bComplete) {
  // Taken out first, so that it can't be called twice. Without bComplete it is dropped unheard.
  const Callback<void()> callback = std::exchange(m_Callback, nullptr);
  ++jump_;
  setEnabled(false);
  UpdateNumView(m_EndNum);
  if (bComplete) callback();  // may start the next one
}

void NumJumpChange::UpdateNumView(int32_t num) {
  shown_ = num;
  const std::vector<int32_t> digits = GetNumLst(num);
  // The loop walks copies, so changes to the member lists while pictures are switched don't
  // disturb it. With five pictures, 407 puts 4, 0 and 7 on the first three and hides the other
  // two. A digit without a sprite leaves its picture as it was, but visible.
  const std::vector<Ref<Image>> images = m_ImgNumArr;
  const std::vector<Ref<Sprite>> sprites = m_SpNumArr;
  for (size_t i = 0; i < images.size(); ++i) {
    if (!images[i]) continue;
    if (i < digits.size() && static_cast<size_t>(digits[i]) < sprites.size()) {
      images[i]->setSprite(sprites[digits[i]]);
    }
    images[i]->object().setActive(i < digits.size());
  }
}

std::vector<int32_t> NumJumpChange::GetNumLst(int32_t num) {
  std::vector<int32_t> digits;
  // 407 yields 7, 0 and 4, each put in front of the others. For 0 and below the list stays empty,
  // so GetNumDigit gives 0.
  for (; num > 0; num /= 10) digits.insert(digits.begin(), num % 10);
  return digits;
}

int32_t NumJumpChange::GetNumDigit(int32_t num) {
  return static_cast<int32_t>(GetNumLst(num).size());
}

// --- Descriptions ---

void QGUINumJump::describe(Class<QGUINumJump>& c) {
  c.name("QGUINumJump").base<Component>();
  c.fields<&QGUINumJump::startNum, &QGUINumJump::endNum, &QGUINumJump::duration,
           &QGUINumJump::elapseTime, &QGUINumJump::ignoreTimeScale, &QGUINumJump::textLabel,
           &QGUINumJump::formatStr, &QGUINumJump::endCb>();
  c.methods<&QGUINumJump::Play, &QGUINumJump::Reset>();
}

void NumJumpChange::describe(Class<NumJumpChange>& c) {
  c.name("NumJumpChange").base<Component>();
  c.fields<&NumJumpChange::m_SpNumArr, &NumJumpChange::m_ChangeSpeed>();
  c.methods<&NumJumpChange::StartUpdateNum, &NumJumpChange::UpdateNumView,
            &NumJumpChange::JumpToEnd, &NumJumpChange::Execute, &NumJumpChange::GetNumLst,
            &NumJumpChange::GetNumDigit>();
}

}  // namespace kvrn
