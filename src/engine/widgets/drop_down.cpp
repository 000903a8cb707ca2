#include "engine/widgets/drop_down.h"

#include "engine/canvas/canvas.h"
#include "engine/canvas/child_layout.h"
#include "engine/canvas/empty_4_raycast.h"
#include "engine/canvas/fit_to_content.h"
#include "engine/canvas/pointer_events.h"
#include "engine/render/sorting_layer.h"
#include "engine/widgets/scroll_view.h"
#include "engine/widgets/toggle.h"

namespace engine {

namespace {

// Of the open list: over everything else.
constexpr int kListOrder = 30000;

void raise(SceneObject& object, int order) {
  Canvas* canvas = Canvas::getOrAdd(object);
  canvas->setOwnSorting(true);
  canvas->setSortingLayer(static_cast<int>(sortingLayers.size()) - 1);
  canvas->setSortingOrder(order);
  object.getOrAdd<PointerCaster>();
}

}  // namespace

// --- Options and value ---

void DropDown::setOptions(std::vector<DropDownOption> options) {
  options_ = std::move(options);
  value_ = std::clamp(value_, 0, std::max(static_cast<int>(options_.size()) - 1, 0));
  refresh();
}

void DropDown::addOptions(const std::vector<DropDownOption>& options) {
  options_.insert(options_.end(), options.begin(), options.end());
  refresh();
}

void DropDown::set(int value, bool notify) {
  if (!options_.empty()) value = std::clamp(value, 0, static_cast<int>(options_.size()) - 1);
  if (std::exchange(value_, value) == value) return;
  refresh();
  if (notify) changed->raise(value);
}

void DropDown::setLabel(Label* label) {
  label_ = label;
  refresh();
}
void DropDown::setPicture(Image* picture) {
  picture_ = picture;
  refresh();
}

void DropDown::refresh() {
  const bool isKnown = value_ >= 0 && value_ < static_cast<int>(options_.size());
  const DropDownOption shown = isKnown ? options_[value_] : DropDownOption();
  if (label_) label_->setText(shown.text);
  if (!picture_) return;
  picture_->setSprite(shown.picture);
  picture_->setEnabled(shown.picture != nullptr);
}

// --- The list ---

void DropDown::open() {
  if (list_ || !isActive() || !isInteractable() || !listTemplate) return;
  prepareTemplate();
  list_ = buildList(&listTemplate->object());
  if (!list_) return;
  raise(*list_, kListOrder);
  addItems();
  fitList();
  if (Canvas* canvas = Canvas::above(transform())) {
    blocker_ = buildBlocker(const_cast<Canvas*>(&canvas->root()));
  }
}

void DropDown::close() {
  destroyNow(std::exchange(list_, nullptr));
  destroyNow(std::exchange(blocker_, nullptr));
}

// The copies of the item have to know their parts.
void DropDown::prepareTemplate() const {
  auto* toggle = listTemplate->object().getBelow<Toggle>(Search::InactiveToo);
  if (!toggle || toggle->object().get<DropDownItem>()) return;
  auto* item = toggle->object().add<DropDownItem>();
  item->toggle = toggle;
  item->label = itemLabel ? itemLabel.get() : toggle->object().getBelow<Label>(Search::InactiveToo);
  item->picture = itemPicture;
}

SceneObject* DropDown::buildList(SceneObject* listTemplate) {
  SceneObject* list = copy(listTemplate, &transform());
  list->setName("Dropdown List");
  list->setActive(true);
  return list;
}

SceneObject* DropDown::buildBlocker(Canvas* root) {
  SceneObject* blocker = SceneObject::create("Blocker", &root->transform());
  RectTransform& rect = blocker->transform().makeRect();
  rect.setAnchorMin({0, 0});
  rect.setAnchorMax({1, 1});
  rect.setSizeDelta({0, 0});
  raise(*blocker, kListOrder - 1);
  blocker->add<Empty4Raycast>();
  blocker->add<Button>()->click->add([this] { close(); });
  return blocker;
}

void DropDown::addItems() {
  auto* first = list_->getBelow<DropDownItem>(Search::InactiveToo);
  if (!first) return;
  Transform* content = first->transform().parent();
  first->object().setActive(false);
  for (int i = 0; i < static_cast<int>(options_.size()); ++i) {
    const DropDownOption& option = options_[i];
    SceneObject* made = copy(&first->object(), content);
    made->setName("Item " + std::to_string(i) + ": " + option.text);
    auto* item = made->get<DropDownItem>();
    if (item->label) item->label->setText(option.text);
    if (item->picture) {
      item->picture->setSprite(option.picture);
      item->picture->setEnabled(option.picture != nullptr);
    }
    // Touching the chosen one closes the list as well, so no group may hold it on.
    item->toggle->setGroup(nullptr);
    item->toggle->set(i == value_, false);
    item->toggle->changed->add([this, i](bool) {
      close();
      set(i);
    });
    made->setActive(true);
  }
  if (!content->object().get<ChildLayout>()) {
    auto* column = content->object().add<ColumnLayout>();
    column->setControlsWidth(true);
    column->setExpandsWidth(true);
    content->object().getOrAdd<FitToContent>()->setVertical(FitMode::Preferred);
  }
  rebuildNow(*content->rect());
}

// A short list is as high as its items.
void DropDown::fitList() {
  auto* view = list_->getBelow<ScrollView>();
  RectTransform* rect = list_->transform().rect();
  if (!view || !view->content || !rect) return;
  const float spare = view->view().size().y - view->content->size().y;
  if (spare > 0) rect->setSize(1, rect->size().y - spare);
}

// --- Hooks ---

void DropDown::onPointerClick(PointerEvent* event) {
  if (isPrimary(event)) open();
}
void DropDown::onSubmit(PointerEvent*) { open(); }
void DropDown::onCancel(PointerEvent*) { close(); }
void DropDown::onEnabled() {
  Control::onEnabled();
  refresh();
}
void DropDown::onDisabled() {
  Control::onDisabled();
  close();
}

void DropDownOption::describe(Class<DropDownOption>& c) {
  c.name("DropDownOption");
  c.constructor<>();
  c.fields<&DropDownOption::text, &DropDownOption::picture>();
}

void DropDownItem::describe(Class<DropDownItem>& c) {
  c.name("DropDownItem").base<Component>();
  c.fields<&DropDownItem::label, &DropDownItem::picture, &DropDownItem::toggle>();
}

void DropDown::describe(Class<DropDown>& c) {
  c.name("DropDown").base<Control>();
  c.property<&DropDown::options, &DropDown::setOptions>().stored();
  c.property<&DropDown::value, [](DropDown& self, int value) { self.set(value); }>("value")
      .stored();
  c.property<&DropDown::label, &DropDown::setLabel>().stored();
  c.property<&DropDown::picture, &DropDown::setPicture>().stored();
  c.fields<&DropDown::listTemplate, &DropDown::itemLabel, &DropDown::itemPicture>();
  c.methods<&DropDown::clearOptions, &DropDown::addOptions>();
  c.method<&DropDown::set>().defaults({true});
  c.methods<&DropDown::refresh, &DropDown::open, &DropDown::close>();
  describeEvent<&DropDown::changed>(c, "changed", "changedListeners");
}

}  // namespace engine
