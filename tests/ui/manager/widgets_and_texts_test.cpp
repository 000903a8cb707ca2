/*
 * Checks the manager's helper calls for widgets: number counters, geometry, drops, named groups,
 * saved properties, texts, language and timelines. The fixture sets up a root canvas, and widget()
 * hangs objects below it, because many of the calls take the root and search its children. Time
 * moves when a test steps the clock, so effects that run over a second can be read halfway.
 * Several calls are also given something unsuitable and are expected to log it and carry on, which
 * the captured log confirms.
 */
#include <gmock/gmock.h>

#include "app/game_main.h"
#include "core/records.h"
#include "core/script/lua_host_manager.h"
#include "engine/animation/animation_track.h"
#include "engine/animation/clip.h"
#include "engine/animation/director.h"
#include "engine/canvas/canvas.h"
#include "engine/canvas/fade_group.h"
#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "engine/canvas/pointer_events.h"
#include "engine/device/device.h"
#include "engine/render/shader.h"
#include "engine/widgets/scroll_view.h"
#include "fx/parts/auto_create_material.h"
#include "fx/parts/named_presets.h"
#include "support/captured_log.h"
#include "support/test_clock.h"
#include "ui/controls/buttons.h"
#include "ui/controls/drag_and_drop.h"
#include "ui/controls/number_counters.h"
#include "ui/manager/ui_manager.h"
#include "ui/motion/animator_deform.h"
#include "ui/motion/property_resetter.h"
#include "ui/text/localize.h"
#include "ui/text/right_to_left.h"

namespace kvrn {
namespace {

using testing::ElementsAre;

struct WidgetsTest : testing::Test {
  TestClock clock;
  CapturedLog log;
  SceneObject* root = SceneObject::create("Root");
  Canvas* canvas = root->add<Canvas>();

