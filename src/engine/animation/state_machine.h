// Plays the states of a graph on an object.
#pragma once

#include "engine/animation/clip_targets.h"
#include "engine/animation/passing.h"
#include "engine/animation/state_graph.h"
#include "engine/base/event.h"

namespace engine {

// A step carries out `play`, goes on in time, sends the clip's events, tells the behaviours
// "updated", changes states, and then writes the pose. So all hooks see the object where the last
// frame has left it.
class StateMachine final : public Component {
 public:
  static void describe(Class<StateMachine>& c);

  StateGraph* graph() const { return graph_; }
  void setGraph(StateGraph* graph);

  float speed = 1;
  bool rootMotion = false;

  // --- Parameters ---
  // By name or hash; unknown ones are ignored. They act in the next step.
  void setBool(NameHash parameter, bool value) { setInt(parameter, value); }
  void setInt(NameHash parameter, int value);
  void setTrigger(NameHash parameter) { setInt(parameter, 1); }
  void resetTrigger(NameHash parameter) { setInt(parameter, 0); }
  int getInt(NameHash parameter) const;

  // --- States ---
  // In the next step; until then the running one reads as before. Layer -1 means all that have such
  // a state.
  void play(NameHash state, int layer = -1, float normalizedTime = 0);
  // The default states and parameters, which read at once. Becoming active brings back the default
  // states alone.
  void restart();
  // One step now.
  void update(float seconds);

  int layer(std::string_view name) const;  // -1 when there is none of that name
  StateInfo state(int layer = 0) const;
  // What plays in the layer now.
  std::vector<Ref<Clip>> clips(int layer = 0) const;

  void onEnabled() override;
  void onDisabled() override;

 private:
  struct State {
    std::shared_ptr<ClipTargets> targets;
    std::vector<Ref<StateBehaviour>> behaviours;
  };
  struct Asked {
    int state;
    double time;
  };
  struct Layer {
    const GraphLayer* authored;
    std::vector<State> states;
    std::optional<Asked> asked;  // by `play`, for the next step

    int state = 0;
    double time = 0;     // normalised
    double before = 0;   // the same, before this step
    bool starts = true;  // what lies at its time has not been passed yet
    uint32_t visit = 0;  // grows with every change of state
    uint32_t posed = 0;  // the visit whose pose was written last
    float fade = 0, faded = 0;

    bool isNew = true;  // the behaviours have not been told of the state yet
    int told = -1;      // the one that they believe in
    StateInfo leaving;  // how that one was when it was left
  };
  // What belongs to one graph. A step keeps it, whatever the hooks do to the machine.
  struct Run {
    std::vector<Layer> layers;
    std::vector<int> parameters;
    std::vector<const GraphTransition*> chosen;  // in this step, by layer
  };

  Run* run() const;
  Layer* layerAt(int index) const;
  int* parameter(NameHash name) const;
  StateInfo info(const Layer& layer) const;
  void toDefaultStates();
  void forgetAsked();
  void hide();
  void change(Layer& layer, int state, double time, float fade = 0);

  void step(std::shared_ptr<Run> run, float seconds);
  bool goesOn(const Run& run) const;
  void tell(const Run& run, Layer& layer);
  void advance(const Run& run, Layer& layer, float seconds);
  static const GraphTransition* nextTransition(const Run& run, const Layer& layer);
  static bool isOpen(const GraphTransition& transition, const Run& run, const Layer& layer);
  void useTriggers(Run& run, const GraphTransition& transition) const;
  void pose(Layer& layer, float seconds);

  Ref<StateGraph> graph_;
  mutable std::shared_ptr<Run> run_;  // made when it is first needed
  bool isStepping_ = false;
  bool stepBeganHidden_ = false;  // then it goes on while the object is hidden
  bool wasHidden_ = false;        // since it was enabled last
  static const ListenerId watching_;
};

}  // namespace engine
