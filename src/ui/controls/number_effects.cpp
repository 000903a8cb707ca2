/*
 * Animates numbers in labels: one component counts in steps of one, with every step rising and
 * fading, the other scrolls a sum along a curve. The first runs as a routine that Play starts, or
 * onEnabled if the object was inactive at the time; it moves and tints the label, so putBack must
 * restore it between steps and at the end. The second works in onUpdate from the time gathered
 * since StartScroll, and lets the scripts format the sum.
 */
#include "ui/controls/number_effects.h"

#include "core/script/lua_host_manager.h"
#include "engine/canvas/label.h"
#include "engine/frame/clock.h"
#include "engine/frame/transform_tweens.h"
#include "engine/scene/renewal.h"

namespace kvrn {

// --- NumAddEffect ---

void NumAddEffect::Play(SceneObject* obj, int32_t startNum, int32_t addNum,
                        const ScriptFunction& callBack) {
  stopRoutine(std::exchange(running_, nullptr));
  // Must come before text_ changes, since it restores the old label. If the new label is the same
  // one, place_ would otherwise be read in the middle of a rise.
  putBack();
  text_ = obj ? obj->get<Label>() : nullptr;
  if (!text_) return;
  place_ = text_->transform().localPosition();
  StartNum = startNum;
  AddNum = addNum;
  m_CallBack = callBack;
  // With nothing to add, no routine starts.
  isWaiting_ = addNum != 0;
  if (object().isActive()) onEnabled();
}

void NumAddEffect::onEnabled() {
  if (std::exchange(isWaiting_, false)) running_ = startRoutine(*this, run(this));
}

void NumAddEffect::onDisabled() {
  // Goes on if only the component was disabled and its object is still active.
  if (object().isActive() || !std::exchange(running_, nullptr)) return;
  putBack();
  if (text_) show(int64_t{StartNum} + AddNum);
}

void NumAddEffect::show(int64_t number) {
  // 3 becomes "+3", while 0 and -2 stay as they are.
  text_->setText((number >= 1 ? "+" : "") + std::to_string(number));
}

Routine NumAddEffect::run(Ref<NumAddEffect> self) {
  const int step = self->AddNum > 0 ? 1 : -1;
  const int64_t end = int64_t{self->StartNum} + self->AddNum;
  // Both ends are shown: 1 with 2 added gives 1, 2, 3, and 5 with -2 gives 5, 4, 3. Multiplying by
  // step lets one test serve both directions.
  for (int64_t current = self->StartNum; (end - current) * step >= 0; current += step) {
    self->putBack();
    self->show(current);
    self->rising_ =
        tweenLocalY(self->text_->transform(), self->place_.y + self->OffsetY, self->Time);
    self->fading_ = tween<&DrawSlot::tint, &DrawSlot::setTint>(self->text_->drawSlot(),
                                                               {1, 1, 1, 0}, self->Time);
    co_await seconds(self->Time);
    // The label may have gone during the wait; the count then ends without the callback.
    if (!self->text_) co_return;
  }
  self->putBack();
  // Cleared before the callback, so that a Play called from it doesn't stop the routine it is
  // called from.
  self->running_ = nullptr;
  std::exchange(self->m_CallBack, {})();
}

void NumAddEffect::putBack() {
  // The tweens go first, or they would move and fade the label again after it was restored.
  for (auto* tween : {&rising_, &fading_}) {
    if (*tween) (*tween)->kill();
  }
  if (!text_) return;
  text_->transform().setLocalPosition(place_);
  text_->drawSlot().setTint(kWhite);
}

// --- NumberScroll ---

void NumberScroll::StartScroll(int32_t startVal, int32_t endVal, float scrollTime) {
  mStartVal = startVal;
  mEndVal = endVal;
  mScrollTime = scrollTime;
  mUpdateScrollTime = 0;
  mIsScrolling = true;
}

static const ListenerId renewing =
    onRenewed<NumberScroll>([](NumberScroll& self) { self.setIsScrolling(false); });

void NumberScroll::onUpdate() {
  if (!mIsScrolling) return;
  if (!ScrollText) ScrollText = object().get<Label>();
  // Tested before the time is advanced: the frame that passes mScrollTime still draws from the
  // curve, and the one after it writes exactly mEndVal and stops. An mScrollTime of 0 ends here,
  // before the division.
  mIsScrolling = ScrollText && mUpdateScrollTime < mScrollTime;
  if (!ScrollText) return;
  int32_t value = mEndVal;
  if (mIsScrolling) {
    mUpdateScrollTime += engine::clock().frameTime();
    // From 0 to 200 in 1 second, a straight curve gives 50 after 0.25 seconds. The clamp keeps a
    // curve that overshoots within the two sums.
    const double way = std::clamp(AniCurve.evaluate(mUpdateScrollTime / mScrollTime), 0.f, 1.f);
    value = static_cast<int32_t>(
        std::lerp(static_cast<double>(mStartVal), static_cast<double>(mEndVal), way));
  }
  const std::string text = GetMoneyAfterFormatStr(value);
  // Checked again, because the scripts asked for the text may have removed the label.
  if (ScrollText) ScrollText->setText(text);
}

std::string NumberScroll::GetMoneyAfterFormatStr(int32_t moneyCount) {
  Value text;
  // Falls back step by step: the separator format, then the general money format, then the plain
  // digits when neither gives a text or both switches are off.
  if (ShowThousandSeparator) text = LuaHostManager::Ask("FormatMoneyNumber", {moneyCount});
  if (text.isNone() && (FormatMoneyString || ShowThousandSeparator)) {
    text = LuaHostManager::Ask("GetMoneyAfterFormatStr", {moneyCount});
  }
  return text.isNone() ? std::to_string(moneyCount) : text.toText();
}

// --- Descriptions ---

void NumAddEffect::describe(Class<NumAddEffect>& c) {
  c.name("NumAddEffect").base<Component>();
  c.fields<&NumAddEffect::Time, &NumAddEffect::OffsetY, &NumAddEffect::StartNum,
           &NumAddEffect::AddNum>();
  c.method<&NumAddEffect::Play>();
}

void NumberScroll::describe(Class<NumberScroll>& c) {
  c.name("NumberScroll").base<Component>();
  c.fields<&NumberScroll::AniCurve, &NumberScroll::ScrollText, &NumberScroll::FormatMoneyString,
           &NumberScroll::ShowThousandSeparator>();
  c.property<&NumberScroll::IsScrolling, &NumberScroll::setIsScrolling>();
  c.methods<&NumberScroll::StartScroll, &NumberScroll::GetMoneyAfterFormatStr>();
}

}  // namespace kvrn
