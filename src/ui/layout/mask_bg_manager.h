// Dark backgrounds behind windows.
#pragma once

#include "engine/scene/scene_object.h"

namespace kvrn {

using namespace engine;

// Keeps those that nobody shows for the next window.
class MaskBgManager final : public Component {
 public:
  static void describe(Class<MaskBgManager>& c);

  // The one that a scene has brought along; none without any.
  static MaskBgManager* Instance();

  Ref<SceneObject> _MaskBgWnd;  // the template
  Ref<RectTransform> _CommonUIRoot;

  SceneObject* RentMaskBgWnd();
  void ReturnMaskBgWnd(SceneObject* maskBgWnd);

 private:
  std::vector<Ref<SceneObject>> free_;
};

}  // namespace kvrn
