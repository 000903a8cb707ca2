// States of an object, what each of them plays, and what leads from one to another.
#pragma once

#include "engine/animation/clip.h"

namespace engine {

class StateMachine;

// What a state or a parameter is known by, beside its name.
int nameHash(std::string_view name);
// For calls that take either.
struct NameHash {
  NameHash(int hash) : value(hash) {}
  NameHash(std::string_view name) : value(nameHash(name)) {}
  NameHash(const std::string& name) : value(nameHash(name)) {}
  NameHash(const char* name) : value(nameHash(name)) {}
  explicit NameHash(const Value& value);

  int value;
};

struct StateInfo {
  static void describe(Class<StateInfo>& c);

  int nameHash = 0;
  float length = 0;  // seconds at the machine's speed 1
  // Grows by 1 with each pass of a looping state. Any other ends just above 1 and stays there.
  float normalizedTime = 0;
  bool loops = false;
};

// Hears what a state goes through. Every machine has its own copy for each state, so run-time
// fields are safe here. "Left" of the old state comes before "entered" of the new one, also when
// a state is played again.
class StateBehaviour : public Asset {
 public:
  static void describe(Class<StateBehaviour>& c);

  virtual void onEntered(StateMachine&, const StateInfo&) {}
  virtual void onUpdated(StateMachine&, const StateInfo&) {}
  virtual void onLeft(StateMachine&, const StateInfo&) {}
};

// A trigger is a parameter that goes back to 0 when a transition has used it.
struct GraphParameter {
  enum class Kind { Bool, Int, Trigger };
  static void describe(Class<GraphParameter>& c);

  std::string name;
  Kind kind = Kind::Bool;
  int value = 0;

  int hash = 0;
};

struct GraphState {
  static void describe(Class<GraphState>& c);

  std::string name;
  Ref<Clip> clip;   // without one, the state lasts for a second
  float speed = 1;  // below 0 the clip runs backwards
  std::vector<Ref<StateBehaviour>> behaviours;

  int hash = 0;
};

struct GraphCondition {
  enum class Test { Equal, Unequal, Above, Below };
  static void describe(Class<GraphCondition>& c);

  std::string parameter;
  Test test = Test::Equal;
  int value = 1;

  int index = 0;
};

struct GraphTransition {
  static void describe(Class<GraphTransition>& c);

  // "" leads from every state: to the running one itself only when a trigger asks for it.
  std::string from;
  std::string to;
  std::vector<GraphCondition> conditions;
  // The normalised time at which it is open, in each pass of a looping state. None: always; without
  // conditions, at the end.
  std::optional<float> exitTime;
  float fade = 0;  // seconds

  int fromIndex = -1, toIndex = 0;
  bool hasTrigger = false;
};

struct GraphLayer {
  static void describe(Class<GraphLayer>& c);

  std::string name;
  std::vector<GraphState> states;  // it starts with the first one
  std::vector<GraphTransition> transitions;
};

// Shared by all machines. Once one of them has it, changes don't count any more.
class StateGraph final : public Asset {
 public:
  static void describe(Class<StateGraph>& c);

  std::vector<GraphParameter> parameters;
  std::vector<GraphLayer> layers;

  std::vector<Ref<Clip>> clips() const;

  // Finds by their names what belongs together; done once.
  void prepare();

 private:
  bool isPrepared_ = false;
};

}  // namespace engine
