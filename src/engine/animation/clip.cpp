/*
 * Keeps a clip's curves and events and describes them to the class system under the asset
 * extension "anim". Adding a curve can lengthen the clip, and events are kept sorted by time in a
 * list that is replaced, not altered.
 */
#include "engine/animation/clip.h"

#include "engine/content/asset_kind.h"

namespace engine {

void Clip::add(ClipCurve curve) {
  // It only raises the length: a clip set to 3 seconds stays at 3 when the curve's last key is at
  // 2, and grows to 4 when it is at 4.
  if (!curve.curve.keys().empty()) length_ = std::max(length_, curve.curve.keys().back().time);
  curves_.push_back(std::move(curve));
}

void Clip::setCurves(std::vector<ClipCurve> curves) {
  curves_.clear();
  for (auto& curve : curves) add(std::move(curve));
}

void Clip::addEvent(ClipEvent event) {
  // A copy is changed, so whoever holds the list from currentEvents walks on undisturbed.
  auto events = std::make_shared<Events>(*events_);
  // Events with equal times stay in the order of their adding.
  auto place = std::ranges::upper_bound(*events, event.time, {}, &ClipEvent::time);
  events->insert(place, std::move(event));
  events_ = std::move(events);
}

void Clip::setEvents(Events events) {
  std::ranges::stable_sort(events, {}, &ClipEvent::time);
  events_ = std::make_shared<Events>(std::move(events));
}

namespace {

const bool known = AssetKind::add({.kind = &classOf<Clip>, .extensions = {"anim"}});

static const Enumeration wrapModes(
    "WrapMode",
    constants<WrapMode::Once, WrapMode::Loop, WrapMode::PingPong, WrapMode::ClampForever>);

}  // namespace

void ClipEvent::describe(Class<ClipEvent>& c) {
  c.name("ClipEvent");
  c.constructor<>();
  c.fields<&ClipEvent::time, &ClipEvent::method, &ClipEvent::text>();
}

void ClipCurve::describe(Class<ClipCurve>& c) {
  c.name("ClipCurve");
  c.constructor<>();
  c.fields<&ClipCurve::path, &ClipCurve::component, &ClipCurve::field, &ClipCurve::curve>();
}

void Clip::describe(Class<Clip>& c) {
  c.name("Clip").base<Asset>();
  c.constructor<>();
  c.field<&Clip::wrapMode>();
  c.property<&Clip::length, &Clip::setLength>().stored();
  c.property<&Clip::isEmpty>();
  c.property<&Clip::curves, &Clip::setCurves>().stored();
  c.property<&Clip::events, &Clip::setEvents>().stored();
  c.methods<&Clip::add, &Clip::addEvent>();
}

}  // namespace engine
