// A strip of pictures of which the player chooses one.
#pragma once

#include "engine/widgets/carousel.h"

namespace kvrn {

using namespace engine;

class ClickScollerView final : public Component {
 public:
  static void describe(Class<ClickScollerView>& c) { c.name("ClickScollerView").base<Component>(); }
};

class CellItem final : public Component {
 public:
  static void describe(Class<CellItem>& c) { c.name("CellItem").base<Component>(); }
};

}  // namespace kvrn
