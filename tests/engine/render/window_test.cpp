/*
 * Pushes events into SDL's queue and steps a frame, which hands them on to Input, or sets a wish
 * on Device and asks SDL whether the frame passed it on. A Screen has to exist first.
 */
#include "engine/render/window.h"

#include <SDL2/SDL.h>
#include <gtest/gtest.h>

#include "engine/device/device.h"
#include "engine/device/input.h"
#include "engine/frame/frame.h"
#include "support/screen.h"

namespace engine {
namespace {

void press(SDL_Keycode code, bool isRepeated) {
  SDL_Event event{.key = {.type = SDL_KEYDOWN}};
  event.key.keysym.sym = code;
  event.key.repeat = isRepeated;
  SDL_PushEvent(&event);
}

TEST(Window, HandsOnWhatItHears) {
  Screen screen(100, 50);
  press(SDLK_AC_BACK, false);
  SDL_Event click{.button = {.type = SDL_MOUSEBUTTONDOWN}};
  click.button.button = SDL_BUTTON_LEFT;
  click.button.x = click.button.y = 10;
  SDL_PushEvent(&click);
  FrameLoop::step(0.1);
  // Android's back key arrives as Escape.
  EXPECT_TRUE(Input::keyDown(Key::Escape));
  EXPECT_TRUE(Input::mouseDown());
  // SDL counts y from the top and Input from the bottom: 50 - 10 = 40.
  EXPECT_EQ(Input::mousePosition(), Vec2(10, 40));

  // A key that is held goes down once, but goes on erasing.
  press(SDLK_ESCAPE, true);
  press(SDLK_BACKSPACE, true);
  FrameLoop::step(0.1);
  EXPECT_FALSE(Input::keyDown(Key::Escape));
  EXPECT_TRUE(Input::keyDown(Key::Backspace));
}

TEST(Window, KeepsTheScreenOnWhenAsked) {
  Screen screen(100, 50);
  // Goes there and back, since 0 must let the screen sleep again and -1 must stop it once more.
  for (int timeout : {-1, 0, -1}) {
    Device::sleepTimeout = timeout;
    FrameLoop::step(0.1);
    EXPECT_EQ(SDL_IsScreenSaverEnabled(), timeout == 0);
  }
}

}  // namespace
}  // namespace engine
