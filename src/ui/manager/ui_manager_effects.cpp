// Places of effects, coins, layouts and other small services.
#include "core/logger.h"
#include "engine/canvas/child_layout.h"
#include "engine/canvas/label.h"
#include "engine/canvas/particle_host.h"
#include "engine/canvas/pointer_events.h"
#include "engine/scene/scene.h"
#include "fx/coin_fly_manager.h"
#include "fx/parts/effect_parts.h"
#include "screens/community_cup_round_info_change.h"
#include "ui/manager/ui_manager.h"

namespace kvrn {

namespace {

// Small services around effects, coins, layouts, pointer settings and the round sign of a cup. The
// effect setters check their object with the test here, then write the same values into each
// matching component of the effect, inactive ones included, or log that there is none. The coin
// calls pass on to one shared coin manager, but only once the UI manager and its coin root exist.
// The sign calls search the active scene anew each time, so they keep no reference that could go
// stale when the scene changes.
bool isThere(SceneObject* go, const char* operation) {
  if (!go) D::LogErrorFormat("{0} go is null", operation);
  return go != nullptr;
}

// Sets all parts of a kind in an effect, or tells that it has none.
template <class T, class Set>
void setParts(const SceneObject& effect, const char* missing, Set set) {
  // Inactive parts are included, so an effect can be given its places before it is switched on.
  const std::vector<T*> parts = effect.getAllBelow<T>(Search::InactiveToo);
  for (T* part : parts) set(*part);
  // Reported after the loop, which simply does nothing for an empty list.
  if (parts.empty()) D::LogError(missing);
}

// The first one that the roots of the scene have.
template <class T>
T* findInScene() {
  // Goes through the roots in their order and stops at the first match; further ones are not
  // touched. Unlike setParts it does not ask for inactive parts.
  for (SceneObject* root : Scene::active().roots()) {
    if (T* found = root->getBelow<T>()) return found;
  }
  return nullptr;
}

}  // namespace

// --- Effects ---

void UIManager::Motor_SetFxMovePosition(SceneObject* go, Vec3 startPos, Vec3 endPos) {
  if (auto& fix = hotfix<&UIManager::Motor_SetFxMovePosition>) return fix(go, startPos, endPos);
  if (!isThere(go, "Motor_SetFxMovePosition")) return;
  // An effect may hold several movers; all of them get the same start and end.
  setParts<FXMoveComponent>(*go, "Motor_SetFxMovePosition fXMoveComponent is null",
                            [&](FXMoveComponent& part) {
                              part.startPos = startPos;
                              part.endPos = endPos;
                            });
}

static void Motor_SetFxLookAtPosition(SceneObject* go, Vec3 startPos, Vec3 endPos) {
  if (!isThere(go, "Motor_SetFxMovePosition")) return;
  setParts<FXLookAtComponent>(*go, "Motor_SetFxLookAtPosition fXLookAtComponents is null",
                              [&](FXLookAtComponent& part) {
                                // The start becomes the base and the end the target that the part
                                // looks at.
                                part.basePos = startPos;
                                part.targetPos = endPos;
                              });
}

static void Motor_SetFXRandomHitPosition(SceneObject* go, Vec3 targetPos) {
  if (!isThere(go, "Motor_SetFXRandomHitPosition")) return;
  setParts<FXRandomHitComponent>(*go, "Motor_SetFXRandomHitPosition fXRandomHitComponent is null",
                                 [&](FXRandomHitComponent& part) {
                                   // The part itself is moved to the target as well as told about
                                   // it. The position is local, so it counts from the part's
                                   // parent.
                                   part.transform().setLocalPosition(targetPos);
                                   part.targetPos = targetPos;
                                 });
}

void UIManager::Motor_FxPlay(SceneObject* go) {
  if (auto& fix = hotfix<&UIManager::Motor_FxPlay>) return fix(go);
  if (!isThere(go, "Motor_FxPlay")) return;
  // A launcher found in the effect, even an inactive one, is used again; only without one is a new
  // one added to the object itself. Repeated plays therefore do not pile up launchers.
  auto* launch = go->getBelow<FXComponentLaunch>(Search::InactiveToo);
  if (!launch) launch = go->add<FXComponentLaunch>();
  launch->PlayFX();
}

static void Motor_AddFXDelayActive(SceneObject* go, float delay) {
  // Calling again changes the delay of the component that is there instead of adding a second.
  if (isThere(go, "Motor_AddFXDelayActive")) go->getOrAdd<FXDelayActiveComponent>()->delay = delay;
}

static void Motor_AddFXAlpha(SceneObject* go, int32_t syncCount) {
  // As with the delay, a second call overwrites the count on the same component.
  if (isThere(go, "Motor_AddFXAlpha")) go->getOrAdd<FXAlphaComponent>()->syncFrameCount = syncCount;
}

void UIManager::RefreshParentUIParticle(SceneObject* go) {
  if (auto& fix = hotfix<&UIManager::RefreshParentUIParticle>) return fix(go);
  // A missing object or an object outside any particle host is normal here and gives no message.
  if (auto* host = go ? go->getAbove<ParticleHost>() : nullptr) host->refresh();
}

// --- Coins ---

static void Motor_PlayCoinFlyEffect(int32_t coinNum, RectTransform* fromRect,
                                    RectTransform* targetRect, RectTransform* coinPrefab,
                                    const ScriptFunction& oneFinishCallback,
                                    const ScriptFunction& allFinishCallback, int32_t initialSize,
                                    int32_t flyStyle, float startDelay, float explodeOffset) {
  // Checked before the coin manager is touched, so without the root it is not even fetched. The
  // callbacks do not run in that case.
  if (!UIManager::instance || !UIManager::instance->CoinFlyManagerRoot) {
    return D::LogError("CoinFlyManagerRoot is null");
  }
  CoinFlyManager::Instance()->Play(coinNum, fromRect, targetRect, coinPrefab, oneFinishCallback,
                                   allFinishCallback, initialSize, flyStyle, startDelay,
                                   explodeOffset);
}

static void Motor_ClearCoinFlyCoinPool() {
  // The same condition as for playing, with a message of its own to tell the two calls apart in
  // the log.
  if (!UIManager::instance || !UIManager::instance->CoinFlyManagerRoot) {
    return D::LogError("Motor_ClearCoinFlyCoinPool. CoinFlyManagerRoot is null");
  }
  CoinFlyManager::Instance()->ClearPool();
}

// --- Texts, layouts, fingers ---

static float Motor_CalculateTextWidth(Label* text, const std::string& str) {  // which it keeps
  // An empty text counts as an error and returns 0 before the label is changed, so the label keeps
  // its former text.
  if (!text || str.empty()) {
    D::LogErrorFormat("Motor_CalculateTextWidth: {0}!",
                      text ? "str is null or empty" : "text is null");
    return 0;
  }
  // Must come before the measuring, because the width is that of the text the label holds.
  text->setText(str);
  return text->preferredWidth();
}

// Rebuilds the layouts below the root at once, then the root's own. The list is gathered
// completely before the first rebuild, so changes made by hooks do not disturb the walk.
void UIManager::Motor_RefreshLayoutGroupsImmediateAndRecursive(SceneObject* root) {
  if (auto& fix = hotfix<&UIManager::Motor_RefreshLayoutGroupsImmediateAndRecursive>) {
    return fix(root);
  }
  if (!root) return;
  std::vector<Ref<ChildLayout>> layouts;  // hooks of what changes its size may end others
  for (auto* layout : root->getAllBelow<ChildLayout>()) layouts.emplace_back(layout);
  // The root knows its size once those below have theirs.
  if (auto* own = root->get<ChildLayout>()) layouts.emplace_back(own);
  // Each Ref is tested when its turn comes: a layout that an earlier rebuild destroyed is skipped,
  // as is one without a rect.
  for (auto& layout : layouts) {
    if (RectTransform* rect = layout ? layout->transform().rect() : nullptr) rebuildNow(*rect);
  }
}

static void SetEventSystemDragThreshold(int32_t threshold) {
  // Applies to each pointer event system found, not just the current one. The cast is sound
  // because the search asks for exactly this class.
  for (Component* events : findComponents(classOf<PointerEvents>())) {
    static_cast<PointerEvents*>(events)->dragThreshold = threshold;
  }
}

// --- The sign of a cup ---

static void SceneSetRoundInfo(int32_t roundIndex) {  // counted from 1
  // The sign counts from 0: round 1 is passed on as 0 and round 3 as 2. Without a sign in the
  // scene the call does nothing.
  if (auto* sign = findInScene<CommunityCupRoundInfoChange>()) sign->SetRoundInfo(roundIndex - 1);
}

static void StartPlayBillboard(float displayTime) {
  // Only a sign found in the active scene plays; otherwise the call ends without a message.
  if (auto* sign = findInScene<CommunityCupRoundInfoChange>())
    sign->StartPlayBillboard(displayTime);
}

void UIManager::describeEffects(Class<UIManager>& c) {
  // Members and file-local functions are registered alike. None has defaults, so callers pass all
  // arguments, the ten of the coin flight included.
  c.methods<&UIManager::Motor_SetFxMovePosition, &Motor_SetFxLookAtPosition,
            &Motor_SetFXRandomHitPosition, &UIManager::Motor_FxPlay, &Motor_AddFXDelayActive,
            &Motor_AddFXAlpha, &UIManager::RefreshParentUIParticle, &Motor_PlayCoinFlyEffect,
            &Motor_ClearCoinFlyCoinPool, &Motor_CalculateTextWidth,
            &UIManager::Motor_RefreshLayoutGroupsImmediateAndRecursive,
            &SetEventSystemDragThreshold, &SceneSetRoundInfo, &StartPlayBillboard>();
}

}  // namespace kvrn
