/*
 * Passes fast and reset requests on to animations. One kind plays a single clip forwards or
 * backwards and remembers its last direction; the others set a bool parameter, fast or near, on
 * each state machine in their list through setAll, which passes over empty entries and keeps no
 * state.
 */
#include "fx/parts/speed_switches.h"

namespace kvrn {

// Triggers and states are both parameters that are 1 or 0.
static void setAll(const std::vector<Ref<StateMachine>>& animators, const char* parameter,
                   bool value) {
  for (auto& animator : animators) {
    if (animator) animator->setBool(parameter, value);
  }
}

void AnimationSpeepUp::SpeedFast() { play(true); }
void AnimationSpeepUp::SpeedReset() { play(false); }

void AnimationSpeepUp::play(bool isFast) {
  // The new state is stored even when Animation is empty. A repeated request ends here, so the
  // clip doesn't start over, and since the flag begins as false, a reset before the first
  // SpeedFast does nothing.
  if (std::exchange(_speedUp, isFast) == isFast || !Animation) return;
  Animation->setWrapMode(WrapMode::Once);
  // Set before play, so the clip starts in the right direction; -1 runs it backwards.
  if (ClipState* clip = Animation->state(ClipName)) clip->speed = isFast ? 1 : -1;
  Animation->play(ClipName);
}

void QuellAudioSpeedUp::SpeedFast() { setAll(animators, "fast", true); }
void QuellAudioSpeedUp::SpeedReset() { setAll(animators, "fast", false); }

void QuellSpeedUp::SpeedFast() { setAll(animators, "fast", true); }
void QuellSpeedUp::SpeedReset() { setAll(animators, "fast", false); }

void QuellBoxChange::BoxNear() { setAll(animators, "near", true); }
void QuellBoxChange::BoxFar() { setAll(animators, "near", false); }

// --- Descriptions ---

void ISceneSpeedUp::describe(Class<ISceneSpeedUp>& c) {
  c.name("ISceneSpeedUp");
  c.methods<&ISceneSpeedUp::SpeedFast, &ISceneSpeedUp::SpeedReset>();
}

void AnimationSpeepUp::describe(Class<AnimationSpeepUp>& c) {
  c.name("AnimationSpeepUp").base<Component>().implements<ISceneSpeedUp>();
  c.fields<&AnimationSpeepUp::Animation, &AnimationSpeepUp::ClipName>();
}

void QuellAudioSpeedUp::describe(Class<QuellAudioSpeedUp>& c) {
  c.name("QuellAudioSpeedUp").base<Component>().implements<ISceneSpeedUp>();
  c.field<&QuellAudioSpeedUp::animators>();
}

void QuellSpeedUp::describe(Class<QuellSpeedUp>& c) {
  c.name("QuellSpeedUp").base<Component>().implements<ISceneSpeedUp>();
  c.field<&QuellSpeedUp::animators>();
}

void QuellBoxChange::describe(Class<QuellBoxChange>& c) {
  c.name("QuellBoxChange").base<Component>();
  c.field<&QuellBoxChange::animators>();
  c.methods<&QuellBoxChange::BoxNear, &QuellBoxChange::BoxFar>();
}

}  // namespace kvrn
