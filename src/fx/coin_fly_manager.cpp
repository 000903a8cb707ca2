/*
 * Sends pooled copies of a widget from one rectangle to another and tells scripts as they arrive.
 * Play sets the template, pool, callbacks and counters, then starts a routine for each coin, which
 * waits its turn, takes a coin from the pool, scatters it, flies it, gives it back and counts the
 * landing. The callbacks and counters belong to the manager, not to a coin, so a coin still in
 * flight reports to whatever the latest play has set. A pool serves a single template and is
 * replaced when a play brings a different one.
 */
#include "fx/coin_fly_manager.h"

#include "engine/animation/state_machine.h"
#include "engine/base/random.h"
#include "engine/canvas/screen_space.h"
#include "resources/pools/object_pool.h"
#include "ui/motion/ui_animation.h"

namespace kvrn {

namespace {

// Limits both the coins of a play and the coins made in advance: a request for 1500 flies 1000,
// and the last callback then waits for those 1000.
constexpr int32_t kMostCoins = 1000;

// Where the one rectangle lies in the space of the other.
Vec3 SwitchToRectTransform(const RectTransform& from, const RectTransform& to) {
  // The way through screen coordinates drops the depth of `from`. The depth of the result comes
  // from `to` alone: a container at an anchored z of 30 gives -30.
  Vec2 place{0};
  screenToLocalPoint(to, worldToScreenPoint(from.position(), nullptr), nullptr, place);
  return {place, -to.anchoredPosition3D().z};
}

void play(UIAnimation* animation, UIAnimation::Style style) {
  animation->style = style;
  animation->Play();
}

}  // namespace

void CoinFlyManager::Play(int32_t coinNum, RectTransform* fromRect, RectTransform* targetRect,
                          RectTransform* coinPrefab, const ScriptFunction& oneFinishCallback,
                          const ScriptFunction& allFinishCallback, int32_t initialSize,
                          int32_t flyStyle, float startDelay, float explodeOffset) {
  // Leaves before any state changes, so a running play goes on and neither of the new callbacks is
  // called.
  if (coinNum <= 0) return D::LogError("CoinFlyManager Error, coinNum is zero");
  // Must come before the pool is checked below: it stops the earlier routines and empties
  // coinPool, so a new pool is made even if the template is the same as before.
  if (coinPrefab) ClearPool();
  flyCoinPrefab = coinPrefab ? coinPrefab : this->coinPrefab.get();
  needAutoClearPoolAfterPlay = coinPrefab;
  // While the template stays the same the pool is kept, and initialSize has no effect.
  if (!coinPool || pooledPrefab_ != flyCoinPrefab) makePool(initialSize);
  this->oneFinishCallback = oneFinishCallback;
  this->allFinishCallback = allFinishCallback;
  amountCoin = std::min(coinNum, kMostCoins);
  finishedCount = 0;
  for (int32_t i = 1; i <= amountCoin; ++i) {
    // Counting from 1 makes even the first coin wait one gap: with a gap of 0.1 and a startDelay
    // of 0.5, coins leave at 0.6, 0.7, 0.8 and so on.
    const float delay = delayBetweenCoins * static_cast<float>(i) + startDelay;
    startRoutine(*this, fly(this, {fromRect, targetRect, flyStyle, delay, explodeOffset}));
  }
}

// --- One coin ---

Routine CoinFlyManager::fly(Ref<CoinFlyManager> self, Flight flight) {
  co_await seconds(flight.startDelay);
  // Either widget may be gone after the wait. No coin has been taken yet, so there is none to give
  // back, unlike at the next check.
  if (!flight.from || !flight.target) co_return;
  const Ref<RectTransform> coin = self->takeCoin(flight);
  co_await explode(self, coin, flight.explodeOffset);
  if (!flight.target) co_return self->giveBack(coin);
  // Varies the flight by up to 0.1 second either way, so 0.8 becomes 0.7 to 0.9. The animations
  // and the wait below share this one value, which keeps the coin out until its flight is over.
  const float duration = self->animationDuration + Random::shared().range(-0.1f, 0.1f);
  if (coin) self->startFlight(coin, flight, duration);
  co_await seconds(duration);
  // One of another style has stayed where it burst out.
  if (flight.style == 0 || flight.style == 1) self->giveBack(coin);
  // Comes after the coin has gone back, because the last landing may clear the pool and the
  // callbacks may start another play.
  self->land();
}

Ref<RectTransform> CoinFlyManager::takeCoin(const Flight& flight) {
  const Ref<SceneObject> object = coinPool->GetObject(animationContainer);
  // A reused coin may still carry animations of its last flight, which would move it away from the
  // place set below.
  UIAnimation::DestroyAllAnimations(object);
  RectTransform& coin = object->transform().makeRect();
  coin.setAnchoredPosition3D(SwitchToRectTransform(*flight.from, *animationContainer));
  coin.setSize(flight.from->size());
  // Set both ways, since a pooled coin may come from a play of another style.
  if (auto* animator = object->get<StateMachine>()) animator->setEnabled(flight.style == 0);
  return &coin;
}

Routine CoinFlyManager::explode(Ref<CoinFlyManager> self, Ref<RectTransform> coin,
                                float explodeOffset) {
  Random& random = Random::shared();
  auto any = [&] { return random.range(-1, 1); };
  const float x = any(), y = any(), z = any();
  // An offset of 0 counts as given and keeps the coin where it is; only a negative one falls back
  // to the manager's own distance.
  const float most = explodeOffset < 0 ? self->explodeForceOffset : explodeOffset;
  const Vec3 target =
      coin->anchoredPosition3D() + normalized(Vec3(x, y, z)) * random.range(0, most);
  // Drawn anew for each axis, so the three animations end at slightly different times.
  auto duration = [&] { return self->explodeAnimationDuration + random.range(-0.05f, 0.05f); };
  play(UIAnimation::PositionX(coin, target.x, duration()), UIAnimation::Style::EaseOut);
  play(UIAnimation::PositionY(coin, target.y, duration()), UIAnimation::Style::EaseOut);
  const Ref<UIAnimation> last = UIAnimation::PositionZ(coin, target.z, duration());
  play(last, UIAnimation::Style::EaseOut);
  while (last && last->IsPlaying()) co_await nextFrame();
}

void CoinFlyManager::startFlight(const Ref<RectTransform>& coin, const Flight& flight,
                                 float duration) {
  // Worked out once as the flight begins; a target that moves later isn't followed.
  const Vec3 end = SwitchToRectTransform(*flight.target, *animationContainer);
  auto start = [](UIAnimation* animation) { play(animation, UIAnimation::Style::EaseIn); };
  // The burst waits for its Z animation only, and X or Y may last up to 0.1 second longer. Left
  // alone, they would pull against the flight.
  UIAnimation::DestroyAllAnimations(coin ? &coin->object() : nullptr);
  if (flight.style == 0) {
    start(UIAnimation::Bezier(coin, end, duration));
    start(UIAnimation::Width(coin, flight.target->size().x, duration));
    start(UIAnimation::Height(coin, flight.target->size().y, duration));
  } else if (flight.style == 1) {
    start(UIAnimation::PositionX(coin, end.x, duration));
    start(UIAnimation::PositionY(coin, end.y, duration));
    start(UIAnimation::PositionZ(coin, end.z, duration));
  }
}

void CoinFlyManager::land() {
  // The scripts may begin the next play in the first call.
  const ScriptFunction one = oneFinishCallback, all = allFinishCallback;
  // Settled before any callback runs, since a play begun in one resets both counters.
  const bool isLast = ++finishedCount == amountCoin;
  // Clearing before the callbacks spares the pool and the coins of a play that they begin.
  if (isLast && needAutoClearPoolAfterPlay) ClearPool();
  D::guarded([&] { one(); });
  if (isLast) all();
}

// --- The pool ---

void CoinFlyManager::makePool(int32_t initialSize) {
  // Coins of another template that fly now land as they are.
  for (int i = animationContainer->childCount(); i-- > 0;) {
    // Runs backwards because destroying a child may shorten the list. Coins in flight are passed
    // over; giveBack destroys them later, as their marker names the old pool.
    auto* coin = animationContainer->child(i)->object().get<PoolObject>();
    if (coin && coin->isInPool) destroy(&coin->object());
  }
  pooledPrefab_ = flyCoinPrefab;
  // A negative size becomes 0, and one of 5000 becomes 1000.
  coinPool = make<ObjectPool>(&flyCoinPrefab->object(), std::clamp(initialSize, 0, kMostCoins),
                              animationContainer.get(), PoolBehaviour::SetActive);
}

void CoinFlyManager::giveBack(const Ref<RectTransform>& coin) {
  auto* marker = coin ? coin->object().get<PoolObject>() : nullptr;
  if (marker && marker->pool == coinPool)
    ObjectPool::ReturnObjectToPool(&coin->object());
  else if (coin)
    destroy(&coin->object());
}

void CoinFlyManager::ClearPool() {
  // First of all, so that no routine wakes up to handle a coin destroyed below.
  stopRoutines(*this);
  // Destroys every child, whatever it is, so the container must hold nothing but coins.
  for (int i = animationContainer ? animationContainer->childCount() : 0; i-- > 0;) {
    destroy(&animationContainer->child(i)->object());
  }
  if (auto pool = std::exchange(coinPool, nullptr)) pool->DestroyAllObjects();
}

void CoinFlyManager::describe(Class<CoinFlyManager>& c) {
  c.name("CoinFlyManager").base<Component>();
  c.fields<&CoinFlyManager::animationContainer, &CoinFlyManager::coinPrefab,
           &CoinFlyManager::animationDuration, &CoinFlyManager::explodeAnimationDuration,
           &CoinFlyManager::explodeForceOffset, &CoinFlyManager::delayBetweenCoins>();
  c.methods<&CoinFlyManager::Play, &CoinFlyManager::ClearPool>();
}

}  // namespace kvrn
