// The window, or a surface in memory where nobody looks.
#pragma once

#include <string>

namespace engine {

class Window {
 public:
  // Gives the drawing a place and the device its size; touches, keys, focus and size follow from
  // then on. Off-screen there is no window, and the pictures are the same. False when the machine
  // can't draw.
  static bool open(const std::string& title, int width, int height, bool offScreen);
  static void close();
  // A phone shows its keyboard; what is written comes as input.
  static void showKeyboard(bool shown);
};

}  // namespace engine
