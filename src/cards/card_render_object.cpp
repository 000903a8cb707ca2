#include "cards/card_render_object.h"

namespace kvrn {

void CCardRenderObject::describe(Class<CCardRenderObject>& c) {
  c.name("Kvrn.Engine.CCardRenderObject").base<CRenderObject>();
}

void CCardActionRenderObject::describe(Class<CCardActionRenderObject>& c) {
  c.name("Kvrn.Engine.CCardActionRenderObject").base<CRenderObject>();
}

void CVIPCardEffectRenderObject::describe(Class<CVIPCardEffectRenderObject>& c) {
  c.name("Kvrn.Engine.CVIPCardEffectRenderObject").base<CRenderObject>();
}

}  // namespace kvrn
