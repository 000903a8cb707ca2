/*
 * Starts, queues and queries skeletal animations on scene objects, and offers these operations to
 * reflected callers under one manager component. A call resolves its object to a skeleton, either
 * a world or a canvas one, and gives up when there is none. The calls that begin an animation
 * afresh mostly go through restart, which resets pose and track and hooks up callbacks before time
 * moves on; the plain set and add calls leave the pose alone. The member functions first look for
 * a hotfix, which then replaces the whole call. The mix set by one call stays on the skeleton's
 * tracks for later ones.
 */
#include "media/timeline/skelan_manager.h"

#include "core/helpers/utilities.h"
#include "core/logger.h"
#include "engine/animation/canvas_skeleton.h"
#include "engine/animation/state_machine.h"
#include "engine/animation/world_skeleton.h"
#include "engine/base/numbers.h"
#include "engine/base/text.h"
#include "engine/frame/clock.h"
#include "engine/render/textures/texture.h"
#include "engine/scene/scene_object.h"

namespace kvrn {

// --- AnySkeleton ---

AnySkeleton::AnySkeleton(const SceneObject& object, Place place) {
  // Fills one part with the component on the object itself, or with the first one that the search
  // returns, or with null. It is generic so that the same search serves both kinds of skeleton.
  auto find = [&]<class T>(Ref<T>& part) {
    if (place == Place::On) {
      part = object.get<T>();
    } else {
      const auto parts =
          object.getAllBelow<T>(place == Place::Below ? Search::ActiveOnly : Search::InactiveToo);
      part = parts.empty() ? nullptr : parts[0];
    }
  };
  // The world skeleton wins: a canvas one is looked for only when no world one turned up. So this
  // constructor sets at most one of the two, and callers may treat a set canvas as "no world".
  find(world);
  if (!world) find(canvas);
}

// A component may be found and still count as false here, when it has no tracks or no skeleton.
// Code that needs only the component, such as Stop, tests world and canvas instead.
AnySkeleton::operator bool() const { return tracks() && skeleton(); }
SkeletonTracks* AnySkeleton::tracks() const {
  return world ? world->tracks() : canvas ? canvas->tracks() : nullptr;
}
Skeleton* AnySkeleton::skeleton() const {
  return world ? world->skeleton() : canvas ? canvas->skeleton() : nullptr;
}
// Not part of the bool test, so the duration queries can work from the data without asking for
// tracks.
const SkeletonData* AnySkeleton::data() const {
  return world ? world->data() : canvas ? canvas->data() : nullptr;
}
void AnySkeleton::advance(float seconds) const {
  if (world) world->advance(seconds);
  if (canvas) canvas->advance(seconds);
}

namespace {

using enum AnySkeleton::Place;

// Lets callers pass either a component or its object. The result is null for an object of another
// kind, and callers must check it.
SceneObject* objectOf(Object* o) {
  if (auto* part = cast<Component>(o)) return &part->object();
  return cast<SceneObject>(o);
}

// From the setup pose; the first pose shows in this frame. Whoever listens to the entry does so
// before it goes on.
void restart(const AnySkeleton& part, int32_t track, const std::string& name, bool loops, float mix,
             const std::function<void(TrackEntry&)>& listen = {}) {
  // The part must have tested true before: neither the tracks nor the skeleton is checked here.
  const Ref<SkeletonTracks> tracks = part.tracks();
  // Stays set after this call. setAnimation doesn't touch it, so it finds the value that the last
  // restart left, which is 0 after Play.
  tracks->defaultMix = mix;
  part.skeleton()->setToSetupPose();
  tracks->clear(track);
  // The callback belongs to this new entry, so it can be attached only after set has returned it,
  // and must be before advance, which could already report something.
  const Ref<TrackEntry> entry = tracks->set(track, name, loops);
  if (listen) listen(*entry);
  part.advance(0.01f);
}

// An empty callback adds no listener. The lambda holds its own copy, since the caller's reference
// may be gone by the time the entry completes.
void callAtEnd(TrackEntry& entry, const SkelanManager::End& call) {
  if (call) entry.completed.add([call](TrackEntry&) { call(); });
}

// Of one skeleton on the object, where the arguments make sense.
template <class T>
T* partOf(SceneObject* go, int32_t track = 0, const std::string& name = " ") {
  // The defaults, track 0 and a name of one space, pass both checks, so callers without a track or
  // name test only the object. Track -1 or an empty name gives null.
  T* part = go && track >= 0 && !name.empty() ? go->get<T>() : nullptr;
  return part && part->tracks() ? part : nullptr;
}

}  // namespace

SkelanManager::SkelanManager() {
  if (auto& fix = constructorHotfix<SkelanManager>) fix(this);
}

void SkelanManager::onCreated() {
  // Must come before the assignment, while Inst still holds the earlier instance, if there was
  // one. Afterwards the newest instance is the one in Inst.
  Utilities::CheckMultipleInst(Inst);
  Inst = this;
  object().surviveSceneChanges();
}

// --- Playing ---

void SkelanManager::Play(SceneObject* goPrefab, const std::string& clipName, const End& endPlayCb,
                         bool loop, int32_t trackIndex) {
  // A hotfix takes over completely: its result is returned and nothing below runs. The other
  // members with such a check work alike, so a change to their bodies has no effect while one is
  // set.
  if (auto& fix = hotfix<&SkelanManager::Play>) {
    return fix(goPrefab, clipName, endPlayCb, loop, trackIndex);
  }
  if (!goPrefab) return;
  if (clipName.empty()) {
    return D::LogError("(skeletonAnimation clipName == null " + goPrefab->name() + " " + clipName);
  }
  // Also searches inactive objects, unlike the _Child functions, which see active ones only.
  const AnySkeleton part(*goPrefab, BelowInactiveToo);
  // An unknown name is turned away here only for canvas skeletons; for a world skeleton it goes on
  // to the tracks unchecked.
  if (!part || (part.canvas && !part.data()->animation(clipName))) return;
  if (part.world) part.world->setEnabled(true);
  if (part.canvas) {
    part.canvas->setEnabled(true);
    part.canvas->setStartingAnimation(clipName);
  }
  // A looping animation never calls endPlayCb, because the listener is added only without loop.
  restart(part, trackIndex, clipName, loop, 0, [&](TrackEntry& entry) {
    if (!loop) callAtEnd(entry, endPlayCb);
  });
}

static void Stop(SceneObject* goPrefab) {
  if (!goPrefab) return;
  const AnySkeleton part(*goPrefab, BelowInactiveToo);
  // Disables the component without clearing its tracks. Play enables it again before it restarts.
  if (part.world) part.world->setEnabled(false);
  if (part.canvas) part.canvas->setEnabled(false);
}

static void SetAnimationName(Object* o, const std::string& name, bool isLoop, float mixDuration) {
  SceneObject* go = objectOf(o);
  if (!go) return;
  // Looks on the object itself only, never below it.
  if (const AnySkeleton part(*go, On); part) restart(part, 0, name, isLoop, mixDuration);
}

void SkelanManager::SetAnimationName_Child(SceneObject* obj, const std::string& name, bool isLoop,
                                           float mixDuration) {
  if (auto& fix = hotfix<&SkelanManager::SetAnimationName_Child>) {
    return fix(obj, name, isLoop, mixDuration);
  }
  if (!obj) return;
  if (const AnySkeleton part(*obj, Below); part) restart(part, 0, name, isLoop, mixDuration);
}

void SkelanManager::AddAnimationName_Child(SceneObject* obj, const std::string& name, bool isLoop,
                                           float mixDuration) {
  if (auto& fix = hotfix<&SkelanManager::AddAnimationName_Child>) {
    return fix(obj, name, isLoop, mixDuration);
  }
  if (!obj) return;
  // Queues on track 0 without clearing it or resetting the pose, so what plays there now is not
  // cut off as it would be by SetAnimationName_Child.
  if (const AnySkeleton part(*obj, Below); part) part.tracks()->add(0, name, isLoop, mixDuration);
}

void SkelanManager::PlayAnimationWithCallback(Object* obj, const std::string& aniName,
                                              int32_t trackIndex, bool loop, const End& callback,
                                              float mixDuration) {
  if (auto& fix = hotfix<&SkelanManager::PlayAnimationWithCallback>) {
    return fix(obj, aniName, trackIndex, loop, callback, mixDuration);
  }
  SceneObject* go = objectOf(obj);
  if (!go) return D::LogError("PlayAnimationWithCallback. can not find go. please check!");
  const AnySkeleton part(*go, Below);
  if (!part) return;
  // The callback is attached even when loop is set, unlike in Play, and nothing here removes it
  // after its first call.
  restart(part, trackIndex, aniName, loop, mixDuration,
          [&](TrackEntry& entry) { callAtEnd(entry, callback); });
}

void SkelanManager::AddAnimationsWithCallback(Object* obj, const std::string& animNames,
                                              int32_t traceIndex, bool loop, const End& callback,
                                              float mixDuration) {
  if (auto& fix = hotfix<&SkelanManager::AddAnimationsWithCallback>) {
    return fix(obj, animNames, traceIndex, loop, callback, mixDuration);
  }
  SceneObject* go = objectOf(obj);
  if (!go) return D::LogError("AddAnimationsWithCallback. can not find go. please check!");
  // Accepts only a world skeleton on the object itself. The check sees the whole list as one name,
  // so it refuses an empty list but not an unknown animation in it.
  auto* part = partOf<WorldSkeleton>(go, traceIndex, animNames);
  if (!part) return;
  const Ref<SkeletonTracks> tracks = part->tracks();
  tracks->defaultMix = mixDuration;
  part->skeleton()->setToSetupPose();
  // Empties the track so that the first name starts the queue. An older entry left there would
  // also complete and upset the count below.
  tracks->clear(traceIndex);
  const auto names = split(animNames, ",");
  // Each name gets the same loop flag. With loop set the function ends after this, and the
  // callback is not used.
  for (auto& name : names) tracks->add(traceIndex, name, loop, 0);
  if (loop) return;
  // The id exists only once add has returned, but the lambda is built before that. The shared slot
  // lets the lambda read the id later.
  auto listener = std::make_shared<ListenerId>();
  *listener =
      tracks->completed.add([=, rest = names.size(), all = tracks.get()](TrackEntry&) mutable {
        // Counts completions down from the number of names. For "a,b,c" rest starts at 3; the
        // first two completions leave 2 and 1 and return, and the third reaches 0 and goes on to
        // the callback.
        if (--rest > 0) return;
        const End call = callback;  // this listener ends here
        // Removing the listener may destroy this lambda and its captures, hence the local copy of
        // the callback. Removing first also means that a callback which queues new animations
        // isn't counted by the old listener.
        all->completed.remove(*listener);
        if (call) call();
      });
}

void SkelanManager::PlayAnimationWithEventCallback(Object* obj, const std::string& aniName,
                                                   const std::string& eventName, int32_t trackIndex,
                                                   bool loop, const End& eventCallback,
                                                   const End& endCallback, float mixDuration) {
  if (auto& fix = hotfix<&SkelanManager::PlayAnimationWithEventCallback>) {
    return fix(obj, aniName, eventName, trackIndex, loop, eventCallback, endCallback, mixDuration);
  }
  SceneObject* go = objectOf(obj);
  if (!go) return D::LogError("PlayAnimationWithEventCallback. can not find go. please check!");
  const AnySkeleton part(*go, BelowInactiveToo);
  // Canvas skeletons are turned down. Since the world kind is preferred, that happens only when
  // the search found no world skeleton.
  if (!part || !part.world) return;
  restart(part, trackIndex, aniName, loop, mixDuration, [&](TrackEntry& entry) {
    auto* tracks = part.tracks();
    auto listener = std::make_shared<ListenerId>();
    *listener = tracks->event.add([=](TrackEntry&, const std::string& name) {
      // The listener sits on the tracks, not on the entry, so it tells events apart by name alone.
      if (name != eventName) return;
      const End call = eventCallback;
      // The first matching event ends the listening, so eventCallback runs at most once per call,
      // even if the animation loops and raises the event again.
      tracks->event.remove(*listener);
      if (call) call();
    });
    // Takes the listener off if the entry ends without the event. If the event did come, this
    // removes the same id a second time.
    entry.ended.add([=](TrackEntry&) { tracks->event.remove(*listener); });
    if (!loop) callAtEnd(entry, endCallback);
  });
}

static void SetEmptyAnimations(Object* obj) {
  SceneObject* go = objectOf(obj);
  if (!go) return D::LogError("SetEmptyAnimations. can not find go. please check!");
  const AnySkeleton part(*go, On);
  if (!part) return;
  part.tracks()->clear();
  part.tracks()->setEmpty(0);
}

// --- Facts and looks ---

float SkelanManager::GetDuration(SceneObject* goPrefab, const std::string& clipName) {
  if (auto& fix = hotfix<&SkelanManager::GetDuration>) return fix(goPrefab, clipName);
  // Each failure logs its reason and returns 0, so a caller can't tell a failure from an animation
  // of length 0.
  auto fail = [](const std::string& why) {
    D::LogError(why);
    return 0.f;
  };
  if (!goPrefab) return fail("(skeletonAnimation == null" + clipName);
  const AnySkeleton part(*goPrefab, BelowInactiveToo);
  const std::string which = goPrefab->name() + " " + clipName;
  if (!part.data()) return fail("(skeletonAnimation == null" + which);
  if (clipName.empty()) {
    return fail("(skeletonAnimation clipName == null" + (part.world ? "" : which));
  }
  const auto* animation = part.data()->animation(clipName);
  return animation ? animation->duration : fail("dont Find Animation " + clipName);
}

float SkelanManager::GetCurrentAniTime(SceneObject* skeletonAnimation, const std::string& name) {
  if (auto& fix = hotfix<&SkelanManager::GetCurrentAniTime>) return fix(skeletonAnimation, name);
  auto fail = [](const std::string& why) {
    D::LogError(why);
    return 0.f;
  };
  if (!skeletonAnimation) return fail("(skeletonAnimation Transform == null");
  const AnySkeleton part(*skeletonAnimation, BelowInactiveToo);
  const auto* data = part.data();
  if (!data) return fail("(skeletonAnimation == null");
  // The result is the full length of an animation, not the time played so far. An empty name means
  // the first animation in the data: with idle of 2 seconds and run of 1, "" gives 2 and "run"
  // gives 1.
  if (name.empty() && !data->animations.empty()) return data->animations[0].duration;
  const auto* animation = data->animation(name);
  return animation ? animation->duration : fail("dont Find Animation " + name);
}

static void ChangeTex(SceneObject* goPrefab, Texture* colorTex, Texture* alphaTex) {
  if (!goPrefab) return;
  const auto renderers = goPrefab->getAllBelow<MeshRenderer>(Search::InactiveToo);
  if (renderers.empty()) return;
  // Drops whatever overrides this renderer had, not just the two textures. Other renderers below
  // the object stay as they are.
  renderers[0]->overrides.clear();
  renderers[0]->overrides.setTexture("_MainTex", colorTex);
  renderers[0]->overrides.setTexture("_AlphaTex", alphaTex);
}

static void SetToInitState(SceneObject* fxGo, const std::string& initAnimatorState) {
  if (initAnimatorState.empty()) {
    return D::LogError("SetToInitState error: initAnimatorState is null");
  }
  // Holds the object for the whole function, across the updates below. A null object passes
  // through and logs both errors.
  const Ref<SceneObject> go = fxGo;
  if (auto* machine = go ? go->get<StateMachine>() : nullptr) {
    machine->play(initAnimatorState);
    // Updates the machine at once, so that the follower, updated next, reads the new state. In the
    // other order it would still see the old one.
    machine->update(engine::clock().frameTime());
  } else {
    D::LogError("SetToInitState error: Animator is null");
  }
  // Runs even when there was no state machine; the two steps fail and log separately.
  if (auto* follower = go ? go->getBelow<AnimatorSkeleton>() : nullptr) {
    follower->update();
  } else {
    D::LogError("SetToInitState error: skelanGo is null");
  }
}

static void SkeletonAnimation_SetEnbaled(SceneObject* go, bool isEnabled) {
  if (!go) return;
  const AnySkeleton part(*go, Below);
  if (part.world) part.world->setEnabled(isEnabled);
  if (part.canvas) part.canvas->setEnabled(isEnabled);
}

static void SetSkin(Object* o, const std::string& skinName) {
  SceneObject* go = objectOf(o);
  if (!go) return;
  auto* part = partOf<CanvasSkeleton>(go);
  if (!part) return D::LogError("SetSkin Failed. skeletonGraphic is null!");
  const auto& skins = part->data()->skins;
  // The name must match exactly, case included. An unknown one is logged and leaves the current
  // skin in place.
  if (std::count(skins.begin(), skins.end(), skinName) == 0) {
    return D::LogError(
        formatText("SetSkin Failed. Can not find the Skin. skinName is {0}", {skinName}));
  }
  part->skeleton()->setSkin(skinName);
  // Keeps the component's initial skin in step with the one just put on the live skeleton.
  part->setInitialSkin(skinName);
}

// --- On skeletons in the scene, and on those of a canvas ---

template <class Part>
static void setAnimation(SkelanManager&, SceneObject* go, const std::string& animationName,
                         int32_t trackIndex, bool bLoop) {
  if (auto* part = partOf<Part>(go, trackIndex, animationName)) {
    // Unlike restart, this neither resets the pose, clears the track, sets the mix nor advances
    // time.
    part->tracks()->set(trackIndex, animationName, bLoop);
  }
}

template <class Part>
static void addAnimation(SkelanManager&, SceneObject* go, const std::string& animationName,
                         float delay, int32_t trackIndex, bool bLoop) {
  if (auto* part = partOf<Part>(go, trackIndex, animationName)) {
    // The tracks take loop before delay, the reverse of this function's parameters. Swapped
    // arguments would still compile, as bool and float convert to each other.
    part->tracks()->add(trackIndex, animationName, bLoop, delay);
  }
}

template <class Part>
static void flipX(SkelanManager&, SceneObject* go, bool bFlip) {
  // Sets the scale outright instead of negating it, so repeating a call changes nothing. A scaleX
  // of 0.5 becomes -1 when flipped and 1 when flipped back, not 0.5.
  if (auto* part = partOf<Part>(go)) part->skeleton()->scaleX = bFlip ? -1 : 1;
}
template <class Part>
static void flipY(SkelanManager&, SceneObject* go, bool bFlip) {
  if (auto* part = partOf<Part>(go)) part->skeleton()->scaleY = bFlip ? -1 : 1;
}

static void SkeletonAnimation_DoSetAnimation_Child(SkelanManager&, SceneObject* go,
                                                   const std::string& animationName,
                                                   int32_t trackIndex, bool bLoop) {
  if (!go || trackIndex < 0 || animationName.empty()) return;
  const AnySkeleton part(*go, Below);
  // The same rule as in Play: only a canvas skeleton has its animation name checked first.
  if (!part || (part.canvas && !part.data()->animation(animationName))) return;
  part.tracks()->set(trackIndex, animationName, bLoop);
}

static void SkeletonGraphic_DoFreezeAnimation(SkelanManager&, SceneObject* go, bool bFreeze) {
  // Needs just the component, so unlike the calls that use partOf it also works before there are
  // tracks.
  if (auto* part = go ? go->get<CanvasSkeleton>() : nullptr) part->isFrozen = bFreeze;
}

static void SkeletonGraphic_DoChangeAlpha(SkelanManager&, SceneObject* go, float a) {
  auto* part = go ? go->get<CanvasSkeleton>() : nullptr;
  // Values outside 0 to 1 are ignored, not clamped: 1.2 leaves the alpha as it was. NaN fails both
  // comparisons and is ignored too.
  if (part && a >= 0 && a <= 1) part->setAlpha(a);
}

void SkelanManager::describe(Class<SkelanManager>& c) {
  using M = SkelanManager;
  c.name("Kvrn.Engine.SkelanManager").base<Component>();
  c.field<&M::Inst>();
  // Members and free functions are registered side by side, so callers find them all on this
  // class. A new function can't be reached through it until it is listed here.
  c.methods<&M::Play, &Stop, &SetAnimationName, &M::SetAnimationName_Child,
            &M::AddAnimationName_Child, &M::PlayAnimationWithCallback,
            &M::AddAnimationsWithCallback, &M::PlayAnimationWithEventCallback, &SetEmptyAnimations,
            &M::GetDuration, &M::GetCurrentAniTime, &ChangeTex, &SetToInitState,
            &SkeletonAnimation_SetEnbaled, &SetSkin, &SkeletonAnimation_DoSetAnimation_Child,
            &SkeletonGraphic_DoFreezeAnimation, &SkeletonGraphic_DoChangeAlpha>();
  // Each template serves both kinds of skeleton, so its two instances need names of their own,
  // given here as text. Callers depend on that text, not on the C++ name.
  c.method<&setAnimation<WorldSkeleton>>("SkeletonAnimation_DoSetAnimation");
  c.method<&addAnimation<WorldSkeleton>>("SkeletonAnimation_DoAddAnimation");
  c.method<&flipX<WorldSkeleton>>("SkeletonAnimation_DoFlipX");
  c.method<&flipY<WorldSkeleton>>("SkeletonAnimation_DoFlipY");
  c.method<&setAnimation<CanvasSkeleton>>("SkeletonGraphic_DoSetAnimation");
  c.method<&addAnimation<CanvasSkeleton>>("SkeletonGraphic_DoAddAnimation");
  c.method<&flipX<CanvasSkeleton>>("SkeletonGraphic_DoFlipX");
  c.method<&flipY<CanvasSkeleton>>("SkeletonGraphic_DoFlipY");
}

}  // namespace kvrn
