// Bends the recorded way of a card to where it has to go.
#pragma once

#include "engine/animation/state_graph.h"
#include "engine/base/event.h"
#include "engine/scene/scene_object.h"
#include "fx/position_deform.h"

namespace kvrn {

using namespace engine;

// Areas of the table.
enum class EnumCardSpace : int32_t {
  My = 1,
  Front,
  Front2V2,
  Left,
  Right,
  Center,
  Discard,
  Pile,
  Create,
  CalcScore,
  Max = CalcScore,
};

// Beside the state machine whose clips move the card from one reference point to another.
class CardPositionDeform final : public Component {
 public:
  static constexpr bool replaceable = true;
  static void describe(Class<CardPositionDeform>& c);
  CardPositionDeform();

  // What has not been set.
  static inline const Vec3 s_InvalidVector{std::numeric_limits<float>::lowest()};

  // Takes the card into its area. From there it goes to the reference end as it is, or to where the
  // scripts' rule of that name has the card. Throws, and leaves the card alone, without an end.
  void StartDeform(const StateInfo& stateInfo, Vec3 refStartPosition, Vec3 refEndPosition,
                   Vec3 refStartRotation, Vec3 refEndRotation, bool isSameTransform,
                   EnumCardSpace cardSpace, const std::string& cardTransformAlgorithm,
                   bool syncEndTransform);
  // With `syncEndTransform` the card is exactly at its end then.
  void StopDeform();
  // Its place among the cards of its group, for the rule.
  void SetupCardData(int32_t cardIndex, int32_t cardCount);

  void onLateUpdate() override;

 private:
  void SetupParent(EnumCardSpace cardSpace);
  void SetupStartEndPositionByConfig(bool isSameTransform, Vec3 refEndPosition, Vec3 refEndRotation,
                                     const std::string& cardTransformAlgorithm);
  void GetPositionRotation(const std::string& cardTransformAlgorithm, Vec3& position,
                           Vec3& rotation);
  void SetupStartEndPosition(Vec3 startPosition, Vec3 endPosition);
  void SetupEndRotation(Vec3 endRotation);
  void CheckInvalidRoutine();
  void SetupTRSMatrix(Vec3 refStartPos, Vec3 refEndPos, Vec3 newStartPos, Vec3 newEndPos);
  void SetupRotation(Vec3 refStartRotation, Vec3 refEndRotation, Quat startRotationQua,
                     Vec3 endRotation);
  void DeformTransformPosition();
  void DeformRotation();
  void SetTransformToDest();

  Vec3 _startPosition = s_InvalidVector, _endPosition = s_InvalidVector;
  bool _isDeforming = false;
  Vec3 _endRotation = s_InvalidVector;
  Quat _startQuaternion{1, 0, 0, 0}, _endQuaternion{1, 0, 0, 0};
  Mat4 _matrix4x4{1};
  int32_t _cardIndex = 0, _cardCount = 0;
  float _timeLength = 0, _timeElapsed = 0;  // seconds
  bool _syncEndTransform = false;
  PositionDeform deform_;
  static const ListenerId renewing_;
};

// In a state of such a machine: bends its way as long as it lasts. The clip has to drive the whole
// rotation.
class CardStateBehaviour final : public StateBehaviour {
 public:
  static constexpr bool replaceable = true;
  static void describe(Class<CardStateBehaviour>& c);
  CardStateBehaviour();

  Vec3 _RefStartPoint{0}, _RefEndPoint{0};
  Quat _RefStartRotation{1, 0, 0, 0}, _RefEndRotation{1, 0, 0, 0};
  bool _IsSameTransform = false;
  EnumCardSpace _CardSpace = EnumCardSpace::My;
  std::string _CardTransformAlgorithm;
  bool _SyncEndTransform = false;

  void onEntered(StateMachine& machine, const StateInfo& state) override {
    StateEntered(&machine, state);
  }
  void onLeft(StateMachine& machine, const StateInfo& state) override {
    StateLeft(&machine, state);
  }

 private:
  void StateEntered(StateMachine* machine, const StateInfo& state);
  void StateLeft(StateMachine* machine, const StateInfo& state);

  Ref<CardPositionDeform> _cardDeform;
};

}  // namespace kvrn
