/*
 * Calls the setters of UIManager mostly through Lua, as scripts do, and checks what they leave on
 * the C++ objects. The fixture offers `go`, `root` and the short name `M` to the scripts; a test
 * adds the components it needs to `go` and runs a line of code. Wrong arguments are part of the
 * subject: some calls log and go on, others throw, and several tests check that a refused call has
 * changed nothing.
 */
#include <gmock/gmock.h>

#include "engine/canvas/canvas.h"
#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "engine/canvas/shadow.h"
#include "engine/device/device.h"
#include "engine/render/material.h"
#include "engine/render/shader_values.h"
#include "engine/widgets/drop_down.h"
#include "fx/ui_fx.h"
#include "held_loads.h"
#include "support/captured_log.h"
#include "support/fonts.h"
#include "support/scripts.h"
#include "support/test_clock.h"
#include "ui/controls/button_units.h"
#include "ui/controls/buttons.h"
#include "ui/controls/special_button_adapted_centered.h"
#include "ui/layout/auto_tree_layout_group.h"
#include "ui/looks/outlines.h"
#include "ui/manager/ui_manager.h"
#include "ui/text/localize.h"
#include "ui/text/right_to_left.h"

namespace kvrn {
namespace {

// A parent of the reference size with one object, known to the scripts as `go`.
struct SettersTest : testing::Test {
  TestClock clock;
  CapturedLog log;
  Ref<ScriptEnv> env = make<ScriptEnv>();
  UIManager* manager = SceneObject::create("UIManager")->add<UIManager>();
  SceneObject* root = SceneObject::create("Root");
  SceneObject* go = SceneObject::create("Widget", &root->transform());

