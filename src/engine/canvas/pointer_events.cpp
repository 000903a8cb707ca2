/*
 * Turns the touches of a frame into events for scene objects. A frame step picks the PointerEvents
 * that is in charge and runs the TouchInput beside it, which casts each finger's position through
 * canvases and colliders and takes the first hit. That hit drives hover, then press or move, then
 * release. What must last between frames is kept per finger, and the finger's event is shared by
 * the handlers of one touch from press to lift. Handlers run in the middle of these steps and may
 * switch the input off, so the code looks at its state again after calling them.
 */
#include "engine/canvas/pointer_events.h"

#include "engine/base/log.h"
#include "engine/canvas/canvas.h"
#include "engine/canvas/draw_list.h"
#include "engine/canvas/graphic.h"
#include "engine/canvas/screen_space.h"
#include "engine/device/input.h"
#include "engine/frame/clock.h"
#include "engine/frame/frame.h"
#include "engine/render/collider.h"

namespace engine {

namespace {

// In the order of enabling. When the front one is disabled, the next oldest takes over.
std::vector<PointerEvents*> active;

// Seconds between two presses that count as a double click.
constexpr float kDoubleClick = 0.3f;

void addGraphics(Vec2 position, std::vector<PointerHit>& hits) {
  // Hit tests may change what the canvases hold.
  std::vector<Graphic*> graphics;
  // Gathered in drawing order and tested from the end below, so what is drawn last becomes the
  // first hit.
  for (Canvas* canvas : Canvas::inDrawingOrder()) {
    Camera* camera = canvas->eventCamera();
    for (DrawSlot* slot : canvas->drawList().slots()) {
      Graphic* graphic = slot->graphic();
      if (graphic && graphic->raycastTarget() &&
          containsScreenPoint(*graphic->transform().rect(), position, camera)) {
        graphics.push_back(graphic);
      }
    }
  }
  for (size_t i = graphics.size(); i-- > 0;) {
    Graphic& graphic = *graphics[i];
    // Checked here and not while gathering, because an earlier hit test may have switched this
    // graphic off.
    if (!graphic.isActive()) continue;
    auto* caster = graphic.object().getAbove<PointerCaster>(Search::InactiveToo);
    if (!caster || !caster->isActive()) continue;
    Camera* camera = graphic.canvas()->eventCamera();
    bool isHit = false;
    // A hit test that throws leaves isHit false, so the graphic counts as missed and the others
    // are still tested.
    guarded(graphic, [&] { isHit = graphic.hitTest(position, camera); });
    if (!isHit) continue;
    PointerHit hit{&graphic.object(), caster, 0, {}, position};
    screenToWorldPoint(*graphic.transform().rect(), position, camera, hit.worldPosition);
    // Stays 0 without a camera. Graphics are not sorted by it; their drawing order decides.
    if (camera) hit.distance = glm::length(hit.worldPosition - camera->screenRay(position).origin);
    hits.push_back(hit);
  }
}

void addColliders(Vec2 position, std::vector<PointerHit>& hits) {
  const size_t first = hits.size();
  for (Camera* camera : Camera::inDrawingOrder()) {
    auto* caster = camera->object().get<SceneCaster>();
    if (!caster || !caster->isActive()) continue;
    for (const RayHit& hit : caster->hits(position)) {
      hits.push_back({hit.object(), caster, hit.distance, hit.point, position});
    }
  }
  // Sorts only what this call added, so a graphic at distance 40 stays ahead of a collider at
  // distance 3. Hits of several cameras are mixed by distance; at equal distances the order of the
  // cameras remains.
  std::stable_sort(hits.begin() + first, hits.end(), [](const PointerHit& a, const PointerHit& b) {
    return a.distance < b.distance;
  });
}

}  // namespace

// --- PointerEvents ---

PointerEvents* PointerEvents::current() { return active.empty() ? nullptr : active.front(); }

void PointerEvents::onEnabled() { active.push_back(this); }
void PointerEvents::onDisabled() { std::erase(active, this); }

void PointerEvents::castAll(Vec2 position, std::vector<PointerHit>& hits) const {
  hits.clear();
  addGraphics(position, hits);
  addColliders(position, hits);
}

void PointerEvents::select(SceneObject* object, PointerEvent* event) {
  // A handler that calls select while the selection is changing is ignored, which keeps Deselect
  // and Select in pairs.
  if (isSelecting_ || selected_ == object) return;
  isSelecting_ = true;
  const Ref<PointerEvent> told = event ? Ref(event) : make<PointerEvent>();
  execute(selected_, PointerKind::Deselect, told);
  // Changed between the two calls: during Deselect selected() still gives the old object, during
  // Select the new one.
  selected_ = object;
  execute(object, PointerKind::Select, told);
  isSelecting_ = false;
}

bool PointerEvents::isOverUi(int finger) const {
  auto* touches = object().get<TouchInput>();
  const PointerEvent* event = touches ? touches->event(finger) : nullptr;
  // Colliders are reported by a SceneCaster, so the cast fails for them and only graphics count.
  return event && event->hovered && cast<PointerCaster>(event->currentHit.caster);
}

// --- TouchInput ---

PointerEvent* TouchInput::event(int finger) const {
  // A lifted finger keeps its entry for counting clicks, but with an empty event, so both cases
  // give null.
  auto found = fingers_.find(finger);
  return found == fingers_.end() ? nullptr : found->second.event.get();
}

void TouchInput::process() {
  PointerEvents* events = object().get<PointerEvents>();
  if (!events) return;
  if (SceneObject* selected = events->selected()) {
    execute(selected, PointerKind::UpdateSelected, make<PointerEvent>());
  }
  // Handlers may step on, or switch this off.
  const std::vector<Touch> touches = Input::touches();
  for (const Touch& touch : touches) {
    // onDisabled has already released the fingers by then; going on would press new ones on an
    // inactive input.
    if (!isActive()) return;
    Finger& finger = fingers_[touch.finger];
    if (touch.phase == TouchPhase::Began) {
      finger.event = make<PointerEvent>();
      finger.event->pointerId = touch.finger;
      finger.event->pressPosition = touch.position;
    }
    // A hold of its own: release empties finger.event, possibly from within a handler, while this
    // event is still in use.
    const Ref<PointerEvent> event = finger.event;
    if (!event) continue;  // went down before this one was there
    event->position = touch.position;
    event->delta = touch.delta;
    events->castAll(touch.position, hits_);
    event->currentHit = hits_.empty() ? PointerHit{.screenPosition = touch.position} : hits_[0];

    // The finger counts as lifted once a handler has switched this off.
    hover(finger, event, event->currentHit.object);
    // The first touch only presses, whatever its delta. An ending touch still moves before it is
    // released, so its last stretch counts for the drag.
    if (finger.event) touch.phase == TouchPhase::Began ? press(finger) : move(finger);
    const bool isCancelled = touch.phase == TouchPhase::Cancelled;
    if (finger.event && (isCancelled || touch.phase == TouchPhase::Ended)) {
      release(finger, isCancelled);
    }
  }
}

void TouchInput::press(Finger& finger) {
  const Ref<PointerEvent> event = finger.event;
  SceneObject* object = event->currentHit.object;
  event->pressHit = event->currentHit;
  event->pressCamera = event->currentHit.camera();

  PointerEvents& events = *this->object().get<PointerEvents>();
  // Pressing anything that doesn't lead up to the selected object clears the selection. Selecting
  // the new object is left to handlers.
  if (events.selected() && handlerAbove(object, PointerKind::Select) != events.selected()) {
    events.select(nullptr, event);
  }

  // Who only wants to be clicked is pressed, too.
  SceneObject* pressed = handlerAbove(object, PointerKind::Down);
  if (!pressed) pressed = handlerAbove(object, PointerKind::Click);
  const float now = clock().unscaledTime();
  // Measured from the previous press, not from the first: presses on one object at 1.0, 1.2 and
  // 1.4 seconds count 1, 2, 3, and one at 1.8 starts again at 1. Unscaled time keeps this
  // independent of the game's speed.
  const bool isQuick = pressed == finger.lastPress && now - finger.lastPressTime < kDoubleClick;
  finger.clicks = isQuick ? finger.clicks + 1 : 1;
  finger.lastPress = pressed;
  finger.lastPressTime = now;
  finger.mayClick = true;
  event->clickCount = finger.clicks;
  event->clickTime = now;
  // Set before Down is sent, so that a handler that switches the input off makes release send Up
  // to this object.
  event->pressTarget = pressed;
  execute(pressed, PointerKind::Down, event);

  // Chosen once at the press; the drag stays with this object even when the finger leaves it.
  event->dragTarget = handlerAbove(object, PointerKind::Drag);
  execute(event->dragTarget, PointerKind::PrepareDrag, event);
}

void TouchInput::move(Finger& finger) {
  const Ref<PointerEvent> event = finger.event;
  if (!event->dragTarget || event->delta == Vec2(0)) return;
  if (!event->dragging) {
    const int threshold = object().get<PointerEvents>()->dragThreshold;
    // Straight distance from the press. With a threshold of 5, a finger 3 right and 3 up (about
    // 4.2) waits, and 3 right and 4 up (exactly 5) drags. Once dragging, coming back nearer
    // doesn't stop it.
    if (glm::distance(event->position, event->pressPosition) < static_cast<float>(threshold)) {
      return;
    }
    execute(event->dragTarget, PointerKind::BeginDrag, event);
    event->dragging = true;
  }
  // For example a button in a list that is dragged: the button gets Up now. Emptying pressTarget
  // keeps release from sending it a second Up.
  if (event->pressTarget != event->dragTarget) {
    execute(event->pressTarget, PointerKind::Up, event);
    event->pressTarget = nullptr;
    finger.mayClick = false;
  }
  execute(event->dragTarget, PointerKind::Drag, event);
}

void TouchInput::release(Finger& finger, bool isCancelled) {
  // Taken out first, so that a handler that disables the input can't release the same finger
  // again.
  const Ref<PointerEvent> event = std::exchange(finger.event, nullptr);
  SceneObject* object = event->currentHit.object;
  const Ref<SceneObject> pressed = event->pressTarget;
  execute(pressed, PointerKind::Up, event);
  if (!isCancelled) {
    // Click goes before Drop: an object that was both pressed and dragged is clicked when the
    // finger ends over it, and then no Drop is sent. A cancelled touch gets neither, but still Up,
    // EndDrag and Exit.
    if (finger.mayClick && pressed && handlerAbove(object, PointerKind::Click) == pressed)
      execute(pressed, PointerKind::Click, event);
    else if (event->dragging)
      executeUp(object, PointerKind::Drop, event);
  }
  event->pressTarget = nullptr;
  if (event->dragging) execute(event->dragTarget, PointerKind::EndDrag, event);
  event->dragging = false;
  event->dragTarget = nullptr;
  hover(finger, event, nullptr);
}

void TouchInput::hover(Finger& finger, const Ref<PointerEvent>& event, SceneObject* object) {
  // Two nulls are not enough to stop here: objects still listed as entered have yet to hear Exit.
  if (event->hovered == object && (object || finger.entered.empty())) return;
  // The object with all above it.
  std::vector<Ref<SceneObject>> now;
  for (Transform* t = object ? &object->transform() : nullptr; t; t = t->parent()) {
    now.emplace_back(&t->object());
  }
  // Stored before anyone is told, so a release from within a handler starts from the new list.
  const auto before = std::exchange(finger.entered, now);
  event->hovered = object;
  // Tells those in one list that are missing in the other. From a button to its neighbour in the
  // same panel, the first button hears Exit and the second Enter, while the panel hears nothing.
  // Both go from the object upwards.
  auto tell = [&](const auto& some, const auto& others, PointerKind kind) {
    for (SceneObject* one : some) {
      if (one && std::find(others.begin(), others.end(), one) == others.end()) {
        execute(one, kind, event);
      }
    }
  };
  tell(before, now, PointerKind::Exit);
  tell(now, before, PointerKind::Enter);
}

void TouchInput::onDisabled() {
  // Ends each finger that is down as cancelled, so no object stays pressed, dragged or entered.
  for (auto& [number, finger] : fingers_) {
    if (finger.event) release(finger, true);
  }
}

namespace {
const FrameStep processTouches(
    Phase::Device,
    [] {
      PointerEvents* events = PointerEvents::current();
      // Only the input beside the current PointerEvents runs; those beside later ones wait until
      // theirs moves to the front.
      TouchInput* touches = events ? events->object().get<TouchInput>() : nullptr;
      if (touches && touches->isActive()) touches->process();
    },
    device_order::Touches);
}

void PointerEvents::describe(Class<PointerEvents>& c) {
  c.name("PointerEvents").base<Component>();
  c.property<&PointerEvents::current>();
  c.field<&PointerEvents::dragThreshold>();
  c.property<&PointerEvents::selected>();
  c.method<&PointerEvents::select>().defaults({nullptr});
  c.method<&PointerEvents::isOverUi>();
  c.method<[](const PointerEvents& events, Vec2 position) {
    // Gives the list back as the result instead of filling one of the caller's.
    std::vector<PointerHit> hits;
    events.castAll(position, hits);
    return hits;
  }>("castAll");
  c.function<[](SceneObject* object, PointerKind kind, PointerEvent* event) {
    return execute(object, kind, event);
  }>("execute");
  c.function<[](SceneObject* object, PointerKind kind, PointerEvent* event) {
    return executeUp(object, kind, event);
  }>("executeUp");
}

void PointerCaster::describe(Class<PointerCaster>& c) { c.name("PointerCaster").base<Component>(); }

void TouchInput::describe(Class<TouchInput>& c) { c.name("TouchInput").base<Component>(); }

}  // namespace engine
