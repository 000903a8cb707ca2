// Finds out whether a list is pulled beyond one of its ends.
#pragma once

#include "engine/widgets/list_scroller.h"
#include "ui/lists/loop_list_view_helper.h"

namespace kvrn {

// Sits on a list, which adds it and tells it of its drags.
class BetterScrollViewRefreshComponent final : public Component {
 public:
  static void describe(Class<BetterScrollViewRefreshComponent>& c);

  enum class State : int32_t { NONE, DRAGGING_WAITING_FOR_PULL, PULLING_WAITING_FOR_RELEASE };

  Ref<QGUILoopListViewHelper> notifyHandler;
  State _State = State::NONE;
  float _PullAmountNormalized = 0.25f;  // the part of the screen's mean side that counts as 1
  float _ResolvedAVGScreenSize = 0;     // in pixels, as it was when the list was made
  Ref<RectTransform> _RT;
  int32_t _CurrentDragSign = 0;
  bool _AllowPullFromEnd = true;

  void Attach(Transform* scrollTransform, QGUILoopListViewHelper* _notifyHandler);
  ListScroller* ScrollRectProxy() const { return list_; }

  void OnBeginDrag(PointerEvent* eventData);
  void OnDrag(PointerEvent* eventData);
  void OnEndDrag(PointerEvent* eventData);

 private:
  bool isSideways() const;
  double pullOf(const PointerEvent* event) const;
  bool isAtTarget() const;
  bool mayPull() const;

  Ref<ListScroller> list_;
};

}  // namespace kvrn
