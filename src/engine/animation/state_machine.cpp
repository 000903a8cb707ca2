/*
 * Moves each layer of a state graph through time and writes the resulting pose to the object.
 * Calls from outside mostly leave requests: `play` fills `asked`, parameters go into the `Run`,
 * and `change` marks a layer as new. `step` then turns them into hooks, clip events, transitions
 * and poses. The `Run` is built when first needed and is held by shared pointers. Hooks may
 * replace the graph, hide the object or restart the machine, so after calling them the code asks
 * `goesOn` or compares `visit` before it continues.
 */
#include "engine/animation/state_machine.h"

#include "engine/base/log.h"
#include "engine/frame/clock.h"
#include "engine/frame/frame.h"
#include "engine/scene/hook_list.h"
#include "engine/scene/life_cycle.h"
#include "engine/scene/renewal.h"

namespace engine {

namespace {

// Holds the enabled machines only; the frame step at the end of the file runs through it.
HookList machines;

// Where a state that doesn't loop ends: who asks for "at most 1" learns that it is over.
const double kEnd = std::nextafter(1.f, 2.f);

// A state without a clip doesn't loop, so it ends after its one pass.
bool isLooping(const GraphState& state) {
  return state.clip &&
         (state.clip->wrapMode == WrapMode::Loop || state.clip->wrapMode == WrapMode::PingPong);
}

// The way of the clip's playhead between two normalised times of the state.
Passing onTheWay(const GraphState& state, double from, double to) {
  const double length = state.clip->length();
  // A negative speed mirrors the time: 0.25 in a clip of 2 seconds is the moment 1.5 instead of
  // 0.5.
  auto moment = [&](double time) { return (state.speed < 0 ? 1 - time : time) * length; };
  return {moment(from), moment(to), length, isLooping(state),
          state.clip->wrapMode == WrapMode::PingPong};
}

// Seconds of one pass at the machine's speed 1.
float lengthOf(const GraphState& state) {
  // A state without a clip lasts one second. At speed 0 the plain length is returned, which avoids
  // dividing by zero; `advance` keeps such a state still.
  const float length = state.clip ? state.clip->length() : 1;
  return state.speed == 0 ? length : length / std::abs(state.speed);
}

// Tells the behaviours of the state that they believe in.
template <class Layer>
void tellLeft(StateMachine& machine, Layer& layer) {
  // Cleared before any hook runs, so a hook that hides the machine or replaces its graph can't
  // make the same state hear "left" twice.
  const int old = std::exchange(layer.told, -1);
  if (old < 0) return;
  // A copy, since a hook may cause another `change`, which can overwrite `layer.leaving`.
  const StateInfo leaving = layer.leaving;
  for (StateBehaviour* behaviour : layer.states[old].behaviours) {
    guarded(&machine, [&] { behaviour->onLeft(machine, leaving); });
  }
}

}  // namespace

// --- The graph and what the machine keeps for it ---

void StateMachine::setGraph(StateGraph* graph) {
  // Taking the run away first makes `goesOn` false for a step in progress. The local pointer keeps
  // the old layers alive for the hooks below.
  auto old = std::move(run_);
  run_ = nullptr;
  if (old && graph_) {
    for (Layer& layer : old->layers) {
      // `info` reads the old graph through `authored`, so this has to happen before `graph_` is
      // assigned. The hooks come last and already find the new graph in place.
      if (!layer.isNew) layer.leaving = info(layer);
    }
  }
  graph_ = graph;
  if (!old) return;
  for (Layer& layer : old->layers) tellLeft(*this, layer);
}

// Builds the run on first use, with its own parameter values and its own copies of the behaviours,
// so that machines sharing a graph don't share state. The plain pointer is good only until
// `setGraph` is called.
StateMachine::Run* StateMachine::run() const {
  if (!graph_) return nullptr;
  if (run_) return run_.get();
  graph_->prepare();
  run_ = std::make_shared<Run>();
  for (auto& parameter : graph_->parameters) run_->parameters.push_back(parameter.value);
  for (auto& authored : graph_->layers) {
    Layer& layer = run_->layers.emplace_back();
    layer.authored = &authored;
    for (auto& state : authored.states) {
      State& own = layer.states.emplace_back();
      for (StateBehaviour* behaviour : state.behaviours) {
        if (behaviour) own.behaviours.push_back(copyObject(behaviour).as<StateBehaviour>());
      }
    }
  }
  return run_.get();
}

StateMachine::Layer* StateMachine::layerAt(int index) const {
  Run* run = this->run();
  return run && index >= 0 && index < std::ssize(run->layers) ? &run->layers[index] : nullptr;
}

int StateMachine::layer(std::string_view name) const {
  if (!graph_) return -1;
  auto found = std::ranges::find(graph_->layers, name, &GraphLayer::name);
  return found == graph_->layers.end() ? -1 : static_cast<int>(found - graph_->layers.begin());
}

// --- Parameters ---

int* StateMachine::parameter(NameHash name) const {
  // The run's parameters stand in the same order as the graph's, so an index found in one serves
  // the other. The result is null without a graph or for an unknown name.
  Run* run = this->run();
  if (!run) return nullptr;
  for (size_t i = 0; i < run->parameters.size(); ++i) {
    if (graph_->parameters[i].hash == name.value) return &run->parameters[i];
  }
  return nullptr;
}

void StateMachine::setInt(NameHash name, int value) {
  if (int* found = parameter(name)) *found = value;
}

int StateMachine::getInt(NameHash name) const {
  const int* found = parameter(name);
  return found ? *found : 0;
}

// --- States from outside ---

StateInfo StateMachine::info(const Layer& layer) const {
  const GraphState& state = layer.authored->states[layer.state];
  return {state.hash, lengthOf(state), static_cast<float>(layer.time), isLooping(state)};
}

StateInfo StateMachine::state(int layer) const {
  const Layer* found = layerAt(layer);
  return found ? info(*found) : StateInfo{};
}

std::vector<Ref<Clip>> StateMachine::clips(int layer) const {
  const Layer* found = layerAt(layer);
  Clip* clip = found ? found->authored->states[found->state].clip.get() : nullptr;
  return clip ? std::vector<Ref<Clip>>{clip} : std::vector<Ref<Clip>>{};
}

// Only notes the wish in each matching layer; a second call before the next step replaces the
// first. The warning comes only if no layer that was asked has the state, which includes a layer
// index out of range.
void StateMachine::play(NameHash state, int layer, float normalizedTime) {
  Run* run = this->run();
  if (!run) return;
  bool isFound = false;
  for (int i = 0; i < std::ssize(run->layers); ++i) {
    if (layer != -1 && layer != i) continue;
    auto& states = graph_->layers[i].states;
    auto found = std::ranges::find(states, state.value, &GraphState::hash);
    if (found == states.end()) continue;
    run->layers[i].asked = {static_cast<int>(found - states.begin()), normalizedTime};
    isFound = true;
  }
  if (!isFound) {
    log::warning("The state graph " + graph_->name() + " has no such state to play", this);
  }
}

void StateMachine::restart() {
  if (!run()) return;
  for (size_t i = 0; i < run_->parameters.size(); ++i) {
    run_->parameters[i] = graph_->parameters[i].value;
  }
  // Otherwise an earlier `play` would override the default states in the next step.
  forgetAsked();
  toDefaultStates();
}

void StateMachine::toDefaultStates() {
  if (!run()) return;
  for (Layer& layer : run_->layers) change(layer, 0, 0);
}

void StateMachine::forgetAsked() {
  if (!run_) return;
  for (Layer& layer : run_->layers) layer.asked.reset();
}

void StateMachine::change(Layer& layer, int state, double time, float fade) {
  // A layer that is still new is in a state its behaviours never heard of, so the older snapshot
  // stays. After A was told, changing to B and then to C before a step still reports how A was
  // left, and B is never mentioned.
  if (!layer.isNew) layer.leaving = info(layer);
  layer.isNew = true;
  layer.state = state;
  // With both times equal nothing counts as passed yet; `starts` covers what lies exactly at this
  // time.
  layer.time = layer.before = time;
  layer.starts = true;
  layer.fade = fade;
  layer.faded = 0;
  // Entering the same state again is a new visit too, which is how running loops and `pose` notice
  // it.
  ++layer.visit;
}

void StateMachine::onEnabled() {
  machines.add(*this);
  // Being disabled alone keeps the state.
  if (std::exchange(wasHidden_, false)) toDefaultStates();
}

void StateMachine::onDisabled() {
  machines.remove(*this);
  // While the object stays active, only the component is off and the state is kept. The listener
  // on `LifeCycle::stopped` calls `hide` should the object become inactive later.
  if (object().isActive())
    LifeCycle::watch(*this);
  else
    hide();
}

// Its object has become inactive. When it is shown again, it may be somebody else's.
void StateMachine::hide() {
  wasHidden_ = true;
  forgetAsked();
  // Keeps the layers alive if a hook replaces the graph. Behaviours of an object that is going
  // away aren't told anything.
  const auto run = run_;
  if (!run || LifeCycle::isDying(object()) || isDoomed(&object())) return;
  // All snapshots are taken before the first hook, because `info` needs the graph that a hook may
  // replace.
  for (Layer& layer : run->layers) {
    if (!layer.isNew) layer.leaving = info(layer);
  }
  for (Layer& layer : run->layers) tellLeft(*this, layer);  // whose hooks may replace the graph
}

const ListenerId StateMachine::watching_ = LifeCycle::stopped.add([](Component& component) {
  if (auto* machine = cast<StateMachine>(&component)) machine->hide();
});

static const ListenerId renewing =
    onRenewed<StateMachine>([](StateMachine& machine) { machine.restart(); });

// --- One step ---

void StateMachine::update(float seconds) {
  // A hook that calls `update` during a step gets nothing, so steps never nest.
  if (isStepping_ || !run()) return;
  isStepping_ = true;
  // A step called by hand on a hidden machine may run through; one that began visible stops as
  // soon as `hide` has run.
  stepBeganHidden_ = wasHidden_;
  guarded(this, [&] { step(run_, seconds * speed); });
  isStepping_ = false;
}

// A hook may put another graph in place, end the machine, or give its object back to a pool.
bool StateMachine::goesOn(const Run& run) const {
  return run_.get() == &run && graph_ && !destroyed() && (stepBeganHidden_ || !wasHidden_);
}

void StateMachine::step(std::shared_ptr<Run> run, float seconds) {
  for (Layer& layer : run->layers) {
    // Emptied before the hooks run, so that a `play` from a hook is kept for the next step.
    if (auto asked = std::exchange(layer.asked, {})) change(layer, asked->state, asked->time);
    tell(*run, layer);
    if (!goesOn(*run)) return;
    // If a hook has just moved the layer again, the new state must be told before time passes in
    // it.
    if (!layer.isNew) advance(*run, layer, seconds);
    if (!goesOn(*run)) return;
  }

  // A trigger may serve one transition in each layer.
  std::vector<const GraphTransition*>& chosen = run->chosen;
  chosen.clear();
  // All layers choose from the same parameters before any trigger is reset. Layers without an open
  // transition add null, which keeps the indices equal to those of the layers.
  for (Layer& layer : run->layers) chosen.push_back(nextTransition(*run, layer));
  // Triggers are reset before the hooks below, so one that a hook sets survives until the next
  // step.
  for (auto* transition : chosen) {
    if (transition) useTriggers(*run, *transition);
  }
  for (size_t i = 0; i < chosen.size(); ++i) {
    if (!chosen[i]) continue;
    change(run->layers[i], chosen[i]->toIndex, 0, chosen[i]->fade);
    tell(*run, run->layers[i]);
    if (!goesOn(*run)) return;
  }

  for (Layer& layer : run->layers) {
    pose(layer, seconds);
    if (!goesOn(*run)) return;
  }
}

void StateMachine::tell(const Run& run, Layer& layer) {
  // Cleared first, so that finding it set again further down means that a hook has changed the
  // state.
  if (!std::exchange(layer.isNew, false)) return;
  const StateInfo entering = info(layer);
  const int now = layer.state;
  tellLeft(*this, layer);
  if (layer.isNew || !goesOn(run)) return;  // a hook has left that one, too
  layer.told = now;
  for (StateBehaviour* behaviour : layer.states[now].behaviours) {
    // If a hook hides the machine or replaces the graph, `tellLeft` clears `told`, and the
    // remaining behaviours don't hear of entering a state that is already left.
    if (layer.told == now) guarded(this, [&] { behaviour->onEntered(*this, entering); });
  }
}

void StateMachine::advance(const Run& run, Layer& layer, float seconds) {
  const GraphState& state = layer.authored->states[layer.state];
  const float length = lengthOf(state);
  const bool loops = isLooping(state);
  // Time counted in passes: 0.5 seconds in a clip of 2 seconds at state speed 2 is half a pass. A
  // clip of no length is run through at once, in the direction of `seconds`, but the next line
  // holds it still when no time passes.
  double passes = state.speed == 0 ? 0 : length > 0 ? seconds / length : std::copysign(1, seconds);
  if (seconds == 0) passes = 0;
  layer.before = layer.time;
  // Negative seconds can run back to the beginning but not beyond it.
  layer.time = std::max(0.0, layer.time + passes);
  if (!loops && passes > 0 && layer.time >= 1) layer.time = kEnd;

  const bool starts = std::exchange(layer.starts, false);
  const uint32_t visit = layer.visit;
  // Message receivers and behaviours may restart or replace what plays here; the rest of the old
  // visit is then dropped.
  auto isSameVisit = [&] { return visit == layer.visit && goesOn(run); };
  if (state.clip && !state.clip->events().empty()) {
    Passing passing = onTheWay(state, layer.before, layer.time);
    passing.starts = starts;
    auto events = state.clip->currentEvents();
    passing.visit(*events, [&](const ClipEvent& event) {
      guarded(this, [&] { object().message(event.method, &event.text); });
      return isSameVisit();
    });
  }
  for (StateBehaviour* behaviour : layer.states[layer.state].behaviours) {
    if (!isSameVisit()) return;
    guarded(this, [&] { behaviour->onUpdated(*this, info(layer)); });
  }
}

bool StateMachine::isOpen(const GraphTransition& transition, const Run& run, const Layer& layer) {
  if (transition.fromIndex < 0) {
    // Without a trigger, a transition from any state would enter its own target again in every
    // step while its conditions hold.
    if (transition.toIndex == layer.state && !transition.hasTrigger) return false;
  } else if (transition.fromIndex != layer.state) {
    return false;
  }
  if (transition.exitTime) {
    const double exit = *transition.exitTime;
    if (layer.time < exit) return false;
    // In a loop the exit opens once per pass, in the step that crosses it. With exit 0.75, going
    // from 1.7 to 1.8 lifts the floor from 0 to 1 and opens it; from 1.8 to 1.9 it stays 1. A
    // state that doesn't loop stays open once the exit is reached.
    const bool isPassed = std::floor(layer.time - exit) > std::floor(layer.before - exit);
    if (isLooping(layer.authored->states[layer.state]) && !isPassed) return false;
  }
  // A transition without conditions passes here, so its exit time alone decides.
  return std::ranges::all_of(transition.conditions, [&](const GraphCondition& condition) {
    const int value = run.parameters[condition.index];
    switch (condition.test) {
      case GraphCondition::Test::Equal:
        return value == condition.value;
      case GraphCondition::Test::Unequal:
        return value != condition.value;
      case GraphCondition::Test::Above:
        return value > condition.value;
      case GraphCondition::Test::Below:
        return value < condition.value;
    }
    return false;
  });
}

const GraphTransition* StateMachine::nextTransition(const Run& run, const Layer& layer) {
  if (layer.isNew) return nullptr;  // a hook has just put it there
  // The first open transition in the graph's order wins.
  for (auto& transition : layer.authored->transitions) {
    if (isOpen(transition, run, layer)) return &transition;
  }
  return nullptr;
}

void StateMachine::useTriggers(Run& run, const GraphTransition& transition) const {
  for (auto& condition : transition.conditions) {
    // Other kinds of parameters keep their values after serving a transition.
    if (graph_->parameters[condition.index].kind == GraphParameter::Kind::Trigger) {
      run.parameters[condition.index] = 0;
    }
  }
}

void StateMachine::pose(Layer& layer, float seconds) {
  const GraphState& state = layer.authored->states[layer.state];
  if (!state.clip) return;
  auto& targets = layer.states[layer.state].targets;
  // True once per visit, also when the same state was entered again.
  const bool isFirst = std::exchange(layer.posed, layer.visit) != layer.visit;
  // Outdated targets are replaced only at the start of a visit; within it they stay the same, and
  // with them the pose kept for the fade.
  if (!targets || (isFirst && !targets->isUpToDate())) {
    targets = std::make_shared<ClipTargets>(*state.clip, object());
  }
  // The first pose of a visit adds no time, so a fade begins at weight 0. With a fade of 0.2 and
  // steps of 0.05 seconds the weights are 0, 0.25, 0.5, 0.75 and then 1.
  if (!isFirst)
    layer.faded += seconds;
  else if (layer.fade > 0)
    targets->keepPose();

  // What it writes may lead to anything, even to new targets.
  auto writing = targets;
  writing->pose(static_cast<float>(onTheWay(state, 0, layer.time).moment()),
                layer.faded < layer.fade ? layer.faded / layer.fade : 1);
}

namespace {

const FrameStep stepMachines(Phase::StateMachines, [] {
  const float seconds = clock().frameTime();
  // The cast holds because only `StateMachine::onEnabled` adds to this list.
  machines.run([&](Component& machine) { static_cast<StateMachine&>(machine).update(seconds); });
});

}  // namespace

// Scripts pass states and parameters as a `Value`, which `NameHash` turns into the key used above.
void StateMachine::describe(Class<StateMachine>& c) {
  c.name("StateMachine").base<Component>();
  c.property<&StateMachine::graph, &StateMachine::setGraph>().stored();
  c.fields<&StateMachine::speed, &StateMachine::rootMotion>();
  c.method<[](StateMachine& self, const Value& parameter, bool value) {
    self.setBool(NameHash(parameter), value);
  }>("setBool");
  c.method<[](StateMachine& self, const Value& parameter, int value) {
    self.setInt(NameHash(parameter), value);
  }>("setInt");
  c.method<[](StateMachine& self, const Value& parameter) {
    self.setTrigger(NameHash(parameter));
  }>("setTrigger");
  c.method<[](StateMachine& self, const Value& parameter) {
    self.resetTrigger(NameHash(parameter));
  }>("resetTrigger");
  c.method<[](const StateMachine& self, const Value& parameter) {
    return self.getInt(NameHash(parameter));
  }>("getInt");
  c.method<[](StateMachine& self, const Value& state, int layer, float normalizedTime) {
     self.play(NameHash(state), layer, normalizedTime);
   }>("play")
      .defaults({-1, 0.f});
  c.methods<&StateMachine::restart, &StateMachine::update, &StateMachine::layer>();
  c.method<&StateMachine::state>().defaults({0});
  c.method<&StateMachine::clips>().defaults({0});
  c.function<[](const std::string& name) { return nameHash(name); }>("hash");
}

}  // namespace engine
