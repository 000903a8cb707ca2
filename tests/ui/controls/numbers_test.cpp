// Numbers, times and dots in texts.
#include <gmock/gmock.h>

#include "core/script/lua_host_manager.h"
#include "engine/canvas/canvas.h"
#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "engine/render/material.h"
#include "support/captured_log.h"
#include "support/test_clock.h"
#include "ui/controls/count_down_timer.h"
#include "ui/controls/live_texts.h"
#include "ui/controls/number_counters.h"
#include "ui/controls/number_effects.h"
#include "ui/motion/ui_animation.h"

namespace kvrn {
namespace {

using testing::ElementsAre;

// Nothing here waits for real time: each test moves the clock itself, in seconds. Several controls
// are added to the very object that holds the label and write to it without being handed it.
struct NumbersTest : testing::Test {
  TestClock clock;
  CapturedLog log;
  SceneObject* root = SceneObject::create("Root");
  SceneObject* object = SceneObject::create("Text", &root->transform());
  Label* label = object->add<Label>();

  NumbersTest() { root->add<Canvas>(); }
};

TEST_F(NumbersTest, CountWithinTheirEnds) {
  auto* counter = object->add<QGUINumJump>();
  constexpr int kLow = std::numeric_limits<int>::min(), kHigh = std::numeric_limits<int>::max();
  // The distance between these ends, 2^32 - 1, does not fit into an int. Halfway lies -0.5, which
  // is shown as 0 once the fraction is cut off.
  counter->Play(kLow, kHigh, 1, "", {});
  clock.step(0.5);
  EXPECT_EQ(label->text(), "0");
  // Without a duration it is there at once, and the end may start the next one.
  int ends = 0;
  // This takes over from the count above, which is only half done. D3 pads 8 to 008.
  counter->Play(3, 8, 0, "{0:D3}", [&] {
    ++ends;
    // Started from within the counter's own end callback: if the counter switched itself off after
    // that call, this count would stand still. The format lacks its closing brace, so the log
    // hears of it once, not for each number, and plain numbers are shown.
    counter->Play(0, 10, 1, "{0", [&] { ++ends; });
  });
  clock.step(0.25);
  EXPECT_EQ(label->text(), "008");
  clock.step(0.5);
  log.expect("FormatError");  // once
  clock.step(0.25);
  // The step that showed 008 does not count for the new run, which is now 0.5 + 0.25 = 0.75
  // seconds old: 7.5 of 10, cut to 7.
  EXPECT_EQ(label->text(), "7");
  clock.step(0.5);
  EXPECT_EQ(ends, 2);
  EXPECT_FALSE(counter->enabled());
}

TEST_F(NumbersTest, JumpsEndOnce) {
  SceneObject* digits = SceneObject::create("Digits", &root->transform());
  for (int i = 0; i < 2; ++i) SceneObject::create("Digit", &digits->transform())->add<Image>();
  auto* counter = digits->add<NumJumpChange>();
  std::vector<int> told;
  int ends = 0;
  counter->StartUpdateNum(
      1, 20, 2, [&](int number) { told.push_back(number); }, [&] { ++ends; });
  // The start value is told too. After a quarter of the two seconds comes 1 + 19 * 0.25 = 5.75,
  // cut to 5.
  clock.step(0.5);
  // The jump calls the end callback, but the number callback does not hear of 20. The five steps
  // that follow reach past the two seconds, where a run left going would end a second time.
  counter->JumpToEnd(true);
  clock.step(0.5, 5);
  EXPECT_THAT(told, ElementsAre(1, 5));
  EXPECT_EQ(ends, 1);
  EXPECT_TRUE(digits->transform().child(1)->object().activeSelf());
  counter->UpdateNumView(0);
  EXPECT_FALSE(digits->transform().child(0)->object().activeSelf());
  // The highest digit comes first, and a zero within the number is kept.
  EXPECT_THAT(counter->GetNumLst(705), ElementsAre(7, 0, 5));
}

TEST_F(NumbersTest, KeepWhatTheyAreToldBeforeTheyAreShown) {
  // Tells a counter something while its object is inactive, then activates it and counts the
  // images still shown. Each child stands for one digit, so 42 leaves two of three.
  auto shown = [&](const std::function<void(NumJumpChange&)>& tell) {
    SceneObject* digits = SceneObject::create("Digits", &root->transform());
    digits->setActive(false);
    for (int i = 0; i < 3; ++i) SceneObject::create("Digit", &digits->transform())->add<Image>();
    auto* counter = digits->add<NumJumpChange>();
    tell(*counter);
    digits->setActive(true);
    clock.step(0.5, 2);
    return std::ssize(digits->getAllBelow<Image>());
  };
  EXPECT_EQ(shown([](NumJumpChange& counter) { counter.UpdateNumView(42); }), 2);
  EXPECT_EQ(shown([](NumJumpChange& counter) { counter.StartUpdateNum(1, 7, 0.7f, {}, {}); }), 1);
}

TEST_F(NumbersTest, RiseOneByOne) {
  auto* effect = SceneObject::create("Effect")->add<NumAddEffect>();
  LuaHostManager::CreateLuaEnv();
  LuaHostManager::m_LuaEnv->run("ends = 0 function done() ends = ends + 1 end", "test");
  auto ends = [] { return LuaHostManager::m_LuaEnv->global("ends").integer(); };
  const ScriptFunction done(LuaHostManager::m_LuaEnv->global("done").callable());
  object->transform().setLocalPosition({0, 10, 0});
  // The values come one after the other from start to start + add, upwards or downwards. Numbers
  // above zero get a plus sign, zero gets none.
  for (auto& [start, add, texts] :
       {std::tuple{0, 2, std::vector{"0", "+1", "+2"}}, {1, -2, std::vector{"+1", "0", "-1"}}}) {
    effect->Play(object, start, add, done);
    std::vector<std::string> seen;
    for (int i = 0; i < 3; ++i) {
      seen.push_back(label->text());
      clock.step(0.04);
      // After 0.04 seconds the text is more than one unit above its place at 10. After 0.08 the
      // next value has begun or, behind the third, the text is back.
      EXPECT_GT(object->transform().localPosition().y, 11);
      clock.step(0.04);
    }
    EXPECT_THAT(seen, ElementsAre(texts[0], texts[1], texts[2]));
    EXPECT_EQ(object->transform().localPosition().y, 10);
  }
  EXPECT_EQ(ends(), 2);
  // One that is broken off leaves the text where it belongs.
  effect->Play(object, 0, 5, done);
  clock.step(0.04);
  // Adding nothing calls nobody, yet it ends the run before it and puts the text back at once. The
  // 0.8 seconds below would be enough for all six values from 0 to 5, so a run still going would
  // raise the count of ends.
  effect->Play(object, 0, 0, done);
  EXPECT_EQ(object->transform().localPosition().y, 10);
  clock.step(0.04, 20);
  EXPECT_EQ(ends(), 2);
  LuaHostManager::DisposeLuaEnv();
}

TEST_F(NumbersTest, SumsAreWrittenByTheScripts) {
  auto* scroll = object->add<NumberScroll>();
  EXPECT_EQ(scroll->GetMoneyAfterFormatStr(1500), "1500");
  LuaHostManager::CreateLuaEnv();
  LuaHostManager::m_LuaEnv->run(R"(
    function GetMoneyAfterFormatStr(n) return n / 1000 .. 'K' end
    function FormatMoneyNumber(n) if n > 9 then return '>9' end end
  )",
                                "test");
  EXPECT_EQ(scroll->GetMoneyAfterFormatStr(1500), "1.5K");
  scroll->ShowThousandSeparator = true;
  // With the separator on, FormatMoneyNumber is asked first. For 5 it returns nothing, and
  // GetMoneyAfterFormatStr steps in with 5 / 1000.
  EXPECT_EQ(scroll->GetMoneyAfterFormatStr(1500), ">9");
  EXPECT_EQ(scroll->GetMoneyAfterFormatStr(5), "0.005K");
  // With both switches off the scripts are left out although they are still loaded: a quarter of
  // the way reads 25, not 0.025K.
  scroll->ShowThousandSeparator = scroll->FormatMoneyString = false;
  scroll->StartScroll(0, 100, 1);
  clock.step(0.25);
  EXPECT_EQ(label->text(), "25");
  // Now 1.15 seconds into a scroll of one second, the text stays at its end instead of running on
  // to 115.
  clock.step(0.9);
  EXPECT_EQ(label->text(), "100");
  clock.step(0.1);
  EXPECT_FALSE(scroll->IsScrolling());
  LuaHostManager::DisposeLuaEnv();
}

TEST_F(NumbersTest, TimesRunDown) {
  // Fractions are cut, so 59.9 stays below a minute. Hours appear once there are some, as in 3661
  // = 3600 + 60 + 1, and times below zero count as zero.
  for (auto [seconds, text] : {std::pair{59.9f, "00:59"},
                               {61, "01:01"},
                               {3661, "01:01:01"},
                               {-1, "00:00"},
                               {0, "00:00"}}) {
    EXPECT_EQ(CountDownTimer::GetStandardTimeString(seconds), text);
  }
  auto* timer = object->add<CountDownTimer>();
  int ends = 0;
  // The end callback starts the same timer anew. In steps of 0.6 the first second is over at 1.2.
  // The second countdown, begun there, is 0.6 old at 1.8 and ends at 2.4.
  timer->StartCountDown(1, [&] { timer->StartCountDown(1, [&] { ++ends; }); });
  clock.step(0.6, 3);
  EXPECT_EQ(ends, 0);
  clock.step(0.6, 3);
  EXPECT_EQ(ends, 1);
  timer->StartCountDown(1, {});
  timer->StartCountDown(3, [&] { ++ends; });  // takes its place
  clock.step(0.6, 3);
  EXPECT_EQ(ends, 1);

  object->setActive(false);
  timer->StartCountDown(1, [] {});
  object->setActive(true);
  EXPECT_EQ(label->text(), "00:01") << "it waits until it is shown";

  auto* simple = object->add<SimpleCountdownTime>();
  // The parts without a label are passed over. 90000 / 3600 is 25, so hours run on past a day.
  simple->_txtHour = label;
  simple->SetTextSeconds(90000);
  EXPECT_EQ(label->text(), "25");
  simple->_txtMinute = label;
  // 3725 seconds are 1 hour, 2 minutes and 5 seconds. Both parts now share one label, and 02
  // remains because the minutes are written after the hours.
  simple->SetTextSeconds(3725);
  EXPECT_EQ(label->text(), "02");
}

TEST_F(NumbersTest, DotsWait) {
  auto* typer = object->add<SimpleTextTyper>();
  auto texts = [&](bool loop, float duration) {
    typer->StartTyperEffect(loop, duration);
    std::vector<std::string> seen;
    for (int i = 0; i < 4; ++i) {
      // The shorter first step puts the samples at 0.25, 0.75, 1.25 and 1.75, between the changes
      // of the dots and not on them.
      clock.step(i ? 0.5 : 0.25);
      seen.push_back(label->text());
    }
    return seen;
  };
  EXPECT_THAT(texts(false, 0.5f), ElementsAre(".", "..", "...", "..."));
  EXPECT_THAT(texts(true, 0.5f), ElementsAre(".", "..", "...", "."));
  EXPECT_THAT(texts(true, 0), ElementsAre("...", "...", "...", "..."));
  object->setActive(false);
  EXPECT_EQ(label->text(), "");
}

TEST_F(NumbersTest, VoicesMoveTheirOwnMaterial) {
  SceneObject* meter = SceneObject::create("Meter", &root->transform());
  auto* image = meter->add<Image>();
  const Ref<Material> material = make<Material>();
  image->setMaterial(material);
  auto* energy = meter->add<VoiceEnergyImg>();
  energy->SetEnergy(1, 1);
  clock.step(0.5);
  energy->SetEnergy(0, 0.1f);
  clock.step(0.2, 2);
  EXPECT_EQ(material->number("_Energy"), 0);
}

// Every callback, and what it may do to the one that calls it.
TEST_F(NumbersTest, CallbacksMayEndOrRestartTheirCaller) {
  using Act = std::function<void()>;
  // Each entry starts one control and has `act` run from one of its callbacks. Thanks to getOrAdd,
  // a restart meets the component that is just calling.
  const std::function<void(SceneObject&, const Act&)> starts[] = {
      [](SceneObject& object, const Act& act) {
        object.getOrAdd<QGUINumJump>()->Play(0, 3, 0.1f, "", act);
      },
      [](SceneObject& object, const Act& act) {
        object.getOrAdd<NumJumpChange>()->StartUpdateNum(1, 3, 0.1f, {}, act);
      },
      [](SceneObject& object, const Act& act) {
        object.getOrAdd<NumJumpChange>()->StartUpdateNum(1, 3, 0.1f, [=](int) { act(); }, {});
      },
      [](SceneObject& object, const Act& act) {
        object.getOrAdd<CountDownTimer>()->StartCountDown(0.1f, act);
      },
      [](SceneObject& object, const Act& act) {
        UIAnimation* move = UIAnimation::PositionX(object.transform().rect(), 9, 0.1f);
        move->OnAnimationFinished->add([=](SceneObject*) { act(); });
        move->Play();
      },
  };
  for (auto& start : starts) {
    for (int act = 0; act < 5; ++act) {
      const Ref<SceneObject> parent = SceneObject::create("Parent", &root->transform());
      const Ref<SceneObject> child = SceneObject::create("Child", &parent->transform());
      child->add<Label>();
      int calls = 0;
      start(*child, [&, act] {
        // Only the first call acts, since a callback told of each number comes more than once.
        if (++calls > 1) return;
        // The child goes while a callback of its own component is still running, so that component
        // must not touch itself once the call returns.
        if (act == 0) destroyNow(child);
        if (act == 1) destroy(parent);
        if (act == 2) parent->setActive(false);
        if (act == 3) start(*child, [&] { ++calls; });
        if (act == 4) {
          for (Component* part : child->getAll<Component>()) {
            if (part != &child->transform()) destroy(part);
          }
        }
      });
      clock.step(0.06, 8);
      // A restart has to be heard as well, hence 2 for act 3. The 0.48 seconds above have room for
      // both runs of 0.1.
      EXPECT_GE(calls, act == 3 ? 2 : 1) << &start - starts << " " << act;
      destroy(parent);
    }
  }
}

}  // namespace
}  // namespace kvrn