  SceneObject* widget(const char* name = "Widget") {
    SceneObject* object = SceneObject::create(name, &root->transform());
    object->transform().makeRect();
    return object;
  }
};

// --- Numbers ---

TEST_F(WidgetsTest, TextsCountToTheirGoal) {
  auto* label = widget()->add<Label>();
  int ends = 0;
  auto end = [&] { ++ends; };
  // Half of one second on the way from 10 to 20 is 15, put in place of {0}.
  UIManager::Motor_DoTextNumChange(label, 10, 20, 1, "{0} coins", end);
  clock.step(0.5);
  EXPECT_EQ(label->text(), "15 coins");
  // Ended and begun anew in one frame.
  UIManager::Motor_StopTextNumChange(label);
  // An empty format shows the bare number. The stop before it calls no end, and the first count
  // mustn't write into the label any more: halfway from 0 to 4 is 2.
  UIManager::Motor_DoTextNumChange(label, 0, 4, 1, "", end);
  clock.step(0.5);
  EXPECT_EQ(label->text(), "2");
  EXPECT_EQ(ends, 0);
  clock.step(0.6);
  EXPECT_EQ(label->text(), "4");
  clock.step(1);
  EXPECT_EQ(ends, 1);
  UIManager::Motor_DoTextNumChange(root, 0, 4, 1, "", end);
  log.expect("Motor_TweenKitColor: Can't find Text");
}

TEST_F(WidgetsTest, DigitsJumpAndTellEachNumber) {
  SceneObject* counter = widget();
  SceneObject* digits[3];
  for (auto& digit : digits) {
    digit = SceneObject::create("Digit", &counter->transform());
    digit->add<Image>();
  }
  std::vector<int> numbers;
  int ends = 0;
  auto told = [&](int32_t number) { numbers.push_back(number); };
  // The end starts the next jump.
  auto next = [&] {
    if (++ends < 2) UIManager::Motor_StartUpdateNum(counter, 100, 50, 1, told, [&] { ++ends; });
  };
  UIManager::Motor_StartUpdateNum(counter, 8, 10, 1, told, next);
  // The first number is shown within the call. 8 has one digit, so the second image is switched
  // off already.
  EXPECT_FALSE(digits[1]->activeSelf());
  clock.step(0.5);
  // Stopping ends the jump at 9 without telling 10, and still calls its end. That starts the jump
  // from 100 to 50, which tells 50 and ends before the stop returns.
  UIManager::Motor_StopNumJump(counter);
  EXPECT_THAT(numbers, ElementsAre(8, 9, 50));
  EXPECT_EQ(ends, 2);
  clock.step(1);
  EXPECT_EQ(ends, 2);
  EXPECT_TRUE(counter->get<NumJumpChange>());
  // Without an object there is nothing to count, but the end is called all the same, so whoever
  // waits for it isn't left hanging.
  UIManager::Motor_StartUpdateNum(nullptr, 0, 1, 1, told, [&] { ++ends; });
  log.expect("UpdateNumJump------->obj == null");
  EXPECT_EQ(ends, 3);
}

// --- Geometry and places ---

TEST_F(WidgetsTest, CurvesAndAngles) {
  const std::vector<Vec3> points = {{0, 0, 0}, {4, 8, 0}, {8, 0, 0}};
  // Halfway the three points weigh 1/4, 1/2 and 1/4: x is 0 + 2 + 2 and y is 0 + 4 + 0.
  EXPECT_EQ(UIManager::BezierCore(points, 0.5f), Vec3(4, 4, 0));
  EXPECT_EQ(UIManager::BezierCore(points, 1.5f), points[2]);
  EXPECT_EQ(UIManager::BezierCore({}, 0.5f), Vec3(0));
  // The angle is measured from straight down and has no side, so left and right both give 90. A
  // place without a direction gives 0.
  const std::pair<Vec3, float> angles[] = {
      {{0, -1, 0}, 0}, {{1, 0, 0}, 90}, {{-1, 0, 0}, 90}, {{0, 1, 0}, 180}, {{0, 0, 0}, 0}};
  for (auto& [place, angle] : angles) EXPECT_FLOAT_EQ(UIManager::GetAngleFromYAxis(place), angle);
}

TEST_F(WidgetsTest, AreMovedOntoEachOther) {
  RectTransform* from = widget()->transform().rect();
  RectTransform* to = widget()->transform().rect();
  from->setPosition({300, 200, 0});
  EXPECT_TRUE(UIManager::SetTargetToReferencePosition(to, from));
  EXPECT_EQ(to->position(), from->position());
  to->setPosition({0, 0, 0});
  // A position is that of the pivot, so with the pivot in a corner the two positions can't just be
  // made equal any more.
  to->setPivot({0, 0});
  const Vec3 place = UIManager::SwitchToRectTransform(from, to);
  to->setAnchoredPosition(Vec2(place));
  EXPECT_EQ(UIManager::SwitchToRectTransform(from, to), place);
  EXPECT_EQ(Vec2(to->position()) + to->rectangle().center(), Vec2(300, 200));
  // Left, bottom, right and top of a square of 100 around (300, 200).
  EXPECT_EQ(UIManager::GetUIRectTransformScreenPosition(from), Vec4(250, 150, 350, 250));
  EXPECT_FALSE(UIManager::SetTargetToReferencePosition(root->transform().rect(), from));
  log.expect("Fail to retrive postion");
  log.expect("SetTargetToReferencePosition failed");
}

TEST_F(WidgetsTest, ReplayAWayBetweenOtherPlaces) {
  auto* deform = widget()->add<QGUIAnimatorDeform>();
  auto place = [&](float x, float y) {
    RectTransform* rect = widget()->transform().rect();
    rect->setLocalPosition({x, y, 0});
    return rect;
  };
  deform->_RefStartRectTransform = place(0, 0);
  deform->_RefEndRecTransform = place(10, 0);
  deform->_NewStartRectTransform = place(0, 0);
  deform->_NewEndRecTransform = place(0, 0);
  deform->_ContentRectTransform = place(5, 0);
  // The content stands at 5 between 0 and 10, halfway along the reference way. Halfway from (100,
  // 0) to (100, 20) is (100, 10). The two places given here take over from the new ones set above.
  UIManager::PlayQGUIAnimatorDeform(&deform->object(), place(100, 0), place(100, 20));
  clock.step(0.1, 2);  // no animation moves it on
  const Vec3 middle = deform->_ContentRectTransform->localPosition();
  EXPECT_NEAR(middle.x, 100, 1e-3);
  EXPECT_NEAR(middle.y, 10, 1e-3);
  // From a place to itself there is no way, but it is there.
  UIManager::PlayQGUIAnimatorDeform(&deform->object(), place(70, 30), place(70, 30));
  clock.step(0.1);
  EXPECT_NEAR(deform->_ContentRectTransform->localPosition().x, 70, 1e-3);
  UIManager::PlayQGUIAnimatorDeform(root, nullptr, nullptr);
  log.expect("PlayQGUIAnimatorDeform go has NO QGUIAnimatorDeform");
}

// --- Under a finger ---

struct Dropped final : Component, PointerHandler {
  static void describe(Class<Dropped>& c) {
    c.name("Test.Dropped").base<Component>().implements<PointerHandler>();
  }
  int count = 0;
  void onDrop(PointerEvent*) override { ++count; }
};

TEST_F(WidgetsTest, TellWhatSomethingIsDroppedOn) {
  root->add<PointerCaster>();
  SceneObject::create("Events")->add<PointerEvents>();
  SceneObject* stack[4];  // the later ones in front; the last is what is dragged
  for (auto& object : stack) {
    object = widget();
    object->add<Image>();
    object->transform().setPosition({500, 500, 0});
  }
  // Leaves 1 and 3 unable to take a drop, so the search has to pass over 1 on its way from 2 to 0.
  for (int i : {0, 2}) {
    stack[i]->add<QGUIDropable>();
    stack[i]->add<Dropped>();
  }
  clock.step(0.1);
  auto event = make<PointerEvent>();
  event->position = {500, 500};
  EXPECT_TRUE(UIManager::Motor_InRaycastScope(stack[1], event));
  EXPECT_FALSE(UIManager::Motor_InRaycastScope(root, event));
  auto drop = [&](int depth) {
    return UIManager::Motor_GetFirstDragReleasedDropObject(stack[3], event, depth);
  };
  // Below the dragged object lie 2, 1 and 0. A depth of 2 gets as far as 1, so 2 is still the last
  // that takes drops; a depth of 3 gets to 0. A depth of 0 stops at the first.
  EXPECT_EQ(drop(0), stack[2]);
  EXPECT_EQ(drop(2), stack[2]);
  EXPECT_EQ(drop(3), stack[0]);
  // The call with depth 3 drops on 2 as well on its way to 0, hence four drops from three calls.
  EXPECT_EQ(stack[2]->get<Dropped>()->count, 3);
  EXPECT_EQ(stack[0]->get<Dropped>()->count, 1);
}

// --- Groups ---

TEST_F(WidgetsTest, SwitchByTheNamesOfTheirGroups) {
  auto* colors = widget()->add<MultiColorCtrl>();
  auto* images = widget()->add<MultiImageSourceCtrl>();
  colors->ColorGroupName = "title";
  images->SourceGroupName = "icons";
  root->setActive(false);
  // An empty group name doesn't match the colours named "title", but further down it does match
  // the images named "icons". The two calls differ here.
  EXPECT_FALSE(UIManager::Motor_SetChildrenMultiColorCtrlGroup(root, "", "red"));
  EXPECT_TRUE(UIManager::Motor_SetChildrenMultiColorCtrlGroup(root, "title", "red"));
  EXPECT_EQ(colors->ColorName(), "red");
  // Copies choose anew: what they are taken from may look otherwise by now.
  EXPECT_EQ(copy(&colors->object())->get<MultiColorCtrl>()->ColorName(), "");
  EXPECT_FALSE(UIManager::Motor_SetChildrenMultiImageSourceCtrlGroup(root, "title", "small"));
  EXPECT_TRUE(UIManager::Motor_SetChildrenMultiImageSourceCtrlGroup(root, "", "small"));
  EXPECT_EQ(images->SourceName(), "small");
  EXPECT_FALSE(UIManager::Motor_SetChildrenMultiColorCtrlGroup(nullptr, "title", "red"));
  log.expect("Motor_SetChildrenMultiColorCtrlGroup CheckGameObjectHasBeenDestoryed !!!");
}

TEST_F(WidgetsTest, GetTheirSavedValuesBack) {
  using R = PropertyResetter;
  using Type = R::EnumPropertySaveType;
  constexpr auto custom = R::EnumPropertySaveTime::OnCustom;
  EXPECT_TRUE(UIManager::Motor_ResetCustomPropertyResetterGroup(root, "", -1));
  SceneObject* object = widget();
  auto* resetter = object->add<R>();
  resetter->PropertyResetters = {{custom, Type::LocalScale}, {custom, Type::GraphicAlpha}};
  auto* image = object->add<Image>();
  EXPECT_TRUE(UIManager::Motor_SaveCustomPropertyResetterGroup(root, ""));
  auto change = [&] {
    image->setColor({0, 0, 0, 0.5f});
    object->transform().setLocalScale(Vec3(3));
  };
  change();
  EXPECT_TRUE(UIManager::Motor_ResetCustomPropertyResetterGroup(root, "", -1));
  EXPECT_EQ(object->transform().localScale(), Vec3(1));
  // Of the colour just the alpha was saved, so it goes back from 0.5 to 1 while the black stays.
  EXPECT_EQ(image->color(), Color(0, 0, 0, 1));
  // This entry comes after the saving and has no value to go back to. It turns the answer to
  // false, but the others are still put back.
  resetter->PropertyResetters.push_back({custom, Type::CanvasGroupAlpha});
  change();
  EXPECT_FALSE(UIManager::Motor_ResetCustomPropertyResetterGroup(root, "", -1));
  EXPECT_EQ(object->transform().localScale(), Vec3(1));
  change();
  // A group name that nobody has is a success that changes nothing, so the scale stays at 3.
  EXPECT_TRUE(UIManager::Motor_ResetCustomPropertyResetterGroup(root, "others", -1));
  EXPECT_EQ(object->transform().localScale(), Vec3(3));
}

TEST_F(WidgetsTest, SetHuesOnMaterialsOfTheirOwn) {
  auto shader = make<Shader>("/* {\"name\": \"Zolo/UI/HSBSpaceTransparent\"} */");
  const auto shared = make<Material>(shader.get());
  SceneObject* object = SceneObject::create("Tinted", &root->transform());
  // While the object is inactive its material isn't reached, and the call tells so with false.
  object->setActive(false);
  auto* image = object->add<Image>();
  auto* own = object->add<AutoCreateMaterial>();
  own->MatTempl = shared;
  EXPECT_FALSE(UIManager::Motor_SetChildrenAutoCreateMaterialsHSB(root, 0.5f, 1, 1));
  object->setActive(true);
  EXPECT_TRUE(UIManager::Motor_SetChildrenAutoCreateMaterialsHSB(root, 0.5f, 1, 1));
  EXPECT_EQ(image->material()->number("_HAmount"), 0.5f);
  EXPECT_EQ(shared->number("_HAmount"), 0);
}

TEST_F(WidgetsTest, SmallSwitches) {
  SceneObject* general = widget();
  auto* button = general->add<GeneralButtonComp>();
  log.expect("QGUIScaleEffectUnit");
  EXPECT_TRUE(UIManager::Motor_QGUIIsGeneralButton(general));
  EXPECT_TRUE(UIManager::Motor_QGUIIsGeneralButton(button));
  EXPECT_FALSE(UIManager::Motor_QGUIIsGeneralButton(widget()->add<Button>()));
  UIManager::SetButtonClickCdTime(button, 3);
  UIManager::SetButtonClickCdTime(widget()->add<Button>(), 3);
  EXPECT_EQ(button->ClickCdTime, 3);
  UIManager::EnableBloom(nullptr, true);
  log.expect("camera is null");

  Ref<ScriptEnv> env = make<ScriptEnv>();
  widget()->add<ScrollView>();
  widget()->add<ScrollView>()->setEnabled(false);
  env->setGlobal("root", root);
  // The values of the table tell whether a view is enabled. One is and one isn't, so the script
  // joins 1 and 1 to "11".
  EXPECT_EQ(env->run("local on, off = 0, 0 "
                     "for _, is in pairs(Kvrn.UI.UIManager.GetAllScrollRect(root)) do "
                     "if is then on = on + 1 else off = off + 1 end end return on .. off",
                     "test")[0]
                .text(),
            "11");
}

// --- Texts, language, time ---

TEST_F(WidgetsTest, CodesBecomeCharacters) {
  // A code is a small u with four small hex digits; capitals are left as they are. Two codes that
  // form a surrogate pair become one character: d83d and de00 give U+1F600.
  const std::pair<const char*, const char*> cases[] = {{"u4f60u597d", "你好"},
                                                       {"U4F60 u4F60", "U4F60 u4F60"},
                                                       {"ucafe", "\xEC\xAB\xBE"},
                                                       {"ud83dude00!", "😀!"}};
  for (auto& [code, text] : cases) EXPECT_EQ(UIManager::ConvertUTF8CodetoString(code), text);
  auto* label = widget()->add<Label>();
  // The index counts UTF-16 units: a is 0, the two halves of the emoji are 1 and 2, b is 3. The
  // halves have to join into one character, and -1 and 4 add nothing.
  for (int i = -1; i < 5; ++i) UIManager::SetStr4TextByIdx(label, i, "a😀b");
  EXPECT_EQ(label->text(), "a😀b");
  EXPECT_EQ(UIManager::GetTextContentLength("a😀b"), 4);
  EXPECT_EQ(UIManager::GetGameObjectFullPath(&label->object()), "Root/Widget/");
}

TEST_F(WidgetsTest, FollowTheLanguage) {
  Ref<ScriptEnv> env = make<ScriptEnv>();
  LuaNotifyHandler::m_notifyCallback = make<LuaNotifyHandler>();
  // Answers with table and key, so the expected text shows which table was asked and that the
  // blanks around the key were cut off.
  LuaNotifyHandler::m_notifyCallback->LocalizeText_GetLocalizeDesignData =
      [](const std::string& table, const std::string&, const std::string& key) {
        return table + ":" + key;
      };
  SceneObject* above = widget();
  SceneObject* hidden = SceneObject::create("Hidden", &above->transform());
  hidden->setActive(false);
  for (SceneObject* object : {root, hidden}) {
    object->add<Label>()->setText("old");
    object->add<LocalizeText>()->LocalizeKey = " title ";
  }
  // Works on what lies below the given transform, hidden objects included, and leaves the given
  // one itself alone.
  UIManager::_DoApplyLanguageChange(&root->transform());
  EXPECT_EQ(root->get<Label>()->text(), "old");
  EXPECT_EQ(hidden->get<Label>()->text(), "LanguageText:title");

  const Ref<Label> text = widget()->add<Label>();
  UIManager::SetLocalLocalizeLayoutTextFix(text, true, false);
  log.expect("has no LocalizeLayoutText");
  text->object().add<LocalizeLayoutText>();
  UIManager::SetLocalLocalizeLayoutTextFix(text, true, false);
  EXPECT_EQ(text->alignment(), TextAnchor::UpperRight);
  UIManager::SetLocalLocalizeLayoutTextFix(text, false, false);
  EXPECT_EQ(text->alignment(), TextAnchor::UpperLeft);

  Device::language = Language::Belarusian;
  EXPECT_EQ(UIManager::GetSystemLanguage_FullLanguage(), "RU");
  Device::language = Language::English;
  EXPECT_EQ(UIManager::GetSystemLanguage_FullLanguage(), "EN");
}

TEST_F(WidgetsTest, TimeIsHeldToASensibleRange) {
  for (auto [scale, expected] : {std::pair(-1.f, 0.f), {25.f, 10.f}, {0.5f, 0.5f}}) {
    UIManager::SetTimeScale(scale);
    EXPECT_EQ(UIManager::GetTimeScale(), expected);
  }
}

TEST_F(WidgetsTest, NoticesAreAskedForWhereSomebodyWaits) {
  root->add<GameMain>();
  auto handler = make<LoadCompletedHandler>();
  std::vector<std::string> failures;
  handler->OnLoadFail = [&](const std::string& text) { failures.push_back(text); };
  // With nobody to take the result, not even the failure over the empty address is told.
  UIManager::LoadBulletinInfo(7, handler, "");
  EXPECT_TRUE(failures.empty());
  handler->OnLoadCompleted = [](const std::string&, bool) {};
  UIManager::LoadBulletinInfo(7, handler, "");
  EXPECT_THAT(failures, ElementsAre("7---------url is empty"));
}

// Of a bound object, one unit in a second.
TEST_F(WidgetsTest, PartsOfATimelineRunFaster) {
  auto clip = make<Clip>();
  clip->setName("walk");
  // The empty path means the bound object itself, and 10 units in 10 seconds make one unit a
  // second.
  clip->add({"", "Transform", "localPosition.x", Curve::straight(0, 0, 10, 10)});
  auto asset = make<AnimationClipAsset>();
  asset->clip = clip;
  auto track = make<AnimationTrack>();
  track->setName("hero");
  track->clips.push_back({.duration = 10, .asset = asset});
  auto timeline = make<Timeline>();
  timeline->tracks = {track};
  SceneObject* hero = SceneObject::create("Hero");
  auto* director = root->add<Director>();
  director->setTimeline(timeline);
  director->setBinding(track, hero);
  director->play();
  clock.step(1);
  // The track and the clip are found by the names set above. The factor counts from the clip's
  // start: at 2 seconds the clip stands at 2 * 3 = 6, not at 1 + 3 = 4.
  UIManager::Motor_ModifyTimeLineTimeScale(root, "hero", "walk", 1, 3);
  clock.step(1);
  EXPECT_NEAR(hero->transform().localPosition().x, 6, 1e-3);
}

}  // namespace
}  // namespace kvrn
