/*
 * Looks up clip players and their states, sets a state's time, and starts, poses or stops it. With
 * an object, Play, Stop and GetDuration find a player and pass on to their overload for players;
 * the calls for many clips go through forClips instead. Play keeps in waitForExcuteList how to
 * cancel the timer for a clip's end, and Stop and Reset cancel it through pose. The state machines
 * and the events of clips further down share no state with this.
 */
#include "media/animation_mgr.h"

#include "core/script/lua_notify_handler.h"
#include "engine/animation/state_machine.h"
#include "engine/frame/clock.h"
#include "engine/scene/scene_object.h"
#include "resources/resource_manager.h"
#include "ui/controls/key_info.h"

namespace kvrn {

namespace {

// Calls the action with each player of the object's tree, and each of its clips that is wanted.
// What a pose writes may change all of them.
template <class Action>
void forClips(const char* operation, SceneObject* o,
              bool (*isWanted)(const std::string&, const std::string&), const std::string& text,
              Action action) {
  if (!o) return D::LogError(std::string(operation) + " o is null!");
  for (ClipPlayer* player : o->getAllBelow<ClipPlayer>()) {
    // A copy with its own references: the loop would otherwise walk a list that the action can
    // change.
    for (const Ref<ClipState>& state : std::vector(player->states())) {
      // A clip is chosen by its own name, but playFrom starts it by its state's name; the two can
      // differ.
      if (state->clip() && isWanted(state->clip()->name(), text)) action(*player, *state);
    }
  }
}

// An empty text is found in every name, at place 0, so it picks all clips.
bool contains(const std::string& name, const std::string& text) {
  return name.find(text) != name.npos;
}

// Play may have left another speed in the state, even a negative one, so it is set to 1 again.
void playFrom(ClipPlayer& player, ClipState& state, float time) {
  state.speed = 1;
  state.setTime(time);
  player.play(state.name());
}

ClipPlayer* findPlayer(const char* operation, SceneObject* go) {
  auto* player = go ? go->getBelow<ClipPlayer>(Search::InactiveToo) : nullptr;
  if (!player) D::LogError(std::string(operation) + " failed!");
  return player;
}

// A state without a clip counts as missing, so callers may use clip() of the answer without a
// test.
ClipState* findClip(ClipPlayer& player, const std::string& clipName) {
  ClipState* state = player.state(clipName);
  if (state && state->clip()) return state;
  D::LogError("Animation clipName is not extist: " + player.name() + " " + clipName);
  return nullptr;
}

// A state can carry another name than its clip, so the default clip is looked for among the
// states: if the state "run" holds the default clip "hero_run", the answer is "run". Without a
// default clip the empty name goes back as it is.
std::string nameOrDefault(const ClipPlayer& player, const std::string& clipName) {
  if (!clipName.empty() || !player.defaultClip()) return clipName;
  for (ClipState* state : player.states()) {
    if (state->clip() == player.defaultClip()) return state->name();
  }
  return player.defaultClip()->name();
}

}  // namespace

// --- Many clips ---

void AnimationMgr::SetAnimationStateWithStr(SceneObject* o, const std::string& str,
                                            float stateFill) {
  // A script can replace the method: its function then gets the same arguments, and nothing below
  // runs. The other tests of hotfix work the same way.
  if (auto& fix = hotfix<&AnimationMgr::SetAnimationStateWithStr>) return fix(o, str, stateFill);
  forClips("SetAnimationStateWithStr", o, &contains, str,
           [=](ClipPlayer& player, ClipState& state) { playFrom(player, state, stateFill); });
}

void AnimationMgr::PlayAllAnimationWithStr(SceneObject* o, const std::string& str) {
  if (auto& fix = hotfix<&AnimationMgr::PlayAllAnimationWithStr>) return fix(o, str);
  forClips("PlayAllAnimationWithStr", o, &contains, str,
           [](ClipPlayer& player, ClipState& state) { playFrom(player, state, 0); });
}

void AnimationMgr::PlayAllAnimationByStr(SceneObject* o, const std::string& str) {
  if (auto& fix = hotfix<&AnimationMgr::PlayAllAnimationByStr>) return fix(o, str);
  // Whole names only: "run" leaves out "run_fast", which contains would take. Without captures the
  // lambda fits the plain function pointer of forClips.
  auto equals = [](const std::string& name, const std::string& text) { return name == text; };
  forClips("PlayAllAnimationByStr", o, equals, str,
           [](ClipPlayer& player, ClipState& state) { playFrom(player, state, 0); });
}

void AnimationMgr::ResetAllAnimationWithStr(SceneObject* o, const std::string& str) {
  if (auto& fix = hotfix<&AnimationMgr::ResetAllAnimationWithStr>) return fix(o, str);
  // An empty text would match every clip and reset them all. A missing object goes on, so that
  // forClips logs it.
  if (o && str.empty()) return;
  forClips("ResetAllAnimationWithStr", o, &contains, str, [](ClipPlayer& player, ClipState& state) {
    // The state is started at 0 so that sample() writes its first pose to the object at once;
    // switched off, it doesn't play on from there.
    playFrom(player, state, 0);
    player.sample();
    state.setEnabled(false);
  });
}

// --- One clip ---

float AnimationMgr::PlayAnimation(SceneObject* go, const std::string& clipName) {
  if (auto& fix = hotfix<&AnimationMgr::PlayAnimation>) return fix(go, clipName);
  ClipPlayer* player = findPlayer("PlayAnimation", go);
  ClipState* state = player ? findClip(*player, nameOrDefault(*player, clipName)) : nullptr;
  if (!state) return 0;
  playFrom(*player, *state, 0);
  // Also the playing time, as playFrom has set the speed to 1.
  return state->length();
}

void AnimationMgr::Play(ClipPlayer* animation, const std::string& clipName,
                        const Callback<void()>& endPlayCb, float speed, float startTime) {
  using OfPlayer = void(ClipPlayer*, const std::string&, const Callback<void()>&, float, float);
  // The name alone could mean either overload, so the signature picks one; each has its own
  // replacement.
  if (auto& fix = hotfix<overload<OfPlayer>(&AnimationMgr::Play)>) {
    return fix(animation, clipName, endPlayCb, speed, startTime);
  }
  if (!animation || animation->clipCount() == 0) return D::LogError("动画Clip为空");
  if (clipName.empty()) {
    return D::LogError("Animation clipName is null: " + animation->name() + " " + clipName);
  }
  // Held by a Ref because Stop below writes a pose, which may change the player's states.
  const Ref<ClipState> state = findClip(*animation, clipName);
  if (!state) return;
  // This has to come before the time is set: Stop puts the default clip at 0, and if that is this
  // very clip, startTime would be lost. It also drops a callback that waits for the default clip.
  if (animation->defaultClip()) Stop(animation, "");
  state->speed = speed;
  state->setTime(startTime);
  animation->play(clipName);

  // A clip that repeats or stands still has no end to wait for. The test for zero also guards the
  // division below.
  if (!endPlayCb || IsLoop(state->clip()) || IsEqualZero(speed)) return;
  // In milliseconds, whichever way it plays: 2 seconds at speed -0.5 give 2 * 1000 / 0.5 = 4000. A
  // later startTime doesn't shorten it.
  const double interval = state->length() * 1000. / std::abs(speed);
  // Casting a double beyond the range of uint32_t is undefined, so the wait is cut to 4294967295.
  // One second at speed 1e-7 would come to 1e10.
  constexpr double kLongest = std::numeric_limits<uint32_t>::max();
  const std::pair key{animation->id(), state->clip()->id()};
  // The entry goes first, so that a callback which plays the same clip again can enter a new wait
  // without losing it here. The player is tested because it may have gone in the meantime.
  auto end = [=, player = Ref<ClipPlayer>(animation)] {
    waitForExcuteList.erase(key);
    if (player) endPlayCb();
  };
  // One wait for each player and clip: a second Play with a callback cancels the first wait before
  // taking its place, so only the later callback can still come.
  auto& cancel = waitForExcuteList[key];
  cancel();
  cancel =
      CTickMgr::Register(end, static_cast<uint32_t>(std::min(kLongest, interval)), ETickType::Once);
}

void AnimationMgr::Play(SceneObject* goPrefab, const std::string& clipName,
                        const Callback<void()>& endPlayCb, float speed, float startTime) {
  using OfObject = void(SceneObject*, const std::string&, const Callback<void()>&, float, float);
  if (auto& fix = hotfix<overload<OfObject>(&AnimationMgr::Play)>) {
    return fix(goPrefab, clipName, endPlayCb, speed, startTime);
  }
  if (ClipPlayer* player = findPlayer("Play", goPrefab)) {
    Play(player, clipName, endPlayCb, speed, startTime);
  }
}

void AnimationMgr::pose(ClipPlayer* animation, const std::string& clipName, float time) {
  if (!animation) return D::LogError("动画Clip为空");
  const std::string name = nameOrDefault(*animation, clipName);
  const Ref<ClipState> state = findClip(*animation, name);
  if (!state) return;
  // extract takes the entry out of the map before the timer is cancelled, so that no dead entry
  // stays behind. If nothing waits, the node is empty.
  auto waiting = waitForExcuteList.extract({animation->id(), state->clip()->id()});
  if (waiting) waiting.mapped()();
  // The order counts: the time is set, sample() writes its pose to the object, and only then is
  // the clip stopped.
  state->setTime(time);
  animation->sample();
  animation->stop(name);
}

void AnimationMgr::Stop(ClipPlayer* animation, const std::string& clipName) {
  using OfPlayer = void(ClipPlayer*, const std::string&);
  if (auto& fix = hotfix<overload<OfPlayer>(&AnimationMgr::Stop)>) return fix(animation, clipName);
  pose(animation, clipName, 0);
}

void AnimationMgr::Stop(SceneObject* goPrefab, const std::string& clipName) {
  using OfObject = void(SceneObject*, const std::string&);
  if (auto& fix = hotfix<overload<OfObject>(&AnimationMgr::Stop)>) return fix(goPrefab, clipName);
  if (ClipPlayer* player = findPlayer("Stop", goPrefab)) Stop(player, clipName);
}

void AnimationMgr::Reset(ClipPlayer* animation, const std::string& clipName) {
  if (auto& fix = hotfix<&AnimationMgr::Reset>) return fix(animation, clipName);
  pose(animation, clipName, 1);
}

float AnimationMgr::GetDuration(ClipPlayer* animation, const std::string& clipName) {
  using OfPlayer = float(ClipPlayer*, const std::string&);
  if (auto& fix = hotfix<overload<OfPlayer>(&AnimationMgr::GetDuration)>) {
    return fix(animation, clipName);
  }
  // Unlike in PlayAnimation, an empty name doesn't mean the default clip here.
  if (!animation || clipName.empty()) {
    D::LogError("Animation clipName is null: " + (animation ? animation->name() : "") + " " +
                clipName);
    return 0;
  }
  ClipState* state = findClip(*animation, clipName);
  return state ? state->length() : 0;
}

float AnimationMgr::GetDuration(SceneObject* goPrefab, const std::string& clipName) {
  using OfObject = float(SceneObject*, const std::string&);
  if (auto& fix = hotfix<overload<OfObject>(&AnimationMgr::GetDuration)>) {
    return fix(goPrefab, clipName);
  }
  ClipPlayer* player = findPlayer("GetDuration", goPrefab);
  return player ? GetDuration(player, clipName) : 0;
}

bool AnimationMgr::IsLoop(Clip* clip) {
  if (auto& fix = hotfix<&AnimationMgr::IsLoop>) return fix(clip);
  // Every mode but Once counts, so Play gives no callback for any of them. Null is no loop.
  return clip && clip->wrapMode != WrapMode::Once;
}

bool AnimationMgr::IsEqualZero(float value) {
  if (auto& fix = hotfix<&AnimationMgr::IsEqualZero>) return fix(value);
  // denorm_min is the smallest float above zero, about 1.4e-45, so even a very slow speed counts
  // as moving.
  return std::abs(value) <= std::numeric_limits<float>::denorm_min();
}

// --- Loading ---

void AnimationMgr::Motor_LoadAnimationClip(SceneObject* o, const std::string& path,
                                           const Value& owner,
                                           const Callback<void(bool)>& completeCb) {
  if (auto& fix = hotfix<&AnimationMgr::Motor_LoadAnimationClip>) {
    return fix(o, path, owner, completeCb);
  }
  if (!o) return D::LogError("Motor_LoadAnimationClip o is null!");
  // The player is added before the clip has arrived, and isn't taken away if the load fails.
  const Ref<ClipPlayer> player = o->getOrAdd<ClipPlayer>();
  const LatestRequest request(*o, path);
  auto show = [=](const Ref<Clip>& clip) {
    // Loads can end in another order than they began. If "a" and then "b" were asked for, a late
    // "a" is skipped, so that it can't take the place of "b".
    if (player && !request.isLatest()) {
      D::LogError("Motor_LoadAnimationClip skip " + request.latest() + " != " + path);
      return false;
    }
    if (!player || !clip) {
      D::LogError("Can't find AnimationClip Component in AssetPrefab,Path: " + path);
      return false;
    }
    player->setDefaultClip(clip);
    player->add(clip, clip->name());
    player->playsAutomatically = false;
    player->play(clip->name());
    return true;
  };
  auto* resources = ResourceManager::Instance();
  // The second handler takes the failed loads. completeCb hears of an answer that arrived, with
  // false if it was skipped or empty.
  resources->GetAsset<Clip>(path, owner)
      ->OnPromiseEvent([=](const Ref<Clip>& clip) { completeCb(show(clip)); },
                       resources->LogException());
}

// Overloaded methods are entered one by one with their signature, since &M::Play alone could mean
// either.
void AnimationMgr::describe(Class<AnimationMgr>& c) {
  using M = AnimationMgr;
  using End = const Callback<void()>&;
  using Name = const std::string&;
  c.name("Kvrn.Engine.AnimationMgr");
  c.methods<&M::SetAnimationStateWithStr, &M::PlayAllAnimationWithStr, &M::PlayAllAnimationByStr,
            &M::ResetAllAnimationWithStr, &M::Motor_LoadAnimationClip, &M::PlayAnimation>();
  c.method<overload<void(ClipPlayer*, Name, End, float, float)>(&M::Play)>();
  c.method<overload<void(SceneObject*, Name, End, float, float)>(&M::Play)>();
  c.method<overload<void(ClipPlayer*, Name)>(&M::Stop)>();
  c.method<overload<void(SceneObject*, Name)>(&M::Stop)>();
  c.method<&M::Reset>();
  c.method<overload<float(ClipPlayer*, Name)>(&M::GetDuration)>();
  c.method<overload<float(SceneObject*, Name)>(&M::GetDuration)>();
  c.methods<&M::IsLoop, &M::IsEqualZero>();
}

// --- State machines ---

AnimatorMgr::AnimatorMgr() {
  // This adds to the constructor and doesn't replace it: the members are already set up when fix
  // runs.
  if (auto& fix = constructorHotfix<AnimatorMgr>) fix(this);
}

void AnimatorMgr::SetToInitState(SceneObject* fxGo, const std::string& initAnimatorState) {
  if (auto& fix = hotfix<&AnimatorMgr::SetToInitState>) return fix(fxGo, initAnimatorState);
  if (initAnimatorState.empty()) {
    return D::LogError("AnimatorMgr SetToInitState error: initAnimatorState is null");
  }
  // Only the object itself is searched, not those below it as in findPlayer.
  auto* machine = fxGo ? fxGo->get<StateMachine>() : nullptr;
  if (!machine) return D::LogError("AnimatorMgr SetToInitState error: Animator is null");
  machine->play(initAnimatorState);
  // Without this, the new state would show only at the machine's next regular update.
  machine->update(engine::clock().frameTime());
}

// For the scripts to replace.
static void TestLuaHost() {}

static void TestLuaHostGen2() {}

void AnimatorMgr::describe(Class<AnimatorMgr>& c) {
  c.name("Kvrn.Engine.AnimatorMgr").base<Component>();
  c.methods<&AnimatorMgr::SetToInitState, &TestLuaHost, &TestLuaHostGen2>();
}

// --- Events of clips ---

void ZoloAnimationEvent::EmitAnimationEvent(const std::string& funName) {
  // funName is passed on as data and not called here. The object goes with it, so that the scripts
  // can tell where the event came from.
  notify<&LuaNotifyHandler::OnGeneralAnimationEvent>(funName, "", &object());
}

void ZoloAnimationEvent::describe(Class<ZoloAnimationEvent>& c) {
  c.name("ZoloAnimationEvent").base<Component>();
  c.method<&ZoloAnimationEvent::EmitAnimationEvent>();
}

void ZoloAnimationEventListener::AllInBetScore() {
  // The name is fixed and no object goes along: the scripts hear what happened, but not where.
  notify<&LuaNotifyHandler::OnAnimationEvent>("AllInBetScore");
}

void ZoloAnimationEventListener::describe(Class<ZoloAnimationEventListener>& c) {
  c.name("ZoloAnimationEventListener").base<Component>();
  c.method<&ZoloAnimationEventListener::AllInBetScore>();
}

}  // namespace kvrn
