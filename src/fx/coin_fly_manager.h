// Coins that fly from one widget to another.
#pragma once

#include "core/singleton.h"
#include "engine/frame/routine.h"
#include "engine/script/script_value.h"

namespace kvrn {

class ObjectPool;

// Copies of a template burst out of one place, then fly to the other.
class CoinFlyManager final : public SingletonBehaviour<CoinFlyManager> {
 public:
  static void describe(Class<CoinFlyManager>& c);

  Ref<RectTransform> animationContainer;  // the coins fly below it
  Ref<RectTransform> coinPrefab;          // for plays without a template of their own
  float animationDuration = 0, explodeAnimationDuration = 0;  // seconds
  float explodeForceOffset = 0;                               // how far they burst out at most
  float delayBetweenCoins = 0;

  // The first function hears of each coin that has arrived, the second one of all. A play with a
  // template of its own ends all others; any other takes over their callbacks. `flyStyle` 0 bends
  // the way and fits the coin to its target, 1 is straight. With `explodeOffset` below 0 they burst
  // out as far as is usual.
  void Play(int32_t coinNum, RectTransform* fromRect, RectTransform* targetRect,
            RectTransform* coinPrefab, const ScriptFunction& oneFinishCallback,
            const ScriptFunction& allFinishCallback, int32_t initialSize, int32_t flyStyle,
            float startDelay, float explodeOffset);
  void ClearPool();

 private:
  struct Flight {
    Ref<RectTransform> from, target;
    int32_t style;
    float startDelay, explodeOffset;
  };
  static Routine fly(Ref<CoinFlyManager> self, Flight flight);
  static Routine explode(Ref<CoinFlyManager> self, Ref<RectTransform> coin, float explodeOffset);
  Ref<RectTransform> takeCoin(const Flight& flight);
  void startFlight(const Ref<RectTransform>& coin, const Flight& flight, float duration);
  void giveBack(const Ref<RectTransform>& coin);
  void land();
  void makePool(int32_t initialSize);

  Ref<ObjectPool> coinPool;
  Ref<RectTransform> flyCoinPrefab;  // of the latest play
  Ref<RectTransform> pooledPrefab_;  // of the pool
  bool needAutoClearPoolAfterPlay = false;
  ScriptFunction oneFinishCallback, allFinishCallback;
  int32_t amountCoin = 0, finishedCount = 0;
};

}  // namespace kvrn
