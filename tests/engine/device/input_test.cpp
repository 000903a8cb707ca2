/*
 * Checks how touches, the mouse and keys become what a frame sees. The feed functions only queue
 * events; clock.step runs a frame, which shows at most one phase for a finger. A quick tap is
 * therefore spread over several frames instead of being lost.
 */
#include "engine/device/input.h"

#include <gmock/gmock.h>

#include "support/test_clock.h"

namespace engine {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// "0 began 5,6 +0,0" for each touch: finger, phase, position, movement.
std::vector<std::string> touches() {
  // The phase is used as an index, so these texts have to keep the order of the values of
  // TouchPhase.
  static const char* phases[] = {"began", "moved", "stationary", "ended", "cancelled"};
  std::vector<std::string> texts;
  for (const Touch& touch : Input::touches()) {
    std::ostringstream text;
    text << touch.finger << ' ' << phases[static_cast<int>(touch.phase)] << ' ' << touch.position.x
         << ',' << touch.position.y << " +" << touch.delta.x << ',' << touch.delta.y;
    texts.push_back(text.str());
  }
  return texts;
}

class InputTest : public testing::Test {
 protected:
  TestClock clock;
};

TEST_F(InputTest, OnePhaseInAFrame) {
  Input::feedTouch(77, TouchPhase::Began, {5, 6});
  Input::feedTouch(77, TouchPhase::Moved, {6, 6});
  Input::feedTouch(77, TouchPhase::Ended, {7, 8});
  Input::feedTouch(77, TouchPhase::Began, {1, 1});  // a second tap at once
  EXPECT_THAT(touches(), IsEmpty());
  clock.step(0.1);
  EXPECT_THAT(touches(), ElementsAre("0 began 5,6 +0,0"));
  EXPECT_TRUE(Input::mouseDown());
  EXPECT_TRUE(Input::mouseHeld());
  clock.step(0.1);
  // The move to 6,6 is merged into the end, so the movement counts from the last position shown:
  // 7,8 less 5,6 is 2,2. The second tap has to wait another frame.
  EXPECT_THAT(touches(), ElementsAre("0 ended 7,8 +2,2"));
  EXPECT_FALSE(Input::mouseHeld());
  EXPECT_TRUE(Input::mouseUp());
  clock.step(0.1);
  EXPECT_THAT(touches(), ElementsAre("0 began 1,1 +0,0"));
  clock.step(0.1);
  EXPECT_THAT(touches(), ElementsAre("0 stationary 1,1 +0,0"));
  Input::feedTouch(77, TouchPhase::Cancelled, {1, 1});
  // One frame is for the last phase and the next drops the finger. The mouse position stays where
  // the touch was.
  clock.step(0.1, 2);
  EXPECT_THAT(touches(), IsEmpty());
  EXPECT_EQ(Input::mousePosition(), Vec2(1, 1));
}

TEST_F(InputTest, FingersKeepTheirOrderAndNumbers) {
  // The ids 500 and 300 become fingers 0 and 1, in the order in which they went down.
  Input::feedTouch(500, TouchPhase::Began, {1, 0});
  Input::feedTouch(300, TouchPhase::Began, {2, 0});
  Input::feedTouch(9, TouchPhase::Moved, {9, 9});  // never went down
  clock.step(0.1);
  Input::feedTouch(300, TouchPhase::Moved, {3, 0});
  clock.pass(0.02);
  Input::feedTouch(300, TouchPhase::Moved, {5, 0});
  Input::feedTouch(500, TouchPhase::Ended, {1, 0});
  clock.step(0.1);
  // Both moves of finger 1 fall into one frame and add up: from 2 to 5 is +3.
  EXPECT_THAT(touches(), ElementsAre("0 ended 1,0 +0,0", "1 moved 5,0 +3,0"));
  // The first frame took 0.1 s, and 0.02 s more passed before the last move was fed.
  EXPECT_FLOAT_EQ(Input::touches()[1].time, 0.12f);
  clock.step(0.1);
  Input::feedTouch(200, TouchPhase::Began, {4, 0});
  clock.step(0.1);
  // Number 0 is free again once the first finger has ended, so the new finger gets it. The list
  // still goes by who went down first, which puts finger 1 in front.
  EXPECT_THAT(touches(), ElementsAre("1 stationary 5,0 +0,0", "0 began 4,0 +0,0"));
  Input::feedTouch(300, TouchPhase::Cancelled, {5, 0});
  Input::feedTouch(200, TouchPhase::Ended, {4, 0});
  clock.step(0.1, 2);
  EXPECT_THAT(touches(), IsEmpty());
}

TEST_F(InputTest, TheMouseIsTheFirstFinger) {
  // Without a pressed button the mouse moves the pointer but makes no touch.
  Input::feedMouse({3, 3}, false);
  clock.step(0.1);
  EXPECT_EQ(Input::mousePosition(), Vec2(3, 3));
  EXPECT_THAT(touches(), IsEmpty());
  Input::feedMouse({3, 3}, true);
  clock.step(0.1);
  // The press was shown as a began in the frame before, so this one can show the move.
  Input::feedMouse({4, 3}, true);
  clock.step(0.1);
  EXPECT_THAT(touches(), ElementsAre("0 moved 4,3 +1,0"));
  Input::feedMouse({4, 3}, false);
  clock.step(0.1);
  EXPECT_TRUE(Input::mouseUp());
}

TEST_F(InputTest, Keys) {
  Input::feedKey(Key::Escape, true);
  // Keys wait for the next frame just as touches do.
  EXPECT_FALSE(Input::keyDown(Key::Escape));
  clock.step(0.1);
  EXPECT_TRUE(Input::keyDown(Key::Escape));
  EXPECT_FALSE(Input::keyDown(Key::F2));
  Input::feedKey(Key::Escape, false);
  clock.step(0.1);
  EXPECT_FALSE(Input::keyDown(Key::Escape));
  EXPECT_TRUE(Input::keyUp(Key::Escape));
}

}  // namespace
}  // namespace engine
