// Running numbers, places on the screen, and what lies under a finger.
#include "core/logger.h"
#include "engine/canvas/label.h"
#include "engine/canvas/pointer_events.h"
#include "engine/canvas/screen_space.h"
#include "engine/render/camera.h"
#include "ui/controls/drag_and_drop.h"
#include "ui/controls/number_counters.h"
#include "ui/manager/elements.h"
#include "ui/manager/ui_helpers.h"
#include "ui/manager/ui_manager.h"
#include "ui/motion/animator_deform.h"

namespace kvrn {

namespace {

// Runs number counters on objects, converts places between world, screen and canvas, finds what
// lies under a pointer, and starts deform animations. The counter calls ask for a living counter
// on the object or a new one, and stopping ends that counter so that the next start does not pick
// it up again. The conversions look through the manager's main camera, fetched here and null while
// there is no manager; only the move from one rect to another works without a camera. Where
// callbacks or handlers may destroy things, the code holds them in Ref and tests them again before
// use.
const Camera* uiCamera() { return UIManager::instance ? UIManager::instance->MainCamera : nullptr; }

// Without a current event system or without an event the list is empty, so callers need no test of
// their own.
std::vector<PointerHit> hitsAt(const PointerEvent* event) {
  std::vector<PointerHit> hits;
  const PointerEvents* events = PointerEvents::current();
  if (events && event) events->castAll(event->position, hits);
  return hits;
}

// From now on it is as good as gone: it doesn't go on, and nobody finds it.
void end(Component* part) {
  // Held in a Ref so that the test after destroy tells whether the part still exists; only then
  // may it be switched off.
  const Ref<Component> held = part;
  destroy(part);
  if (held) held->setEnabled(false);
}

}  // namespace

// --- Numbers ---

void UIManager::Motor_DoTextNumChange(Object* obj, int32_t startNum, int32_t endNum, float duration,
                                      const std::string& formatStr, const Callback<void()>& endCb) {
  if (auto& fix = hotfix<&UIManager::Motor_DoTextNumChange>) {
    return fix(obj, startNum, endNum, duration, formatStr, endCb);
  }
  auto* text = cast<Label>(obj);
  if (!text) return D::LogError("Motor_TweenKitColor: Can't find Text");
  // The counter sits on the label's own object, where Motor_StopTextNumChange looks for it.
  livingPartOrNew<QGUINumJump>(text->object())->Play(startNum, endNum, duration, formatStr, endCb);
}

void UIManager::Motor_StopTextNumChange(Object* obj) {
  if (auto& fix = hotfix<&UIManager::Motor_StopTextNumChange>) return fix(obj);
  auto* text = cast<Label>(obj);
  if (!text) return D::LogError("Motor_TweenKitColor: Can't find Text");
  // Ends the counter without jumping to its end number, unlike Motor_StopNumJump. A label that is
  // not counting is left alone.
  if (auto* counter = livingPart<QGUINumJump>(text->object())) end(counter);
}

void UIManager::Motor_StartUpdateNum(SceneObject* obj, int32_t startNum, int32_t endNum,
                                     float duration, const Callback<void(int32_t)>& updateCallback,
                                     const Callback<void()>& endCallback) {
  if (auto& fix = hotfix<&UIManager::Motor_StartUpdateNum>) {
    return fix(obj, startNum, endNum, duration, updateCallback, endCallback);
  }
  if (!obj) {
    D::LogErrorFormat("UpdateNumJump------->obj == null");
    // The end callback runs even without an object, so a sequence that waits for it still goes on.
    return endCallback();
  }
  livingPartOrNew<NumJumpChange>(*obj)->StartUpdateNum(startNum, endNum, duration, updateCallback,
                                                       endCallback);
}

static void Motor_UpdateNumJump(SceneObject* obj, int32_t startNum) {
  if (!obj) return D::LogErrorFormat("UpdateNumJump------->obj == null");
  // Shows a single number through the same kind of counter that Motor_StartUpdateNum uses, making
  // one if the object has none.
  livingPartOrNew<NumJumpChange>(*obj)->UpdateNumView(startNum);
}

void UIManager::Motor_StopNumJump(SceneObject* obj) {
  if (auto& fix = hotfix<&UIManager::Motor_StopNumJump>) return fix(obj);
  if (!obj) return D::LogErrorFormat("Motor_StopNumJump------->obj == null");
  // No living counter means that nothing is running, so there is no jump and no message.
  const Ref<NumJumpChange> counter = livingPart<NumJumpChange>(*obj);
  if (!counter) return;
  end(counter);  // its callback may start the next one
  // Tested again, because ending the counter may already have removed it.
  if (counter) counter->JumpToEnd(true);
}

// --- Geometry ---

Vec3 UIManager::BezierCore(const std::vector<Vec3>& posLst, float progress) {
  if (auto& fix = hotfix<&UIManager::BezierCore>) return fix(posLst, progress);
  if (posLst.empty()) return Vec3(0);
  // Progress beyond either end yields the first or the last point instead of running past the
  // curve.
  progress = std::clamp(progress, 0.f, 1.f);
  // A copy, since the reduction below overwrites the points.
  std::vector<Vec3> points = posLst;
  // De Casteljau's scheme: each pass blends neighbours and drops the last point, until one is
  // left. For x values 0, 10, 0 at progress 0.5 the first pass gives 5, 5 and the second 5. Going
  // upwards in place is sound because points[i + 1] still has its old value when points[i] is
  // written.
  for (; points.size() > 1; points.pop_back()) {
    for (size_t i = 0; i + 1 < points.size(); ++i) {
      points[i] = glm::mix(points[i], points[i + 1], progress);
    }
  }
  return points[0];
}

float UIManager::GetAngleFromYAxis(Vec3 pos) {
  if (auto& fix = hotfix<&UIManager::GetAngleFromYAxis>) return fix(pos);
  // The angle is measured from straight down and ignores the side: (0, -1) gives 0, (1, 0) and
  // (-1, 0) give 90, (0, 1) gives 180. Writing 0 - y instead of -y avoids a negative zero, so the
  // zero vector gives 0 and not 180.
  return glm::degrees(std::atan2(std::abs(pos.x), 0 - pos.y));
}

static void InverseQuaterion(SceneObject* inverseGo, SceneObject* originGo) {
  if (!inverseGo || !originGo) return;
  // Both rotations are local, so the two cancel out when one object hangs directly under the
  // other; turns further up the hierarchy are not undone.
  inverseGo->transform().setLocalRotation(glm::inverse(originGo->transform().localRotation()));
}

static void NorimalizeRectTransform(SceneObject* go) {
  // Does nothing when no rect is found for the object.
  if (auto* rect = _Motor_GetQGUIElement<RectTransform>(go, "")) stretchOverParent(&rect->object());
}

// --- Places on the screen ---

bool UIManager::ScreenPosition2LocalPosition(RectTransform* parent, Vec2 screenPos,
                                             Vec2& localPos) {
  if (auto& fix = hotfix<&UIManager::ScreenPosition2LocalPosition>) {
    return fix(parent, screenPos, localPos);
  }
  // A missing parent counts as a failed conversion: it is logged and reported with false, and
  // callers must not use localPos then.
  if (parent && screenToLocalPoint(*parent, screenPos, uiCamera(), localPos)) return true;
  D::LogErrorFormat("Fail to retrive postion: {0}, {1}", Value(parent).toText(),
                    Value(screenPos).toText());
  return false;
}

Vec4 UIManager::GetUIRectTransformScreenPosition(const Ref<RectTransform>& rectTransform) {
  if (auto& fix = hotfix<&UIManager::GetUIRectTransformScreenPosition>) return fix(rectTransform);
  // Half the extent in world units. The rect must exist, as it is used without a test.
  const Vec2 half = rectTransform->size() * Vec2(rectTransform->worldScale()) / 2.f;
  const Vec2 middle(rectTransform->position());  // whatever the pivot
  const Vec2 a = worldToScreenPoint(Vec3(middle - half, 0), uiCamera());
  const Vec2 b = worldToScreenPoint(Vec3(middle + half, 0), uiCamera());
  // Sorting the corners puts the lower one in xy and the higher one in zw, even if a negative
  // scale swaps them: (300, 50) and (100, 200) give (100, 50, 300, 200).
  return {glm::min(a, b), glm::max(a, b)};
}

// Moves the first transform to where the second is seen; the second stays put. Both must exist.
bool UIManager::SetTargetToReferencePosition(const Ref<RectTransform>& transform,
                                             const Ref<RectTransform>& targetRectTransform) {
  if (auto& fix = hotfix<&UIManager::SetTargetToReferencePosition>) {
    return fix(transform, targetRectTransform);
  }
  Transform* parent = transform->parent();
  Vec2 place;
  // The screen place is converted into the space of the parent, as the local position counts from
  // there. Without a parent that has a rect this fails, and the transform is not moved.
  if (!ScreenPosition2LocalPosition(parent ? parent->rect() : nullptr,
                                    World2ScreenPosition(targetRectTransform), place)) {
    D::LogError("SetTargetToReferencePosition failed");
    return false;
  }
  // Any former local depth is replaced by 0.
  transform->setLocalPosition(Vec3(place, 0));
  return true;
}

Vec2 UIManager::World2ScreenPosition(const Ref<Transform>& transform) {
  if (auto& fix = hotfix<&UIManager::World2ScreenPosition>) return fix(transform);
  return worldToScreenPoint(transform->position(), uiCamera());
}

Vec3 UIManager::SwitchToRectTransform(RectTransform* from, RectTransform* to) {
  if (auto& fix = hotfix<&UIManager::SwitchToRectTransform>) return fix(from, to);
  if (!from || !to) {
    D::LogError("SwitchToRectTransform from == null or to == null, please check");
    return Vec3(0);
  }
  // On canvases that lie on the screen itself.
  const Vec2 middle = worldToScreenPoint(from->position(), nullptr) + from->rectangle().center();
  // Starts at zero because the result of the conversion is not checked; should that fail, the
  // place is still defined.
  Vec2 place(0);
  screenToLocalPoint(*to, middle, nullptr, place);
  // The anchored position that brings the two centres together; nothing is moved here. With an
  // anchored position of (10, 0), a place of (50, 20) and a centre of (5, 5) the result is (55,
  // 15).
  return Vec3(to->anchoredPosition() + place - to->rectangle().center(), 0);
}

// --- Under a finger ---

bool UIManager::Motor_InRaycastScope(SceneObject* go, PointerEvent* eventData) {
  if (auto& fix = hotfix<&UIManager::Motor_InRaycastScope>) return fix(go, eventData);
  const auto hits = hitsAt(eventData);
  // A hit at any depth counts, so the object may be covered by others.
  return go && std::any_of(hits.begin(), hits.end(), [&](auto& hit) { return hit.object == go; });
}

SceneObject* UIManager::Motor_GetFirstDragReleasedDropObject(SceneObject* go,
                                                             PointerEvent* eventData,
                                                             int32_t raycastDropDepth) {
  if (auto& fix = hotfix<&UIManager::Motor_GetFirstDragReleasedDropObject>) {
    return fix(go, eventData, raycastDropDepth);
  }
  // Handlers may end anything, the dragged object included.
  const Ref<PointerEvent> event = eventData;
  auto hits = hitsAt(event);
  // The dragged object is removed before the list is cut, so it does not use up one of the allowed
  // hits.
  std::erase_if(hits, [&](auto& hit) { return hit.object == go; });
  // Depth counts hits of every sort, droppable or not, and at least one is looked at: of five
  // hits, depth 2 keeps two, and depth 0 or less keeps one.
  hits.resize(std::min<size_t>(hits.size(), std::max(raycastDropDepth, 1)));
  Ref<SceneObject> last;
  for (auto& hit : hits) {
    if (!hit.object || !hit.object->template get<QGUIDropable>()) continue;
    // Each accepted drop replaces the one before, so the last acceptor within the depth is
    // returned. As a Ref it comes back null if a later handler destroyed it.
    if (executeUp(hit.object, PointerKind::Drop, event)) last = hit.object;
  }
  return last;
}

// --- Widgets ---

void UIManager::PlayQGUIAnimatorDeform(const Ref<SceneObject>& go,
                                       RectTransform* newStartRectTransform,
                                       RectTransform* newEndRectTransform) {
  if (auto& fix = hotfix<&UIManager::PlayQGUIAnimatorDeform>) {
    return fix(go, newStartRectTransform, newEndRectTransform);
  }
  // The object must exist; only a missing deform component is reported.
  auto* deform = go->get<QGUIAnimatorDeform>();
  if (!deform) return D::LogError("PlayQGUIAnimatorDeform go has NO QGUIAnimatorDeform");
  deform->StartPlay(newStartRectTransform, newEndRectTransform);
}

static void PlayQGUIAnimatorDeformTriggerName(const Ref<SceneObject>& go,
                                              const std::string& triggerName,
                                              RectTransform* newStartRectTransform,
                                              RectTransform* newEndRectTransform) {
  auto* deform = go->get<QGUIAnimatorDeform>();
  if (!deform) return D::LogError("PlayQGUIAnimatorDeform go has NO QGUIAnimatorDeform");
  deform->StartPlayTriggerName(triggerName, newStartRectTransform, newEndRectTransform);
}

static Vec2 Motor_GetTextPreferredSize(Label* obj, const std::string& str, float preferredWidth) {
  if (!obj) {
    D::LogError("Motor_GetTextPreferredSize obj == null");
    return Vec2(0);
  }
  TextLayout& layout = obj->textLayout();
  // A width of 0 asks for the text's own width. It must be known before the height, which depends
  // on where the lines break at that width.
  if (preferredWidth == 0) preferredWidth = layout.preferredWidth(str, obj->settingsFor(Vec2(0)));
  return {preferredWidth, layout.preferredHeight(str, obj->settingsFor({preferredWidth, 0}))};
}

void UIManager::describeCounters(Class<UIManager>& c) {
  c.methods<&UIManager::Motor_DoTextNumChange, &UIManager::Motor_StopTextNumChange,
            &UIManager::Motor_StartUpdateNum, &Motor_UpdateNumJump, &UIManager::Motor_StopNumJump,
            &UIManager::BezierCore, &UIManager::GetAngleFromYAxis, &InverseQuaterion,
            &NorimalizeRectTransform, &UIManager::ScreenPosition2LocalPosition,
            &UIManager::GetUIRectTransformScreenPosition, &UIManager::SetTargetToReferencePosition,
            &UIManager::World2ScreenPosition, &UIManager::SwitchToRectTransform,
            &UIManager::Motor_InRaycastScope>();
  // Left out, the depth is 1, so only the first hit besides the dragged object gets the drop.
  c.method<&UIManager::Motor_GetFirstDragReleasedDropObject>().defaults({1});
  c.methods<&UIManager::PlayQGUIAnimatorDeform, &PlayQGUIAnimatorDeformTriggerName>();
  c.method<&Motor_GetTextPreferredSize>().defaults({0});
}

}  // namespace kvrn
