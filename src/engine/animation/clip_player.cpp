/*
 * Moves the clips of each enabled player on once a frame and writes their poses to the object. A
 * player holds one state per name; starting one stops the others of its layer, and states in
 * different layers go on together. A step first advances the playing states, which leaves the
 * stretch of time just covered in passed_, then poses them from that stretch and at last sends the
 * events within it. The counter lastRun is shared by all states and orders those of one layer, so
 * that the latest start writes last.
 */
#include "engine/animation/clip_player.h"

#include "engine/base/log.h"
#include "engine/frame/clock.h"
#include "engine/frame/frame.h"
#include "engine/scene/hook_list.h"
#include "engine/scene/renewal.h"

namespace engine {

namespace {

HookList players;
uint64_t lastRun = 0;

}  // namespace

// --- One clip ---

void ClipState::setClip(Clip* clip) {
  // Setting the same clip again keeps the time, the play and the targets. Another clip begins
  // stopped at 0 and looks its targets up anew.
  if (clip_ == clip) return;
  stop();
  clip_ = clip;
  targets_ = nullptr;
  if (clip) wrapMode = clip->wrapMode;
}

void ClipState::setTime(float time) {
  time_ = time;
  starts_ = timeIsSet_ = true;
}

void ClipState::setEnabled(bool enabled) {
  if (enabled_ == enabled) return;
  enabled_ = enabled;
  // A new number does two things: it puts the state above the earlier ones of its layer, and it
  // tells a running sendEvents that its play is over.
  run_ = ++lastRun;
  if (enabled) starts_ = true;
}

void ClipState::stop() {
  enabled_ = false;
  run_ = ++lastRun;
  time_ = 0;
  timeIsSet_ = false;
}

Passing ClipState::passing(double to) const {
  const bool pingPong = wrapMode == WrapMode::PingPong;
  return {time_, to, length(), pingPong || wrapMode == WrapMode::Loop, pingPong, starts_};
}

void ClipState::advance(float seconds) {
  // The way is kept unwrapped. At 1.9 of a looping clip of 2 seconds, a step of 0.2 at speed 1
  // goes from 1.9 to 2.1, and passed_ finds the moment in the clip.
  passed_ = passing(time_ + seconds * speed);
  faded_ += seconds;
  starts_ = false;
  // Without looping neither end of the way may leave the clip, or a time set far outside would be
  // counted as ground that was passed.
  if (!passed_.loops) {
    passed_.from = std::clamp(passed_.from, 0.0, passed_.length);
    passed_.to = passed_.moment();
  }
  time_ = passed_.to;
  // The time goes back to 0, but passed_ still ends at the clip's end, so this step shows the last
  // pose and sends the last events. A speed of 0 never ends the clip.
  if (wrapMode == WrapMode::Once && speed != 0 && time_ == (speed > 0 ? passed_.length : 0)) {
    enabled_ = false;
    time_ = 0;
  }
}

ClipTargets& ClipState::targets(SceneObject& object) {
  if (!targets_) targets_ = std::make_shared<ClipTargets>(*clip_, object);
  return *targets_;
}

void ClipState::pose(SceneObject& object) {
  if (!clip_) return;
  targets(object);
  // What it writes may lead to anything, even to new targets.
  auto writing = targets_;
  // The share grows from 0 to 1 over the fade: 0.1 seconds into a fade of 0.4 it is 0.25. Without
  // a fade it is 1 at once.
  writing->pose(static_cast<float>(passed_.moment()), faded_ < fade_ ? faded_ / fade_ : 1);
}

void ClipState::sendEvents(SceneObject& object) const {
  if (!clip_ || clip_->events().empty()) return;
  auto events = clip_->currentEvents();
  // The called method may stop or restart this clip or destroy the object. The run number taken
  // before the walk shows the first two, and either way the remaining events are dropped.
  passed_.visit(*events, [&, run = run_](const ClipEvent& event) {
    guarded(object, [&] { object.message(event.method, &event.text); });
    return run == run_ && !object.destroyed();
  });
}

// --- The clips of a player ---

void ClipPlayer::add(Clip* clip, const std::string& name) {
  ClipState* found = state(name);
  if (!found) {
    found = states_.emplace_back(make<ClipState>());
    found->setName(name);
  }
  found->setClip(clip);
  // This comes after setClip, which has just taken the clip's own mode; the player's mode has to
  // win.
  if (wrapMode_) found->wrapMode = *wrapMode_;
}

ClipState* ClipPlayer::state(std::string_view name) const {
  for (ClipState* state : states_) {
    if (state->name() == name) return state;
  }
  return nullptr;
}

ClipState* ClipPlayer::stateOf(const Clip* clip) const {
  if (!clip) return nullptr;
  for (ClipState* state : states_) {
    if (state->clip() == clip) return state;
  }
  return nullptr;
}

void ClipPlayer::setDefaultClip(Clip* clip) {
  defaultClip_ = clip;
  if (clip && !stateOf(clip)) add(clip, clip->name());
}

void ClipPlayer::setWrapMode(std::optional<WrapMode> mode) {
  wrapMode_ = mode;
  for (ClipState* state : states_) {
    // With no mode for the player each state returns to that of its clip. A state without a clip
    // has none to return to and keeps what it has.
    if (mode || state->clip()) state->wrapMode = mode ? *mode : state->clip()->wrapMode;
  }
}

// --- Playing ---

bool ClipPlayer::start(ClipState* state, float fade) {
  if (!state || !state->clip()) return false;
  // Targets are kept from play to play. Those that miss an object or don't fit the number of
  // curves are dropped here and found again when needed.
  if (state->targets_ && !state->targets_->isUpToDate()) state->targets_ = nullptr;
  state->fade_ = fade;
  state->faded_ = 0;
  // The fade begins at the values that the object has now, whatever wrote them.
  if (fade > 0) state->targets(object()).keepPose();

  for (ClipState* other : states_) {
    if (other != state && other->layer == state->layer && other->enabled_) other->stop();
  }
  // This does nothing to a state that plays already: it keeps its run number and goes on from its
  // time.
  state->setEnabled(true);
  state->timeIsSet_ = false;
  // Backwards from 0 there would be nothing to play, so it begins at the end.
  if (state->speed < 0 && state->time_ == 0) state->time_ = state->length();
  if (!isActive()) isStarted_ = true;
  return true;
}

bool ClipPlayer::play(std::string_view name) { return start(state(name)); }
bool ClipPlayer::play() { return start(stateOf(defaultClip_)); }
bool ClipPlayer::crossFade(std::string_view name, float seconds) {
  return start(state(name), seconds);
}

void ClipPlayer::stop() {
  for (ClipState* state : states_) state->stop();
}

void ClipPlayer::stop(std::string_view name) {
  if (ClipState* found = state(name)) found->stop();
}

void ClipPlayer::onEnabled() {
  players.add(*this);
  // A play that was asked for while inactive takes the place of the automatic one, once.
  if (std::exchange(isStarted_, false) || !playsAutomatically) return;
  if (ClipState* state = stateOf(defaultClip_)) {
    // The state may still be enabled from before; stopping it first brings it back to 0 and gives
    // it a new run.
    state->stop();
    start(state);
  }
}

void ClipPlayer::onDisabled() { players.remove(*this); }

const ListenerId ClipPlayer::renewing_ = onRenewed<ClipPlayer>([](ClipPlayer& player) {
  player.isStarted_ = false;
  // The names and clips are taken out before the states go, and setClips then makes fresh states
  // from them. Times, speeds and layers begin at their defaults.
  const auto clips = player.clips();
  player.states_.clear();
  player.setClips(clips);
});

void ClipPlayer::step(float seconds) {
  // The list is moved out for the time of the step, since a called method may step this player
  // again. Its references also keep the states alive if the player drops them meanwhile.
  auto playing = std::move(playing_);
  for (ClipState* state : states_) {
    state->timeIsSet_ = false;
    if (state->enabled_ && state->clip_) playing.emplace_back(state);
  }
  if (playing.size() > 1) {
    // Later ones overwrite earlier ones, so the highest layer comes last, and within a layer the
    // latest run.
    std::ranges::sort(playing, {}, [](const Ref<ClipState>& state) {
      return std::pair(state->layer, state->run_);
    });
  }
  for (ClipState* state : playing) state->advance(seconds);
  for (ClipState* state : playing) state->pose(object());
  // Events wait until all poses are written, so the called methods see the object as this step
  // leaves it.
  for (ClipState* state : playing) state->sendEvents(object());
  playing.clear();
  playing_ = std::move(playing);
}

void ClipPlayer::sample() {
  std::vector<Ref<ClipState>> shown;
  for (ClipState* state : states_) {
    if (state->enabled_ || state->timeIsSet_) shown.emplace_back(state);
  }
  // A stopped one is shown above those that play in its layer.
  std::ranges::sort(shown, {}, [](const Ref<ClipState>& state) {
    // False sorts before true, which puts the stopped states after the enabled ones of their
    // layer.
    return std::tuple(state->layer, !state->enabled_, state->run_);
  });
  for (ClipState* state : shown) {
    state->timeIsSet_ = false;
    // A way of no length: the pose is that of the present time, and the time doesn't move.
    state->passed_ = state->passing(state->time_);
    state->pose(object());
  }
}

namespace {

FrameStep clips(Phase::Clips, [] {
  const float seconds = clock().frameTime();
  players.run([&](Component& player) {
    guarded(player, [&] { static_cast<ClipPlayer&>(player).step(seconds); });
  });
});

}  // namespace

// --- Descriptions ---

static const Enumeration blendModes("BlendMode", constants<BlendMode::Blend, BlendMode::Add>);
static const Enumeration cullings("Culling",
                                  constants<Culling::AlwaysAnimate, Culling::WhenVisible>);

std::vector<ClipPlayer::NamedClip> ClipPlayer::clips() const {
  std::vector<NamedClip> clips;
  for (ClipState* state : states_) clips.push_back({state->name(), state->clip()});
  return clips;
}

void ClipPlayer::setClips(const std::vector<NamedClip>& clips) {
  // States whose names stay are kept and only get their clip set, so a list with the same clips
  // disturbs no play.
  std::erase_if(states_, [&](ClipState* state) {
    return std::ranges::find(clips, state->name(), &NamedClip::name) == clips.end();
  });
  for (auto& [name, clip] : clips) add(clip, name);
}

void ClipPlayer::NamedClip::describe(Class<NamedClip>& c) {
  c.name("ClipPlayer.NamedClip");
  c.fields<&NamedClip::name, &NamedClip::clip>();
}

void ClipState::describe(Class<ClipState>& c) {
  c.name("ClipState").base<Object>();
  c.property<&ClipState::clip>();
  c.property<&ClipState::length>();
  c.property<&ClipState::time, &ClipState::setTime>();
  c.property<&ClipState::enabled, &ClipState::setEnabled>();
  c.fields<&ClipState::speed, &ClipState::wrapMode, &ClipState::layer, &ClipState::blendMode>();
}

void ClipPlayer::describe(Class<ClipPlayer>& c) {
  c.name("ClipPlayer").base<Component>();
  c.property<&ClipPlayer::clips, &ClipPlayer::setClips>().stored();
  c.property<&ClipPlayer::defaultClip, &ClipPlayer::setDefaultClip>().stored();
  c.field<&ClipPlayer::playsAutomatically>();
  c.property<&ClipPlayer::wrapMode, &ClipPlayer::setWrapMode>().stored();
  c.field<&ClipPlayer::culling>();
  c.property<&ClipPlayer::clipCount>();
  c.property<&ClipPlayer::states>();
  c.methods<&ClipPlayer::add, &ClipPlayer::state>();
  c.method<overload<bool(std::string_view)>(&ClipPlayer::play)>();
  c.method<overload<bool()>(&ClipPlayer::play)>();
  c.method<&ClipPlayer::crossFade>();
  c.method<overload<void()>(&ClipPlayer::stop)>();
  c.method<overload<void(std::string_view)>(&ClipPlayer::stop)>();
  c.method<&ClipPlayer::sample>();
}

}  // namespace engine
