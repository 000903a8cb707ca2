// What stands beside a scroll view, moves it and tells of it.
#pragma once

#include "engine/canvas/pointer_event.h"
#include "engine/canvas/ui_event.h"

namespace engine {
class ScrollView;
}

namespace kvrn {

using namespace engine;

enum class ScrollDir : int32_t { Horizontal, Vertical };

// Turns a scroll view into pages: after a drag the next child of its content, or the one before,
// glides into the middle. View and content have their pivots at the left top.
class ScrollRectCenter final : public Component, public PointerHandler {
 public:
  static void describe(Class<ScrollRectCenter>& c);

  const Ref<UiEvent<int>> onValueChanged = make<UiEvent<int>>();  // the new child in the middle
  const Ref<UiEvent<int>> onScrollRectCenterDragBegin = make<UiEvent<int>>();  // always -1
  const Ref<UiEvent<int>> onScrollRectCenterDragEnd = make<UiEvent<int>>();    // the child to come

  ScrollDir Dir = ScrollDir::Horizontal;
  float MoveToCenterSpeed = 10;  // how many times a second it would go the rest of the way

  // Notes where the children lie. To be called once, when the layout has placed them.
  void RefreshView();
  void GotoPage(int32_t idx);
  void GotoNextPage();  // after the last one, the first
  int32_t GetCurCenterChildIndex() const { return _curCenterChildIndex; }  // -1 during a drag
  SceneObject* CurCenterChildItem() const;

  void onCreated() override;
  void onUpdate() override;
  void onBeginDrag(PointerEvent* event) override;
  void onDrag(PointerEvent*) override {}
  void onEndDrag(PointerEvent* event) override;

 private:
  int axis() const { return Dir == ScrollDir::Vertical ? 1 : 0; }
  int32_t childCount() const { return _content ? _content->childCount() : 0; }
  float viewLength() const;
  float place() const;
  int32_t closestChild() const;
  void glideTo(int32_t index);

  Ref<ScrollView> _scrollView;
  Ref<Transform> _content;
  bool _isCentering = false;
  std::vector<float> _childrenPos;  // of the content, with each child in the middle
  float viewLength_ = 0;            // for which they hold
  float _targetPos = 0;
  int32_t _curCenterChildIndex = 0, _lastCenterChildIndex = -1;
  float _lastCenterPos = 0;
};

// Positions along the content of a scroll view, from its left or top edge.
class ScrollRectExtention {
 public:
  static void describe(Class<ScrollRectExtention>& c);

  // Brings it to the middle of the view, as far as the content reaches.
  static void ExtCenterPositionHorizontal(const Ref<ScrollView>& scrollRect, float position);
  static void ExtCenterPositionVertical(const Ref<ScrollView>& scrollRect, float position);
  // What is there now.
  static float ExtGetMiddlePositionHorizontal(const Ref<ScrollView>& scrollRect);
  static float ExtGetMiddlePositionVertical(const Ref<ScrollView>& scrollRect);
};

// Tells where on the screen a drag of the scroll view has ended.
class ScrollViewDragDetect final : public Component, public PointerHandler {
 public:
  static void describe(Class<ScrollViewDragDetect>& c);

  const Ref<UiEvent<Vec2>> onDragEndEvent = make<UiEvent<Vec2>>();

  void onEndDrag(PointerEvent* event) override;
};

}  // namespace kvrn
