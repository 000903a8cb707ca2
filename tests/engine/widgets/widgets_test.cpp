// Toggles, sliders, text inputs, drop-downs and scroll views.
#include "engine/base/text.h"
#include "engine/canvas/canvas_fixture.h"
#include "engine/canvas/child_layout.h"
#include "engine/canvas/fit_to_content.h"
#include "engine/canvas/pointer_events.h"
#include "engine/device/input.h"
#include "engine/widgets/drop_down.h"
#include "engine/widgets/immediate_panel.h"
#include "engine/widgets/scroll_view.h"
#include "engine/widgets/slider.h"
#include "engine/widgets/text_input.h"
#include "engine/widgets/toggle.h"

namespace engine {
namespace {

using testing::ElementsAre;

class WidgetTest : public CanvasTest {
 protected:
  // Goes straight to the object, without looking for what lies under a pointer.
  static void click(Component* component) {
    execute(&component->object(), PointerKind::Click, make<PointerEvent>());
  }
  // Of something that is dragged, in pixels seen from the middle of the screen.
  static Ref<PointerEvent> pointerAt(Vec2 place) {
    auto event = make<PointerEvent>();
    // The screen is 1000 by 500, and positions on it count from its lower left corner.
    event->position = place + Vec2(500, 250);
    return event;
  }
};

TEST_F(WidgetTest, OfAGroupOneToggleIsOn) {
  auto* group = add<TabButtonGroup>(canvas);
  std::vector<std::string> heard;
  std::vector<TabButton*> tabs;
  for (std::string name : {"a", "b"}) {
    auto* tab = add<TabButton>(canvas, name);
    tab->setGroup(group);
    // The name is copied, since the loop's own is gone when the toggle is clicked.
    tab->changed->add([&heard, name](bool on) { heard.push_back(name + (on ? " on" : " off")); });
    tabs.push_back(tab);
  }
  click(tabs[0]);
  click(tabs[0]);
  click(tabs[1]);
  // A second click turns "a" off again, so the group may be left with none. Turning "b" on then
  // tells nothing more of "a".
  EXPECT_THAT(heard, ElementsAre("a on", "a off", "b on"));
  EXPECT_EQ(group->current(), tabs[1]);
  // The second false keeps the change from being told, while the group still learns of it.
  tabs[1]->set(false, false);
  EXPECT_EQ(group->current(), nullptr);
  EXPECT_EQ(heard.size(), 3u);
}

TEST_F(WidgetTest, ASliderHoldsItsValueToItsRange) {
  auto* slider = add<Slider>(canvas, "", {0, 0}, {200, 20});
  Image* fill = add<Image>(slider);
  fill->transform().rect()->setAnchorMin({0, 0});
  fill->transform().rect()->setAnchorMax({1, 1});
  // With no size of its own beyond its anchors, the fill is as large as the slider sets them: 15
  // is half way from 10 to 20, so 100 of 200.
  fill->transform().rect()->setSizeDelta({0, 0});
  slider->setFill(fill->transform().rect());
  std::vector<float> heard;
  slider->changed->add([&](float value) { heard.push_back(value); });
  slider->setRange(10, 20);
  slider->set(15);
  EXPECT_EQ(fill->transform().rect()->size(), Vec2(100, 20));
  slider->set(50);
  slider->set(60);
  // Setting the range lifts the value to 10, which is told too. 50 is held to 20, and 60 then
  // changes nothing, so it is not heard.
  EXPECT_THAT(heard, ElementsAre(10, 15, 20));
}

TEST_F(WidgetTest, AFingerMovesASlider) {
  auto* slider = add<Slider>(canvas, "", {0, 0}, {200, 20});
  Image* handle = add<Image>(slider, "handle", {0, 0}, {20, 20});
  slider->setHandle(handle->transform().rect());
  slider->setRange(0, 10);
  // The slider reaches from -100 to 100, so 50 is three quarters of the way: 7.5 of 10.
  auto event = pointerAt({50, 0});
  slider->onPointerDown(event);
  EXPECT_FLOAT_EQ(slider->value(), 7.5f);
  // It follows from where it was gripped.
  event = pointerAt({55, 0});
  // The handle is 20 wide with its middle at 50, so 55 grips it 5 off its middle. The value stays,
  // and that offset is kept: moved by 100, the handle stands at -50, which is 2.5.
  slider->onPointerDown(event);
  EXPECT_FLOAT_EQ(slider->value(), 7.5f);
  event->position.x -= 100;
  slider->onDrag(event);
  EXPECT_FLOAT_EQ(slider->value(), 2.5f);
  event->position.x -= 1000;
  slider->onDrag(event);
  EXPECT_EQ(slider->value(), 0);

  // One that only shows leaves drags to what is around it.
  EXPECT_EQ(handlerAbove(&handle->object(), PointerKind::Drag), &slider->object());
  slider->setInteractable(false);
  // With the slider passed over, the search goes on upward and finds no one who takes drags here.
  EXPECT_EQ(handlerAbove(&handle->object(), PointerKind::Drag), nullptr);
  slider->onPointerDown(pointerAt({50, 0}));
  EXPECT_EQ(slider->value(), 0);
}

TEST_F(WidgetTest, WhatIsWrittenStaysInView) {
  auto* events = add<PointerEvents>(nullptr);
  auto* input = add<TextInput>(canvas);
  Label* label = addLabel(input, "");  // 100 wide: five letters of 20
  // Five letters of 20 and the caret of 2 just fit.
  label->transform().rect()->setSize({102, 20});
  input->setLabel(label);
  for (bool wrap : {true, false}) {
    label->setWrap(wrap);
    events->select(&input->object());
    input->setText("");
    input->write("abcdefgh");
    frame();
    // The label shows the end of the text, where the caret stands, and the input keeps the whole.
    // The label begins at -51, so five letters end at 49.
    EXPECT_EQ(label->text(), "defgh");
    EXPECT_EQ(label->transform().find("Caret")->rect()->anchoredPosition().x, 49);
    input->eraseLast();
    frame();
    EXPECT_EQ(label->text(), "cdefg");
    EXPECT_EQ(input->text(), "abcdefg");
    events->select(nullptr);
    // No longer edited, the label gets the whole text back, though it does not fit.
    EXPECT_EQ(label->text(), "abcdefg");
  }
}

TEST_F(WidgetTest, ATextInputAsksForEachUnit) {
  auto* events = add<PointerEvents>(nullptr);
  events->object().add<TouchInput>();
  auto* input = add<TextInput>(canvas);
  input->setLabel(addLabel(input, ""));
  std::vector<std::string> heard;
  input->changed->add([&](std::string text) { heard.push_back(text); });
  input->endEdit->add([&](std::string text) { heard.push_back("end " + text); });
  int asked = 0;
  input->characterCheck = [&](const std::string&, int, char16_t unit) -> char16_t {
    ++asked;
    // Drops both halves of a surrogate pair by giving 0, and puts a capital for "x". The emoji is
    // two units of UTF-16, so the check is asked four times for three characters.
    return (unit & 0xf800) == 0xd800 ? 0 : unit == 'x' ? 'X' : unit;
  };
  events->select(&input->object());
  Input::feedText("xé😀");
  frame();
  EXPECT_EQ(input->text(), "Xé");
  EXPECT_EQ(asked, 4);
  EXPECT_EQ(input->label()->text(), "Xé");
  // The caret stands behind two letters of 20.
  Transform* caret = input->label()->transform().find("Caret");
  ASSERT_TRUE(caret);
  EXPECT_TRUE(caret->object().isActive());
  // The label begins at -50, and the caret is placed by its upper end.
  EXPECT_EQ(caret->rect()->anchoredPosition(), Vec2(-50 + 40, 50));
  EXPECT_EQ(caret->rect()->size(), Vec2(2, 20));

  input->characterCheck = nullptr;
  input->write("😀");
  // Must take both units of the emoji, or half a character would be left.
  input->eraseLast();
  Input::feedKey(Key::Enter, true);
  frame();
  // Text fed at once is told once, not for each character.
  EXPECT_THAT(heard, ElementsAre("Xé", "Xé😀", "Xé", "end Xé"));
  EXPECT_FALSE(caret->object().isActive());
  Input::feedText("late");
  frame();
  EXPECT_EQ(input->text(), "Xé");
}

class PanelTest : public WidgetTest {
 protected:
  PanelTest() {
    Font::fallbacks() = {font};
    add<PointerEvents>(nullptr)->object().add<TouchInput>();
    panel = add<ImmediatePanel>(nullptr);
  }
  // The content is built anew with every call, and what was pressed since the last one is answered
  // in it. The place comes back changed when the panel was dragged, so it has to be kept for the
  // next call.
  void show() {
    place = panel->show(place, content);
    frame();
  }
  // What a finger does at a place seen from the panel's upper left corner.
  void touch(TouchPhase phase, Vec2 at) {
    // The panel counts downward from the top of the screen and touches count upward from its
    // bottom: {180, 110} in a panel at {100, 50} is the touch (280, 340).
    Input::feedTouch(0, phase, {place.x + at.x, 500 - place.y - at.y});
    frame();
  }
  // Beginning and end each have a frame of their own.
  void tap(Vec2 at) {
    touch(TouchPhase::Began, at);
    touch(TouchPhase::Ended, at);
  }

