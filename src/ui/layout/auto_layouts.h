// Layouts and sizes beyond those of the toolkit.
#pragma once

#include "engine/canvas/child_layout.h"
#include "engine/scene/scene_object.h"

namespace kvrn {

using namespace engine;

// A row that may leave the heights of its children alone.
class AutoHorizontalLayoutGroup final : public LineLayout {
 public:
  static void describe(Class<AutoHorizontalLayoutGroup>& c);
  AutoHorizontalLayoutGroup() : LineLayout(0) {}

  bool lockVertical = false;

  void setChildren(int axis) override;
};

// Grows to what is below it.
class AutoCalcSizeDelta final : public Component {
 public:
  static void describe(Class<AutoCalcSizeDelta>& c);

  Vec2 MinSize{0};

  void onUpdate() override;
};

// Wraps its children.
class AutoLayoutBackground final : public Component {
 public:
  static void describe(Class<AutoLayoutBackground>& c) {
    c.name("AutoLayoutBackground").base<Component>();
  }
};

// Answers at once how large its content wants to be.
class QGUIContentSizeFitterImmediate final : public Component {
 public:
  static void describe(Class<QGUIContentSizeFitterImmediate>& c) {
    c.name("QGUIContentSizeFitterImmediate").base<Component>();
  }
};

}  // namespace kvrn
