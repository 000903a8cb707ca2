// Pictures that show how far something has come.
#pragma once

#include "engine/scene/scene_object.h"

namespace kvrn {

using namespace engine;

// Fills its picture.
class QGUIProgressBar final : public Component {
 public:
  static void describe(Class<QGUIProgressBar>& c) { c.name("QGUIProgressBar").base<Component>(); }
};

// Widens it.
class QGUISlicedProgressBar final : public Component {
 public:
  static void describe(Class<QGUISlicedProgressBar>& c) {
    c.name("QGUISlicedProgressBar").base<Component>();
  }
};

// Moves it behind a mask.
class QGUIAdvancedSlicedProgressBar final : public Component {
 public:
  static void describe(Class<QGUIAdvancedSlicedProgressBar>& c) {
    c.name("QGUIAdvancedSlicedProgressBar").base<Component>();
  }
};

// Grows together with its background.
class QGUIAdpterSlicedProgressBar final : public Component {
 public:
  static void describe(Class<QGUIAdpterSlicedProgressBar>& c) {
    c.name("QGUIAdpterSlicedProgressBar").base<Component>();
  }
};

}  // namespace kvrn