  ImmediatePanel* panel;
  Rect place{100, 50, 400, 200};
  std::function<void()> content;
};

TEST_F(PanelTest, HearsItsUser) {
  int gold = 5;
  bool hasTitle = true;
  std::string name = "me", shown;
  content = [&] {
    if (hasTitle) panel->label("Gold");
    name = panel->textField(name, {20}, {200, 50});
    panel->row([&] {
      if (panel->button("Less", {20}, {100, 50})) gold -= 100;
      if (panel->button("More", {20}, {100, 50})) gold += 100;
    });
  };
  show();
  show();
  // A label of 16, the field from 32 to 82, the buttons from 90 on, all 8 from the edge.
  tap({180, 110});
  // The first tap was beyond the 100 wide "Less", so on "More"; this one is in the field. Neither
  // has an effect on gold or name until the content runs again.
  tap({50, 50});
  Input::feedText("!");
  frame();
  // The elements now stand one place earlier than when they were touched. The press and the text
  // must still reach the button and the field they were meant for.
  hasTitle = false;
  show();
  show();
  // Shown twice, the press has counted once.
  EXPECT_EQ(gold, 105);
  EXPECT_EQ(name, "me!");
  // The field is still the one that is edited, and the content may change its text.
  Input::feedText("!");
  frame();
  show();
  EXPECT_EQ(name, "me!!");
  // The content has the last word: its empty text replaces the one being edited.
  name = "";
  show();
  EXPECT_EQ(name, "");
  // Without the label the field reaches from 8 to 58 and the buttons from 66 to 116, so this is
  // "Less".
  tap({50, 90});
  show();
  EXPECT_EQ(gold, 5);
}

TEST_F(PanelTest, IsDraggedByItsGripAndScrolledElsewhere) {
  int pressed = 0;
  content = [&] {
    panel->grip(40);
    // A press adds the number of its button, so the sum of 5 tells that the last one was hit.
    for (int i = 0; i < 6; ++i) pressed += panel->button(std::to_string(i), {20}, {100, 50}) * i;
  };
  show();
  show();
  EXPECT_EQ(panel->object().getBelow<ScrollView>()->normalizedPosition().y, 1);
  touch(TouchPhase::Began, {20, 20});
  // The place changes in show() alone, so the three touches are measured from the same corner.
  // They move by 30 and 10, and the panel with them.
  touch(TouchPhase::Moved, {50, 30});
  touch(TouchPhase::Ended, {50, 30});
  show();
  EXPECT_EQ(place, (Rect{130, 60, 400, 200}));

  // Six buttons need 356; the last 156 come into view.
  touch(TouchPhase::Began, {300, 190});
  // Begun below the grip of 40, this drag moves the content and leaves the panel. Its 290 are more
  // than the 156 that can be scrolled.
  touch(TouchPhase::Moved, {300, 170});
  touch(TouchPhase::Moved, {300, -100});
  touch(TouchPhase::Ended, {300, -100});
  frame();
  // At the end the last button stands 8 above the lower edge, from 142 to 192.
  tap({50, 170});
  show();
  EXPECT_EQ(pressed, 5);
  EXPECT_EQ(place, (Rect{130, 60, 400, 200}));
}

// Gives the drop-down a template: a hidden scroll view whose content holds a single toggle with a
// label, from which the open list makes its items.
class DropDownTest : public WidgetTest {
 protected:
  DropDownTest() {
    canvas->object().add<PointerCaster>();
    down = add<DropDown>(canvas, "down", {0, 100}, {200, 30});
    down->setLabel(addLabel(down, ""));
    auto* view = add<ScrollView>(down, "Template", {0, -80}, {200, 100});
    // Hung by its upper edge, the list becomes shorter from below.
    view->transform().rect()->setPivot({0.5f, 1});
    auto* content = add<Image>(view, "Content", {0, 0}, {200, 100});
    auto* item = add<Toggle>(content, "Item", {0, 0}, {200, 30});
    addLabel(item, "");
    view->content = content->transform().rect();
    view->object().setActive(false);
    down->listTemplate = view->transform().rect();
  }
  DropDown* down;
};

TEST_F(DropDownTest, ChoosesFromTheOpenList) {
  std::vector<int> heard;
  down->changed->add([&](int value) { heard.push_back(value); });
  down->setLabel(nullptr);
  down->addOptions({{"one"}, {"two"}});
  // The options were added without a label; a label that comes later shows the chosen one at once.
  down->setLabel(addLabel(down, ""));
  EXPECT_EQ(down->label()->text(), "one");

  click(down);
  Transform* list = down->transform().find("Dropdown List");
  ASSERT_TRUE(list);
  // No higher than its items.
  EXPECT_EQ(list->rect()->size(), Vec2(200, 60));
  Transform* content = list->find("Content");
  std::vector<Toggle*> items = content->object().getAllBelow<Toggle>();
  ASSERT_EQ(items.size(), 2u);
  // The template has no DropDownItem, so the list gives one to its copies.
  EXPECT_EQ(items[1]->object().get<DropDownItem>()->label->text(), "two");
  EXPECT_TRUE(items[0]->isOn());
  click(items[1]);
  EXPECT_THAT(heard, ElementsAre(1));
  EXPECT_EQ(down->label()->text(), "two");
  EXPECT_FALSE(down->transform().find("Dropdown List"));

  // A touch beside the list only closes it.
  execute(&down->object(), PointerKind::Submit, nullptr);
  // The blocker lies in the canvas, not in the list, and takes the touches that miss it. It has to
  // go together with the list, or it would keep the rest from being touched.
  click(canvas->transform().find("Blocker")->object().get<Button>());
  EXPECT_FALSE(down->transform().find("Dropdown List"));
  EXPECT_FALSE(canvas->transform().find("Blocker"));
  down->clearOptions();
  EXPECT_EQ(down->value(), 0);
  EXPECT_EQ(down->label()->text(), "");
  // Clearing sets the value back to 0 without telling it.
  EXPECT_THAT(heard, ElementsAre(1));
}

class ScrollViewTest : public WidgetTest {
 protected:
  ScrollViewTest() {
    view->content = content->transform().rect();
    // Held by its upper left corner, the content begins in that of the view, at {-100, 50}. So
    // top() is 50 at the start and 250 at the end, as 300 less 100 can be scrolled.
    content->transform().rect()->setPivot({0, 1});
    view->changed->add([this](Vec2 place) { heard.push_back(place); });
    frame();
  }
  // Plays a whole drag in the order the view needs, with a frame after each move. The heights
  // count from where the finger went down, not from one another.
  void drag(std::initializer_list<float> heights) {
    auto event = pointerAt({0, 0});
    view->onPrepareDrag(event);
    view->onBeginDrag(event);
    for (float y : heights) {
      event->position.y = 250 + y;
      view->onDrag(event);
      // The place must follow from where the drag began; a view that added up its moves would go
      // too far here.
      view->onDrag(event);  // hears it twice
      frame();
    }
    view->onEndDrag(event);
  }
  float top() const { return content->transform().rect()->anchoredPosition().y; }

