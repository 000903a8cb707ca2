/*
 * Drives three small displays: a countdown split over three labels, a row of growing dots, and a
 * material number that glides to a new loudness. The countdown changes only when SetTextSeconds is
 * called, while the dots advance with frame time in onUpdate. The loudness is left to a tween, of
 * which one at a time is kept.
 */
#include "ui/controls/live_texts.h"

#include "engine/base/numbers.h"
#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "engine/frame/clock.h"
#include "engine/render/material_tweens.h"
#include "engine/scene/renewal.h"

namespace kvrn {

// --- SimpleCountdownTime ---

SimpleCountdownTime::SimpleCountdownTime() {
  if (auto& fix = constructorHotfix<SimpleCountdownTime>) fix(this);
}

void SimpleCountdownTime::SetTextSeconds(int32_t seconds) {
  if (auto& fix = hotfix<&SimpleCountdownTime::SetTextSeconds>) return fix(this, seconds);
  auto show = [this](Label* text, int32_t num) {
    if (text) text->setText(GetString(num));
  };
  // 3725 seconds give 01, 02 and 05. Division rounds towards zero, so -5 gives 0 hours and 0
  // minutes, and the lower bound turns the remaining -5 into 00.
  show(_txtHour, seconds / 3600);
  show(_txtMinute, seconds % 3600 / 60);
  show(_txtSecond, std::max(0, seconds % 60));
}

std::string SimpleCountdownTime::GetString(int32_t num) {
  if (auto& fix = hotfix<&SimpleCountdownTime::GetString>) return fix(this, num);
  return formatText("{0:D2}", {num});
}

// --- SimpleTextTyper ---

void SimpleTextTyper::onCreated() {
  _text = object().get<Label>();
  if (!_ticking) ResetTicking();  // it may have been started before it is first shown
}

void SimpleTextTyper::ResetTicking() {
  _ticking = false;
  _tickingTime = 0;
  if (_text) _text->setText("");
}

// The text beside one that scripts have added is as designed.
static const ListenerId renewing = onRenewed<SimpleTextTyper>([](SimpleTextTyper& typer) {
  if (!typer.hasStarted()) typer.ResetTicking();
});

void SimpleTextTyper::StartTyperEffect(bool loop, float duration) {
  // Resetting comes first because it clears _ticking, which has to be set again at the end.
  ResetTicking();
  _loopCfg = loop;
  _durationCfg = duration;
  _ticking = true;
}

void SimpleTextTyper::onUpdate() {
  if (!_ticking) return;
  _tickingTime += engine::clock().frameTime();
  // Without a duration it is over at once.
  int64_t step = _durationCfg > 0 ? static_cast<int64_t>(_tickingTime / _durationCfg) : c_SIZE;
  // With a duration of 0.5, step is 2 after 1.2 seconds, which shows three dots. After 1.7 seconds
  // it is 3: a loop wraps to 0 and shows one dot, otherwise ticking ends on three. Without a
  // duration even a loop takes the second branch, which also avoids dividing by zero.
  if (_loopCfg && _durationCfg > 0) {
    step %= c_SIZE;
  } else if (step >= c_SIZE) {
    _ticking = false;
    step = c_SIZE - 1;
  }
  if (_text) _text->setText(std::string(step + 1, '.'));
}

// --- VoiceEnergyImg ---

void VoiceEnergyImg::onCreated() {
  auto* image = object().get<Image>();
  // The default one belongs to all images.
  if (image && image->material() != Graphic::defaultMaterial()) voice = image->material();
}

void VoiceEnergyImg::SetEnergy(float energy, float duration) {
  if (!voice) return;
  // Two tweens running at once would both write "_Energy".
  if (rising_) rising_->kill();
  rising_ = tweenNumber(*voice, "_Energy", energy, duration);
}

// --- Descriptions ---

void SimpleCountdownTime::describe(Class<SimpleCountdownTime>& c) {
  c.name("SimpleCountdownTime").base<Component>();
  c.fields<&SimpleCountdownTime::_txtHour, &SimpleCountdownTime::_txtMinute,
           &SimpleCountdownTime::_txtSecond>();
  c.methods<&SimpleCountdownTime::SetTextSeconds, &SimpleCountdownTime::GetString>();
}

void SimpleTextTyper::describe(Class<SimpleTextTyper>& c) {
  c.name("SimpleTextTyper").base<Component>();
  c.methods<&SimpleTextTyper::StartTyperEffect, &SimpleTextTyper::ResetTicking>();
}

void VoiceEnergyImg::describe(Class<VoiceEnergyImg>& c) {
  c.name("VoiceEnergyImg").base<Component>();
  c.method<&VoiceEnergyImg::SetEnergy>();
}

}  // namespace kvrn
