// Progress bars, drop-downs, dragging, and what is small.
#include "core/script/lua_host_manager.h"
#include "engine/canvas/label.h"
#include "engine/widgets/scroll_view.h"
#include "engine/widgets/toggle.h"
#include "fx/parts/speed_switches.h"
#include "ui/controls/custom_dropdown.h"
#include "ui/controls/drag_and_drop.h"
#include "ui/controls/progress_bars.h"
#include "ui/controls/small_controls.h"
#include "ui/controls/window_fixture.h"
#include "ui/manager/held_loads.h"

namespace kvrn {
namespace {

using testing::ElementsAre;
using Heard = std::vector<std::string>;

struct WindowPartsTest : TouchedWindow {
  RectTransform* rect(SceneObject* object) { return object->transform().rect(); }
};

// --- Progress bars ---

TEST_F(WindowPartsTest, BarsLayOutAlongTheirDirection) {
  using Method = QGUIAdvancedSlicedProgressBarFillMethod;
  // Margins of 4, 4, 3 and 5 leave 392 x 32 of a background of 400 x 40. Along the bar, place is
  // the margin at the edge where the filling begins: 4, -4, 5 or -3. Across it, the mask sits in
  // the middle of what the margins leave: (5 - 3) / 2 = 1 for the first two, 0 for the others.
  // length is the extent along the filling.
  struct {
    Method method;
    Vec2 size, place;
    float length;
  } cases[] = {
      {Method::LeftToRight, {392, 32}, {4, 1}, 392},
      {Method::RightToLeft, {392, 32}, {-4, 1}, 392},
      {Method::BottomToTop, {392, 32}, {0, 5}, 32},
      {Method::TopToBottom, {392, 32}, {0, -3}, 32},
  };
  for (auto& [method, size, place, length] : cases) {
    SceneObject* background = picture("Background", {300, 300}, {400, 40});
    SceneObject* mask = picture("Mask");
    mask->transform().setParent(&background->transform());
    auto* bar = background->add<QGUIAdvancedSlicedProgressBar>();
    bar->Modify(-1);
    log.expect("backgroundRect is null");
    bar->SetBackgroundRect(rect(background));
    bar->SetMaskRect(rect(mask));
    bar->SetProgressBarRect(rect(picture("Bar")));
    bar->SetFillMethodInfo(method, 4, 4, 3, 5);
    // Negative margins keep those set before. Were -1 taken as it is, the mask would be 402 wide
    // and not 392.
    bar->SetFillMethodInfo(method, -1, -1, -1, -1);
    bar->Modify(-1);
    EXPECT_EQ(rect(mask)->size(), size);
    EXPECT_EQ(rect(mask)->anchoredPosition(), place);
    EXPECT_EQ(bar->MaxWidth(), length);
    bar->SetMinWidth(8);
    // Relies on the two sideways methods coming first in the enum; 0 picks x from the size and 1
    // picks y.
    const int axis = method <= Method::RightToLeft ? 0 : 1;
    // Progress is held within 0 and 1, and NAN counts as 0. The mask doesn't get shorter than the
    // minimum: of 392, half is 196, and nothing is still 8.
    for (auto [progress, share] : {std::pair(0.5f, 0.5f), {1.5f, 1.f}, {-0.2f, 0.f}, {NAN, 0.f}}) {
      bar->setProgress(progress);
      EXPECT_EQ(bar->Progress(), share);
      EXPECT_EQ(rect(mask)->size()[axis], std::max(8.f, share * length));
    }
  }
}

TEST_F(WindowPartsTest, OtherBarsResizeOrFillTheirPicture) {
  SceneObject* outer = picture("Outer");
  SceneObject* inner = picture("Inner");
  SceneObject* front = picture("Front");
  inner->transform().setParent(&outer->transform());
  front->transform().setParent(&inner->transform());
  auto* sliced = front->add<QGUISlicedProgressBar>();
  sliced->SetFrontImage(front->get<Image>());
  // The width goes two levels up, to outer, which keeps its height of 100, while front gets 2
  // less. Progress is taken from the full 202 all the same: half of it is 101, and a width of 999
  // is held at 202.
  sliced->UpdateProgressContent(202);
  EXPECT_EQ(rect(outer)->size(), Vec2(202, 100));
  EXPECT_EQ(rect(front)->size().x, 200);
  sliced->setProgress(0.5f);
  EXPECT_EQ(rect(front)->size().x, 101);
  sliced->SetProgressWidth(999);
  EXPECT_EQ(rect(front)->size().x, 202);

  auto* adapter = picture("Adapter")->add<QGUIAdpterSlicedProgressBar>();
  adapter->Mask = rect(inner);
  adapter->setProgress(0.5f);
  EXPECT_EQ(rect(inner)->size().x, 98);
  adapter->UpdateProgressContent(100);
  EXPECT_EQ(rect(inner)->size().x, 96);

  auto* filled = picture("Filled")->add<QGUIProgressBar>();
  filled->progressBar = front->get<Image>();
  // setProgress only keeps the share; the picture takes it in the next frame, so right after the
  // call it is still full.
  filled->setProgress(0.25f);
  EXPECT_EQ(filled->progressBar->fillAmount(), 1);
  clock.step(0.1);
  EXPECT_EQ(filled->progressBar->fillAmount(), 0.25f);

  auto* follow = outer->add<QGUISizeFollow>();
  follow->TargetRectTransform = rect(front);
  follow->ActiveFollow = true;
  follow->AdJustSize = {2, 4};
  // No frame passes here: the change of outer reaches front at once, with AdJustSize added, 50 + 2
  // and 60 + 4.
  rect(outer)->setSize({50, 60});
  EXPECT_EQ(rect(front)->size(), Vec2(52, 64));
}

// --- Drop-downs ---

TEST_F(WindowPartsTest, DropDownsShowTheScriptsPictures) {
  HeldLoads loads;
  auto* choice = picture("Choice")->add<CustomDropdown>();
  SceneObject* list = picture("Template", {300, 200}, {100, 120});
  list->transform().setParent(&choice->transform());
  auto* view = list->add<ScrollView>();
  SceneObject* content = SceneObject::create("Content", &list->transform());
  view->content = &content->transform().makeRect();
  SceneObject* item = SceneObject::create("Item", &content->transform());
  item->transform().makeRect().setSize({100, 30});
  auto* toggle = item->add<Toggle>();
  // The heights below are counted in rows of 30: 2 of them make 60, while 7 would make 210 and are
  // held at the 120 of the template.
  item->add<LayoutHints>()->setPreferred({100, 30});
  SceneObject* icon = SceneObject::create("Icon", &item->transform());
  choice->itemPicture = icon->add<Image>();
  list->setActive(false);
  choice->listTemplate = rect(list);
  ASSERT_TRUE(toggle);

  LuaEnv* scripts = LuaHostManager::CreateLuaEnv();
  auto open = [&](const char* options) {
    choice->ModifyOptionData(ScriptTable(scripts->run(options, "test")[0].callable()));
    choice->onPointerClick(nullptr);
    Transform* opened = choice->transform().find("Dropdown List");
    return opened ? opened->rect() : nullptr;
  };
  RectTransform* opened = open("return {{text = 'one', spriteName = ''}, {text = 'two'}}");
  ASSERT_TRUE(opened);
  EXPECT_EQ(opened->size().y, 60);
  // Neither an empty spriteName nor a missing one asks for a picture.
  EXPECT_EQ(loads.all.size(), 0u);
  choice->close();

  // Paths are taken as they are.
  auto options = choice->customOptions();
  // With the two from the script, that makes 7 options, of which only these 5 have a picture to
  // load.
  for (int i = 0; i < 5; ++i) options.push_back({{"more", nullptr}, "ui/more.png"});
  choice->setCustomOptions(options);
  choice->onPointerClick(nullptr);
  opened = choice->transform().find("Dropdown List")->rect();
  EXPECT_EQ(opened->size().y, 120) << "no larger than designed";
  ASSERT_EQ(loads.all.size(), 5u);
  EXPECT_EQ(loads.all[0].owner.text(), "CustomDropdown");
  auto pictures = opened->object().getAllBelow<Image>();
  auto shown = [&] {
    return std::count_if(pictures.begin(), pictures.end(), [](Image* i) { return i->sprite(); });
  };
  const auto before = shown();
  loads.all[0].promise->Resolve(make<Sprite>());
  EXPECT_EQ(shown(), before + 1);
  // The first load belongs to the row at index 2, behind the two without pictures.
  EXPECT_TRUE(opened->object().getAllBelow<DropDownItem>()[2]->picture->sprite());
  loads.all[1].promise->Reject(std::runtime_error("lost"));
  log.expect("lost");
  choice->close();
  // This row went with the closed list; its picture comes too late and must not be written to what
  // is gone.
  loads.all[2].promise->Resolve(make<Sprite>());
  LuaHostManager::DisposeLuaEnv();
}

// --- Dragging ---

TEST_F(WindowPartsTest, DragsOnToWhatTakesThem) {
  auto* camera = SceneObject::create("Camera")->add<Camera>();
  camera->orthographic = true;
  // Half the height of the view is 300, so on a screen of 600 one pixel is one unit, with 0 in the
  // middle.
  camera->orthographicSize = 300;
  camera->nearPlane = -100;
  window->get<Canvas>()->setMode(CanvasMode::Camera);
  window->get<Canvas>()->setCamera(camera);
  SceneObject* shelf = picture("Shelf", {100, 100});
  SceneObject* top = picture("Top", {500, 500}, {10, 10});
  SceneObject* target = picture("Target", {400, 300});
  SceneObject* thing = picture("Thing", {100, 300});
  thing->transform().setParent(&shelf->transform());
  top->transform().setSiblingIndex(9);
  auto* dragged = thing->add<QGUIDragable>();
  dragged->DragTopTransform = &top->transform();
  dragged->OnBeginDragCallback = [this] { note("begin"); };
  dragged->OnEndDragCallback = [this](SceneObject* on) { note("end", on ? on->name() : "-"); };
  target->add<QGUIDropable>()->OnDropCallback = [this] { note("drop"); };
  const Vec3 before = thing->transform().localPosition();
  auto drag = [&] {
    touch(TouchPhase::Began, {100, 300});
    touch(TouchPhase::Moved, {400, 300});
    touch(TouchPhase::Ended, {400, 300});
  };
  drag();
  // The target hears of the drop before the dragged one hears of its end.
  EXPECT_EQ(take(), (Heard{"begin", "drop", "end Target"}));
  // Let go, it stays below DragTopTransform until ResetToBeforeDrag; its x is 400 - 300, seen from
  // the middle.
  EXPECT_EQ(thing->transform().parent(), &top->transform());
  EXPECT_NEAR(thing->transform().position().x, 100, 0.1);
  dragged->ResetToBeforeDrag();
  EXPECT_EQ(thing->transform().parent(), &shelf->transform());
  EXPECT_EQ(thing->transform().localPosition(), before);
  // Switched off, it stays in its place and tells no end, but the beginning and the drop are still
  // told.
  dragged->DragableActive = false;
  drag();
  EXPECT_EQ(take(), (Heard{"begin", "drop"})) << "by the finger alone";
  EXPECT_EQ(thing->transform().localPosition(), before);
}

TEST_F(WindowPartsTest, DragsMoveAlongOneAxis) {
  SceneObject* handle = picture("Handle");
  auto* control = handle->add<QGUIDragableControl>();
  control->m_onEndDrag = [this](float x, float y) { note("first", x, y); };
  // A listener added with += comes behind the first. Both are told the whole way of the finger,
  // 330 - 300 and 290 - 300, while the handle itself takes only the -10 along y.
  control->m_onEndDrag += [this](float x, float y) { note("then", x, y); };
  touch(TouchPhase::Began, {300, 300});
  touch(TouchPhase::Moved, {330, 290});
  touch(TouchPhase::Ended, {330, 290});
  EXPECT_EQ(handle->transform().localPosition(), Vec3(0, -10, 0));
  EXPECT_EQ(take(), (Heard{"first 30 -10", "then 30 -10"}));
}

// --- Small ones ---

TEST_F(WindowPartsTest, EmojiStayOutside) {
  auto* input = picture("Input")->add<TextInput>();
  auto* filter = input->object().add<ValidateInputDetector>();
  filter->targetInputField = input;
  // The field is named after the filter was added; a frame gives it time to take hold before
  // anything is written.
  clock.step(0.1);
  // Only the emoji goes; other letters beyond ASCII, of two or three bytes, stay.
  input->write("aé中😀b");
  EXPECT_EQ(input->text(), "aé中b");
}

TEST_F(WindowPartsTest, ClicksShowTheNameOfTheParent) {
  SceneObject* root = SceneObject::create("UICanvas");
  // PointClick is handed neither panel nor text and has to come by them itself, even though the
  // panel is hidden before the tap.
  SceneObject* panel = SceneObject::create("TipsPanel", &root->transform());
  auto* text = SceneObject::create("Text", &panel->transform())->add<Label>();
  picture("Thing")->add<PointClick>();
  panel->setActive(false);
  tap({300, 300});
  EXPECT_TRUE(panel->activeSelf());
  EXPECT_EQ(text->text(), "Window");
}

// Remembers which of the two calls came last. CSceneSpeedUp is never handed this component, so
// describe lists the interface by which it can be known.
struct Speed : Component, ISceneSpeedUp {
  static void describe(Class<Speed>& c) {
    c.name("Speed").base<Component>().implements<ISceneSpeedUp>();
  }
  bool isFast = false;
  void SpeedFast() override { isFast = true; }
  void SpeedReset() override { isFast = false; }
};

TEST_F(WindowPartsTest, TheSceneSpeedsUpTogether) {
  auto* speed = window->add<Speed>();
  window->add<CSceneSpeedUp>();
  CSceneSpeedUp::Inst->SpeedFast();
  EXPECT_TRUE(speed->isFast);
  CSceneSpeedUp::Inst->SpeedReset();
  EXPECT_FALSE(speed->isFast);
}

}  // namespace
}  // namespace kvrn
