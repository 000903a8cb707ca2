// The background of a loading window: cards that slide as the device is tilted, and small surprises
// where the player taps.
#pragma once

#include "engine/scene/scene_object.h"

namespace engine {
class Camera;
}

namespace kvrn {

using namespace engine;

class CNewLoadingWnd final : public Component {
 public:
  static void describe(Class<CNewLoadingWnd>& c);

  // Set by the template.
  Ref<Transform> m_CardsRT;                 // its children are the cards
  Ref<Transform> m_CaiDanRoot;              // the surprises that are there
  Ref<SceneObject> m_CaiDanTemplateList;    // those there can be; none for no surprises
  Ref<SceneObject> m_CaiDanTeXiaoTemplate;  // the effect that comes with each
  Ref<Camera> m_MainCamera;

  void onStarted() override;
  void onUpdate() override;

 private:
  static constexpr float m_AngelScale = 1;  // degrees for each unit of tilt
  static constexpr float m_CardsRotationMin = -5, m_CardsRotationMax = 10;  // degrees
  static constexpr float m_CardsPosRandMin = -30, m_CardsPosRandMax = 70;   // from a card's place
  static constexpr float m_CardsPosRandScale = 40;
  static constexpr const char* m_CaiDanTemplateName = "jiazai_kapai_caidan{0}";
  static constexpr int m_CaiDanNum = 14;
  static constexpr double m_CaiDanLifeTime = 2.6;  // seconds
  static constexpr size_t m_MaxCaiDanNum = 1;

  struct Card {
    Ref<RectTransform> place;
    Vec2 min, max;  // of its anchored position
  };

  void tilt();
  void lookAtTouches();
  void createCaiDan(Vec2 position);

  float m_TimeDelta = 0;  // milliseconds since the last step
  Vec3 m_CardsCurrRotation{0};
  std::vector<Card> m_CardsList;
  std::vector<Ref<SceneObject>> m_CaiDanTemplate;
  std::deque<double> m_CaiDanCreateTimeArray;  // the oldest first
};

}  // namespace kvrn
