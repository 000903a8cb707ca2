/*
 * Tries out the components that testers hang on objects: one that logs what a tap hits, one that
 * hides test objects, one that switches windows by key and a demo of tweens, as well as the camera
 * helpers. The tests build small scenes from scratch, feed touches, keys and time through the
 * fixture, and then look at the log or at the state of the objects. Where a component needs
 * fields, its host stays inactive until they are filled.
 */
#include "qa/test_components.h"

#include "engine/device/input.h"
#include "engine/frame/ease.h"
#include "engine/render/renderer.h"
#include "engine/render/supplied_effects.h"
#include "engine/widgets/control.h"
#include "fx/scene/main_camera.h"
#include "ui/controls/window_fixture.h"

namespace kvrn {
namespace {

using testing::AllOf;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;

// lines() and press() serve the tests below; lines() empties the log, so a second call sees just
// what came after the first.
struct TestersTest : TouchedWindow {
  std::vector<std::string> lines() {
    std::vector<std::string> lines;
    for (const std::string& line : log.take()) {
      const size_t date = line.find("2024-03-01 ");  // then comes the time
      // Cuts the stamp and whatever stands before it: ten characters of date, a blank, eight of
      // time and a blank make 20. Lines without a stamp stay whole.
      lines.push_back(date == line.npos ? line : line.substr(date + 20));
    }
    return lines;
  }
  // A frame passes with the key down and one with it up, so the next press counts as a new one.
  void press(Key key) {
    Input::feedKey(key, true);
    clock.step(0.02);
    Input::feedKey(key, false);
    clock.step(0.02);
  }
};

TEST_F(TestersTest, ClicksAreLogged) {
  SceneObject* button = picture("Button");
  button->add<ClickEventTester>();
  button->add<Button>();
  auto* box = SceneObject::create("Box");
  box->add<BoxCollider>();
  auto* camera = SceneObject::create("Camera")->add<Camera>();
  camera->isMain = true;
  // The box lies at the origin, and the camera looks at it from in front, so a tap in the middle
  // of the screen can hit it once no button is in the way.
  camera->transform().setPosition({0, 0, -10});

  // The button covers the box here, and the tap must be told as one on the UI.
  tap({300, 300});
  EXPECT_THAT(lines(), AllOf(Contains("OnPointerDown ------- Begin"), Contains("Window/Button/"),
                             Contains("OnPointerClick ------- End"),
                             Contains(testing::MatchesRegex("Click UI:.*, name:Button"))));
  // Beside it lies the scene.
  button->transform().rect()->setAnchoredPosition({250, 250});
  tap({300, 300});
  EXPECT_THAT(lines(), Contains(testing::MatchesRegex("Click Object:.*, name:Box")));
  ASSERT_TRUE(button->get<ClickEventTester>()->m_ObjHit);
  // The box has sides of 1, so its front face, which the ray from z = -10 meets first, is at -0.5.
  EXPECT_FLOAT_EQ(button->get<ClickEventTester>()->m_ObjHit->point.z, -0.5f);
  // Here there is neither the button nor the box.
  tap({20, 20});
  EXPECT_THAT(lines(), Contains(HasSubstr("Click Null")));
}

TEST_F(TestersTest, TestObjectsAreThereWhileTheyAreWanted) {
  auto* object = SceneObject::create("Test");
  object->add<CommonCompTester>();
  EXPECT_FALSE(object->isActive());
  // While testing is off the object hides itself again as soon as someone shows it. The switch
  // reaches it although it is inactive at that time.
  object->setActive(true);
  EXPECT_FALSE(object->isActive());
  CommonCompTester::SetCommonTestEnable(true);
  EXPECT_TRUE(object->isActive());
  CommonCompTester::SetCommonTestEnable(false);
  EXPECT_FALSE(object->isActive());
}

TEST_F(TestersTest, TheSpaceBarSwitchesWindows) {
  auto* host = SceneObject::create("Host");
  // The component must not wake before its windows are in the array, so the host is inactive until
  // then.
  host->setActive(false);
  auto* windows = host->add<SwitchWnd>();
  for (int i = 0; i < 3; ++i) {
    windows->WndArray.emplace_back(SceneObject::create());
    windows->WndArray[i]->setActive(i == 1);
  }
  host->setActive(true);
  auto shown = [&] {
    std::string shown;
    for (auto& window : windows->WndArray) shown += window->isActive() ? '1' : '0';
    return shown;
  };
  clock.step(0.02);
  // The second window was active at the start and remains so. Each press moves on by one, and
  // after the last comes the first.
  EXPECT_EQ(shown(), "010");
  press(Key::Space);
  EXPECT_EQ(shown(), "001");
  press(Key::Space);
  EXPECT_EQ(shown(), "100");
}

TEST_F(TestersTest, TheTweenDemoMoves) {
  auto* host = SceneObject::create("Demo");
  host->setActive(false);
  auto* demo = host->add<TweenKitDemo>();
  auto* flyer = SceneObject::create("Flyer");
  auto* body = SceneObject::create("Body");
  // The demo changes this material's colours and texture offset, so both colours start white to
  // make the change visible.
  auto material = make<Material>(Shader::find("UI/Default"));
  material->setColor("_Color", kWhite);
  material->setColor("_EmissionColor", kWhite);
  body->add<MeshRenderer>()->setMaterial(material);
  demo->target = &flyer->transform();
  demo->targetMat = body;
  demo->toColorMat = {0, 0, 0, 1};
  host->setActive(true);
  // Two short frames let the tweens begin before the long step moves them.
  clock.step(0.01);
  clock.step(0.01);
  clock.step(2.5);
  // Reads the renderer's own material, where the demo makes its changes, rather than the one that
  // was handed over.
  Material* own = body->get<MeshRenderer>()->ownMaterial();
  EXPECT_GT(flyer->transform().localPosition().y, 1);
  EXPECT_LT(own->color("_Color").r, 0.8f);
  EXPECT_LT(own->color("_EmissionColor").a, 0.8f);
  EXPECT_NEAR(own->textureOffset("_MainTex").x, 0.5f, 0.02f);
  clock.step(10, 2);
  // Another 20 s don't finish the colour tween.
  EXPECT_TRUE(demo->colorTween->isAlive());
}

TEST_F(TestersTest, WithoutAMaterialTheTargetFliesOn) {
  auto* flyer = SceneObject::create("Flyer");
  // The first round has a renderer without a material, the second no object at all. Both are
  // logged the same way, and the flight goes on regardless.
  for (SceneObject* body : {SceneObject::create("Body"), static_cast<SceneObject*>(nullptr)}) {
    if (body) body->add<MeshRenderer>();
    auto* host = SceneObject::create("Demo");
    host->setActive(false);
    auto* demo = host->add<TweenKitDemo>();
    demo->target = &flyer->transform();
    demo->targetMat = body;
    host->setActive(true);
    clock.step(2.5, 2);
    log.expect("targetMat shows no material");
    EXPECT_GT(flyer->transform().localPosition().y, 1);
  }
}

TEST_F(TestersTest, HelpersOfTheMainCamera) {
  // At this point there is no main camera, and at the next call the camera has no AntiAliasing
  // yet. Neither call may fail.
  TestUtilities::SwitchTurnOnOffFXAA(true);  // without any
  auto* camera = SceneObject::create("MainCamera");
  camera->add<Camera>();
  camera->add<CMainCamera>();
  TestUtilities::SwitchStandardFXAA(true);
  auto* effect = camera->add<AntiAliasing>();
  TestUtilities::SwitchTurnOnOffFXAA(false);
  TestUtilities::SwitchStandardFXAA(false);
  EXPECT_FALSE(effect->enabled());
  // The two helpers act on separate fields: one on whether the effect is enabled, the other on its
  // "standard" flag.
  EXPECT_FALSE(effect->standard);
}

}  // namespace
}  // namespace kvrn
