// A text with links that can be touched.
#pragma once

#include "engine/canvas/label.h"

namespace kvrn {

using namespace engine;

class RichTextLink final : public Label {
 public:
  static void describe(Class<RichTextLink>& c) { c.name("RichTextLink").base<Label>(); }
};

}  // namespace kvrn
