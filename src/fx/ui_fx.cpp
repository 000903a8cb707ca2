#include "fx/ui_fx.h"

#include "core/util/extensions.h"

namespace kvrn {

void CUIFx::apply(Change change) {
  if (m_FXPrefab) {
    change(*m_FXPrefab);
  } else {
    waiting_.push_back(std::move(change));
  }
}

void CUIFx::SetShaderFloatParam(const std::string& paramName, float paramValue, bool recursive) {
  apply([property = ShaderProperty(paramName).id, paramValue, recursive](SceneObject& go) {
    if (recursive) {
      Extensions::SetShaderFloatPropRecursive(&go, property, paramValue, 0);
    } else {
      Extensions::SetShaderFloatProp(&go, property, paramValue, 0);
    }
  });
}

void CUIFx::SetPositionParam(float x, float y, float z) {
  apply([wanted = Vec3(x, y, z)](SceneObject& go) {
    Vec3 position = go.transform().localPosition();
    for (int axis = 0; axis < 3; ++axis) {
      if (!std::isnan(wanted[axis])) position[axis] = wanted[axis];
    }
    go.transform().setLocalPosition(position);
  });
}

void CUIFx::SetRectPosParam(Vec2 sizeDelta, Vec2 anchoredPos) {
  apply([=](SceneObject& go) {
    if (!go.transform().rect()) {
      RectTransform& rect = go.transform().makeRect();
      rect.setAnchorMin(Vec2(0));
      rect.setAnchorMax(Vec2(1));
    }
    go.transform().rect()->setSizeDelta(sizeDelta);
    go.transform().rect()->setAnchoredPosition(anchoredPos);
  });
}

void CUIFx::SetVisible(bool bVisible) {
  if (m_FXPrefab) {
    m_FXPrefab->setActive(bVisible);
  } else if (!bVisible) {
    m_bInactiveOnLoad = true;
  }
}

bool CUIFx::IsVisible() { return m_FXPrefab ? m_FXPrefab->activeSelf() : !m_bInactiveOnLoad; }

void CUIFx::OnLoadFinishNew(SceneObject* fxGo) {
  if (!fxGo) return;
  fxGo->setActive(!m_bInactiveOnLoad);
  fxGo->transform().setParent(&transform(), false);
  m_FXPrefab = fxGo;
  for (const Change& change : std::exchange(waiting_, {})) {
    if (m_FXPrefab) change(*m_FXPrefab);
  }
}

void CUIFx::describe(Class<CUIFx>& c) {
  c.name("Kvrn.UI.CUIFx").base<CBaseFX>();
  c.method<&CUIFx::SetShaderFloatParam>();
  c.method<&CUIFx::SetPositionParam>();
  c.method<&CUIFx::SetRectPosParam>();
  c.method<&CUIFx::SetVisible>();
  c.method<&CUIFx::IsVisible>();
}

}  // namespace kvrn
