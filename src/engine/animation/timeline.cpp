/*
 * Finds what a timeline's references and length come to, and describes its types to the class
 * system. Authored data stays unchanged here; playing is left to the graph that a director builds.
 */
#include "engine/animation/timeline.h"

#include "engine/animation/director.h"
#include "engine/scene/scene_object.h"

namespace engine {

Object* ExposedReference::resolve(const Director& director) const {
  // What the director knows by this name goes before the object stored here. The result is null if
  // neither exists.
  Object* found = director.reference(name);
  return found ? found : object.get();
}

SceneObject* ExposedReference::resolveObject(const Director& director) const {
  return sceneObjectOf(resolve(director));
}

double Timeline::duration() const {
  // A set length wins, even if it cuts clips off; 0 or less means it is computed. Clips ending at
  // 4 and 6.5 give 6.5, and a timeline without clips gives 0.
  if (duration_ > 0) return duration_;
  double last = 0;
  for (Track* track : tracks) {
    if (!track) continue;
    for (auto& clip : track->clips) last = std::max(last, clip.end());
  }
  return last;
}

void TimelineBehaviour::describe(Class<TimelineBehaviour>& c) {
  c.name("TimelineBehaviour").base<Object>();
}

void TrackMixer::describe(Class<TrackMixer>& c) { c.name("TrackMixer").base<Object>(); }

void TimelineClipAsset::describe(Class<TimelineClipAsset>& c) {
  c.name("TimelineClipAsset").base<Asset>();
}

void ExposedReference::describe(Class<ExposedReference>& c) {
  c.name("ExposedReference");
  c.fields<&ExposedReference::name, &ExposedReference::object>();
}

void TimelineClip::describe(Class<TimelineClip>& c) {
  c.name("TimelineClip");
  c.fields<&TimelineClip::start, &TimelineClip::duration, &TimelineClip::timeScale,
           &TimelineClip::asset, &TimelineClip::displayName>();
}

void Track::describe(Class<Track>& c) {
  c.name("Track").base<Asset>();
  c.field<&Track::clips>();
}

void Timeline::describe(Class<Timeline>& c) {
  c.name("Timeline").base<Asset>();
  c.field<&Timeline::tracks>();
  c.property<&Timeline::duration, &Timeline::setDuration>().stored();
}

}  // namespace engine
