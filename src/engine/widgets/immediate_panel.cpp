/*
 * Rebuilds a panel from calls made anew in every frame, without making new objects every time.
 * `show` places the panel, hands over the last press, sets the counters back and runs the content.
 * Each control that the content asks for takes the next kept object of its kind, or makes one, and
 * moves it into the current row. What is left over after the content has run is hidden and waits
 * for a later frame. Presses, drags and typing arrive between two calls of `show` and are answered
 * in the next one.
 */
#include "engine/widgets/immediate_panel.h"

#include "engine/canvas/canvas.h"
#include "engine/canvas/child_layout.h"
#include "engine/canvas/clip_rect.h"
#include "engine/canvas/fit_to_content.h"
#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "engine/canvas/pointer_events.h"
#include "engine/device/device.h"
#include "engine/widgets/scroll_view.h"
#include "engine/widgets/text_input.h"

namespace engine {

namespace {

constexpr Color kBackground{0.1f, 0.11f, 0.14f, 0.94f}, kGrip{1, 1, 1, 0.06f};
constexpr Color kButton{0.3f, 0.34f, 0.42f, 1}, kField{0.03f, 0.03f, 0.05f, 1};
constexpr float kSpacing = 8;

// Its place counts from the upper left corner of the one above.
SceneObject* addObject(const char* name, Transform& parent) {
  SceneObject* object = SceneObject::create(name, &parent);
  RectTransform& rect = object->transform().makeRect();
  rect.setAnchorMin({0, 1});
  rect.setAnchorMax({0, 1});
  rect.setPivot({0, 1});
  rect.setAnchoredPosition({0, 0});
  return object;
}

// Areas count downwards from the top and anchored positions upwards, so y changes its sign: an
// area at y 40 is placed at -40.
void place(SceneObject& object, const Rect& area) {
  RectTransform& rect = *object.transform().rect();
  rect.setAnchoredPosition({area.x, -area.y});
  rect.setSizeDelta(area.size());
}

// Parent and index are set only where they differ, so a panel with the same controls in the same
// order leaves the hierarchy as it is.
void moveTo(SceneObject& object, SceneObject& parent, int index) {
  Transform& place = object.transform();
  if (place.parent() != &parent.transform()) place.setParent(&parent.transform(), false);
  if (place.siblingIndex() != index) place.setSiblingIndex(index);
  object.setActive(true);
}

template <class Layout>
Layout* addLayout(SceneObject& object) {
  auto* layout = object.add<Layout>();
  layout->setSpacing(kSpacing);
  layout->setControlsWidth(true);
  layout->setControlsHeight(true);
  return layout;
}

}  // namespace

void ImmediatePanel::onCreated() {
  // Used without a check, because `describe` declares that the panel needs a canvas.
  auto* canvas = object().get<Canvas>();
  canvas->setSortingLayer(static_cast<int>(sortingLayers.size()) - 1);
  canvas->setSortingOrder(std::numeric_limits<int16_t>::max());

  view_ = addObject("View", transform());
  view_->add<Image>()->setColor(kBackground);
  view_->add<ClipRect>();
  content_ = addObject("Content", view_->transform());
  // With the lower anchor at {0, 1} from `addObject`, this stretches the content over the width of
  // the view and holds it at the top. Its height comes from the fitter below.
  content_->transform().rect()->setAnchorMax({1, 1});
  content_->transform().rect()->setSizeDelta({0, 0});
  addLayout<ColumnLayout>(*content_)->setPadding({kSpacing, kSpacing, kSpacing, kSpacing});
  content_->add<FitToContent>()->setVertical(FitMode::Preferred);
  auto* scroll = view_->add<ScrollView>();
  scroll->content = content_->transform().rect();
  scroll->horizontal = false;
  scroll->movement = ScrollMovement::Clamped;

  // Stands beside the view and not in it, so it doesn't scroll away with the content.
  grip_ = addObject("Grip", transform());
  grip_->add<Image>()->setColor(kGrip);
}

// --- Showing ---

Rect ImmediatePanel::show(Rect area, const std::function<void()>& content) {
  // The pointer's delta counts upwards and the area downwards: dragging 30 pixels down gives a
  // delta of -30, and y 100 becomes 130. The sum is cleared afterwards, so the caller has to pass
  // the answered place in again to keep it.
  area.x += dragged_.x;
  area.y -= dragged_.y;
  dragged_ = Vec2(0);
  // Some of it stays in reach.
  area.x =
      std::clamp(area.x, -area.width / 2, static_cast<float>(Device::screenWidth) - area.width / 2);
  // On a screen 1000 pixels high the upper edge stays between 0 and 900. Sideways at least half of
  // the width stays visible.
  area.y = std::clamp(area.y, 0.f, static_cast<float>(Device::screenHeight) * 0.9f);
  place(*view_, area);
  // Without height until the content calls `grip`, which it has to do in every frame.
  place(*grip_, {area.x, area.y, area.width, 0});

  // A press is heard during one run of the content and then forgotten. One that comes in while the
  // content runs waits for the next.
  heard_ = std::exchange(pressed_, {});
  rows_.used = labels_.used = buttons_.used = fields_.used = 0;
  isInRow_ = false;
  content();
  auto hideRest = [](auto& kept, auto&& objectOf) {
    for (size_t i = kept.used; i < kept.all.size(); ++i) {
      // A slot without an object has nothing to hide.
      if (SceneObject* object = objectOf(kept.all[i])) object->setActive(false);
    }
  };
  hideRest(rows_, [](auto& row) { return row.get(); });
  for (auto* parts : {&labels_, &buttons_, &fields_}) {
    hideRest(*parts, [](Part& part) { return part.object.get(); });
  }
  return area;
}

// Several drags may come before the next `show`, so they add up.
void ImmediatePanel::onDrag(PointerEvent* event) { dragged_ += event->delta; }

void ImmediatePanel::grip(float height) {
  RectTransform& rect = *grip_->transform().rect();
  rect.setSizeDelta({rect.size().x, height});
}

// Afterwards the open row is the one at `rows_.used - 1`, on which `take` relies.
void ImmediatePanel::openRow() {
  if (rows_.used == rows_.all.size()) rows_.all.emplace_back();
  Ref<SceneObject>& row = rows_.all[rows_.used];
  if (!row) {
    row = addObject("Row", content_->transform());
    addLayout<RowLayout>(*row)->setChildAlignment(TextAnchor::MiddleLeft);
  }
  moveTo(*row, *content_, static_cast<int>(rows_.used++));
  placeInRow_ = 0;
}

void ImmediatePanel::row(const std::function<void()>& content) {
  openRow();
  isInRow_ = true;
  content();
  isInRow_ = false;
}

// --- Controls ---

ImmediatePanel::Part& ImmediatePanel::take(Kept<Part>& parts, Part (ImmediatePanel::*make)()) {
  if (!isInRow_) openRow();
  if (parts.used == parts.all.size()) parts.all.emplace_back();
  Part& part = parts.all[parts.used++];
  if (!part.object) part = (this->*make)();
  moveTo(*part.object, *rows_.all[rows_.used - 1], placeInRow_++);
  return part;
}

static Label* addText(SceneObject& object) {
  auto* label = object.add<Label>();
  // Without fallback fonts the label keeps the font it starts with.
  if (!Font::fallbacks().empty()) label->setFont(Font::fallbacks().front());
  // Text such as <b> is shown as it is written, and the pointer goes through the text to the box
  // behind it.
  label->setRichText(false);
  label->setRaycastTarget(false);
  return label;
}

ImmediatePanel::Part ImmediatePanel::makeLabel() {
  SceneObject* object = addObject("Label", content_->transform());
  return {object, addText(*object)};
}

// A coloured one around a text.
ImmediatePanel::Part ImmediatePanel::makeBox(const char* name, Color color) {
  SceneObject* object = addObject(name, content_->transform());
  object->add<Image>()->setColor(color);
  // Keeps the box from growing into the free room of its row.
  object->add<LayoutHints>()->setFlexible(Vec2(0));
  auto* layout = addLayout<RowLayout>(*object);
  layout->setExpandsWidth(true);
  layout->setExpandsHeight(true);
  return {object, addText(*addObject("Text", object->transform()))};
}

ImmediatePanel::Part ImmediatePanel::makeButton() {
  Part part = makeBox("Button", kButton);
  part.text->setAlignment(TextAnchor::MiddleCenter);
  // The text is read when the press comes, since the same button object may carry another text in
  // every frame.
  part.object->add<Button>()->click->add([self = Ref(this), text = part.text] {
    if (self && text) self->pressed_ = text->text();
  });
  return part;
}

ImmediatePanel::Part ImmediatePanel::makeField() {
  Part part = makeBox("Field", kField);
  part.input = part.object->add<TextInput>();
  part.input->setLabel(part.text);
  return part;
}

static void apply(const PanelStyle& style, Label& text) {
  text.setFontSize(style.fontSize);
  text.setColor(style.color);
}

static void apply(const PanelStyle& style, Label& text, SceneObject& box, Vec2 size) {
  apply(style, text);
  box.get<RowLayout>()->setPadding({style.padding, style.padding, style.padding, style.padding});
  // An axis without a size becomes -1, which leaves it to the text: {120, 0} turns into {120, -1}.
  for (int axis = 0; axis < 2; ++axis) size[axis] = size[axis] > 0 ? size[axis] : -1;
  // In a panel without enough room it is narrower, but never lower.
  box.get<LayoutHints>()->setMinimum({0, size.y});
  box.get<LayoutHints>()->setPreferred(size);
}

void ImmediatePanel::label(const std::string& text, const PanelStyle& style) {
  Part& part = take(labels_, &ImmediatePanel::makeLabel);
  apply(style, *part.text);
  part.text->setText(text);
}

bool ImmediatePanel::button(const std::string& text, const PanelStyle& style, Vec2 size) {
  Part& part = take(buttons_, &ImmediatePanel::makeButton);
  apply(style, *part.text, *part.object, size);
  part.text->setText(text);
  // Without a press `heard_` is empty and equals no text. Two buttons with the same text both
  // answer true.
  return heard_ == text;
}

std::string ImmediatePanel::textField(const std::string& text, const PanelStyle& style, Vec2 size) {
  Part& part = take(fields_, &ImmediatePanel::makeField);
  apply(style, *part.text, *part.object, size);
  // As long as the input still holds what the content was last told, the player has written
  // nothing and the content's text goes in. Otherwise the player's text wins: with "5" known and
  // "57" written, "57" stays and is answered, even if the content passes "5" again.
  if (part.input->text() == part.known) part.input->setText(text, false);
  return part.known = part.input->text();
}

void ImmediatePanel::describe(Class<ImmediatePanel>& c) {
  c.name("ImmediatePanel").base<Component>().implements<PointerHandler>();
  c.needs<Canvas>().needs<PointerCaster>();
}

}  // namespace engine