  // Declared before the content, which is made below it.
  ScrollView* view = add<ScrollView>(canvas, "view", {0, 0}, {200, 100});
  // Its top left corner in that of the view.
  Image* content = add<Image>(view, "content", {-100, 50}, {200, 300});
  std::vector<Vec2> heard;
};

TEST_F(ScrollViewTest, FollowsTheFingerAndTells) {
  EXPECT_EQ(view->normalizedPosition(), Vec2(0, 1));
  view->inertia = false;
  drag({50, 100});
  EXPECT_EQ(top(), 150);
  // The position counts from 1 at the top to 0 at the end: 50 of 200 gives 0.75.
  EXPECT_THAT(heard, ElementsAre(Vec2(0, 0.75f), Vec2(0, 0.5f)));
  view->setNormalizedPosition(1, 0);
  EXPECT_EQ(top(), 250);
  frame();
  // A place set by a call is told in the next frame, and just once.
  EXPECT_EQ(heard.back(), Vec2(0, 0));
  frame();
  EXPECT_EQ(heard.size(), 3u);
}

TEST_F(ScrollViewTest, TheFirstFingerLeads) {
  auto first = pointerAt({0, 0}), second = pointerAt({0, -40});
  second->pointerId = 1;
  view->inertia = false;
  view->onBeginDrag(first);
  first->position.y += 50;
  view->onDrag(first);
  view->onBeginDrag(second);
  second->position.y += 11;
  view->onDrag(second);
  // The second finger's move of 11 does not count while the first one holds the content.
  EXPECT_EQ(top(), 100);
  view->onEndDrag(second);
  first->position.y += 10;
  // The end of the second finger's drag must not end that of the first.
  view->onDrag(first);
  EXPECT_EQ(top(), 110);
}

// As when a keyboard closes, or its window is still opening.
TEST_F(ScrollViewTest, MayGrowBelowTheFinger) {
  view->movement = ScrollMovement::Free;
  auto finger = pointerAt({0, 0});
  view->onBeginDrag(finger);
  finger->position.y += 30;
  view->onDrag(finger);
  EXPECT_EQ(top(), 80);
  // Twice as high and its middle 50 lower, the view keeps its upper edge and grows below. The
  // finger has not moved, so only its next 10 may count: 50 + 30 + 10.
  view->transform().rect()->setSize(1, 200);
  view->transform().rect()->setAnchoredPosition({0, -50});
  finger->position.y += 10;
  view->onDrag(finger);
  EXPECT_EQ(top(), 90);
  // The finger rests while the scale changes, so the content must too. At 0 no place on the screen
  // can be turned into one in the view.
  for (float scale : {0.5f, 0.f, 1.f}) {
    canvas->transform().setLocalScale(Vec3(scale));
    view->onDrag(finger);
    EXPECT_EQ(top(), 90);
  }
}

// As when a window opens by growing.
TEST_F(ScrollViewTest, StaysWhereItIsWhileItIsShrunkToNothing) {
  for (float scale : {0.f, 0.f, 0.5f, 1.f}) {
    canvas->transform().setLocalScale(Vec3(scale));
    frame();
    EXPECT_EQ(top(), 50);
  }
}

TEST_F(ScrollViewTest, EndsInItsOwnWay) {
  // Pulled 100 beyond its top.
  struct Case {
    ScrollMovement movement;
    // The place of the content when the finger is lifted, and when it has come to rest.
    float during, after;
  };
  for (auto [movement, during, after] :
       {Case{ScrollMovement::Free, -50, -50}, Case{ScrollMovement::Clamped, 50, 50},
        Case{ScrollMovement::Elastic, 14.5f, 50}}) {
    view->movement = movement;
    view->inertia = false;
    // The free one stays where it was pulled, so the content is put back to its top for the next
    // case.
    view->setNormalizedPosition({0, 1});
    drag({-100});
    EXPECT_NEAR(top(), during, 0.1f);
    clock.step(0.02, 50);
    EXPECT_FLOAT_EQ(top(), after);
  }
}

TEST_F(ScrollViewTest, RunsOnAndComesToRest) {
  // Long enough that it comes to rest by slowing down and not by reaching its end.
  content->transform().rect()->setSize({200, 3000});
  drag({20, 40, 60, 80, 100});
  const float released = top();
  frame();
  EXPECT_GT(top(), released + 5);
  clock.step(0.02, 500);
  const float rest = top();
  EXPECT_GT(rest, released + 100);
  EXPECT_LT(rest, released + 600);
  // Exactly zero: a speed that just became smaller and smaller would keep the content moving.
  EXPECT_EQ(view->velocity, Vec2(0));

  // A touch stops it.
  drag({20, 40, 60, 80, 100});
  // The finger going down is enough, before any drag begins; the view needs no event for it.
  view->onPrepareDrag(nullptr);
  const float stopped = top();
  frame();
  EXPECT_EQ(top(), stopped);
}

TEST_F(ScrollViewTest, BeginsWhereAScriptHasPutIt) {
  // The rows make it 400 long when their layout settles.
  auto* opened = add<ScrollView>(canvas, "opened", {0, 0}, {200, 100});
  auto* column = add<ColumnLayout>(opened, "column", {-100, 250}, {200, 0});
  column->object().add<FitToContent>()->setVertical(FitMode::Preferred);
  for (int i = 0; i < 4; ++i) add<Image>(column);
  opened->content = column->transform().rect();
  opened->content->setPivot({0, 1});
  // The content is still without height here. 250 is beyond such a short one but within the 400 to
  // come, so the view must not pull it back before the layout has settled.
  opened->content->setAnchoredPosition({-100, 250});
  clock.step(0.02, 3);
  EXPECT_EQ(opened->content->size().y, 400);
  EXPECT_EQ(opened->content->anchoredPosition().y, 250);

  // Also when it has only just become longer.
  column->setSpacing(100);
  // The three gaps make it 700 long, which allows up to 50 + 600 = 650. By the former length it
  // would have ended at 350.
  opened->content->setAnchoredPosition({-100, 550});
  clock.step(0.02, 3);
  EXPECT_EQ(opened->content->anchoredPosition().y, 550);

  // Filled, it goes to its new end at once.
  add<Image>(column);
  opened->setNormalizedPosition(1, 0);
  // No frame lies between, so the call itself has to settle the layout: five rows and four gaps
  // are 900, less the view of 100, from 50 on.
  EXPECT_EQ(opened->content->anchoredPosition().y, 850);
}

}  // namespace
}  // namespace engine
