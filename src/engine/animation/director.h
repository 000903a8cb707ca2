// Plays a timeline on the objects that are bound to its tracks.
#pragma once

#include <map>

#include "engine/animation/timeline.h"
#include "engine/base/event.h"
#include "engine/scene/component.h"

namespace engine {

class TimelineGraph;

class Director final : public Component {
 public:
  enum class WrapMode { Hold, Loop, None };
  static void describe(Class<Director>& c);
  ~Director() override;

  Timeline* timeline() const { return timeline_; }
  void setTimeline(Timeline* timeline);  // ends the play of the one before
  double duration() const { return timeline_ ? timeline_->duration() : 0; }

  // What happens in the step after the one that has shown the end: it holds, begins anew or stops.
  WrapMode wrapMode = WrapMode::None;
  double initialTime = 0;
  double time() const { return time_; }
  // Reads back at once; the next step goes on from there.
  void setTime(double time);

  // --- What the tracks and clips get to work with ---
  Object* binding(const Track* track) const;
  void setBinding(Track* track, Object* object);
  Object* reference(const std::string& name) const;
  void setReference(const std::string& name, Object* object);

  // --- Playing ---
  // Builds everything anew and tells "played"; the next step shows the initial time. On an inactive
  // object it waits.
  void play();
  void play(Timeline* timeline);
  // An object that becomes inactive is paused until it is active again.
  void pause();
  void resume();
  // Brings the time back. Tells "stopped", after a play.
  void stop();
  // Shows the time that was set, without going on.
  void evaluate();

  bool hasGraph() const { return graph_ != nullptr; }
  bool isPlaying() const { return isPlaying_ && isActive(); }
  // Of the running play: 1 at its beginning. At 0 the time stands, and the director still plays.
  float rootSpeed() const;
  void setRootSpeed(float speed);
  bool isRootDone() const;  // the end has been shown

  Event<Director&> played, paused, stopped;

  // Goes on by that much; the frame does it.
  void step(float seconds);

  void onEnabled() override;
  void onDisabled() override;
  void onDestroyed() override;

 private:
  struct Binding {
    static void describe(Class<Binding>& c);
    std::string track;
    Ref<Object> object;
  };

  void build();
  void endGraph();
  void pauseGraph();
  void show(double time, float seconds);
  void tell(const Event<Director&>& event);

  Ref<Timeline> timeline_;
  std::vector<Binding> authoredBindings_;  // by the tracks' names
  std::vector<std::pair<Ref<Track>, Ref<Object>>> bindings_;
  std::map<std::string, Ref<Object>> references_;

  std::shared_ptr<TimelineGraph> graph_;
  double time_ = 0;
  bool isTimeSet_ = false;  // since the last step
  bool isFirst_ = false;    // the next step shows the time as it is
  bool isPlaying_ = false;
  bool isPlayed_ = false;  // and not stopped since
  bool isShowing_ = false;
};

}  // namespace engine
