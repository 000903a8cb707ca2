// What stands for an effect that plays, or will as soon as it is loaded.
#pragma once

#include "engine/scene/scene_object.h"

namespace kvrn {

using namespace engine;

// What moves an effect: there is one class for each kind of place.
class CBaseFX : public Component {
 public:
  static void describe(Class<CBaseFX>& c);
};

class CFX final : public Object {
 public:
  static void describe(Class<CFX>& c);

  Ref<CBaseFX> m_FX;
};

// On an effect: parts of it that are shown and hidden together.
class CFxActiveRef final : public Component {
 public:
  static void describe(Class<CFxActiveRef>& c);

  std::vector<Ref<SceneObject>> goLst;

  void SetActive(bool active);
};

}  // namespace kvrn
