// The four models among which a player chooses a colour.
#pragma once

#include "core/finger_router.h"
#include "engine/frame/routine.h"

namespace engine {
class Material;
}

namespace kvrn {

using namespace engine;

class CRenderObject;

// Shows the models, tells the scripts which one is touched, and lets the chosen one pass its look
// on to the others. Then it goes, and the scripts hear of that.
//
// Its models stand below "LocalTransform/RedRoot" and so on, each with its clips. The part "body01"
// carries the look. Colliders are known by the end of their names, "_Red" and so on, and by their
// tag.
class ChooseColorModelClick final : public FingerRouter {
 public:
  static void describe(Class<ChooseColorModelClick>& c);

  // Models are counted from 0, in the same order.
  enum class ZoloColorIndex : int32_t { None, Red, Yellow, Green, Blue };
  static constexpr int32_t kModels = 4;

  static inline float fMoveDeltaMagValue = 10;  // pixels; shorter moves are none

  std::vector<Ref<CRenderObject>> renderObjects;
  int32_t ChangeColorFrame = 0;  // 30 a second, from the click to the change; 0: as the clip lasts
  float DefaultAniDelay = 0.2f;  // in which one clip fades into the next
  float Tbl_Duration = 0.2f;     // from one model that changes to the next
  std::string Tbl_BornAnim = "born", Tbl_ClickAnim = "click01";
  std::string Tbl_ChangeColorAnim = "click02";  // several, with ";" between them, play together

  bool ChoosingColor = false;  // a click is under way: others are ignored
  bool ChangingColorModel = false;
  bool ChangeColorModelEffectExist = false;

  void PlayBornAnim();
  void PlayClickAnim(int32_t idx);
  void OnModelClick(const std::string& name);  // by the name of its collider
  void PlayChangeColorAnim(ZoloColorIndex idx);
  void SetMaterialTexture(CRenderObject* ro, Material* mat);

  void HideEffect();  // removes everything
  void HideChangeColorModelEffect();
  void ResetChangeColorModelEffect();
  void DestroyAllChangeColorTick();
  void DestoryClickTick();

  // In milliseconds.
  int32_t GetOneDuration(int32_t effectId = 0);
  int32_t GetOneLoopTime();
  int32_t GetAfterClickDelay() { return 0; }
  int32_t GetAfterLoopShowTime() { return 600; }

  void OnFingerDown(int32_t fingerIdx, Vec2 position) override;
  void OnFingerMove(const Touch& touch) override;
  void OnFingerUp(int32_t fingerIdx, Vec2 position) override;
  static Vec2 FixTouchDelta(const Touch& touch) { return steadyDelta(touch); }

  void onStarted() override;
  void onLateUpdate() override;

 private:
  void setUpModel(int32_t index);
  CRenderObject* model(int32_t index) const;
  std::string modelAt(Vec2 position) const;
  void changeAfterClick(int32_t index);
  void changeColor(ZoloColorIndex color, const Ref<Material>& material);
  void finish();
  // In place of what the handle stands for.
  void restart(RoutineHandle& handle, float delay, Callback<void()> action);

  std::array<Ref<Material>, kModels> m_CacheMatArray;  // the models' own
  std::array<RoutineHandle, kModels> m_ChangeColorTick;
  RoutineHandle m_HideChangeColorModelEffectTick, m_ClickTick;
  int64_t firstFrame_ = 0;
};

}  // namespace kvrn
