// Random ordinary operations that scripts have on an object and its parts: fields that they write,
// methods that they call, and functions of all classes that take such an object first. All of them
// come from the class descriptions, with random arguments.
//
//   const RandomUse use(seed, 5, [] { return dealCard(); });
//   SCOPED_TRACE(use.text());
//   use.on(*card);
#pragma once

#include <functional>

#include "engine/base/random.h"
#include "engine/object/class_info.h"
#include "engine/scene/scene_object.h"

class RandomUse {
 public:
  using Maker = std::function<engine::SceneObject*()>;
  using Step = std::function<void()>;

  // So many operations. Each is tried before, on an object that `make` has made: what is refused
  // with an error, or takes the tree apart or adds to it, isn't what scripts ordinarily do with
  // objects that they have borrowed. `step` runs after each.
  RandomUse(
      uint64_t seed, int count, Maker make, Step step = [] {});

  // Does it all, the same way with objects that are alike. Another variant does the same with other
  // arguments, as when a row is filled with another item.
  void on(engine::SceneObject& object, int variant = 0) const;
  // The seed, and what is done.
  const std::string& text() const { return text_; }

 private:
  Step step_;
  std::vector<uint64_t> operations_;  // what they do follows from these numbers
  std::vector<std::string> words_;    // that the object knows: names of its parts, clips, materials
  std::string text_;
};
