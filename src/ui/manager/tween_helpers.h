// What the operations that make tweens have in common.
#pragma once

#include "engine/frame/ease.h"
#include "engine/frame/tween.h"

namespace engine {
class SceneObject;
}  // namespace engine

namespace kvrn {

using namespace engine;

// What scripts say about a tween.
struct TweenSettings {
  float delay = 0;
  Curve curve{};  // in place of the ease, when there is one
  int32_t ease = ease::Default;
  int32_t loop = 1;
  bool isAutoKill = true;
  bool isAutoPlay = true;
  LoopKind loopKind = LoopKind::Restart;
};
// Answers the tween, which may be none.
Ref<Tween> setUp(Ref<Tween> tween, const TweenSettings& settings,
                 const Callback<void()>& callback = {});

// The scene object, or that of a component. A missing one is logged in the operation's name.
SceneObject* tweenTarget(Object* obj, const char* operation);

}  // namespace kvrn
