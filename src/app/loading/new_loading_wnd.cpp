/*
 * Moves a set of cards with the tilt of the device and puts a short-lived surprise where the first
 * finger taps outside the UI. onStarted records how far each card may go and collects the
 * templates; onUpdate then works in steps at least 30 milliseconds apart. A step tilts the cards
 * and, if there is a template list, looks for taps and for a surprise whose time is over. The
 * creation times and the children of m_CaiDanRoot are kept in step, the oldest first.
 */
#include "app/loading/new_loading_wnd.h"

#include "core/defines.h"
#include "core/helpers/extensions.h"
#include "engine/base/numbers.h"
#include "engine/base/random.h"
#include "engine/canvas/pointer_events.h"
#include "engine/device/input.h"
#include "engine/frame/clock.h"
#include "engine/render/camera.h"

namespace kvrn {

namespace {

constexpr float kStep = 30;        // milliseconds
// Added to the y of the acceleration, so that -0.4 counts as level.
constexpr float kHeldTilt = 0.4f;  // how people hold a phone

// Whether the hindmost thing under the point belongs to the UI.
bool isUiAt(Vec2 position) {
  PointerEvents* events = PointerEvents::current();
  std::vector<PointerHit> hits;
  if (events) events->castAll(position, hits);
  // No event system or no hit means no UI here. The test also keeps max_element from returning the
  // end, which must not be dereferenced.
  if (hits.empty()) return false;
  auto farthest = std::max_element(hits.begin(), hits.end(),
                                   [](auto& a, auto& b) { return a.distance < b.distance; });
  const int layer = farthest->object->layer();
  return layer == LayerDefine::UI || layer == LayerDefine::UIAlways ||
         layer == LayerDefine::CustomUI;
}

}  // namespace

void CNewLoadingWnd::onStarted() {
  m_CardsCurrRotation = m_CardsRT->localEuler();
  // The limits are -5 and 10, so 357 has to become -3; left as it is, it would be clamped to 10.
  if (m_CardsCurrRotation.z > 180) m_CardsCurrRotation.z -= 360;
  for (int i = 0; i < m_CardsRT->childCount(); ++i) {
    RectTransform* card = m_CardsRT->child(i)->rect();
    if (!card) continue;
    const Vec2 place = card->anchoredPosition();
    // The offsets apply to both axes: a card at (100, 0) may move between (70, -30) and (170, 70).
    m_CardsList.push_back({card, place + m_CardsPosRandMin, place + m_CardsPosRandMax});
  }
  // This generator is shared, so other code that draws from it gets the new sequence too.
  Random::shared().seed(static_cast<uint64_t>(DateTime::localNow().ticks().count()));
  if (!m_CaiDanTemplateList) return;
  for (int number = 1; number <= m_CaiDanNum; ++number) {
    const std::string name = formatText(m_CaiDanTemplateName, {number});
    // Numbers without a template are skipped, so the list may be shorter than m_CaiDanNum, or
    // empty.
    if (Transform* found = m_CaiDanTemplateList->transform().find(name)) {
      m_CaiDanTemplate.emplace_back(&found->object());
    }
  }
}

void CNewLoadingWnd::onUpdate() {
  m_TimeDelta += engine::clock().frameTime() * 1000;
  if (m_TimeDelta < kStep) return;
  // The excess is dropped, not carried over: frames of 16 milliseconds give a step at every second
  // frame, after 32.
  m_TimeDelta = 0;
  tilt();
  if (m_CaiDanTemplateList) lookAtTouches();
}

void CNewLoadingWnd::tilt() {
  const float x = Input::acceleration.x, y = Input::acceleration.y + kHeldTilt;
  float& angle = m_CardsCurrRotation.z;
  // The tilt is added at each step and doesn't set the angle: x = 0.5 takes it from 0 to 10 in 20
  // steps, and x = 0 leaves it where it is.
  angle = std::clamp(angle + m_AngelScale * x, m_CardsRotationMin, m_CardsRotationMax);
  m_CardsRT->setLocalEuler(m_CardsCurrRotation);

  if (std::abs(x) <= 0.01f && std::abs(y) <= 0.01f) return;
  // The square is never negative, so the direction comes from the tilt alone. A draw of 0.8 makes
  // the way 0.5 and the jump 40 * 0.25 = 10, which x = 0.2 turns into 2.
  auto jump = [] {
    const float way = Random::shared().value() - 0.3f;
    return m_CardsPosRandScale * way * way;
  };
  for (auto& [card, min, max] : m_CardsList) {
    if (!card) continue;
    Vec2 by{jump() * x, 0};
    by.y = jump() * y;
    card->setAnchoredPosition(glm::clamp(card->anchoredPosition() + by, min, max));
  }
}

void CNewLoadingWnd::lookAtTouches() {
  if (m_CaiDanCreateTimeArray.size() < m_MaxCaiDanNum) {
    for (auto& touch : Input::touches()) {
      if (touch.phase == TouchPhase::Began && touch.finger == 0 && !isUiAt(touch.position)) {
        createCaiDan(touch.position);
      }
    }
  }
  if (m_CaiDanCreateTimeArray.empty() ||
      engine::clock().realTime() - m_CaiDanCreateTimeArray.front() <= m_CaiDanLifeTime) {
    return;
  }
  m_CaiDanCreateTimeArray.pop_front();
  if (!m_CaiDanRoot->childCount()) return;
  Transform* oldest = m_CaiDanRoot->child(0);
  // Detached first, so that child 0 is the next oldest even if the destruction takes effect later.
  oldest->setParent(nullptr);
  destroy(&oldest->object());
}

void CNewLoadingWnd::createCaiDan(Vec2 position) {
  // Tested again, since one pass over the touches may call this more than once.
  if (m_CaiDanCreateTimeArray.size() >= m_MaxCaiDanNum || m_CaiDanTemplate.empty()) return;
  const int last = static_cast<int>(m_CaiDanTemplate.size()) - 1;
  // Relies on the upper end being left out: 14 templates give an index from 0 to 13.
  const int drawn = Random::shared().rangeInt(0, last + 1);
  const Vec3 place = m_MainCamera->screenToWorld(Vec3(position, 0));
  SceneObject* surprise = copy(m_CaiDanTemplate[drawn], m_CaiDanRoot);
  Transform& transform = surprise->transform();
  transform.setLocalScale(Vec3(1));
  transform.setPosition(place);
  // Replaces the depth that came from the camera.
  Extensions::SetLocalPositionZ(&transform, -100);
  Extensions::SetLocalRotationZ(&transform, Random::shared().range(0, 360));
  if (m_CaiDanTeXiaoTemplate) {
    SceneObject* effect = copy(m_CaiDanTeXiaoTemplate, &transform);
    effect->transform().setLocalPosition(Vec3(0));
    effect->transform().setLocalScale(Vec3(1));
    effect->setActive(true);
  }
  surprise->setActive(true);
  m_CaiDanCreateTimeArray.push_back(engine::clock().realTime());
}

void CNewLoadingWnd::describe(Class<CNewLoadingWnd>& c) {
  c.name("CNewLoadingWnd").base<Component>();
  c.fields<&CNewLoadingWnd::m_CardsRT, &CNewLoadingWnd::m_CaiDanRoot,
           &CNewLoadingWnd::m_CaiDanTemplateList, &CNewLoadingWnd::m_CaiDanTeXiaoTemplate,
           &CNewLoadingWnd::m_MainCamera>();
}

}  // namespace kvrn
