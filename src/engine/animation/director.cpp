/*
 * Runs a timeline's graph along with the frame and tells listeners when it is played, paused or
 * stopped. Playing builds a fresh graph; each step then moves the time and shows the graph there,
 * halting at the starts that lie on the way. Hooks and listeners may call back into the director
 * at almost any point, so methods hold their own reference to the graph and check afterwards
 * whether it is still the current one. The end is shown in one step and acted upon in the next.
 */
#include "engine/animation/director.h"

#include "engine/animation/timeline_graph.h"
#include "engine/base/log.h"
#include "engine/frame/clock.h"
#include "engine/frame/frame.h"
#include "engine/scene/hook_list.h"

namespace engine {

namespace {

HookList directors;

}  // namespace

Director::~Director() = default;

void Director::setTimeline(Timeline* timeline) {
  if (timeline_ == timeline) return;
  endGraph();
  timeline_ = timeline;
  // With isPlayed_ cleared, a later stop doesn't tell "stopped" for the timeline that was
  // replaced.
  isPlaying_ = isPlayed_ = false;
  time_ = initialTime;
}

void Director::setTime(double time) {
  time_ = time;
  isTimeSet_ = true;
}

// --- Bindings and references ---

Object* Director::binding(const Track* track) const {
  if (!track) return nullptr;
  for (auto& [bound, object] : bindings_) {
    // A binding made for the track itself comes before the authored one of its name, even when its
    // object is none.
    if (bound == track) return object;
  }
  auto found = std::ranges::find(authoredBindings_, track->name(), &Binding::track);
  return found == authoredBindings_.end() ? nullptr : found->object.get();
}

void Director::setBinding(Track* track, Object* object) {
  if (!track) return;
  // Entries whose track no longer exists go along with the old one of this track.
  std::erase_if(bindings_, [&](auto& binding) { return !binding.first || binding.first == track; });
  bindings_.emplace_back(track, object);
}

Object* Director::reference(const std::string& name) const {
  auto found = references_.find(name);
  return found == references_.end() ? nullptr : found->second.get();
}

void Director::setReference(const std::string& name, Object* object) { references_[name] = object; }

// --- Playing ---

void Director::tell(const Event<Director&>& event) {
  guarded(this, [&] { event(*this); });
}

void Director::build() {
  endGraph();
  graph_ = std::make_shared<TimelineGraph>(*this, *timeline_);
}

// The hooks still see the graph that ends; one of them may build the next.
void Director::endGraph() {
  const auto ending = graph_;
  if (!ending) return;
  ending->end();
  // When a hook has built another graph, that one and its playing state must be left alone.
  if (graph_ != ending) return;
  graph_ = nullptr;
  isPlaying_ = false;
}

// The hooks may end it.
void Director::pauseGraph() {
  // The copy keeps the graph alive if a hook ends it during the call.
  const auto pausing = graph_;
  pausing->pause();
}

void Director::play() {
  if (!timeline_) return;
  time_ = initialTime;
  build();
  isTimeSet_ = false;
  // The first step shows the initial time instead of skipping the length of a frame.
  isFirst_ = isPlaying_ = isPlayed_ = true;
  tell(played);
}

void Director::play(Timeline* timeline) {
  setTimeline(timeline);
  play();
}

void Director::pause() {
  // The flag falls before the hooks run, so a pause from within one of them does nothing.
  if (!std::exchange(isPlaying_, false)) return;
  pauseGraph();
  tell(paused);
}

void Director::resume() { isPlaying_ = graph_ != nullptr; }

void Director::stop() {
  endGraph();
  time_ = initialTime;
  isPlaying_ = false;
  // Cleared before the telling, so a listener that calls stop again doesn't cause a second
  // "stopped".
  if (std::exchange(isPlayed_, false)) tell(stopped);
}

void Director::evaluate() {
  // What is being shown may call this; showing again within that is refused.
  if (isShowing_ || !timeline_) return;
  if (!graph_) build();
  isFirst_ = false;
  // No seconds pass, and time_ itself becomes the clamped time: 5 in a timeline of 3 seconds reads
  // back as 3.
  show(std::clamp(time_, 0.0, graph_->duration), 0);
}

float Director::rootSpeed() const { return graph_ ? graph_->speed : 0; }
void Director::setRootSpeed(float speed) {
  if (graph_) graph_->speed = speed;
}
bool Director::isRootDone() const { return graph_ && graph_->isDone; }

void Director::onEnabled() { directors.add(*this); }

void Director::onDisabled() {
  directors.remove(*this);
  // isPlaying_ stays true here, unlike in pause, so the steps go on by themselves once the object
  // is active again.
  if (!isPlaying_) return;
  pauseGraph();
  tell(paused);
}

void Director::onDestroyed() { endGraph(); }

// --- One step ---

void Director::show(double time, float seconds) {
  const auto graph = graph_;
  // Cleared before the graph runs: a time that is set while it shows raises the flag again, and
  // step notices that.
  const bool jumped = std::exchange(isTimeSet_, false);
  time_ = time;
  graph->isDone = time >= graph->duration;
  isShowing_ = true;
  graph->show(time, seconds, jumped);
  isShowing_ = false;
}

void Director::step(float seconds) {
  if (!isPlaying_ || isShowing_) return;
  const auto graph = graph_;
  seconds *= graph->speed;
  if (std::exchange(isFirst_, false)) seconds = 0;

  // A hook that sets the time, stops or plays anew ends the step.
  auto goesOn = [&] { return graph == graph_ && isPlaying_ && !isTimeSet_ && !destroyed(); };
  // The end was shown by an earlier step. From 2 in a timeline of 2 seconds, a step of 0.1 with
  // Loop goes to 0 and then shows 0.1; with Hold it shows 2 again. A time set by hand is shown
  // first instead, and at speed 0 nothing ends.
  if (graph->isDone && !isTimeSet_ && seconds > 0) {
    if (wrapMode == WrapMode::None) return stop();
    if (wrapMode == WrapMode::Loop) {
      graph->pause();
      if (!goesOn()) return;
      time_ = 0;
    }
  }

  const double end = std::clamp(time_ + seconds, 0.0, graph->duration);
  for (;;) {
    // A long step is cut at the starts. On the way from 1.0 to 1.5 with one at 1.2 it shows 1.2,
    // searches on from there and then shows 1.5. If something at 1.2 sets the speed to 0, the time
    // stands exactly there.
    auto start = graph->firstStart(time_, end);
    show(start ? *start : end, seconds);
    if (!start || !goesOn() || graph->speed == 0) return;
  }
}

namespace {

// The frame's seconds are read once and are the same for all directors; each applies its own speed
// in step.
const FrameStep stepDirectors(Phase::Timelines, [] {
  const float seconds = clock().frameTime();
  directors.run([&](Component& director) {
    guarded(director, [&] { static_cast<Director&>(director).step(seconds); });
  });
});

static const Enumeration wrapModes(
    "DirectorWrapMode",
    constants<Director::WrapMode::Hold, Director::WrapMode::Loop, Director::WrapMode::None>);

}  // namespace

void Director::Binding::describe(Class<Binding>& c) {
  c.name("Director.Binding");
  c.fields<&Binding::track, &Binding::object>();
}

void Director::describe(Class<Director>& c) {
  c.name("Director").base<Component>();
  c.property<&Director::timeline, &Director::setTimeline>().stored();
  c.fields<&Director::wrapMode, &Director::initialTime>();
  // Only the bindings by name are described as a field. Those of setBinding belong to this object
  // at run time.
  c.field<&Director::authoredBindings_>("bindings");
  c.field<&Director::references_>("references");
  c.property<&Director::duration>();
  c.property<&Director::time, &Director::setTime>();
  c.property<&Director::hasGraph>();
  c.property<&Director::isPlaying>();
  c.property<&Director::rootSpeed, &Director::setRootSpeed>();
  c.property<&Director::isRootDone>();
  c.methods<&Director::binding, &Director::setBinding, &Director::reference,
            &Director::setReference>();
  c.method<overload<void()>(&Director::play)>();
  c.method<overload<void(Timeline*)>(&Director::play)>();
  c.methods<&Director::pause, &Director::resume, &Director::stop, &Director::evaluate>();
}

}  // namespace engine
