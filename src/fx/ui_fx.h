// An effect that is shown inside the UI.
#pragma once

#include "fx/effect_handle.h"

namespace kvrn {

using namespace engine;

class CUIFx final : public CBaseFX {
 public:
  static void describe(Class<CUIFx>& c);

  // Each acts at once, or when the effect arrives.
  void SetShaderFloatParam(const std::string& paramName, float paramValue, bool recursive);
  void SetPositionParam(float x, float y, float z);  // NaN keeps what there is
  void SetRectPosParam(Vec2 sizeDelta, Vec2 anchoredPos);
  void SetVisible(bool bVisible);
  bool IsVisible();

  // The loaded effect takes its place below this object.
  void OnLoadFinishNew(SceneObject* fxGo);

 private:
  using Change = std::function<void(SceneObject&)>;
  void apply(Change change);

  Ref<SceneObject> m_FXPrefab;
  bool m_bInactiveOnLoad = false;
  std::vector<Change> waiting_;
};

}  // namespace kvrn
