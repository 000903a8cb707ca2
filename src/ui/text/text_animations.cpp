/*
 * Three components that change a look frame by frame. The first runs on its own time, counted from
 * its last enabling, and sets sizes and scale from two curves. The other two follow the alpha of a
 * fade group: they note the original alpha values first, and later write the originals multiplied
 * by a factor, so that repeated writes don't add up. Both skip the work while the alpha of the
 * group stays the same.
 */
#include "ui/text/text_animations.h"

#include "engine/canvas/fade_group.h"
#include "engine/canvas/label.h"
#include "engine/canvas/shadow.h"
#include "engine/frame/clock.h"
#include "engine/render/effect_renderers.h"
#include "engine/render/material.h"
#include "engine/scene/scene_object.h"

namespace kvrn {

// --- TextSizeAnim ---

void TextSizeAnim::onCreated() {
  CurText = object().get<Label>();
  CurOutline = object().get<Outline>();
}

void TextSizeAnim::onUpdate() {
  elapsedTime += engine::clock().frameTime();
  // A first time of 0 skips this phase, and with it the division by zero. While it runs, the scale
  // stays untouched.
  if (FirstAnimTime > 0 && elapsedTime <= FirstAnimTime)
    return SetFontSize(elapsedTime / FirstAnimTime);
  SetFontSize(1);
  const float part = SecondAnimTime > 0 ? (elapsedTime - FirstAnimTime) / SecondAnimTime : 1;
  transform().setLocalScale(Vec3(std::clamp(SecondCurve.evaluate(part), 0.f, 1.f)));
}

void TextSizeAnim::SetFontSize(float ratio) {
  // With a part of 0.5, letters from 1 to 100 get 50.5, cut to 50, and an outline from 2 to 6 gets
  // 4.
  const float part = std::clamp(FirstCurve.evaluate(ratio), 0.f, 1.f);
  auto between = [&](Vec2 range) { return static_cast<int>(range.x + (range.y - range.x) * part); };
  if (CurText) CurText->setFontSize(between(SizeBetween));
  if (CurOutline)
    CurOutline->setEffectDistance(Vec2(static_cast<float>(between(OutlineSizeBetween))));
}

// --- QGUIAnimatorHelper4Text ---

void QGUIAnimatorHelper4Text::onCreated() {
  for (Shadow* shadow : object().getAll<Shadow>()) {
    m_ShadowList.emplace_back(shadow);
    m_ShadowRawAlphaList.push_back(shadow->effectColor().a);
  }
}

void QGUIAnimatorHelper4Text::onUpdate() {
  if (!ParentCanvasGroup || m_ShadowList.empty()) return;
  const float alpha = ParentCanvasGroup->alpha();
  // The -1 set on enabling equals no alpha from 0 to 1, so the first update writes.
  if (std::exchange(m_LastCanvasAlpha, alpha) == alpha) return;
  // Layers add up: n shadows of this strength cover 1 - (1 - alpha)^0.5 together. At alpha 0.75
  // one shadow gets 0.5, and two get about 0.29, which again cover 0.5.
  const float part = 1 - std::pow(1 - alpha, 0.5f / static_cast<float>(m_ShadowList.size()));
  for (size_t i = 0; i < m_ShadowList.size(); ++i) {
    if (!m_ShadowList[i]) continue;
    Color color = m_ShadowList[i]->effectColor();
    color.a = m_ShadowRawAlphaList[i] * part;
    m_ShadowList[i]->setEffectColor(color);
  }
}

// --- QGUIAnimatorHelper4ParticleSystem ---

void QGUIAnimatorHelper4ParticleSystem::onStarted() {
  // One from a pool starts in each use, perhaps in another window.
  m_StartColors.clear();
  // The search below stops at a group it has, so the old one must go first.
  m_ParentCanvasGroup = nullptr;
  m_LastCanvasAlpha = -1;
  m_ParticleSystemRender = object().get<ParticleRenderer>();
  if (!m_ParticleSystemRender) return;
  for (auto& material : m_ParticleSystemRender->ownMaterials()) {
    // An empty place gets a 0, which keeps the indices in step with the materials.
    m_StartColors.push_back(material ? material->color("_TintColor").a : 0);
  }
  for (Transform* place = &transform(); place && !m_ParentCanvasGroup; place = place->parent()) {
    m_ParentCanvasGroup = place->object().get<FadeGroup>();
  }
}

void QGUIAnimatorHelper4ParticleSystem::onUpdate() {
  if (!m_ParentCanvasGroup || !m_ParticleSystemRender || m_StartColors.empty()) return;
  const float alpha = m_ParentCanvasGroup->alpha();
  if (std::exchange(m_LastCanvasAlpha, alpha) == alpha) return;
  const auto& materials = m_ParticleSystemRender->ownMaterials();
  for (size_t i = 0; i < std::min(materials.size(), m_StartColors.size()); ++i) {
    if (!materials[i]) continue;
    Color color = materials[i]->color("_TintColor");
    color.a = m_StartColors[i] * alpha;
    materials[i]->setColor("_TintColor", color);
  }
}

// --- Descriptions ---

void TextSizeAnim::describe(Class<TextSizeAnim>& c) {
  using T = TextSizeAnim;
  c.name("TextSizeAnim").base<Component>();
  c.fields<&T::FirstCurve, &T::SecondCurve, &T::FirstAnimTime, &T::SecondAnimTime, &T::SizeBetween,
           &T::OutlineSizeBetween>();
}

void QGUIAnimatorHelper4Text::describe(Class<QGUIAnimatorHelper4Text>& c) {
  c.name("QGUIAnimatorHelper4Text").base<Component>();
  c.field<&QGUIAnimatorHelper4Text::ParentCanvasGroup>();
}

void QGUIAnimatorHelper4ParticleSystem::describe(Class<QGUIAnimatorHelper4ParticleSystem>& c) {
  c.name("QGUIAnimatorHelper4ParticleSystem").base<Component>();
}

}  // namespace kvrn
