// Where the links of a text are.
#pragma once

#include "engine/canvas/label.h"
#include "engine/scene/scene_object.h"

namespace kvrn {

using namespace engine;

// Letters on one line, around the pivot of their label.
struct LetterBox {
  Rect ink;
  float lineBottom, lineHeight;
};
// A box for each line on which letters between the two 16-bit units stand. The label's layout has
// to be that of the text.
std::vector<LetterBox> boxesOfLetters(const Label& label, size_t begin, size_t end);

// An object for a line below or an area over a link.
SceneObject& addBelow(Component& owner, const std::string& name);

// Those that a copied text has brought along.
template <class T>
std::vector<Ref<T>> foundBelow(const Component& owner, std::string_view name) {
  std::vector<Ref<T>> parts;
  for (int i = 0; i < owner.transform().childCount(); ++i) {
    const SceneObject& child = owner.transform().child(i)->object();
    if (child.name() == name) parts.emplace_back(child.get<T>());
  }
  return parts;
}

// The colour that digits like "ff8800" or "ff8800ff" name; none when they don't.
std::optional<Color> colorOfDigits(const std::string& digits);

}  // namespace kvrn