  SettersTest() {
    // Anchored positions below follow from this size: from a corner to the middle it is 1920 / 2 =
    // 960 and 1080 / 2 = 540.
    root->transform().makeRect().setSize({1920, 1080});
    manager->CommonUIRoot = &root->transform();
    env->setGlobal("go", go);
    env->setGlobal("root", root);
    env->run("M = Kvrn.UI.UIManager", "test");
  }
  Value run(const std::string& code) { return runScript(code, env); }
  // Makes a component known to the scripts as `widget`. A later call replaces the former one.
  Value widget(Component* component) {
    env->setGlobal("widget", component);
    return component;
  }
};

TEST_F(SettersTest, TextAnchorsChangeSides) {
  // The anchors run in rows of three. With true, 0 at the start of its row moves to 2 at the end;
  // with false, 5 at the end moves to 3 at the start; 4 in the middle stays.
  EXPECT_EQ(run("return M.GetTextAnchor(0, true)").integer(), 2);
  EXPECT_EQ(run("return M.GetTextAnchor(5, false)").integer(), 3);
  EXPECT_EQ(run("return M.GetTextAnchor(4, true)").integer(), 4);
  // 9 and -1 lie just outside the valid range of 0 to 8.
  EXPECT_ANY_THROW(run("M.GetTextAnchor(9, false)"));
  EXPECT_ANY_THROW(run("M.GetTextAnchor(-1, false)"));
}

TEST_F(SettersTest, RectanglesStayWhereTheyAre) {
  RectTransform& rect = go->transform().makeRect();
  const Vec3 before = rect.position();
  run("M.Motor_SetRectAnchor(go, 3)");
  // The anchor moves to a corner, so the offset from it grows to half the parent's size while the
  // world position stays the same.
  EXPECT_EQ(rect.anchoredPosition(), Vec2(960, 540));
  EXPECT_EQ(rect.position(), before);
  // -1 leaves the rectangle alone without a word, whereas 9 is logged as unsupported.
  run("M.Motor_SetRectAnchor(go, -1)");
  EXPECT_EQ(rect.anchoredPosition(), Vec2(960, 540));
  run("M.Motor_SetRectAnchor(go, 9)");
  log.expect("this anchor not support");

  run("M.NormalizeRectTransform(go)");
  EXPECT_EQ(rect.size(), Vec2(1920, 1080));
  // The manager's object was never given a rectangle, so the call can only log.
  run("M.NormalizeRectTransform(Kvrn.UI.UIManager.instance)");
  log.expect("recttransfomr is null");
}

TEST_F(SettersTest, MissingTargetsAreTold) {
  struct Case {
    const char *call, *line;
  };
  // Some calls get nil; others get `go`, which here is a bare object without a rectangle, graphic
  // or other component.
  for (auto [call, line] : std::initializer_list<Case>{
           {"Motor_SetTextAlignment(nil, 0)", "!!! Motor_SetTextAlignment text == null"},
           {"Motor_SetLocalScale(nil)", "obj is null"},
           {"Motor_AddKeyframe(nil, 0, 0, 0, 0, 0, 0)", "curve is null"},
           {"Motor_GetUIWorldCorner(go)",
            "Motor_GetUIWorldCorner GetComponent RectTransform is null!"},
           {"Motor_ModifySkelanAnimationLst(go, nil)", "animationLst == null"},
           {"Motor_QGUISetGraphicAlpha(go, 1)", "Can't find Graphic"},
           {"Motor_QGUIAddTextComp(nil, 'x')", "parent is null "},
           {"Motor_AddAnimatorEndEvent(go, 'x', nil)", "Can't Add AnimatorEvent"},
           {"ChangeThemeViewAutoBuilder(go, 'x', 'owner')", "viewAutoBuilder is null"},
           {"Motor_QGUIInitText(go, 'x', 1)", "no font comp!!! Widget"},
           {"DestoryChooseColorModel(nil)", "DestoryChooseColorModel parent has been destoryed!"},
           {"Motor_QGUIModifyShadowColor(nil, Color(1, 0, 0, 1))",
            "GameObject in Motor_QGUIModifyShadowColor is null, please check!"},
           {"Motor_SetUIFxVisible(nil, true)",
            "ifx in Motor_SetUIFxVisible is null, please check your qkit"},
           {"Motor_QGUIImageClear(go)", "Can't find Image: Widget"},
       }) {
    run(std::string("M.") + call);
    // Checked inside the loop, so that a line is tied to the call that should have caused it.
    log.expect(line);
  }
  // These two accept nil; the script must run through without an error.
  run("M.Motor_SafeSetActive(nil, true) M.Motor_SetFxRefActive_Child(nil, true)");
}

TEST_F(SettersTest, CurvesGrowInTheScriptsHands) {
  // The curve is made by the script and changed by the native method, so the keys must land in the
  // script's own curve and not in a copy of it.
  run("curve = Curve()  M.Motor_AddKeyframe(curve, 0, 1, 0, 0, 0, 0)");
  run("M.Motor_AddKeyframe(curve, 1, 3, 0, 0, 0, 0)");
  EXPECT_EQ(run("return #curve.keys").integer(), 2);
  EXPECT_EQ(run("return curve:evaluate(1)").number(), 3);
}

TEST_F(SettersTest, DropDownsTakeATable) {
  auto* dropDown = go->add<DropDown>();
  widget(dropDown);
  // Only the list part of the table counts: the entry under `name` is left out, and the number 2
  // becomes the text "2".
  run("M.Motor_QGUIDropdownSetOptions(widget, {'a', 2, 'c', name = 'x'})");
  ASSERT_EQ(dropDown->options().size(), 3u);
  EXPECT_EQ(dropDown->options()[1].text, "2");
  // Nil empties the list and does not keep the former options.
  run("M.Motor_QGUIDropdownSetOptions(widget, nil)");
  EXPECT_TRUE(dropDown->options().empty());
}

TEST_F(SettersTest, NewButtonsAreReadyForUse) {
  auto* button = cast<ScaleButton>(run("return M.Motor_QGUICreateButton(root, 'Ok')").object());
  ASSERT_NE(button, nullptr);
  EXPECT_EQ(button->transform().rect()->size(), Vec2(0));
  ASSERT_EQ(button->transform().childCount(), 1);
  RectTransform* pivot = button->transform().child(0)->rect();
  button->transform().rect()->setSize({200, 80});
  // The pivot is stretched over the button, so it follows a size that is set later. It is the part
  // that shrinks on a press, while the button's own rectangle keeps its size.
  EXPECT_EQ(pivot->size(), Vec2(200, 80));
  EXPECT_EQ(button->object().get<QGUISoundEffectUnit>()->SoundType, "ButtonClick_Common");

  // The press makes it smaller for half a second.
  button->onPointerDown(nullptr);
  clock.step(0.1);
  // 0.25 seconds have passed, half of the animation, where the pivot must be clearly smaller.
  // Another 0.5 seconds go beyond its end.
  clock.step(0.15);
  EXPECT_LT(pivot->localScale().x, 0.95f);
  clock.step(0.5);
  EXPECT_NEAR(pivot->localScale().x, 1, 0.01);

  auto* text = cast<Label>(run("return M.Motor_QGUIAddTextComp(root, 'Text')").object());
  ASSERT_NE(text, nullptr);
  EXPECT_FALSE(text->raycastTarget());
  // Adding the text must bring exactly one localising component, not a second one.
  EXPECT_EQ(text->object().getAll<LocalizeLayoutText>().size(), 1u);
}

TEST_F(SettersTest, SpecialButtonsFitTheirTexts) {
  // Sprite loading is replaced by an empty function, so the button can be set up without any
  // sprite being requested.
  hotfix<& UIManager::Motor_QGUIImageLoadSpriteNew> = [](Object*, const std::string&, const Value&,
                                                         const Callback<void(bool)>&) {};
  auto part = [&](const char* name) {
    SceneObject* object = SceneObject::create(name, &go->transform());
    object->transform().makeRect();
    return object;
  };
  const Ref<Font> font = makeFixedFont();
  // The object is off while the button's fields are being filled, and goes on only when its
  // rectangle, images and texts are all in place.
  go->setActive(false);
  root->add<Canvas>();
  auto* button = go->add<SpecialButtonAdaptedCentered>();
  button->SelfRect = &go->transform().makeRect();
  button->BtnImg = part("Picture")->add<Image>();
  button->Icon = part("Icon")->add<Image>();
  for (const char* name : {"First", "Second"}) {
    auto* text = part(name)->add<Label>();
    text->setFont(font);
    text->object().add<LocalizeFont>();
    text->object().add<OutlineOpt>();
    button->TextComps.emplace_back(text);
  }
  go->setActive(true);
  run("M.Motor_SetSpecialButton(go, 'owner', 'button', 400, 'Main', 30, 2, '#FF0000', '', 0, 0,"
      "                         'A rather long text', 'and one more')");
  clock.step(0.1);
  float width = 0;
  for (auto& text : button->TextComps) {
    // At size 30 the two texts do not fit into a button 400 wide, so the fonts must have been made
    // smaller.
    EXPECT_LT(text->fontSize(), 30);
    EXPECT_EQ(text->object().get<OutlineOpt>()->effectWidth(), 2);
    width += text->preferredWidth();
  }
  // A lower bound as well, so that texts shrunk to almost nothing do not pass.
  EXPECT_GT(width, 100);
  // The texts together must stay below 400 - 40 - 20 = 340.
  EXPECT_LT(width, 400 - 2 * 20 - 20);
  EXPECT_FALSE(button->Icon->object().activeSelf());
}

TEST_F(SettersTest, TreesHangTogether) {
  auto* tree = go->add<AutoTreeLayoutGroup>();
  go->transform().makeRect();
  tree->TemplateGo = SceneObject::create("Node");
  tree->TemplateGo->transform().makeRect();
  // NextChildId names the node an item hangs below: 2 and 3 hang below 1. Item 4 points to 77,
  // which does not exist, and item 5 has the ID 0; both are left out, which leaves three children.
  run(R"(M.Motor_SetAutoTreeLayoutData(go, {
    {Index = 1, ID = 1, NextChildId = 0}, {Index = 2, ID = 2, NextChildId = 1},
    {Index = 3, ID = 3, NextChildId = 1}, {Index = 4, ID = 4, NextChildId = 77},
    {Index = 5, ID = 0, NextChildId = 0}}))");
  ASSERT_EQ(go->transform().childCount(), 3);
  auto place = [&](const char* name) {
    return go->transform().find(name)->rect()->anchoredPosition();
  };
  EXPECT_EQ(place("Item1"), Vec2(0, 0));
  // Two leaves of 278 side by side are 556 wide. Centred below their parent at 0, their middles
  // lie 139 to the left and to the right.
  EXPECT_EQ(place("Item2"), Vec2(-139, -194));  // leaves are 248 + 2 x 15 wide
  EXPECT_EQ(place("Item3"), Vec2(139, -194));

