/*
 * Plays a clip for as long as its timeline clip runs. onStarts notes where time begins, process
 * finds the bound object and calls show, and show sets the pose and then sends the events passed
 * since the last call. time_ links one call to the next.
 */
#include "engine/animation/animation_track.h"

#include "engine/animation/clip_targets.h"
#include "engine/animation/passing.h"
#include "engine/base/log.h"

namespace engine {

namespace {

class AnimationBehaviour final : public TimelineBehaviour {
 public:
  static void describe(Class<AnimationBehaviour>& c) {
    c.name("AnimationBehaviour").base<TimelineBehaviour>();
  }
  explicit AnimationBehaviour(Clip* clip) : clip_(clip) {}

  void onStarts(const TimelineStep& step) override {
    time_ = step.time;
    starts_ = true;
  }

  void process(const TimelineStep& step, Object* bound) override {
    SceneObject* object = sceneObjectOf(bound);
    if (!clip_ || !object) return;
    if (object != object_) {
      object_ = object;
      // Targets belong to one object and are looked up again only when another is bound.
      targets_ = std::make_unique<ClipTargets>(*clip_, *object);
    }
    show(step.time);
  }

  // At its end it is shown as it ends, however long the last frame was.
  void onPauses(const TimelineStep& step) override {
    // A pause before the end leaves the last pose. Without an earlier process() there is no object
    // to show.
    if (step.time >= step.duration && clip_ && object_) show(step.time);
  }

 private:
  void show(double time) {
    const bool pingPong = clip_->wrapMode == WrapMode::PingPong;
    // Covers the step from the last shown time to this one, such as 1.0 to 1.1. The exchange lets
    // only the first step after onStarts count as a start.
    const Passing passing{time_,           time,
                          clip_->length(), pingPong || clip_->wrapMode == WrapMode::Loop,
                          pingPong,        std::exchange(starts_, false)};
    time_ = time;
    targets_->pose(static_cast<float>(passing.moment()));
    if (clip_->events().empty()) return;
    auto events = clip_->currentEvents();
    passing.visit(*events, [&](const ClipEvent& event) {
      // Guarded one by one, so that a failing receiver doesn't keep the rest from being sent. A
      // receiver may also destroy the object, hence the test below.
      guarded(object_, [&] { object_->message(event.method, &event.text); });
      return object_ != nullptr;
    });
  }

  Ref<Clip> clip_;
  Ref<SceneObject> object_;
  std::unique_ptr<ClipTargets> targets_;
  double time_ = 0;
  bool starts_ = true;
};

}  // namespace

Ref<TimelineBehaviour> AnimationClipAsset::makeBehaviour(Director&) const {
  // Each behaviour has its own time and targets, so one asset can serve several.
  return make<AnimationBehaviour>(clip);
}

void AnimationClipAsset::describe(Class<AnimationClipAsset>& c) {
  c.name("AnimationClipAsset").base<TimelineClipAsset>();
  c.field<&AnimationClipAsset::clip>();
}

void AnimationTrack::describe(Class<AnimationTrack>& c) { c.name("AnimationTrack").base<Track>(); }

}  // namespace engine
