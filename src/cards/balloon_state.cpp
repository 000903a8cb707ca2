/*
 * Plays the acts of a balloon that flies from target to target and bursts. A script begins an act
 * with Motor_ResetBalloon, which stores its data, sets the parameters of the state machine and
 * plays the matching state. The clips then call methods such as Before_Fly, After_Fly and On_Boom,
 * which read the stored act through act() to move the balloon, show its count or hide it. A
 * callback for the end of an act has to be registered after Motor_ResetBalloon to survive.
 */
#include "cards/balloon_state.h"

#include "core/logger.h"
#include "engine/animation/clip.h"
#include "engine/animation/state_machine.h"
#include "engine/canvas/label.h"
#include "engine/frame/transform_tweens.h"
#include "engine/scene/renewal.h"
#include "fx/effect_mgr.h"
#include "media/sound/new_sound_manager.h"

namespace kvrn {

namespace {

constexpr int32_t m_GradeLst[] = {20, 40, 60, 80, 100};  // limits of the sizes 1 to 5

// Looks for the first limit that isn't below the percentage: 20 gives size 1, 21 gives 2 and 45
// gives 3. Above 100 there is none and the sum would be 6, hence the cap at 5.
int32_t gradeOf(int32_t percent) {
  const auto below = std::lower_bound(std::begin(m_GradeLst), std::end(m_GradeLst), percent);
  return std::min<int32_t>(5, static_cast<int32_t>(below - std::begin(m_GradeLst)) + 1);
}

// Rounds down, so 0.456 becomes 45. The clamp keeps huge values within int32_t, as converting a
// float beyond its range is undefined.
int32_t toPercent(float share) {
  return static_cast<int32_t>(std::clamp(std::floor(share * 100), -1e6f, 1e6f));
}

void show(const Ref<SceneObject>& object, bool visible) {
  if (object) object->setActive(visible);
}

void setText(const Ref<Label>& label, int32_t count) {
  if (label) label->setText(std::to_string(count));
}

}  // namespace

void BalloonState::onCreated() {
  ani = object().get<StateMachine>();
  reset();
  hideCounts();
}

// A renewal runs the setup again: it fetches the state machine anew, drops the callbacks and hides
// both counts.
static const ListenerId renewing =
    onRenewed<BalloonState>([](BalloonState& self) { self.onCreated(); });

void BalloonState::reset() {
  // Stands before the test for ani, so the callbacks are dropped even without a state machine.
  m_FlyEndCb = m_BoomCb = {};
  if (!ani) return;
  for (const char* parameter : {"bTargetIsLeft", "bNextPlayer", "bCrossPercent"}) {
    ani->setBool(parameter, false);
  }
  ani->setInt("iPercent", 0);
}

// An index outside the list gives an empty act, whose target 0 is refused by Before_Fly.
BalloonState::ActInfo BalloonState::act() const {
  return m_CurActIdx >= 0 && m_CurActIdx < std::ssize(m_ActLst) ? m_ActLst[m_CurActIdx] : ActInfo();
}

void BalloonState::start(const std::string& state) {
  if (ani) ani->play(state, ani->layer("Base Layer"));
}

// --- For the scripts ---

void BalloonState::Motor_ResetBalloon(const std::vector<Ref<SceneObject>>& targets,
                                      int32_t targetIdx, float percent, bool uiLeft,
                                      int32_t remainCount, int32_t actType) {
  // Read before reset() sets iPercent to 0; a flight needs the old value to tell which limits it
  // passes.
  const int32_t before = ani ? ani->getInt("iPercent") : 0;
  // Activating objects can run other code, so self is tested after each activation, and no member
  // is touched once it is empty.
  const Ref<BalloonState> self = this;
  object().setActive(true);
  if (self) show(m_Balloon, true);  // it may have burst
  if (!self) return;
  reset();
  // Targets count from 1. With a bad one the callbacks and parameters are already reset, but the
  // former act stays stored.
  if (targetIdx < 1 || targetIdx > std::ssize(targets) || !targets[targetIdx - 1]) {
    return D::LogErrorFormat("Motor_ResetBalloon error, {0},{1}", targets.size(), targetIdx);
  }
  m_CurActIdx = 0;
  m_Targets = targets;
  const int32_t p = toPercent(percent);
  m_ActLst = {{0, targetIdx, p, uiLeft, remainCount}};

  const Vec3 place = targets[targetIdx - 1]->transform().position();
  const Transform* parent = transform().parent();
  // The target is brought into the space of the parent, because localPosition is in that space. A
  // target at the same x counts as right.
  const bool isLeft =
      (parent ? parent->pointToLocal(place) : place).x < transform().localPosition().x;
  if (ani) {
    ani->setBool("bTargetIsLeft", isLeft);
    ani->setInt("iPercent", p);
  }
  const std::string grade = std::to_string(gradeOf(p));
  // An actType outside the enumeration plays no state, though the act and the parameters are set
  // by now.
  switch (actType) {
    case eIdle:
      start("StandIdle" + grade);
      return showCount(uiLeft, remainCount);
    case eBoom:
      return start("Boom");
    case eBirth:
      return start("Born");
    case eFly: {
      // From 15 to 25 the limit 20 is passed; from 25 to 35 none is. A percentage that falls or
      // stays the same passes none.
      const bool crosses = std::any_of(std::begin(m_GradeLst), std::end(m_GradeLst),
                                       [&](int32_t limit) { return before < limit && limit <= p; });
      if (ani) ani->setBool("bNextPlayer", true);
      start((isLeft ? "FlyLeft" : "FlyRight") + grade);
      if (ani) ani->setBool("bCrossPercent", crosses);
      // No count during the flight; After_Fly shows it again from the stored act.
      return hideCounts();
    }
  }
}

// Changes the look and both labels, whichever is visible. The stored act stays as it is, so
// After_Fly and On_Boom still go by the count given to Motor_ResetBalloon.
void BalloonState::Motor_RefreshBalloonStatus(float percent, int32_t remainCount) {
  const int32_t p = toPercent(percent);
  if (ani) ani->setInt("iPercent", p);
  start("StandIdle" + std::to_string(gradeOf(p)));
  setText(m_RemainCountTxt1, remainCount);
  setText(m_RemainCountTxt2, remainCount);
}

// --- What the clips call ---

void BalloonState::Before_Born() { playEffect("qiqiu_chuchang", m_BirthFxRoot, m_BirthSoundPath); }

void BalloonState::PlayFx_Boom() { playEffect("qiqiu_baozha", m_BoomFxRoot, m_BoomSoundPath); }

void BalloonState::playEffect(const char* name, SceneObject* root, const std::string& sound) {
  // The callback may come later and keeps just the pointer to the name. That holds because both
  // callers pass a literal; a temporary string would be gone by then.
  CEffectMgr::Inst()->AddUIFXByPathWithCallBack(std::string("Fx/UI/Prefab/") + name + ".prefab",
                                                root, true, 0, 2000, 1, -1, 1, 1, 1, false,
                                                [name](SceneObject* effect) {
                                                  if (effect) effect->setName(name);
                                                });
  if (!sound.empty() && NewSoundManager::Inst) NewSoundManager::Inst->Motor_PlayerSound(sound);
}

// Moves along while the clip of the flight plays.
void BalloonState::Before_Fly() {
  const int32_t target = act().TargetIdx;
  // Tested again although Motor_ResetBalloon did so, because the target may have gone before the
  // clip calls.
  if (target < 1 || target > std::ssize(m_Targets) || !m_Targets[target - 1]) {
    return D::LogErrorFormat(this, "the balloon has no target {0}", target);
  }
  const auto clips = ani ? ani->clips(ani->layer("Base Layer")) : std::vector<Ref<Clip>>();
  if (clips.empty() || !clips[0]) return;
  const Vec3 place = m_Targets[target - 1]->transform().position();
  const Transform* parent = transform().parent();
  // Lasts as long as the first clip on the layer, so that the movement and the clip end together.
  tweenLocalPosition(transform(), parent ? parent->pointToLocal(place) : place, clips[0]->length());
}

void BalloonState::After_Fly() {
  if (ani) ani->setBool("bNextPlayer", false);
  const ActInfo now = act();
  showCount(now.UILeft, now.RemainCount);
  // Taken out of the member before the call, so that it runs once and a new callback registered
  // from inside it isn't lost.
  std::exchange(m_FlyEndCb, {})();
}

void BalloonState::On_Boom() {
  // While bombs are left, the balloon stays visible after the bang.
  if (act().RemainCount <= 0) show(m_Balloon, false);
}

void BalloonState::After_Boom() { std::exchange(m_BoomCb, {})(); }

// --- The number of bombs ---

void BalloonState::showCount(bool uiLeft, int32_t count) {
  // The label and the second object are picked before anything is switched, so that code run by an
  // activation can't change which ones are used below.
  const Ref<Label> label = uiLeft ? m_RemainCountTxt2 : m_RemainCountTxt1;
  const Ref<SceneObject> second = m_RemainCount2;
  show(m_RemainCount1, !uiLeft);
  show(second, uiLeft);
  setText(label, count);
}

void BalloonState::hideCounts() {
  const Ref<SceneObject> second = m_RemainCount2;
  show(m_RemainCount1, false);
  show(second, false);
}

// --- Description ---

void BalloonState::ActInfo::describe(Class<ActInfo>& c) {
  c.name("BalloonState.ActInfo");
  c.fields<&ActInfo::Idx, &ActInfo::TargetIdx, &ActInfo::Percent, &ActInfo::UILeft,
           &ActInfo::RemainCount>();
}

static const Enumeration acts(
    "BalloonState.EActType",
    constants<BalloonState::eIdle, BalloonState::eBoom, BalloonState::eBirth, BalloonState::eFly>);

// After_Idle and Before_Boom have empty bodies but are listed as well, since the clips call them.
void BalloonState::describe(Class<BalloonState>& c) {
  using B = BalloonState;
  c.name("BalloonState").base<Component>();
  c.fields<&B::m_Balloon, &B::m_BoomFxRoot, &B::m_BirthFxRoot, &B::m_RemainCount1,
           &B::m_RemainCountTxt1, &B::m_RemainCount2, &B::m_RemainCountTxt2>();
  c.methods<&B::Motor_ResetBalloon, &B::Motor_RefreshBalloonStatus, &B::Motor_RegistFlyEndCb,
            &B::Motor_RegistBoomEndCb, &B::Motor_SetBirthSoundPath, &B::Motor_SetBoomSoundPath,
            &B::Before_Born, &B::Before_Fly, &B::After_Fly, &B::After_Idle, &B::Before_Boom,
            &B::PlayFx_Boom, &B::On_Boom, &B::After_Boom>();
}

}  // namespace kvrn
