// Widgets as they come to the screen.
#include "engine/canvas/canvas_fixture.h"
#include "engine/canvas/child_layout.h"
#include "engine/canvas/clip_rect.h"
#include "engine/canvas/fit_to_content.h"
#include "engine/canvas/pointer_events.h"
#include "engine/widgets/drop_down.h"
#include "engine/widgets/loop_list.h"
#include "engine/widgets/scroll_view.h"
#include "engine/widgets/slider.h"
#include "engine/widgets/text_input.h"
#include "engine/widgets/toggle.h"
#include "support/screen.h"

namespace engine {
namespace {

class WidgetPictureTest : public CanvasTest {
 protected:
  // Its upper left corner at a place seen from that of its parent.
  Image* addPanel(Component* parent, Vec2 corner, Vec2 size, Color color) {
    // The position given here is provisional: placeFromEdge sets the place on both axes, 0 being
    // the horizontal and 1 the vertical one.
    Image* panel = add<Image>(parent, "", {0, 0}, size);
    RectTransform& rect = *panel->transform().rect();
    placeFromEdge(rect, 0, corner.x);
    placeFromEdge(rect, 1, corner.y);
    panel->setSprite(sprite);
    panel->setType(ImageType::Sliced);
    panel->setColor(color);
    return panel;
  }
  // The label fills its parent except for 12 units at the left and right. The offsets have to come
  // after stretch(), which would set them back to zero.
  Label* addText(Component* parent, const std::string& text, TextAnchor anchor) {
    Label* label = add<Label>(parent, "Text");
    stretch(label);
    label->transform().rect()->setOffsetMin({12, 0});
    label->transform().rect()->setOffsetMax({-12, 0});
    label->setFont(real);
    label->setFontSize(20);
    label->setText(text);
    label->setAlignment(anchor);
    return label;
  }
  // With the anchors in opposite corners of the parent, sizeDelta is the difference from the
  // parent's size, so zero means just as large. It overrides a place given before.
  static void stretch(Component* component) {
    RectTransform& rect = *component->transform().rect();
    rect.setAnchorMin({0, 0});
    rect.setAnchorMax({1, 1});
    rect.setSizeDelta({0, 0});
    rect.setAnchoredPosition({0, 0});
  }

