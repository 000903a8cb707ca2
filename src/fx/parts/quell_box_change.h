// The box that two players work on together.
#pragma once

#include "engine/animation/state_machine.h"

namespace kvrn {

using namespace engine;

// Sets the bool parameter "near" on a list of state machines: BoxNear turns it on, BoxFar turns it
// off, and both go through one loop. Empty entries are passed over, so the list may have gaps.
class QuellBoxChange final : public Component {
 public:
  static void describe(Class<QuellBoxChange>& c) {
    c.name("QuellBoxChange").base<Component>();
    c.field<&QuellBoxChange::animators>();
    c.method<&QuellBoxChange::BoxNear>();
    c.method<&QuellBoxChange::BoxFar>();
  }

  std::vector<Ref<StateMachine>> animators;

  void BoxNear() { tell(true); }
  void BoxFar() { tell(false); }

 private:
  void tell(bool near) {
    for (auto& animator : animators) {
      if (animator) animator->setBool("near", near);
    }
  }
};

}  // namespace kvrn
