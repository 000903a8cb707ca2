/*
 * Bends a card's recorded way while an animation state lasts, so that it begins where the card is
 * and ends where it has to be. Entering a state of CardStateBehaviour calls StartDeform, leaving
 * it calls StopDeform. The start puts the card under its new parent, finds and checks both ends
 * there, and prepares a matrix and two quaternions, with which onLateUpdate corrects every frame.
 * _isDeforming is true from a start that succeeded until the stop. SetupCardData has to come
 * before a start whose end the scripts work out.
 */
#include "cards/card_position_deform.h"

#include "core/script/lua_notify_handler.h"
#include "engine/animation/state_machine.h"
#include "engine/frame/clock.h"
#include "engine/scene/renewal.h"

namespace kvrn {

// --- Start and end ---

CardPositionDeform::CardPositionDeform() {
  if (auto& fix = constructorHotfix<CardPositionDeform>) fix(this);
}
CardStateBehaviour::CardStateBehaviour() {
  if (auto& fix = constructorHotfix<CardStateBehaviour>) fix(this);
}

// The order matters: the new parent decides what local coordinates mean, the ends are checked
// before the matrix is built from them, and the flag is raised last. An exception from a step
// therefore leaves _isDeforming false, and neither onLateUpdate nor StopDeform moves the card.
void CardPositionDeform::StartDeform(const StateInfo& stateInfo, Vec3 refStartPosition,
                                     Vec3 refEndPosition, Vec3 refStartRotation,
                                     Vec3 refEndRotation, bool isSameTransform,
                                     EnumCardSpace cardSpace,
                                     const std::string& cardTransformAlgorithm,
                                     bool syncEndTransform) {
  if (auto& fix = hotfix<&CardPositionDeform::StartDeform>) {
    return fix(this, stateInfo, refStartPosition, refEndPosition, refStartRotation, refEndRotation,
               isSameTransform, cardSpace, cardTransformAlgorithm, syncEndTransform);
  }
  _isDeforming = false;  // until it has succeeded
  _timeLength = stateInfo.length;
  _syncEndTransform = syncEndTransform;
  // Local position and rotation are read after this call, so they belong to the space the scripts
  // have put the card in.
  SetupParent(cardSpace);
  SetupStartEndPositionByConfig(isSameTransform, refEndPosition, refEndRotation,
                                cardTransformAlgorithm);
  CheckInvalidRoutine();
  SetupTRSMatrix(refStartPosition, refEndPosition, _startPosition, _endPosition);
  SetupRotation(refStartRotation, refEndRotation, transform().localRotation(), _endRotation);
  deform_.start(transform(), refStartPosition);
  _isDeforming = true;
}

// The end has to be applied first, because the lines after it overwrite _endPosition and
// _endQuaternion. _timeElapsed returns to zero here and not in StartDeform, so a start relies on
// the run before it having been stopped. A second stop in a row moves nothing.
void CardPositionDeform::StopDeform() {
  if (auto& fix = hotfix<&CardPositionDeform::StopDeform>) return fix(this);
  // A start that has failed knows no end.
  if (_syncEndTransform && _isDeforming) SetTransformToDest();
  _startPosition = _endPosition = _endRotation = s_InvalidVector;
  _startQuaternion = _endQuaternion = Quat(1, 0, 0, 0);
  _isDeforming = _syncEndTransform = false;
  _timeLength = _timeElapsed = 0;
}

// With the flag still up, StopDeform would put the card at the end of its old way. The place in
// the old group is forgotten too, so SetupCardData is needed again before the next start by a
// rule.
const ListenerId CardPositionDeform::renewing_ =
    onRenewed<CardPositionDeform>([](CardPositionDeform& deform) {
      deform._syncEndTransform = false;  // the card is in its new place
      deform.StopDeform();
      deform.SetupCardData(0, 0);
    });

void CardPositionDeform::SetTransformToDest() {
  if (auto& fix = hotfix<&CardPositionDeform::SetTransformToDest>) return fix(this);
  transform().setLocalPosition(_endPosition);
  transform().setLocalRotation(_endQuaternion);
}

void CardPositionDeform::SetupCardData(int32_t cardIndex, int32_t cardCount) {
  if (auto& fix = hotfix<&CardPositionDeform::SetupCardData>) {
    return fix(this, cardIndex, cardCount);
  }
  _cardIndex = cardIndex;
  _cardCount = cardCount;
}

// --- Steps of the start ---

void CardPositionDeform::SetupParent(EnumCardSpace cardSpace) {
  if (auto& fix = hotfix<&CardPositionDeform::SetupParent>) return fix(this, cardSpace);
  notify<&LuaNotifyHandler::CardTable_OnSetCardToParent>(&transform(),
                                                         static_cast<int32_t>(cardSpace));
}

void CardPositionDeform::SetupStartEndPositionByConfig(bool isSameTransform, Vec3 refEndPosition,
                                                       Vec3 refEndRotation,
                                                       const std::string& cardTransformAlgorithm) {
  if (auto& fix = hotfix<&CardPositionDeform::SetupStartEndPositionByConfig>) {
    return fix(this, isSameTransform, refEndPosition, refEndRotation, cardTransformAlgorithm);
  }
  const Vec3 start = transform().localPosition();
  if (!isSameTransform) {
    // Set to the marker first, so that a rule that writes nothing is found by CheckInvalidRoutine
    // and the reference end does not pass for its answer.
    refEndPosition = refEndRotation = s_InvalidVector;
    GetPositionRotation(cardTransformAlgorithm, refEndPosition, refEndRotation);
  }
  SetupStartEndPosition(start, refEndPosition);
  SetupEndRotation(refEndRotation);
}

// Asks the scripts for the end, which they write through the two references. Without a hub or a
// handler it throws, and StartDeform ends before the flag is raised.
void CardPositionDeform::GetPositionRotation(const std::string& cardTransformAlgorithm,
                                             Vec3& position, Vec3& rotation) {
  if (auto& fix = hotfix<&CardPositionDeform::GetPositionRotation>) {
    return fix(this, cardTransformAlgorithm, position, rotation);
  }
  const Ref<LuaNotifyHandler> hub = LuaNotifyHandler::m_notifyCallback;
  if (!hub || !hub->CardTable_OnGetPositionRotation) {
    throw std::runtime_error("GetPositionRotation invalid");
  }
  hub->CardTable_OnGetPositionRotation(cardTransformAlgorithm, _cardIndex, _cardCount, position,
                                       rotation);
}

void CardPositionDeform::SetupStartEndPosition(Vec3 startPosition, Vec3 endPosition) {
  if (auto& fix = hotfix<&CardPositionDeform::SetupStartEndPosition>) {
    return fix(this, startPosition, endPosition);
  }
  _startPosition = startPosition;
  _endPosition = endPosition;
}

void CardPositionDeform::SetupEndRotation(Vec3 endRotation) {
  if (auto& fix = hotfix<&CardPositionDeform::SetupEndRotation>) return fix(this, endRotation);
  _endRotation = endRotation;
}

// A vector counts as unset when it equals the marker in all three components, so (0, 0, 0) is a
// valid place.
void CardPositionDeform::CheckInvalidRoutine() {
  if (auto& fix = hotfix<&CardPositionDeform::CheckInvalidRoutine>) return fix(this);
  auto check = [](Vec3 value, const char* name) {
    if (value != s_InvalidVector) return;
    throw std::runtime_error(std::string("!!! CheckInvalidRoutine ") + name + " Invalid");
  };
  check(_startPosition, "startPosition");
  check(_endPosition, "endPosition");
  check(_endRotation, "endRotation");
}

void CardPositionDeform::SetupTRSMatrix(Vec3 refStartPos, Vec3 refEndPos, Vec3 newStartPos,
                                        Vec3 newEndPos) {
  if (auto& fix = hotfix<&CardPositionDeform::SetupTRSMatrix>) {
    return fix(this, refStartPos, refEndPos, newStartPos, newEndPos);
  }
  _matrix4x4 = mapStretch(refStartPos, refEndPos, newStartPos, newEndPos);
}

// The start comes from the card as a quaternion, the end as Euler angles that are converted here.
// Both stay fixed for the run.
void CardPositionDeform::SetupRotation(Vec3 refStartRotation, Vec3 refEndRotation,
                                       Quat startRotationQua, Vec3 endRotation) {
  if (auto& fix = hotfix<&CardPositionDeform::SetupRotation>) {
    return fix(this, refStartRotation, refEndRotation, startRotationQua, endRotation);
  }
  _startQuaternion = startRotationQua;
  _endQuaternion = fromEuler(endRotation);
}

// --- Each frame, after the clip has written ---

void CardPositionDeform::onLateUpdate() {
  // Nothing moves between runs or after a failed start. The time is advanced before it is used, so
  // the first corrected frame already lies one frame into the way.
  if (!_isDeforming) return;
  _timeElapsed += engine::clock().frameTime();
  DeformTransformPosition();
  DeformRotation();
}

void CardPositionDeform::DeformTransformPosition() {
  if (auto& fix = hotfix<&CardPositionDeform::DeformTransformPosition>) return fix(this);
  deform_.apply(transform(), _matrix4x4);
}

// Blends in two halves around the recorded rotation: first from the start to it, then from it to
// the end. With a length of 0.4 s, 0.1 s gives way 0.25, halfway from start to recorded; 0.3 s
// gives 0.75, halfway from recorded to end. At 0.5 both halves give the recorded rotation, so
// nothing jumps.
void CardPositionDeform::DeformRotation() {
  if (auto& fix = hotfix<&CardPositionDeform::DeformRotation>) return fix(this);
  // A state without length counts as finished, which avoids dividing by zero and gives the end
  // rotation.
  const float way = _timeLength > 0 ? _timeElapsed / _timeLength : 1;
  // This is the clip's rotation only if the clip writes it each frame; otherwise it would be the
  // blend of the last frame, and the blends would pile up.
  const Quat recorded = transform().localRotation();
  transform().setLocalRotation(way < 0.5f ? slerp(_startQuaternion, recorded, 2 * way)
                                          : slerp(recorded, _endQuaternion, 2 * way - 1));
}

// --- CardStateBehaviour ---

void CardStateBehaviour::StateEntered(StateMachine* machine, const StateInfo& state) {
  if (auto& fix = hotfix<&CardStateBehaviour::StateEntered>) return fix(this, machine, state);
  // Root motion is off while the deform corrects the transform. StateLeft sets it to true again,
  // whatever it was before.
  Ref(machine)->rootMotion = false;
  // Looked up once and kept for later entries. The component has to sit on the same object as the
  // state machine.
  if (!_cardDeform) _cardDeform = machine->object().get<CardPositionDeform>();
  _cardDeform->StartDeform(state, _RefStartPoint, _RefEndPoint, toEuler(_RefStartRotation),
                           toEuler(_RefEndRotation), _IsSameTransform, _CardSpace,
                           _CardTransformAlgorithm, _SyncEndTransform);
}

// After a start that threw, StopDeform resets the values without moving the card, and root motion
// still comes back.
void CardStateBehaviour::StateLeft(StateMachine* machine, const StateInfo& state) {
  if (auto& fix = hotfix<&CardStateBehaviour::StateLeft>) return fix(this, machine, state);
  if (_cardDeform) _cardDeform->StopDeform();
  Ref(machine)->rootMotion = true;
}

// --- Descriptions ---

static const Enumeration spaces("EnumCardSpace", {{"My", EnumCardSpace::My},
                                                  {"Front", EnumCardSpace::Front},
                                                  {"Front2V2", EnumCardSpace::Front2V2},
                                                  {"Left", EnumCardSpace::Left},
                                                  {"Right", EnumCardSpace::Right},
                                                  {"Center", EnumCardSpace::Center},
                                                  {"Discard", EnumCardSpace::Discard},
                                                  {"Pile", EnumCardSpace::Pile},
                                                  {"Create", EnumCardSpace::Create},
                                                  {"CalcScore", EnumCardSpace::CalcScore},
                                                  {"Max", EnumCardSpace::Max}});

void CardPositionDeform::describe(Class<CardPositionDeform>& c) {
  c.name("CardPositionDeform").base<Component>();
  c.field<&CardPositionDeform::s_InvalidVector>();
  // Hot fixes of the methods below go on from these.
  c.field<&CardPositionDeform::_startPosition>().stored(false);
  c.field<&CardPositionDeform::_endPosition>().stored(false);
  c.field<&CardPositionDeform::_isDeforming>().stored(false);
  c.field<&CardPositionDeform::_endRotation>().stored(false);
  c.field<&CardPositionDeform::_startQuaternion>().stored(false);
  c.field<&CardPositionDeform::_endQuaternion>().stored(false);
  c.field<&CardPositionDeform::_cardIndex>().stored(false);
  c.field<&CardPositionDeform::_cardCount>().stored(false);
  c.field<&CardPositionDeform::_timeLength>().stored(false);
  c.field<&CardPositionDeform::_timeElapsed>().stored(false);
  c.field<&CardPositionDeform::_syncEndTransform>().stored(false);
  // Each method listed here begins with a test for its own fix, so a new replaceable step needs
  // both the test and an entry.
  c.methods<&CardPositionDeform::StartDeform, &CardPositionDeform::StopDeform,
            &CardPositionDeform::SetupCardData, &CardPositionDeform::SetupParent,
            &CardPositionDeform::SetupStartEndPositionByConfig,
            &CardPositionDeform::GetPositionRotation, &CardPositionDeform::SetupStartEndPosition,
            &CardPositionDeform::SetupEndRotation, &CardPositionDeform::CheckInvalidRoutine,
            &CardPositionDeform::SetupTRSMatrix, &CardPositionDeform::SetupRotation,
            &CardPositionDeform::DeformTransformPosition, &CardPositionDeform::DeformRotation,
            &CardPositionDeform::SetTransformToDest>();
}

void CardStateBehaviour::describe(Class<CardStateBehaviour>& c) {
  c.name("CardStateBehaviour").base<StateBehaviour>();
  c.fields<&CardStateBehaviour::_RefStartPoint, &CardStateBehaviour::_RefStartRotation,
           &CardStateBehaviour::_RefEndPoint, &CardStateBehaviour::_RefEndRotation,
           &CardStateBehaviour::_IsSameTransform, &CardStateBehaviour::_CardSpace,
           &CardStateBehaviour::_CardTransformAlgorithm, &CardStateBehaviour::_SyncEndTransform>();
  c.field<&CardStateBehaviour::_cardDeform>().stored(false);
  c.methods<&CardStateBehaviour::StateEntered, &CardStateBehaviour::StateLeft>();
}

}  // namespace kvrn
