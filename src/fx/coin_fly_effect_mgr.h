// Icons that burst out of one place and fly to another, with a text that rises.
#pragma once

#include "engine/frame/routine.h"
#include "engine/frame/sequence.h"
#include "engine/scene/scene_object.h"

namespace kvrn {

using namespace engine;

// Flies the icons. A new burst ends the one before, whose end nobody hears of.
class CoinFlyEffect final : public Component {
 public:
  static void describe(Class<CoinFlyEffect>& c);

  float Speed = 20;                         // units of the world in a second
  float Radius = 20;                        // how far they scatter, in percent of the way
  std::vector<Ref<SceneObject>> ResPrefab;  // by type

  void Init(SceneObject* gameObjectPool, const std::vector<Ref<SceneObject>>& prefabList);
  // Calls back with 1 when all have landed.
  void Play(int32_t type, Vec3 source, Vec3 target, int32_t count, float radiusExt,
            float localScale, const Callback<void(int32_t)>& onFinish);
  void Clear();

  // Has the text rise and fade, and destroys it.
  void PlayTextFlyEffect(SceneObject* obj, const std::string& str);
  void SetFlyTextGo(SceneObject* go);

  void onEnabled() override;
  void onDisabled() override { Clear(); }

 private:
  struct Coin {
    Ref<Transform> transform;
    Vec3 scatteredTo;
    Ref<Sequence> flight;
  };
  struct Burst {
    Vec3 target;
    float flightTime, localScale;
  };
  static Routine launch(Ref<CoinFlyEffect> self, Burst burst);
  void start(Coin& coin, const Burst& burst);
  void land(const Ref<Transform>& coin);

  Ref<Transform> GameObjectPool;
  Ref<SceneObject> FlyTextGo;
  std::vector<Coin> m_Coins;
  std::optional<Burst> waiting_;  // begins when the object is shown
  int32_t flying_ = 0;            // of the burst, those launched later included
  Callback<void(int32_t)> onFinish_;
};

class CoinFlyEffectMgr final : public Component {
 public:
  static void describe(Class<CoinFlyEffectMgr>& c);

  Ref<SceneObject> CoinPrefab;
  Ref<Transform> StartTransform, TargetTransform;
  Ref<SceneObject> GameObjectPool;  // stays hidden
  Ref<SceneObject> TextObj;         // may be missing
  Ref<CoinFlyEffect> Effect;

  // The objects that are given take the place of those before, for good.
  void PlayEffect(int32_t num, const std::string& text, const Callback<void()>& finishCallback,
                  SceneObject* textObj, Transform* startTransform, Transform* targetTransform,
                  float radiusExt, float localScale);
  void Clear();

  void onCreated() override;
};

}  // namespace kvrn
