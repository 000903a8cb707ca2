// Lets a tab come into view.
#pragma once

#include "engine/scene/scene_object.h"

namespace engine {
class Clip;
class ClipPlayer;
class FadeGroup;
}  // namespace engine

namespace kvrn {

using namespace engine;

class QGUITabEffectUnit final : public Component {
 public:
  static void describe(Class<QGUITabEffectUnit>& c);

  Ref<Clip> OpenAnim;

  // Both hide what it shows until the tab is opened.
  void Scale2Zero();
  void Alpha2Zero();
  void OnTabOpen();

  void onCreated() override;

 private:
  Ref<ClipPlayer> _animation;
  Ref<Transform> _scalePivot;
  Ref<FadeGroup> _canvasGroup;
};

}  // namespace kvrn
