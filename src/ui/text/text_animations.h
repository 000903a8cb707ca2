// What an animation of a window takes along: the size of a text, and how strongly shadows and
// particles show.
#pragma once

#include "engine/base/curve.h"
#include "engine/base/vectors.h"
#include "engine/scene/component.h"

namespace engine {
class FadeGroup;
class Label;
class Outline;
class ParticleRenderer;
class Shadow;
}  // namespace engine

namespace kvrn {

using namespace engine;

// First the letters grow, and the outline with them, then the whole text.
class TextSizeAnim final : public Component {
 public:
  static void describe(Class<TextSizeAnim>& c);

  Curve FirstCurve, SecondCurve;
  float FirstAnimTime = 1, SecondAnimTime = 1;
  Vec2 SizeBetween{1, 100}, OutlineSizeBetween{2, 6};

  void onCreated() override;
  void onEnabled() override { elapsedTime = 0; }
  void onUpdate() override;

 private:
  void SetFontSize(float ratio);

  Ref<Label> CurText;
  Ref<Outline> CurOutline;
  float elapsedTime = 0;
};

// The shadows of a text lie over each other: they have to fade faster than the group.
class QGUIAnimatorHelper4Text final : public Component {
 public:
  static void describe(Class<QGUIAnimatorHelper4Text>& c);

  Ref<FadeGroup> ParentCanvasGroup;

  void onCreated() override;
  void onEnabled() override { m_LastCanvasAlpha = -1; }
  void onUpdate() override;

 private:
  std::vector<Ref<Shadow>> m_ShadowList;
  std::vector<float> m_ShadowRawAlphaList;
  float m_LastCanvasAlpha = -1;
};

// Particles fade with the nearest group above them.
class QGUIAnimatorHelper4ParticleSystem final : public Component {
 public:
  static void describe(Class<QGUIAnimatorHelper4ParticleSystem>& c);

  void onStarted() override;
  void onUpdate() override;

 private:
  Ref<ParticleRenderer> m_ParticleSystemRender;
  std::vector<float> m_StartColors;  // how much of each material shows
  Ref<FadeGroup> m_ParentCanvasGroup;
  float m_LastCanvasAlpha = -1;
};

}  // namespace kvrn
