// Plays a recorded way between two other places.
#pragma once

#include "engine/scene/transform.h"
#include "fx/position_deform.h"

namespace engine {
class StateMachine;
}

namespace kvrn {

using namespace engine;

// Stands beside the state machine that moves the content between the two old places. On a longer
// way that takes longer.
class QGUIAnimatorDeform final : public Component {
 public:
  static constexpr bool replaceable = true;
  static void describe(Class<QGUIAnimatorDeform>& c);
  QGUIAnimatorDeform();

  Ref<RectTransform> _RefStartRectTransform, _RefEndRecTransform;
  Ref<RectTransform> _ContentRectTransform;
  Ref<RectTransform> _NewStartRectTransform, _NewEndRecTransform;  // moved to the new places

  void StartPlay(RectTransform* newStartRectTransform, RectTransform* newEndRectTransform);
  void StartPlayTriggerName(const std::string& triggerName, RectTransform* newStartRectTransform,
                            RectTransform* newEndRectTransform);

  void onLateUpdate() override;

  void SetupMatrixAndSpeed();

 private:
  Mat4 _matrix{1};
  bool _isPlaying = false;
  PositionDeform deform_;
};

}  // namespace kvrn
