/*
 * Prepares a graph of states for the machines that share it, and describes its parts. Names are
 * what the data holds; prepare() turns them into hashes and indices, which must be there before
 * anyone reads them. It also drops transitions that can't be resolved, so the ones that remain
 * have valid indices. The derived fields are not among the described ones.
 */
#include "engine/animation/state_graph.h"

#include <zlib.h>

#include "engine/base/log.h"
#include "engine/content/asset_kind.h"

namespace engine {

// CRC-32 of the bytes, so upper and lower case differ. Values from 2^31 on turn negative:
// "123456789" has 0xCBF43926, which becomes -873187034. Two names may share a hash, and nothing
// here checks for that.
int nameHash(std::string_view name) {
  return static_cast<int>(
      crc32(0, reinterpret_cast<const Bytef*>(name.data()), static_cast<uInt>(name.size())));
}

// A number is taken as a finished hash, anything else as a name to be hashed: the number 5 stays
// 5, but the text "5" gets the hash of its character.
NameHash::NameHash(const Value& value)
    : value(value.isNumber() ? static_cast<int>(value.integer()) : nameHash(value.text())) {}

std::vector<Ref<Clip>> StateGraph::clips() const {
  std::vector<Ref<Clip>> clips;
  for (auto& layer : layers) {
    for (auto& state : layer.states) {
      // Each clip is listed once, at the place where it first occurs; states without a clip are
      // passed over.
      if (state.clip && std::ranges::find(clips, state.clip) == clips.end()) {
        clips.push_back(state.clip);
      }
    }
  }
  return clips;
}

namespace {

template <class Named>
int indexOf(const std::vector<Named>& list, const std::string& name) {
  // The first of several equal names wins. The exception for a missing one is caught in prepare(),
  // where it costs only the transition concerned.
  auto found = std::ranges::find(list, name, &Named::name);
  if (found == list.end()) throw std::invalid_argument("there is no \"" + name + "\"");
  return static_cast<int>(found - list.begin());
}

}  // namespace

void StateGraph::prepare() {
  // The mark is set before the work, so each later call returns at once, and parts added after the
  // first call get neither hash nor index.
  if (std::exchange(isPrepared_, true)) return;
  for (auto& parameter : parameters) parameter.hash = nameHash(parameter.name);
  for (auto& layer : layers) {
    // Gives an empty layer a default state, so that there is a first one to start with. This comes
    // before the hashes and the transitions, which go through the states.
    if (layer.states.empty()) layer.states.emplace_back();
    for (auto& state : layer.states) state.hash = nameHash(state.name);
    std::erase_if(layer.transitions, [&](GraphTransition& transition) {
      try {
        // With an empty `from`, fromIndex keeps its -1, which stands for every state.
        if (!transition.from.empty()) transition.fromIndex = indexOf(layer.states, transition.from);
        transition.toIndex = indexOf(layer.states, transition.to);
        for (auto& condition : transition.conditions) {
          condition.index = indexOf(parameters, condition.parameter);
          // One trigger among the conditions is enough. Parameters are looked up first, as the
          // kind is known only through the index.
          if (parameters[condition.index].kind == GraphParameter::Kind::Trigger) {
            transition.hasTrigger = true;
          }
        }
        // Without this, a transition that has neither a time nor a condition would be open at
        // once, and its state would be left as soon as it was entered. With 1 it waits for the end
        // of the pass.
        if (!transition.exitTime && transition.conditions.empty()) transition.exitTime = 1;
        return false;
      } catch (const std::invalid_argument& error) {
        // One bad name costs this transition only: returning true erases it, and the rest of the
        // graph stays usable.
        log::error("A transition of the state graph " + name() + " leads nowhere: " + error.what(),
                   this);
        return true;
      }
    });
  }
}

// --- Descriptions ---

namespace {

// The variable exists for its initialiser, which registers the kind for "controller" files during
// static initialisation.
const bool known = AssetKind::add({.kind = &classOf<StateGraph>, .extensions = {"controller"}});

static const Enumeration kinds("GraphParameter.Kind",
                               constants<GraphParameter::Kind::Bool, GraphParameter::Kind::Int,
                                         GraphParameter::Kind::Trigger>);
static const Enumeration tests("GraphCondition.Test",
                               constants<GraphCondition::Test::Equal, GraphCondition::Test::Unequal,
                                         GraphCondition::Test::Above, GraphCondition::Test::Below>);

}  // namespace

void StateInfo::describe(Class<StateInfo>& c) {
  c.name("StateInfo");
  c.fields<&StateInfo::nameHash, &StateInfo::length, &StateInfo::normalizedTime,
           &StateInfo::loops>();
}

void StateBehaviour::describe(Class<StateBehaviour>& c) { c.name("StateBehaviour").base<Asset>(); }

void GraphParameter::describe(Class<GraphParameter>& c) {
  c.name("GraphParameter");
  c.fields<&GraphParameter::name, &GraphParameter::kind, &GraphParameter::value>();
}

void GraphState::describe(Class<GraphState>& c) {
  c.name("GraphState");
  c.fields<&GraphState::name, &GraphState::clip, &GraphState::speed, &GraphState::behaviours>();
}

void GraphCondition::describe(Class<GraphCondition>& c) {
  c.name("GraphCondition");
  c.fields<&GraphCondition::parameter, &GraphCondition::test, &GraphCondition::value>();
}

void GraphTransition::describe(Class<GraphTransition>& c) {
  c.name("GraphTransition");
  // `from` and `to` are described as names only; prepare() derives fromIndex, toIndex and
  // hasTrigger from them and the conditions.
  c.fields<&GraphTransition::from, &GraphTransition::to, &GraphTransition::conditions,
           &GraphTransition::exitTime, &GraphTransition::fade>();
}

void GraphLayer::describe(Class<GraphLayer>& c) {
  c.name("GraphLayer");
  c.fields<&GraphLayer::name, &GraphLayer::states, &GraphLayer::transitions>();
}

void StateGraph::describe(Class<StateGraph>& c) {
  c.name("StateGraph").base<Asset>();
  c.fields<&StateGraph::parameters, &StateGraph::layers>();
  c.method<&StateGraph::clips>();
}

}  // namespace engine
