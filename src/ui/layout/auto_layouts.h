// Layouts and sizes beyond those of the toolkit.
#pragma once

#include "engine/canvas/child_layout.h"
#include "engine/canvas/fit_to_content.h"
#include "engine/scene/scene_object.h"

namespace engine {
class Label;
}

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

// A column that may leave their widths alone.
class AutoVerticalLayoutGroup final : public LineLayout {
 public:
  static void describe(Class<AutoVerticalLayoutGroup>& c);
  AutoVerticalLayoutGroup() : LineLayout(1) {}

  bool lockHorizontal = false;

  void setChildren(int axis) override;
};

// Grows to what is below it.
class AutoCalcSizeDelta final : public Component {
 public:
  static void describe(Class<AutoCalcSizeDelta>& c);

  Vec2 MinSize{0};

  void onLateUpdate() override;

 private:
  std::vector<Component*> below_;  // only during an update
};

// Wraps its children, once, in its first frame. They stay where they are on the screen.
class AutoLayoutBackground final : public Component {
 public:
  static void describe(Class<AutoLayoutBackground>& c);

  Padding m_Padding;

  void ForceCalcOnce() { CalcSize(); }

  void onLateUpdate() override;

 private:
  void CalcSize();

  bool m_Dirty = true;
};

// Takes the width of its text, up to the one it was designed with.
class AutoShrunkTextWidth final : public Component {
 public:
  static void describe(Class<AutoShrunkTextWidth>& c);

  void Motor_ForceShrunk();

  void onCreated() override;
  // Those around it may go by its width in their first late update.
  void onStarted() override { Motor_ForceShrunk(); }
  void onLateUpdate() override { Motor_ForceShrunk(); }

 private:
  Ref<Label> text_;
  Vec2 designedSize_{0};
};

// Holds the preferred size within bounds.
class QGUIContentSizeFitterExt final : public FitToContent {
 public:
  static void describe(Class<QGUIContentSizeFitterExt>& c);

  bool m_UseClamp = false;
  Vec2 m_Min{0}, m_Max{0};

  float GetMinSize(int32_t axis) { return axis == 0 ? m_Min.x : m_Min.y; }
  float GetMaxSize(int32_t axis) { return axis == 0 ? m_Max.x : m_Max.y; }

  void setOwnSize(int axis) override;
};

// Answers at once how large its content wants to be.
class QGUIContentSizeFitterImmediate final : public Component {
 public:
  static void describe(Class<QGUIContentSizeFitterImmediate>& c);

  Vec2 GetPreferredSize();
};

// Asks for a width between two bounds, by the layout hints on its object.
class MinMaxLayoutElementSize final : public Component {
 public:
  static constexpr bool replaceable = true;
  static void describe(Class<MinMaxLayoutElementSize>& c);
  MinMaxLayoutElementSize();

  float _minWidth = 0, _maxWidth = 0;

  void onCreated() override;
  void onDisabled() override;
  void onSizeChanged() override;

 private:
  void prefer(float width);
};

}  // namespace kvrn