  // A node without NextChildId and two nodes with the same ID are refused. The three children from
  // before must survive, so the data has to be checked before the old tree is taken down.
  EXPECT_ANY_THROW(run("M.Motor_SetAutoTreeLayoutData(go, {{Index = 1, ID = 1}})"));
  EXPECT_ANY_THROW(run(R"(M.Motor_SetAutoTreeLayoutData(go, {
    {Index = 1, ID = 1, NextChildId = 0}, {Index = 2, ID = 1, NextChildId = 0}}))"));
  EXPECT_EQ(go->transform().childCount(), 3);
}

TEST_F(SettersTest, ColorsComeAsTexts) {
  auto* text = go->add<Label>();
  widget(go->add<Outline>());
  run("M.Motor_QGUIModifyTextColor(widget, '#FF000080')");  // any component of the object
  EXPECT_EQ(text->color().r, 1);
  // The alpha 80 is hexadecimal: 128 / 255 is about 0.502.
  EXPECT_NEAR(text->color().a, 0.5, 0.01);
  run("M.Motor_QGUIModifyTextColor(go, 'no colour')");
  log.expect("TryParseHtmlString failed!!!!no colour");
  // A text that cannot be parsed leaves the colour as it was.
  EXPECT_EQ(text->color().r, 1);
  run("M.Motor_QGUIModifyTextFontStyle(go, true, true)");
  EXPECT_EQ(text->fontStyle(), 3);
}

