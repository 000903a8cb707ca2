/*
 * Connects SDL's window and OpenGL ES context to the engine. Early in each frame, hearWindow
 * empties SDL's queue and passes every event it knows to Device, Input or FrameLoop; at the end,
 * showPicture brings the finished picture to the window. All of it shares the window and context
 * set by Window::open, and the frame steps do nothing while there is no window. gpuContext tells
 * the rest of the renderer which context is current, with 0 for none.
 */
#include "engine/render/window.h"

#include <GLES3/gl3.h>
#include <SDL.h>

#include "engine/base/log.h"
#include "engine/device/device.h"
#include "engine/device/input.h"
#include "engine/frame/clock.h"
#include "engine/frame/frame.h"
#include "engine/render/gpu.h"
#include "engine/render/gpu_draw.h"

namespace engine {

namespace {

SDL_Window* window = nullptr;
SDL_GLContext context = nullptr;
bool isOffScreen = false;

// Counts on over the whole run, so a new context never gets the number of an earlier one, and what
// was made for that one can be told apart. The context has to be current already.
void beginContext() {
  static int contexts = 0;
  gpuContext = ++contexts;
  noteGraphicsCard();
}

// SDL counts y from the top, the engine from the bottom: with a height of 1080, a y of 100 becomes
// 980.
Vec2 fromTop(float x, float y) { return {x, Device::screenHeight - y}; }

// Null for a key that isn't listed. The pointer leads into the static map, which doesn't change
// after it is made, so it stays valid.
Key* keyOf(SDL_Keycode code) {
  static std::unordered_map<SDL_Keycode, Key> keys = {
      {SDLK_ESCAPE, Key::Escape}, {SDLK_AC_BACK, Key::Escape},       {SDLK_HOME, Key::Home},
      {SDLK_SPACE, Key::Space},   {SDLK_KP_ENTER, Key::KeypadEnter}, {SDLK_F2, Key::F2},
      {SDLK_RETURN, Key::Enter},  {SDLK_BACKSPACE, Key::Backspace}};
  auto found = keys.find(code);
  return found == keys.end() ? nullptr : &found->second;
}

void hear(const SDL_WindowEvent& event) {
  switch (event.event) {
    case SDL_WINDOWEVENT_SIZE_CHANGED: {
      int width, height;
      // Asks for the size in pixels, since the event has it in window units, which are larger on a
      // dense display.
      SDL_GL_GetDrawableSize(window, &width, &height);
      return Device::screenChanged(width, height);
    }
    case SDL_WINDOWEVENT_FOCUS_GAINED:
      return Device::focusChanged(true);
    case SDL_WINDOWEVENT_FOCUS_LOST:
      return Device::focusChanged(false);
    case SDL_WINDOWEVENT_MINIMIZED:
      return Device::pauseChanged(true);
    case SDL_WINDOWEVENT_RESTORED:
      return Device::pauseChanged(false);
  }
}

void hear(const SDL_Event& event) {
  auto touch = [&](TouchPhase phase) {
    const SDL_TouchFingerEvent& finger = event.tfinger;
    // SDL gives fingers as 0 to 1 of the window: on 1920 x 1080, a finger at 0.25, 0.25 lands at
    // 480, 810.
    Input::feedTouch(finger.fingerId, phase,
                     fromTop(finger.x * Device::screenWidth, finger.y * Device::screenHeight));
  };
  switch (event.type) {
    case SDL_QUIT:
      return FrameLoop::quit();
    case SDL_WINDOWEVENT:
      return hear(event.window);
    case SDL_RENDER_DEVICE_RESET:
      // A phone may have taken the old one while the game was left.
      context = SDL_GL_GetCurrentContext();
      // A new number, although the window is the same: whatever lay in the lost context is gone.
      return beginContext();
    case SDL_FINGERDOWN:
      return touch(TouchPhase::Began);
    case SDL_FINGERMOTION:
      return touch(TouchPhase::Moved);
    case SDL_FINGERUP:
      return touch(TouchPhase::Ended);
    case SDL_MOUSEMOTION:
      return Input::feedMouse(fromTop(event.motion.x, event.motion.y),
                              event.motion.state & SDL_BUTTON_LMASK);
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP:
      if (event.button.button != SDL_BUTTON_LEFT) return;
      return Input::feedMouse(fromTop(event.button.x, event.button.y),
                              event.type == SDL_MOUSEBUTTONDOWN);
    // Written text comes apart from the keys, as one key needn't be one letter.
    case SDL_TEXTINPUT:
      return Input::feedText(event.text.text);
    case SDL_KEYDOWN:
    case SDL_KEYUP:
      if (Key* key = keyOf(event.key.keysym.sym)) {
        // One that is held goes down once. Only erasing goes on.
        if (event.key.repeat && *key != Key::Backspace) return;
        Input::feedKey(*key, event.type == SDL_KEYDOWN);
      }
  }
}

const FrameStep hearWindow(
    Phase::Device,
    [] {
      // The window is looked at before every poll and once more after the loop, because an event's
      // handling may have closed it.
      SDL_Event event;
      while (window && SDL_PollEvent(&event)) hear(event);
      if (!window) return;
      // A negative timeout means that the screen never goes dark. SDL is only told when its state
      // differs from the wanted one.
      const bool staysOn = Device::sleepTimeout < 0;
      if (staysOn && SDL_IsScreenSaverEnabled()) SDL_DisableScreenSaver();
      if (!staysOn && !SDL_IsScreenSaverEnabled()) SDL_EnableScreenSaver();
    },
    device_order::Window);

// Asking takes long, and the battery can wait.
const FrameStep lookAtBattery(
    Phase::Device,
    [] {
      // Starts at 0, so the first look needn't wait; the next ones come at least 30 seconds apart.
      static double next = 0;
      const double now = clock().realTime();
      if (!window || isOffScreen || now < next) return;
      next = now + 30;
      int percent = -1;  // where there is none
      SDL_GetPowerInfo(nullptr, &percent);
      // SDL gives whole percents, so 80 becomes 0.8. Without a battery the old value stays.
      if (percent >= 0) Device::battery = static_cast<float>(percent) / 100;
    },
    device_order::Battery);

// Off-screen, it can be read until the next one, but the driver has to be told to draw: it would go
// on collecting.
const FrameStep showPicture(
    Phase::EndOfFrame,
    [] {
      if (!window) return;
      if (isOffScreen) return glFlush();
      // Draws into the window's hidden buffer, so it has to come before the swap that shows it.
      showScreen();
      SDL_GL_SwapWindow(window);
    },
    end_of_frame_order::ShowPicture);

}  // namespace

bool Window::open(const std::string& title, int width, int height, bool offScreen) {
  // Opening again replaces the old window and context.
  close();
  isOffScreen = offScreen;
  // The hint counts when the video driver is chosen, which happens in SDL_InitSubSystem.
  if (offScreen) SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
  // Otherwise SDL would make mouse events from touches and touches from the mouse, and one press
  // would arrive twice.
  SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
  SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
  if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) {
    log::error(std::string("there is nothing to draw on: ") + SDL_GetError());
    return false;
  }
  // The driver stays loaded from one window to the next: loading it takes longer than all the rest.
  static const bool isLoaded = SDL_GL_LoadLibrary(nullptr) == 0;
  (void)isLoaded;
  // SDL reads these attributes when it makes the window and the context, so they are set before
  // both.
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
  for (auto channel : {SDL_GL_RED_SIZE, SDL_GL_GREEN_SIZE, SDL_GL_BLUE_SIZE, SDL_GL_ALPHA_SIZE}) {
    SDL_GL_SetAttribute(channel, 8);
  }
  // The window only gets a copy of what was drawn elsewhere.
  SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 0);
  window =
      SDL_CreateWindow(title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, width, height,
                       SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
  context = window ? SDL_GL_CreateContext(window) : nullptr;
  // Covers a missing window as well. The error is logged before close(), whose SDL calls could
  // replace it, and close() removes a window that got no context.
  if (!context) {
    log::error(std::string("OpenGL ES 3 isn't there: ") + SDL_GetError());
    close();
    return false;
  }
  // Creating the context has also made it current, which this needs.
  beginContext();
  float dots = 0;
  int display = SDL_GetWindowDisplayIndex(window);
  // Where the density is unknown, Device keeps the value it had.
  if (SDL_GetDisplayDPI(display, &dots, nullptr, nullptr) == 0) Device::dotsPerInch = dots;
  // The real size in pixels takes the place of the wanted one, which was in window units.
  SDL_GL_GetDrawableSize(window, &width, &height);
  Device::screenWidth = width;
  Device::screenHeight = height;
  return true;
}

void Window::showKeyboard(bool shown) {
  if (!window) return;
  if (shown)
    SDL_StartTextInput();
  else
    SDL_StopTextInput();
}

void Window::close() {
  // Cleared before the context goes, so that nobody takes it for usable. The exchanges leave null
  // behind, which makes a second call harmless.
  gpuContext = 0;
  if (context) SDL_GL_DeleteContext(std::exchange(context, nullptr));
  if (window) SDL_DestroyWindow(std::exchange(window, nullptr));
}

}  // namespace engine
