/*
 * Covers the screen for a guide, with holes through which touches can reach what lies below.
 * hitTest decides whether the cover takes a touch. If it does and handing on is wanted,
 * onPointerDown and onPointerUp let forward cast again without the cover and pass the event to the
 * first fitting handler; if there is none, the scripts are told the name of the card found there.
 * NewbieGuideDesignHelper is separate and writes the shape of a hole into a material in each late
 * update.
 */
#include "ui/controls/newbie_guide.h"

#include "core/global_switch_manager.h"
#include "core/script/lua_notify_handler.h"
#include "engine/canvas/pointer_events.h"
#include "engine/canvas/screen_space.h"
#include "engine/device/device.h"
#include "engine/render/material.h"
#include "fx/render_object_tag.h"

namespace kvrn {

// --- The holes ---

void NewbieGuideEmptyRaycast::SetHollowedInfoAtIndex(int32_t index, Vec2 powers, Vec4 posInfo) {
  if (index < 0 || index >= HollowedGroupItemsCount) return;
  // Both lists are brought to full length, as the scripts may have set shorter ones and the writes
  // below need the slot to exist.
  HollowedCurvePowerVecArr.resize(HollowedGroupItemsCount);
  HallowedPosInfoArr.resize(HollowedGroupItemsCount);
  HollowedCurvePowerVecArr[index] = powers;
  HallowedPosInfoArr[index] = posInfo;
}

// The scripts may bring shorter lists.
bool NewbieGuideEmptyRaycast::isOpen(int slot) const {
  const auto place = static_cast<size_t>(slot);
  if (place >= HollowedCurvePowerVecArr.size() || place >= HallowedPosInfoArr.size()) return false;
  const Vec2 powers = HollowedCurvePowerVecArr[place];
  return powers.x >= 1 && powers.y >= 1;
}

bool NewbieGuideEmptyRaycast::isInHole(int slot, Vec2 worldPoint) const {
  const Vec2 powers = HollowedCurvePowerVecArr[slot];
  const Vec4 info = HallowedPosInfoArr[slot];
  // posInfo holds the middle in x and y and the full size in z and w. The lower bound keeps a hole
  // without size from dividing by zero.
  const Vec2 half = glm::max(Vec2(info.z, info.w) * 0.5f, std::numeric_limits<float>::min());
  const Vec2 way = glm::abs((worldPoint - Vec2(info)) / half);
  // For a hole at (100, 50) sized 40 by 20, the point (118, 59) lies 0.9 of the way out on both
  // axes. Powers of 2 give 0.81 + 0.81, which is outside an ellipse; powers of 24 give about 0.16,
  // inside what is almost a rectangle.
  return std::pow(way.x, powers.x) + std::pow(way.y, powers.y) < 1;
}

bool NewbieGuideEmptyRaycast::hitTest(Vec2 screenPoint, Camera* camera) const {
  if (isHandingOn_) return false;  // the guide of the next step may hand on, too
  if (SwallowClickEvent) return true;
  const bool isHit = Graphic::hitTest(screenPoint, camera);
  const Vec2 place = camera ? Vec2(camera->screenToWorld(Vec3(screenPoint, 0))) : screenPoint;
  bool anyOpen = false;
  for (int slot = 0; slot < HollowedGroupItemsCount; ++slot) {
    if (!isOpen(slot)) continue;
    anyOpen = true;
    // When handing on, a touch in a hole has to hit, or this object would never get the event to
    // pass along. Otherwise a single hole lets touches fall through and the area around it stops
    // them. With no open hole the whole graphic stops them.
    if (isHit && isInHole(slot, place) == PassThroughToNextUI) return true;
  }
  return isHit && !anyOpen;
}

// --- Handing on ---

bool NewbieGuideEmptyRaycast::PreCheckPreEventValid(PointerEvent*) {
  if (!PassThroughToNextUI) return false;
  for (int slot = 0; slot < HollowedGroupItemsCount; ++slot) {
    if (isOpen(slot)) return true;
  }
  return false;
}

bool NewbieGuideEmptyRaycast::PreCheckEventValid(PointerEvent* eventData) {
  return PreCheckPreEventValid(eventData) && eventData && eventData->currentHit.isValid();
}

// Whoever touches the hole at its edge means what is in it.
void NewbieGuideEmptyRaycast::moveToMiddle(PointerEvent& event) const {
  // This changes the position in the event itself, so a later findCard with the same event also
  // casts from the middle. The first open hole around the pressed point decides.
  if (!GlobalSwitchManager::GUIDE_RAYCAST_CENTER_FIX || !event.pressCamera) return;
  for (int slot = 0; slot < HollowedGroupItemsCount; ++slot) {
    if (!isOpen(slot) || !isInHole(slot, event.pressHit.worldPosition)) continue;
    const Vec2 middle =
        worldToScreenPoint(Vec3(Vec2(HallowedPosInfoArr[slot]), 0), event.pressCamera);
    const Vec2 way = glm::abs(middle - event.pressHit.screenPosition);
    if (way.x <= Device::screenWidth && way.y <= Device::screenHeight) event.position = middle;
    return;
  }
}

SceneObject* NewbieGuideEmptyRaycast::forward(PointerEvent* eventData, PointerKind kind) {
  const PointerEvents* events = PointerEvents::current();
  if (!events || !PreCheckEventValid(eventData)) return nullptr;
  const Ref<PointerEvent> event = eventData;
  moveToMiddle(*event);
  // While this is set, hitTest refuses, so the cast reaches what lies below. Every way out after
  // this line has to clear it again, or the cover would stop taking touches; hence the loop breaks
  // instead of returning.
  isHandingOn_ = true;
  std::vector<PointerHit> hits;
  events->castAll(event->position, hits);
  Ref<SceneObject> receiver;
  for (const PointerHit& hit : hits) {
    receiver = handlerAbove(hit.object, kind);
    // Cards are told of to the scripts.
    if (receiver == &object() || (receiver && receiver->get<CRenderObjectTag>()))
      receiver = nullptr;
    if (!receiver) continue;
    execute(receiver, kind, event);
    break;
  }
  isHandingOn_ = false;
  return receiver;
}

SceneObject* NewbieGuideEmptyRaycast::findCard(const PointerEvent& event) const {
  const PointerEvents* events = PointerEvents::current();
  if (!events) return nullptr;
  std::vector<PointerHit> hits;
  events->castAll(event.position, hits);
  for (const PointerHit& hit : hits) {
    // The cover itself can be among the hits here, since isHandingOn_ is no longer set.
    auto* tag = hit.object == &object() ? nullptr : hit.object->get<CRenderObjectTag>();
    if (tag && tag->model()) return tag->model();
  }
  return nullptr;
}

void NewbieGuideEmptyRaycast::onPointerDown(PointerEvent* event) {
  if (!PreCheckEventValid(event)) return;
  mNextUIGo = forward(event, PointerKind::Down);
  if (mNextUIGo) return;
  if (const SceneObject* card = findCard(*event)) {
    notify<&LuaNotifyHandler::InputHandler_OnTouchOnObject>(card->name());
  }
}

void NewbieGuideEmptyRaycast::onPointerUp(PointerEvent* event) {
  // Only the weaker check is made at first, so the pressed object is released even if the pointer
  // is over nothing now.
  if (!PreCheckPreEventValid(event)) return;
  // It loses its pressed look, unless somebody has hidden it by now.
  const Ref<SceneObject> pressed = std::exchange(mNextUIGo, nullptr);
  if (pressed && pressed->activeSelf()) {
    pressed->setActive(false);
    // Hiding it can run code that destroys it, so the reference is asked again.
    if (pressed) pressed->setActive(true);
  }
  // The release goes to whatever handles it at this place now, which needn't be the object that
  // was pressed.
  if (!PreCheckEventValid(event) || forward(event, PointerKind::Up)) return;
  if (const SceneObject* card = findCard(*event)) {
    notify<&LuaNotifyHandler::InputHandler_OnPointerClickObject>(card->name());
  }
}

// --- NewbieGuideDesignHelper ---

void NewbieGuideDesignHelper::onCreated() {
  if (auto* picture = object().get<Graphic>()) mat = picture->material();
}

void NewbieGuideDesignHelper::write(float power, float scale, Vec4 place) const {
  mat->setNumber("_HollowedCurvePower", power);
  mat->setNumber("_HollowedScale", scale);
  mat->setVector("_HollowedPosSize", place);
}

void NewbieGuideDesignHelper::onLateUpdate() {
  if (!mat) return;
  if (!OpenRealTimeRefresh) {
    // The flag lets these values be written once after refreshing ends, and then leaves the
    // material to others.
    if (std::exchange(mReset, false)) write(0, 0, {0, 1, 1, 1});
    return;
  }
  mReset = true;
  if (NewbieGuideHallowedType == HallowedType::None) return write(0, 1, {0, 0, 1, 1});
  // Both corners are taken to world space, so the size follows the scale of the transform, and its
  // absolute value stays positive even when mirrored. Unscaled at the origin, a PosX of 10, PosY
  // of 20, Width of 30 and Height of 40 give (10, 20, 30, 40).
  const Vec2 from = transform().pointToWorld({PosX, PosY, 0});
  const Vec2 to = transform().pointToWorld({PosX + Width, PosY + Height, 0});
  const Vec4 place(from, glm::abs(to - from));
  if (NewbieGuideHallowedType == HallowedType::Oval) write(2, 0, place);
  if (NewbieGuideHallowedType == HallowedType::Rect) write(24, 0, place);
}

// --- Descriptions ---

void NewbieGuideEmptyRaycast::describe(Class<NewbieGuideEmptyRaycast>& c) {
  using G = NewbieGuideEmptyRaycast;
  c.name("NewbieGuideEmptyRaycast").base<Graphic>().implements<PointerHandler>();
  c.fields<&G::HollowedGroupItemsCount, &G::HollowedCurvePowerVecArr, &G::HallowedPosInfoArr,
           &G::SwallowClickEvent, &G::PassThroughToNextUI>();
  c.field<&G::mNextUIGo>().stored(false);
  c.methods<&G::SetHollowedInfoAtIndex, &G::PreCheckPreEventValid, &G::PreCheckEventValid>();
  c.method<&G::hitTest>("Raycast");
}

namespace {
using HallowedType = NewbieGuideDesignHelper::HallowedType;
static const Enumeration types(
    "NewbieGuideDesignHelper.HallowedType",
    constants<HallowedType::None, HallowedType::Oval, HallowedType::Rect>);
}  // namespace

void NewbieGuideDesignHelper::describe(Class<NewbieGuideDesignHelper>& c) {
  using H = NewbieGuideDesignHelper;
  c.name("NewbieGuideDesignHelper").base<Component>();
  c.fields<&H::OpenRealTimeRefresh, &H::NewbieGuideHallowedType, &H::PosX, &H::PosY, &H::Width,
           &H::Height, &H::mat>();
}

}  // namespace kvrn
