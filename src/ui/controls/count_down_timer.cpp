/*
 * Counts seconds down in a label and calls back at the end. StartCountDown leaves the time in
 * waiting_, and onEnabled takes it from there and starts the routine, at once or when the object
 * becomes active.
 */
#include "ui/controls/count_down_timer.h"

#include "engine/base/numbers.h"
#include "engine/canvas/label.h"
#include "engine/frame/clock.h"
#include "engine/frame/routine.h"
#include "engine/scene/renewal.h"

namespace kvrn {

void CountDownTimer::StartCountDown(float leftTime, const Callback<void()>& endCb) {
  // Must come first, since it clears the callback and the waiting time that are set next.
  Reset();
  m_EndCb = endCb;
  waiting_ = leftTime;
  if (object().isActive()) onEnabled();
}

void CountDownTimer::onEnabled() {
  // Taking the time out keeps a later enabling from starting the same countdown again.
  if (const auto left = std::exchange(waiting_, {})) startRoutine(*this, countDown(this, *left));
}

void CountDownTimer::Reset() {
  // A countdown that is stopped this way never calls back.
  stopRoutines(*this);
  waiting_.reset();
  m_EndCb = nullptr;
}

static const ListenerId renewing =
    onRenewed<CountDownTimer>([](CountDownTimer& timer) { timer.Reset(); });

Routine CountDownTimer::countDown(Ref<CountDownTimer> self, float left) {
  for (; left >= 0; left -= engine::clock().frameTime()) {
    self->show(left);
    co_await nextFrame();
  }
  self->show(0);
  // The callback may start the next countdown.
  std::exchange(self->m_EndCb, nullptr)();
}

void CountDownTimer::show(float left) {
  if (!m_TextTimer) m_TextTimer = object().get<Label>();
  if (m_TextTimer) m_TextTimer->setText(GetStandardTimeString(left));
}

std::string CountDownTimer::GetStandardTimeString(float seconds) {
  // Written as a negation so that NaN ends up here too.
  if (!(seconds > 0)) return "00:00";
  // The limit keeps infinity out of the conversion. Fractions are cut off: 3725.9 becomes 3725 and
  // shows as 01:02:05.
  const auto all = static_cast<int64_t>(std::min(seconds, 1e9f));
  const int64_t h = all / 3600, m = all / 60 % 60, s = all % 60;
  if (h > 0) return formatText("{0:D2}:{1:D2}:{2:D2}", {h, m, s});
  return formatText("{0:D2}:{1:D2}", {m, s});
}

void CountDownTimer::describe(Class<CountDownTimer>& c) {
  c.name("CountDownTimer").base<Component>();
  c.fields<&CountDownTimer::m_TextTimer, &CountDownTimer::m_EndCb>();
  c.methods<&CountDownTimer::StartCountDown, &CountDownTimer::Reset,
            &CountDownTimer::GetStandardTimeString>();
}

}  // namespace kvrn
