#include "fx/effect_handle.h"

namespace kvrn {

void CFxActiveRef::SetActive(bool active) {
  for (const Ref<SceneObject>& go : std::vector(goLst)) {
    if (go) go->setActive(active);
  }
}

void CBaseFX::describe(Class<CBaseFX>& c) { c.name("Kvrn.Engine.CBaseFX").base<Component>(); }

void CFX::describe(Class<CFX>& c) {
  c.name("Kvrn.Engine.CFX").base<Object>();
  c.field<&CFX::m_FX>();
}

void CFxActiveRef::describe(Class<CFxActiveRef>& c) {
  c.name("CFxActiveRef").base<Component>();
  c.field<&CFxActiveRef::goLst>();
  c.method<&CFxActiveRef::SetActive>();
}

}  // namespace kvrn
