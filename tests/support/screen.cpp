/*
 * Ties the engine's window to the life of a test's screen: opening comes with construction, and
 * the end saves a picture if asked, then destroys the scenes' objects and closes the window.
 * Single pixels come through one helper, for which a null texture means the screen itself.
 */
#include "support/screen.h"

#include <SDL.h>
#include <gtest/gtest.h>

#include "engine/base/files.h"
#include "engine/base/text.h"
#include "engine/render/gpu_draw.h"
#include "engine/render/textures/capture.h"
#include "engine/render/window.h"
#include "engine/scene/life_cycle.h"

using namespace engine;

Screen::Screen(int width, int height) { EXPECT_TRUE(Window::open("Test", width, height, true)); }

Screen::~Screen() {
  if (const char* folder = std::getenv("PICTURES")) {
    auto* test = testing::UnitTest::GetInstance()->current_test_info();
    std::string name = std::string(test->test_suite_name()) + "." + test->name() + ".png";
    // Parameterized tests have slashes in their names, as in "Sizes/Card.Fits/0", which would
    // point into folders.
    save(std::string(folder) + "/" + replaceAll(name, "/", "-"));
  }
  LifeCycle::destroyAll();
  Window::close();
}

static Color32 pixelAt(TargetTexture* texture, int x, int y) {
  Bytes pixel = readPicture(texture, x, y, 1, 1);
  return {pixel[0], pixel[1], pixel[2], pixel[3]};
}

Color32 Screen::pixel(int x, int y) const { return pixelAt(nullptr, x, y); }
Color32 pixelOf(TargetTexture& texture, int x, int y) { return pixelAt(&texture, x, y); }

void Screen::save(const std::string& path) const { replaceFile(path, encodePng(screenPicture())); }

// Deleting the context loses what was uploaded to it. The queued event tells the engine so once it
// reads its events.
void Screen::forget() {
  SDL_Window* window = SDL_GL_GetCurrentWindow();
  SDL_GL_DeleteContext(SDL_GL_GetCurrentContext());
  EXPECT_TRUE(SDL_GL_CreateContext(window));
  SDL_Event event{.type = SDL_RENDER_DEVICE_RESET};
  SDL_PushEvent(&event);
}

std::ostream& engine::operator<<(std::ostream& out, Color32 color) {
  return out << "(" << +color.r << ", " << +color.g << ", " << +color.b << ", " << +color.a << ")";
}
