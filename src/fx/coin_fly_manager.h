// Coins that fly from one widget to another.
#pragma once

#include "core/util/singleton.h"
#include "engine/script/script_value.h"

namespace kvrn {

class CoinFlyManager final : public SingletonBehaviour<CoinFlyManager> {
 public:
  static void describe(Class<CoinFlyManager>& c);

  Ref<RectTransform> animationContainer;  // the coins fly below it

  // The first function hears of each coin that has arrived, the second one of all.
  void Play(int32_t coinNum, RectTransform* fromRect, RectTransform* targetRect,
            RectTransform* coinPrefab, const ScriptFunction& oneFinishCallback,
            const ScriptFunction& allFinishCallback, int32_t initialSize, int32_t flyStyle,
            float startDelay, float explodeOffset);
  void ClearPool();
};

}  // namespace kvrn