  Ref<Font> real = loadRealFont();
  Ref<Sprite> sprite = makePanelSprite();
};

// Numbers rows from 1 while the list counts from 0: index 10 shows "Row 11". The row needs a Label
// somewhere below it, which the template in the test gets from addText().
class RowTexts final : public RowProvider {
 public:
  static void describe(Class<RowTexts>& c) { c.name("Test.RowTexts").base<RowProvider>(); }
  void provide(Transform* row, int index) override {
    row->object().getBelow<Label>()->setText("Row " + std::to_string(index + 1));
  }
};

// To be looked at: give the folder for it in PICTURES.
TEST_F(WidgetPictureTest, AWindowOfWidgets) {
  // Builds one window with the widgets side by side, lets some frames pass and then checks one
  // value and one pixel. The rest is for the eye. Places are relative to the parent's upper left
  // corner, so the slider at {260, 30} in a window at {20, 20} is at {280, 50} on the screen.
  constexpr Color kPanel{0.35f, 0.5f, 0.8f, 1}, kDark{0.2f, 0.25f, 0.4f, 1};
  constexpr Color kButton{1, 0.8f, 0.3f, 1};
  Screen screen(960, 540);
  frame();
  canvas->object().add<PointerCaster>();
  auto* events = add<PointerEvents>(nullptr);
  Image* window = addPanel(canvas, {20, 20}, {920, 500}, kPanel);

  // A button in each state.
  using enum PointerKind;
  // Selected and Disabled have no pointer events here, because the loop brings them about in other
  // ways, by comparing the name.
  const std::pair<const char*, std::vector<PointerKind>> states[] = {{"Normal", {}},
                                                                     {"Highlighted", {Enter}},
                                                                     {"Pressed", {Down}},
                                                                     {"Selected", {}},
                                                                     {"Disabled", {}}};
  float y = 30;
  for (const auto& [name, kinds] : states) {
    Image* image = addPanel(window, {30, y}, {200, 50}, kButton);
    addText(image, name, TextAnchor::MiddleCenter)->setColor(kBlack);
    auto* button = image->object().add<Button>();
    TintColors tints;
    tints.highlighted = {0.7f, 1, 0.7f, 1};
    tints.selected = {0.7f, 0.8f, 1, 1};
    button->setTints(tints);
    button->setInteractable(std::string(name) != "Disabled");
    // Sends the event straight to the button, so no pointer has to be moved over it.
    for (PointerKind kind : kinds) execute(&image->object(), kind, nullptr);
    // Clears the selection in events before the Select below is sent directly to one button. That
    // button can then look selected while events goes on to select the text field further down.
    events->select(nullptr);
    if (std::string(name) == "Selected") execute(&image->object(), Select, nullptr);
    // The buttons are 50 high, which leaves 10 between them.
    y += 60;
  }

  // A slider at 70 %, two toggles and a text input.
  Image* bar = addPanel(window, {260, 30}, {280, 30}, kDark);
  auto* slider = bar->object().add<Slider>();
  slider->setTransition(Transition::None);
  Image* fill = addPanel(bar, {0, 0}, {280, 30}, {0.3f, 0.9f, 0.4f, 1});
  stretch(fill);
  slider->setFill(fill->transform().rect());
  Image* handle = addPanel(bar, {0, 0}, {40, 40}, kWhite);
  // Both anchors are at the left edge, halfway up, which replaces the anchors from addPanel() and
  // centres the handle on the bar's height.
  handle->transform().rect()->setAnchorMin({0, 0.5f});
  handle->transform().rect()->setAnchorMax({0, 0.5f});
  handle->transform().rect()->setAnchoredPosition({0, 0});
  slider->setHandle(handle->transform().rect());
  // Comes after the fill and the handle are known, so that both show the value.
  slider->set(0.7f);
  for (bool on : {false, true}) {
    Image* box = addPanel(window, {260, on ? 130.f : 80.f}, {40, 40}, kDark);
    auto* toggle = box->object().add<Toggle>();
    Image* mark = add<Image>(box, "", {0, 0}, {20, 20});
    mark->setColor(kButton);
    toggle->setMark(mark);
    toggle->set(on);
    // A panel with alpha 0 isn't seen; it gives the label a frame to stretch over, next to the
    // box.
    Image* text = addPanel(window, {305, on ? 130.f : 80.f}, {250, 40}, {0, 0, 0, 0});
    addText(text, on ? "A toggle that is on" : "and one that is off", TextAnchor::MiddleLeft);
  }
  Image* field = addPanel(window, {260, 190}, {280, 44}, kWhite);
  auto* input = field->object().add<TextInput>();
  Label* written = addText(field, "", TextAnchor::MiddleLeft);
  written->setColor(kBlack);
  input->setLabel(written);
  input->write("Written text");
  events->select(&field->object());

  // An open drop-down.
  Image* down = addPanel(window, {260, 250}, {280, 44}, kButton);
  auto* choice = down->object().add<DropDown>();
  choice->setLabel(addText(down, "", TextAnchor::MiddleLeft));
  choice->label()->setColor(kBlack);
  Image* list = addPanel(down, {0, 48}, {280, 150}, kDark);
  // The place belongs to the pivot, so moving the pivot to the upper edge calls for placing the
  // list again. At 48 below the top of a button 44 high, a gap of 4 remains.
  list->transform().rect()->setPivot({0.5f, 1});
  placeFromEdge(*list->transform().rect(), 1, 48);
  auto* view = list->object().add<ScrollView>();
  auto* port = add<ClipRect>(list, "Viewport");
  stretch(port);
  // Makes the port 8 smaller than the list in both directions: 280 x 150 becomes 272 x 142. The
  // content below has the same width of 272.
  port->transform().rect()->setSizeDelta({-8, -8});
  view->viewport = port->transform().rect();
  auto* content = add<ColumnLayout>(port, "Content", {0, 0}, {272, 10});
  content->setControlsWidth(true);
  content->setExpandsWidth(true);
  // The content takes the height its rows ask for, so the 10 given above is just a start. With its
  // pivot at the top it grows downwards.
  content->object().add<FitToContent>()->setVertical(FitMode::Preferred);
  content->transform().rect()->setPivot({0.5f, 1});
  placeFromEdge(*content->transform().rect(), 1, 0);
  view->content = content->transform().rect();
  Image* item = addPanel(content, {0, 0}, {272, 40}, {0.5f, 0.6f, 0.9f, 1});
  item->object().add<Toggle>();
  Image* chosen = add<Image>(item, "", {120, 0}, {12, 12});
  item->object().get<Toggle>()->setMark(chosen);
  addText(item, "", TextAnchor::MiddleLeft);
  // The list is a template for the drop-down and mustn't show by itself. It is switched off once
  // its parts are in place.
  list->object().setActive(false);
  choice->listTemplate = list->transform().rect();
  choice->addOptions({{"First choice"}, {"Second choice"}, {"Third choice"}, {"Fourth choice"}});
  // Chooses by index from 0, so this is "Second choice"; the options have to be there first.
  choice->set(1);
  choice->open();

  // A list that is scrolled by half a row.
  Image* frameOfList = addPanel(window, {570, 30}, {320, 440}, kDark);
  auto* mask = add<ClipRect>(frameOfList, "", {0, 0}, {300, 420});
  auto* rows = mask->object().add<LoopList>();
  auto* inside = add<ColumnLayout>(mask, "", {0, 0}, {300, 0});
  inside->setSpacing(6);
  inside->transform().rect()->setPivot({0.5f, 1});
  rows->content = inside->transform().rect();
  Image* row = addPanel(window, {0, 0}, {300, 60}, {0.5f, 0.6f, 0.9f, 1});
  addText(row, "", TextAnchor::MiddleLeft);
  // The template hangs in the window like the rest, so it is switched off to keep it out of the
  // picture.
  row->object().setActive(false);
  rows->source.rowTemplate = &row->object();
  rows->provider = make<RowTexts>();
  rows->totalCount = 100;
  // Starts with index 10 at the top. Template, provider and count are set before, as they are what
  // the rows are made from.
  rows->refill(10);
  // A row is 60 high and the spacing is 6, so rows follow each other every 66 units and 33 is half
  // of that.
  rows->content->setAnchoredPosition(rows->content->anchoredPosition() + Vec2(0, 33));

  // Steps on before the picture is read, so that layouts, tints and the opened list have frames in
  // which to take effect.
  clock.step(0.02, 10);
  // Without PICTURES no file is written, but the checks below still run.
  if (const char* folder = std::getenv("PICTURES"))
    screen.save(std::string(folder) + "/widgets.png");
  // The list is moved by 33, less than the 66 after which row 10 would be out of sight, so it has
  // to remain the first.
  EXPECT_EQ(rows->firstShown, 10);
  // The comparison is strict, so a screen left black, white or grey fails. The window's blue (0.5
  // to 0.35) and the slider's fill (0.9 to 0.3) both have more green than red.
  EXPECT_GT(screen.pixel(400, 470).g, screen.pixel(400, 470).r);
}

}  // namespace
}  // namespace engine
