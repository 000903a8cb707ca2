/*
 * Keeps a number within a range and shows it by moving the anchors of a fill and a handle. A touch
 * becomes a share of the bar in findShare(), onDrag() turns the share into a value, and set()
 * stores it, redraws and raises changed. ScrollBar takes no part in this and just describes its
 * fields.
 */
#include "engine/widgets/slider.h"

#include "engine/canvas/image.h"
#include "engine/canvas/screen_space.h"

namespace engine {

void Slider::set(float value, bool notify) {
  // Held values are compared: setting 5 in a range 0..1 that already stands at 1 raises nothing.
  // An inactive slider keeps the 5 as it is, and reads 5 once the range has become 0..10.
  const float before = this->value();
  // As it is read, its range may come after it.
  value_ = isActive() ? clamp(value, minimum_, maximum_) : value;
  if (this->value() == before) return;
  show();
  if (notify) changed->raise(this->value());
}

void Slider::setRange(float minimum, float maximum) {
  const float before = value();
  minimum_ = minimum;
  // A maximum below the minimum leaves a range of one number. Narrowing can change the value too:
  // 0.8 becomes 0.5 in 0..0.5, and listeners are told.
  maximum_ = std::max(minimum, maximum);
  show();
  if (value() != before) changed->raise(value());
}

float Slider::share() const { return inverseLerp(minimum_, maximum_, value()); }

void Slider::setFill(RectTransform* fill) {
  fill_ = fill;
  show();
}
void Slider::setHandle(RectTransform* handle) {
  handle_ = handle;
  show();
}
void Slider::onEnabled() {
  Control::onEnabled();
  // From here on the number is stored as held, so a range widened later doesn't bring back what
  // lay outside.
  value_ = value();
  show();
}

void Slider::show() {
  if (fill_) {
    auto* image = fill_->object().get<Image>();
    if (image && image->type() == ImageType::Filled)
      image->setFillAmount(share());
    else
      fill_->setAnchorMax({share(), fill_->anchorMax().y});
  }
  if (handle_) {
    // Both anchors get the same x, so the handle moves without being stretched.
    handle_->setAnchorMin({share(), handle_->anchorMin().y});
    handle_->setAnchorMax({share(), handle_->anchorMax().y});
  }
}

// --- The finger ---

// Where it is on the bar: 0 at its start, 1 at its end.
bool Slider::findShare(const PointerEvent* event, float& share) const {
  // The anchors count in the parent of the part, so the finger is measured there too; otherwise
  // its share and the shown one would differ.
  const RectTransform* part = handle_ ? handle_.get() : fill_.get();
  const RectTransform* bar = part && part->parent() ? part->parent()->rect() : transform().rect();
  Vec2 place;
  if (!event || !isPrimary(event) || !isActive() || !isInteractable() || !bar ||
      !screenToLocalPoint(*bar, event->position, event->pressCamera, place)) {
    return false;
  }
  const Rect area = bar->rectangle();
  if (area.width <= 0) return false;
  share = (place.x - area.x) / area.width;
  return true;
}

void Slider::onPointerDown(PointerEvent* event) {
  Control::onPointerDown(event);
  float touched;
  if (!findShare(event, touched)) return;
  const bool isOnHandle =
      handle_ && containsScreenPoint(*handle_, event->position, event->pressCamera);
  // A handle at 0.5 touched at 0.53 gives a grip of 0.03: the press leaves the value alone, and a
  // drag to 0.73 leads to 0.7.
  grip_ = isOnHandle ? touched - share() : 0;
  onDrag(event);
}

void Slider::onDrag(PointerEvent* event) {
  float touched;
  if (findShare(event, touched)) set(lerp(minimum_, maximum_, clamp01(touched - grip_)));
}

void Slider::describe(Class<Slider>& c) {
  c.name("Slider").base<Control>();
  // Either end pushes the other along, so the two can be set in either order: from 0..1, a minimum
  // of 5 gives 5..5, and then a maximum of 10 gives 5..10.
  c.property<&Slider::minimum,
             [](Slider& slider, float minimum) {
               slider.setRange(minimum, std::max(minimum, slider.maximum()));
             }>("minimum")
      .stored();
  c.property<&Slider::maximum,
             [](Slider& slider, float maximum) {
               slider.setRange(std::min(slider.minimum(), maximum), maximum);
             }>("maximum")
      .stored();
  c.property<&Slider::value, [](Slider& slider, float value) { slider.set(value); }>("value")
      .stored();
  c.property<&Slider::fill, &Slider::setFill>().stored();
  c.property<&Slider::handle, &Slider::setHandle>().stored();
  c.method<&Slider::set>().defaults({true});
  describeEvent<&Slider::changed>(c, "changed", "changedListeners");
}

void ScrollBar::describe(Class<ScrollBar>& c) {
  c.name("ScrollBar").base<Control>();
  c.fields<&ScrollBar::value, &ScrollBar::size, &ScrollBar::handle>();
  describeEvent<&ScrollBar::changed>(c, "changed", "changedListeners");
}

}  // namespace engine