TEST_F(SettersTest, OutlinesAreAddedOnce) {
  // `kinds` lists the expected modifiers in component order, with a "-" after those that are
  // disabled.
  struct Case {
    const char *type, *kinds;
  };
  for (auto [type, kinds] :
       std::initializer_list<Case>{{"strokeIsOutside", "OutlineOptShadow- OutlineOpt "},
                                   {"shadowIsOutside", "OutlineOpt OutlineOptShadow- "},
                                   {"", "OutlineOptShadow- OutlineOpt OutlineOptShadow- "}}) {
    SceneObject* object = SceneObject::create("Text");
    // The second round repeats the same call and must find the same list, so nothing is added
    // twice.
    for (int times : {1, 2}) {
      UIManager::Motor_QGUIModifyTextOutLine(object, type);
      std::string found;
      for (auto* effect : object->getAll<MeshModifier>()) {
        found += std::string(effect->classInfo().name()) + (effect->enabled() ? " " : "- ");
      }
      EXPECT_EQ(found, kinds) << times;
    }
    UIManager::Motor_QGUIModifyShadowColor(object, kWhite);
    // One call has to colour each Shadow on the object, not only the first.
    for (auto* shadow : object->getAll<Shadow>()) EXPECT_EQ(shadow->effectColor(), kWhite);
  }
}

TEST_F(SettersTest, LightsFollowWidgets) {
  RectTransform& rect = go->transform().makeRect();
  rect.setAnchoredPosition({30, 40});
  // Makes room for four lights, so the valid indices are 0 to 3.
  run("M.Motor_ConstructVectors(4)");
  run("M.Motor_SetLotteryPointlight(go, 2, 5, 6, 1)");
  run("M.Motor_SetLotteryPointlight(go, 0, 7, 8, 0)");
  auto lights = [] { return globalShaderValues.vectors("_LotteryPointLights"); };
  // The position comes from the widget, with the last argument added to y: 40 + 1 = 41. The 5 and
  // 6 fill the other two components.
  EXPECT_EQ(lights().at(2), Vec4(30, 41, 5, 6));
  EXPECT_EQ(lights().at(0), Vec4(30, 40, 7, 8));
  run("M.Motor_SetLotteryPointlightWithReset(go, 1, 1, 1, 0)");
  // The variant with reset clears the other lights before it sets its own.
  EXPECT_EQ(lights().at(2), Vec4(0));
  for (const char* wrong :
       {"M.Motor_SetLotteryPointlight(go, 4, 1, 1, 0)",
        "M.Motor_SetLotteryPointlightWithReset(go, -1, 1, 1, 0)", "M.Motor_ConstructVectors(-1)"}) {
    EXPECT_ANY_THROW(run(wrong)) << wrong;
  }
  // The refused calls, among them a new size of -1, must leave the array as it was.
  EXPECT_EQ(lights().at(1), Vec4(30, 40, 1, 1));
}

TEST_F(SettersTest, EffectsTakeRequestsBeforeTheyAreThere) {
  auto handle = make<CFX>();
  auto* effect = go->add<CUIFx>();
  handle->m_FX = effect;
  env->setGlobal("fx", handle);
  run("M.Motor_SetUIFxPosition(fx, 5)");
  // In Lua 0/0 is NaN, which leaves that coordinate alone: x stays 5 from the call before, and
  // only y becomes 7.
  run("M.Motor_SetUIFxPosition(fx, 0/0, 7)");
  run("M.Motor_SetUIFxVisible(fx, false)");
  EXPECT_FALSE(run("return M.Motor_GetUIFxVisible(fx)").boolean());
  HeldLoads loads;
  // Position and visibility were set before there was anything to move or hide. They are kept and
  // applied to the effect once it has loaded.
  effect->LoadFx("sparks", 0, 1, 1, 1, true, true);
  loads.of("sparks").Resolve(SceneObject::createTemplate("Sparks"));
  SceneObject* loaded = &go->transform().child(0)->object();
  EXPECT_EQ(loaded->transform().localPosition(), Vec3(5, 7, 1));
  EXPECT_FALSE(loaded->activeSelf());
  run("M.Motor_SetUIFxVisible(fx, true)");
  EXPECT_TRUE(loaded->activeSelf());
}

TEST_F(SettersTest, ClicksCanBeSent) {
  int clicks = 0;
  widget(go->add<Button>());
  go->get<Button>()->click->add([&] { ++clicks; });
  // The click on nil is ignored, so the count ends at 1.
  run("M.Motor_QGUIClickGameObject(go)  M.Motor_QGUIClickGameObject(nil)");
  EXPECT_EQ(clicks, 1);
  // A component is accepted in place of its object, which is then switched off.
  run("M.Motor_SafeSetActive(widget, false)");
  EXPECT_FALSE(go->activeSelf());
}

}  // namespace
}  // namespace kvrn
