#include "fx/coin_fly_manager.h"

#include "engine/frame/routine.h"

namespace kvrn {

void CoinFlyManager::Play(int32_t coinNum, RectTransform*, RectTransform*, RectTransform*,
                          const ScriptFunction&, const ScriptFunction&, int32_t, int32_t, float,
                          float) {
  if (coinNum <= 0) D::LogError("CoinFlyManager Error, coinNum is zero");
}

void CoinFlyManager::ClearPool() {
  stopRoutines(*this);
  if (!animationContainer) return;
  for (int i = animationContainer->childCount(); i-- > 0;) {
    destroy(&animationContainer->child(i)->object());
  }
}

void CoinFlyManager::describe(Class<CoinFlyManager>& c) {
  c.name("CoinFlyManager").base<Component>();
  c.field<&CoinFlyManager::animationContainer>();
  c.method<&CoinFlyManager::Play>();
  c.method<&CoinFlyManager::ClearPool>();
}

}  // namespace kvrn
