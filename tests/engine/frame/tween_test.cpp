/*
 * Checks tweens and sequences by stepping a test clock and looking at the value, the transform and
 * the order of the callbacks. run() makes a tween that writes into value, note() records its
 * start, completion and kill in texts, and object() makes a fresh transform to move. A frame that
 * is longer than a delay or a part carries the rest over into what follows, and many of the
 * numbers rest on that. Tests that expect plain proportions choose ease::Linear first, since the
 * default ease is curved.
 */
#include "engine/frame/tween.h"

#include <gtest/gtest.h>

#include "engine/frame/sequence.h"
#include "engine/frame/transform_tweens.h"
#include "engine/scene/renewal.h"
#include "support/captured_log.h"
#include "support/test_clock.h"

namespace engine {
namespace {

using Texts = std::vector<std::string>;

struct TweenTest : testing::Test {
  TestClock clock;
  Texts texts;
  float value = -1;

  Ref<Tween> run(float start, float end, float duration) {
    return tweenValue(start, end, duration, [this](float v) { value = v; });
  }
  // Notes the moments of a tween's life.
  void note(const std::string& name, const Ref<Tween>& tween) {
    tween->onStart([=, this] { texts.push_back(name + " starts"); });
    tween->onComplete([=, this] { texts.push_back(name + " completes"); });
    tween->onKill([=, this] { texts.push_back(name + " is killed"); });
  }
  Transform& object(Vec3 position = {}) {
    Transform& transform = SceneObject::create()->transform();
    transform.setLocalPosition(position);
    return transform;
  }
};

TEST_F(TweenTest, WaitsEasesAndCompletesOnce) {
  auto tween = run(0, 100, 2);
  tween->setDelay(1);
  note("it", tween);
  clock.step(0.1, 9);
  EXPECT_EQ(value, -1);
  clock.step(0.1);
  EXPECT_EQ(value, 0);
  clock.step(0.1, 5);
  // A quarter of the two seconds with the default ease: 1 - 0.75 * 0.75 = 0.4375, so 43.75 of 100.
  EXPECT_FLOAT_EQ(value, 43.75f);
  clock.step(0.1, 15);
  EXPECT_EQ(value, 100);
  clock.step(0.1, 5);
  EXPECT_EQ(texts, Texts({"it starts", "it completes", "it is killed"}));

  auto curved = run(0, 100, 2);
  curved->setDelay(1);
  curved->setEase(ease::InBounce);
  // The curve replaces the ease set before it. The single frame of 1.5 s covers the delay of 1 s
  // and a quarter of the way, hence 25.
  curved->setCurve(Curve::straight());
  clock.step(1.5);
  EXPECT_FLOAT_EQ(value, 25);
}

TEST_F(TweenTest, LoopsInThreeWays) {
  struct Case {
    LoopKind kind;
    std::vector<float> values;  // after each half round
  };
  // At the seam between two rounds Restart already shows the next one's start, 0, and just the
  // last round rests at 10. AddUp lets each round begin where the one before ended.
  const Case cases[] = {{LoopKind::Restart, {5, 0, 5, 0, 5, 10}},
                        {LoopKind::BackAndForth, {5, 10, 5, 0, 5, 10}},
                        {LoopKind::AddUp, {5, 10, 15, 20, 25, 30}}};
  for (auto& [kind, expected] : cases) {
    auto tween = run(0, 10, 1);
    tween->setEase(ease::Linear);
    tween->setLoops(3, kind);
    std::vector<float> values;
    for (int i = 0; i < 6; ++i) {
      clock.step(0.5);
      values.push_back(value);
    }
    EXPECT_EQ(values, expected);
    EXPECT_FALSE(tween->isAlive());
  }

  auto endless = run(0, 10, 1);
  endless->setLoops(-1);
  clock.step(1000);
  // A tween without a last round has no end to jump to, so complete() leaves it playing.
  endless->complete();
  EXPECT_FALSE(endless->isComplete());
  EXPECT_TRUE(endless->isPlaying());
}

// A move, a second one, a scale to nothing, and a callback that finds all of it done.
TEST_F(TweenTest, SequencesEndAlikeInLongAndShortFrames) {
  for (int frames : {1, 7, 100}) {
    Transform& card = object();
    Vec3 scaleAtLanding(-1), placeAtLanding;
    auto sequence = make<Sequence>();
    auto glide = tweenLocalPosition(card, {9, 9, 9}, 3.1f);
    // The parts lie at 0 to 2 s, 0 to 3.1 for glide, 3.1 to 4, 4 to 4.2 and 4.2 to 4.7, the
    // callback at 4.2. append() counts from the end of the longest part so far; otherwise glide
    // would overwrite the second move. In the single frame of 5 s all of this has to run in order
    // within one update.
    sequence->append(tweenLocalPosition(card, {10, 0, 0}, 2));
    sequence->join(glide);  // ends later and so has the last word
    sequence->append(tweenLocalPosition(card, {10, 5, 0}, 0.9f));
    sequence->append(tweenScale(card, Vec3(0), 0.2f));
    sequence->appendCallback([&] {
      scaleAtLanding = card.localScale();
      placeAtLanding = card.localPosition();
    });
    sequence->append(tweenScale(card, Vec3(2), 0.5f));
    clock.step(5. / frames, frames);
    EXPECT_EQ(scaleAtLanding, Vec3(0)) << frames;
    EXPECT_EQ(placeAtLanding, Vec3(10, 5, 0)) << frames;
    EXPECT_EQ(card.localScale(), Vec3(2)) << frames;
    EXPECT_FALSE(sequence->isAlive());
    EXPECT_FALSE(glide->isAlive());
  }
}

TEST_F(TweenTest, KillingWithAndWithoutTheEnd) {
  for (bool atEnd : {true, false}) {
    texts.clear();
    Transform& card = object();
    auto sequence = make<Sequence>();
    auto move = tweenLocalPosition(card, {10, 0, 0}, 2);
    note("sequence", sequence);
    note("move", move);
    sequence->append(move);
    sequence->appendCallback([this] { texts.push_back("landed"); });
    clock.step(0.5);
    const float place = card.localPosition().x;
    EXPECT_GT(place, 0);
    // With true the place jumps to 10 and the sequence completes, but neither the "landed"
    // callback nor the completion of its part is called. With false the card stays where it is. In
    // both cases the part is killed before the sequence.
    sequence->kill(atEnd);
    clock.step(5);
    EXPECT_EQ(card.localPosition().x, atEnd ? 10 : place);
    Texts expected = {"sequence starts", "move starts"};
    if (atEnd) expected.push_back("sequence completes");
    expected.insert(expected.end(), {"move is killed", "sequence is killed"});
    EXPECT_EQ(texts, expected);
  }
}

TEST_F(TweenTest, WaitsUntilPlayedOrTaken) {
  Transform& card = object();
  auto move = tweenLocalPosition(card, {10, 0, 0}, 1);
  move->pause();
  clock.step(0.1, 10);
  EXPECT_EQ(card.localPosition(), Vec3(0));
  card.setLocalPosition({8, 0, 0});
  completeTweens();  // only those that have been played
  EXPECT_EQ(card.localPosition(), Vec3(8, 0, 0));

  auto sequence = make<Sequence>();
  // Taking the paused move into a sequence sets it going, from the 8 it finds at its start. Its
  // own time scale and pause() no longer count: half a second leads to 9. The second append of the
  // same move and the null one add no length, or the sequence would still be alive after 1 s.
  sequence->append(move);
  sequence->append(move);
  sequence->append(nullptr);
  move->setEase(ease::Linear);
  move->setTimeScale(100);
  clock.step(0.5);
  EXPECT_EQ(card.localPosition(), Vec3(9, 0, 0));
  move->pause();
  clock.step(0.5);
  EXPECT_EQ(card.localPosition(), Vec3(10, 0, 0));
  EXPECT_FALSE(sequence->isAlive());
}

TEST_F(TweenTest, EndsQuietlyWithItsTarget) {
  CapturedLog log;
  Transform& card = object();
  note("move", tweenLocalPosition(card, {10, 0, 0}, 1));
  auto tied = run(0, 1, 1);
  // This tween writes to value, not to the card; its target alone makes it end with the card.
  tied->setTarget(&card);
  note("tied", tied);
  clock.step(0.5);
  destroy(&card.object());
  texts.clear();
  clock.step(0.1, 10);
  EXPECT_EQ(texts, Texts({"move is killed", "tied is killed"}));

  Transform& other = object();
  auto late = tweenScale(other, Vec3(2), 1);
  clock.step(0.5);
  destroyNow(&other.object());
  // No frame has passed since the object was destroyed, so rewind() itself has to cope with a
  // target that is gone.
  EXPECT_NO_THROW(late->rewind());
}

TEST_F(TweenTest, KillsAllOfATarget) {
  Transform &card = object(), &other = object();
  auto sequence = make<Sequence>();
  sequence->append(tweenScale(card, Vec3(5), 1));
  sequence->append(tweenLocalPosition(other, {3, 0, 0}, 1));
  tweenLocalPosition(card, {10, 0, 0}, 1);
  // Reaches into the sequence as well: the scale part goes, while the part for the other transform
  // still runs within the 2 s.
  killTweens(card);
  clock.step(2);
  EXPECT_EQ(card.localPosition(), Vec3(0));
  EXPECT_EQ(card.localScale(), Vec3(1));
  EXPECT_EQ(other.localPosition(), Vec3(3, 0, 0));
}

// A round may wait for the end of a way whose card has been given back and dealt again.
TEST_F(TweenTest, LeavesWhatHasBeenRenewed) {
  const Ref<SceneObject> source = SceneObject::createTemplate("Card");
  Transform& card = copy(source)->transform();
  note("the way", tweenLocalPosition(card, {8, 0, 0}, 1));
  auto sequence = make<Sequence>();
  sequence->append(tweenLocalRotation(card, {0, 90, 0}, 1));
  note("the turn", sequence);
  auto pulse = tweenScale(card, Vec3(3), 0.1);
  pulse->setLoops(-1);
  note("the pulse", pulse);
  clock.step(0.5);
  card.object().setActive(false);
  // From here the old tweens leave the card alone, though the transform is the same object. Those
  // with an end run out their time and complete, so code waiting for them goes on; the endless
  // pulse is killed, as its completion would not come.
  ASSERT_TRUE(renew(card.object(), *source));
  texts.push_back("the next use");
  card.object().setActive(true);
  tweenScale(card, Vec3(2), 1);
  clock.step(0.5, 2);
  EXPECT_EQ(card.localPosition(), Vec3(0));
  EXPECT_EQ(card.localEuler(), Vec3(0));
  EXPECT_EQ(card.localScale(), Vec3(2));
  EXPECT_EQ(texts, Texts({"the way starts", "the turn starts", "the pulse starts", "the next use",
                          "the pulse is killed", "the way completes", "the way is killed",
                          "the turn completes", "the turn is killed"}));
}

// A camera that goes near and far again with one tween.
TEST_F(TweenTest, PlaysBothWays) {
  Transform& camera = object({0, 0, -10});
  auto move = tweenPosition(camera, {0, 0, -2}, 1);
  move->setAutoKill(false);
  move->setEase(ease::Linear);
  move->setDelay(1);
  note("move", move);
  clock.step(3);
  EXPECT_EQ(camera.position().z, -2);
  // The way is 8 long, so a quarter of a second back leads from -2 to -4. The delay isn't repeated
  // when the direction changes, and arriving at the start calls no onComplete: the three
  // completions are the three arrivals at -2.
  move->playBackwards();
  clock.step(0.25);
  EXPECT_EQ(camera.position().z, -4);
  move->playForward();
  clock.step(0.25);
  EXPECT_EQ(camera.position().z, -2);
  move->playBackwards();
  clock.step(5);
  EXPECT_EQ(camera.position().z, -10);
  EXPECT_FALSE(move->isPlaying());
  move->playForward();
  clock.step(1);
  EXPECT_EQ(camera.position().z, -2);
  EXPECT_EQ(texts, Texts({"move starts", "move completes", "move completes", "move completes"}));
  // Unlike a change of direction, rewind() brings back the delay: 1 s of waiting, then half the
  // way, -10 + 4 = -6.
  move->rewind();
  EXPECT_EQ(camera.position().z, -10);
  move->play();
  clock.step(1.5);  // the delay again
  EXPECT_EQ(camera.position().z, -6);
}

TEST_F(TweenTest, SequencesLoopAndReturn) {
  Transform& card = object();
  auto sequence = make<Sequence>();
  auto linear = [&](Vec3 end) {
    auto move = tweenLocalPosition(card, end, 1);
    move->setEase(ease::Linear);
    return move;
  };
  sequence->append(linear({10, 0, 0}));
  sequence->appendCallback([this] { texts.push_back("half"); });
  sequence->append(linear({10, 10, 0}));
  // A round takes 2 s. At 2.5 s the second round runs backwards and stands at 1.5 s of the
  // sequence, (10, 5, 0); at 3.5 s it stands at 0.5 s, (5, 0, 0). The callback fires at 1 s and 5
  // s, not at 3 s on the way back.
  sequence->setLoops(3, LoopKind::BackAndForth);
  clock.step(2.5);
  EXPECT_EQ(card.localPosition(), Vec3(10, 5, 0));
  clock.step(1);
  EXPECT_EQ(card.localPosition(), Vec3(5, 0, 0));
  clock.step(2.5);
  EXPECT_EQ(card.localPosition(), Vec3(10, 10, 0));
  EXPECT_EQ(texts, Texts({"half", "half"}));
}

// Callbacks may do what they like to what is running.
TEST_F(TweenTest, SurvivesItsCallbacks) {
  CapturedLog log;
  auto killed = run(0, 1, 1);
  // Killing from onUpdate must keep away the completion that the same update would have brought.
  killed->onUpdate([&] { killed->kill(); });
  killed->onComplete([this] { texts.push_back("never"); });
  auto chain = run(0, 1, 1);
  chain->onComplete([&] {
    run(0, 50, 1)->setEase(ease::Linear);
    throw std::runtime_error("in a callback");
  });
  // An exception from a setter is logged and ends its tween, one from onComplete is logged too.
  // Neither stops the other tweens of the pass.
  auto failing = tweenValue(0.f, 1, 1, [](float) { throw std::runtime_error("in a setter"); });
  clock.step(1);
  EXPECT_FALSE(failing->isAlive());
  EXPECT_EQ(value, 1);
  clock.step(0.5);  // the one made inside the pass has waited for this one
  EXPECT_EQ(value, 25);
  EXPECT_EQ(texts, Texts());
  log.expect("in a callback");
  log.expect("in a setter");
}

// Whenever it is asked to be at its end, and by whom.
TEST_F(TweenTest, CompletesOnceWhenItsUpdateEndsIt) {
  for (double frame : {0.25, 1.}) {
    for (bool kills : {false, true}) {
      texts.clear();
      auto tween = run(0, 1, 1);
      note("it", tween);
      // With frames of 1 s the tween is at its end anyway when the callback asks for it, with 0.25
      // s it is sent there early.
      tween->onUpdate([&] { kills ? tween->kill(true) : tween->complete(); });
      clock.step(frame, 2);
      EXPECT_EQ(texts, Texts({"it starts", "it completes", "it is killed"})) << frame << kills;
      EXPECT_EQ(value, 1);
    }
  }
}

TEST_F(TweenTest, SequencesMayBeRewoundByTheirParts) {
  for (bool plays : {false, true}) {
    int calls = 0;
    auto sequence = make<Sequence>();
    sequence->append(run(0, 10, 1));
    sequence->appendCallback([&] {
      ++calls;
      // Rewinding from inside drops the rest of the frame: after 1 s of 5 the sequence is back at
      // 0, and the remaining 4 s are not played, or calls would exceed 1.
      sequence->rewind();
      if (plays) sequence->play();
    });
    sequence->append(run(10, 20, 1));
    sequence->setLoops(3);
    clock.step(5);
    EXPECT_EQ(calls, 1);
    EXPECT_EQ(value, 0);
    EXPECT_EQ(sequence->isPlaying(), plays);
    clock.step(5);
    EXPECT_EQ(calls, plays ? 2 : 1);
    // The callback refers to locals of this round, so the sequence must not outlive it.
    sequence->kill();
  }
}

TEST_F(TweenTest, DelayedPartsStartInTimeOrder) {
  auto sequence = make<Sequence>();
  for (auto [name, delay] : {std::pair("late", 1.f), {"early", 0.5f}}) {
    auto part = run(0, 1, 1);
    part->setDelay(delay);
    part->onStart([this, name = name] { texts.push_back(name); });
    // Both parts are inserted at 0, the later one first, so it is the delays of 0.5 and 1 that put
    // them in order within the single frame.
    sequence->insert(0, part);
  }
  clock.step(3);
  EXPECT_EQ(texts, Texts({"early", "late"}));
}

TEST_F(TweenTest, EndsWithAnyNumberOfRoundsWithoutLength) {
  auto sequence = make<Sequence>();
  int calls = 0;
  sequence->appendCallback([&] { ++calls; });
  // Rounds without length use up no time, so they all fall into one frame. The test asks for at
  // least 100 calls and an ended sequence, which leaves room for a limit on the rounds.
  sequence->setLoops(INT32_MAX);
  clock.step(0.1);
  EXPECT_GT(calls, 99);
  EXPECT_FALSE(sequence->isAlive());
}

void expectNear(Vec3 found, Vec3 expected, const char* what) {
  EXPECT_LT(glm::distance(found, expected), 1e-3f)
      << what << ": " << toText(found) << " instead of " << toText(expected);
}

TEST_F(TweenTest, TurnsInFourModes) {
  struct Case {
    RotateMode mode;
    Vec3 start, degrees, half, end;
  };
  const Case cases[] = {
      {RotateMode::Shortest, {0, 350, 0}, {0, 10, 0}, {0, 0, 0}, {0, 10, 0}},
      {RotateMode::Full, {0, 0, 0}, {0, 360, 0}, {0, 180, 0}, {0, 0, 0}},
      {RotateMode::AddAboutWorld, {90, 0, 0}, {0, 90, 0}, {90, 45, 0}, {90, 90, 0}},
      {RotateMode::AddAboutObject, {0, 90, 0}, {60, 0, 0}, {30, 90, 0}, {60, 90, 0}},
  };
  for (auto& c : cases) {
    Transform& wheel = object();
    wheel.setLocalEuler(c.start);
    tweenLocalRotation(wheel, c.degrees, 1, c.mode)->setEase(ease::Linear);
    // Compares a turned vector instead of angles, since one rotation has many sets of Euler
    // angles. The vector lies on no axis, so each of the turns moves it.
    auto at = [&] { return wheel.localRotation() * Vec3(1, 2, 3); };
    clock.step(0.5);
    expectNear(at(), fromEuler(c.half) * Vec3(1, 2, 3), "half way");
    clock.step(0.5);
    expectNear(at(), fromEuler(c.end) * Vec3(1, 2, 3), "at the end");
  }
}

TEST_F(TweenTest, FollowsPathsAtEvenSpeed) {
  struct Case {
    PathOptions options;
    std::vector<Vec3> points;
    Vec3 half, end;
  };
  // Each path begins at the object's place, the origin. The straight one is 1 + 3 long, so half
  // way is 2, at (1, 1, 0). For Bezier the first two points are controls: x is (3 * 4 + 4) / 8 = 2
  // and y is (3 * 4 + 3 * 4) / 8 = 3. Without points the object stays put.
  const Case cases[] = {
      {{PathKind::Straight}, {{1, 0, 0}, {1, 3, 0}}, {1, 1, 0}, {1, 3, 0}},
      {{.isClosed = true}, {{4, 0, 0}, {4, 4, 0}, {0, 4, 0}}, {4, 4, 0}, {0, 0, 0}},
      {{PathKind::CatmullRom}, {{2, 2, 0}, {4, 0, 0}}, {2, 2, 0}, {4, 0, 0}},
      {{PathKind::Bezier}, {{0, 4, 0}, {4, 4, 0}, {4, 0, 0}}, {2, 3, 0}, {4, 0, 0}},
      {{}, {}, {0, 0, 0}, {0, 0, 0}},
  };
  for (auto& c : cases) {
    Transform& bird = object();
    tweenLocalPath(bird, c.points, 1, c.options)->setEase(ease::Linear);
    clock.step(0.5);
    expectNear(bird.localPosition(), c.half, "half way");
    clock.step(0.5);
    EXPECT_EQ(bird.localPosition(), c.end);
  }

  Transform& bird = object();
  tweenPath(bird, {{4, 0, 0}, {4, 0, 4}}, 1, {.lookAhead = 0.01f})->setEase(ease::Linear);
  clock.step(0.25);
  expectNear(bird.forward(), {1, 0, 0}, "looks along the path");
  clock.step(0.5);
  expectNear(bird.forward(), {0, 0, 1}, "looks along the path");
}

TEST_F(TweenTest, PunchAndShakeEndWhereTheyBegan) {
  Transform& card = object({1, 2, 3});
  tweenPunchScale(card, Vec3(2), 1, 4, 0.5f);
  tweenShakePosition(card, {1, 0, 0}, 1);
  // The swing fades evenly: at 0.125 s 0.875 of it is left, giving 2.75. At 0.375 s 0.625 is left,
  // and the last argument halves the swing back, giving 0.375.
  clock.step(0.125);
  expectNear(card.localScale(), Vec3(1 + 2 * 0.875f), "a swing forth");
  clock.step(0.25);
  expectNear(card.localScale(), Vec3(1 - 2 * 0.625f * 0.5f), "a swing back");
  EXPECT_NE(card.localPosition().x, 1);
  EXPECT_NEAR(card.localPosition().x, 1, 0.625);
  EXPECT_EQ(card.localPosition().y, 2);
  clock.step(1);
  EXPECT_EQ(card.localScale(), Vec3(1));
  EXPECT_EQ(card.localPosition(), Vec3(1, 2, 3));
}

TEST(Ease, NumbersNameTheirFamilies) {
  struct Case {
    int number;
    float quarter, half;
  };
  const Case cases[] = {{ease::Default, 0.4375f, 0.75f},
                        {1, 0.25f, 0.5f},
                        {5, 0.0625f, 0.25f},
                        {7, 0.125f, 0.5f},
                        {9, 0.578125f, 0.875f},
                        {17, 0.005524f, 0.03125f},
                        {20, 0.0317542f, 0.1339746f},
                        {26, -0.0641366f, -0.0876975f},
                        {30, 0.472656f, 0.765625f},
                        {32, 0.25f, 0.5f},
                        {34, 0.4375f, 0.75f},
                        {36, 0.4375f, 0.75f},
                        {-7, 0.4375f, 0.75f}};
  for (auto& c : cases) {
    EXPECT_NEAR(eased(c.number, 0.25f), c.quarter, 1e-5) << c.number;
    EXPECT_NEAR(eased(c.number, 0.5f), c.half, 1e-5) << c.number;
  }
  // The values near both ends catch a curve that jumps at 0 or 1 just to meet the exact checks.
  for (int number = 0; number < 38; ++number) {
    EXPECT_EQ(eased(number, 0), 0) << number;
    EXPECT_EQ(eased(number, 1), 1) << number;
    EXPECT_NEAR(eased(number, 0.9999f), 1, 0.02) << number;
    EXPECT_NEAR(eased(number, 0.0001f), 0, 0.02) << number;
  }
}

}  // namespace
}  // namespace engine
