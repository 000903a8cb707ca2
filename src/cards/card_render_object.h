// The cards and card effects that are seen on the table.
#pragma once

#include "fx/render_object.h"

namespace kvrn {

// A card that bends.
class CCardRenderObject final : public CRenderObject {
 public:
  static void describe(Class<CCardRenderObject>& c);
};

// A card whose back shows a number.
class CCardActionRenderObject final : public CRenderObject {
 public:
  static void describe(Class<CCardActionRenderObject>& c);
};

// The tornado and the black hole, with copies of cards in them.
class CVIPCardEffectRenderObject final : public CRenderObject {
 public:
  static void describe(Class<CVIPCardEffectRenderObject>& c);
};

}  // namespace kvrn
