// What lists tell the scripts.
#pragma once

#include "core/logger.h"
#include "engine/object/callback.h"
#include "engine/object/object.h"

namespace engine {
class SceneObject;
}

namespace kvrn {

using namespace engine;

class BetterGridItemViewsHolder;
class BetterListItemViewsHolder;

// The scripts fill in what they want to hear.
class QGUILoopListViewHelper final : public Object {
 public:
  static void describe(Class<QGUILoopListViewHelper>& c);

  // A row is to show an item. Loop lists have a callback of their own: `isInited` says that the row
  // object is new.
  Callback<void(int32_t itemIdx, bool isInited, SceneObject* itemGo)> InstantiateItemByIndex;
  Callback<void(BetterListItemViewsHolder* view)> UpdateListItem;
  Callback<void(BetterGridItemViewsHolder* view)> UpdateGridItem;

  Callback<void()> OnBeginDragCallback, OnDragCallback;
  Callback<void()> OnStartCallback;
  Callback<void()> OnLateUpdateCallback;
  Callback<void()> OnEndDragCallback;
  // The list is pulled beyond one of its ends. 1 is a quarter of the screen; below 0 it is the end.
  Callback<void()> OnBeginPullDragCallback;
  Callback<void(double pullPower)> OnPullDragCallback;
  Callback<void(double dragAmount)> OnEndPullDragCallback;

  Callback<void(SceneObject* go, int32_t itemIndex)> OnRecycleCallback;
  Callback<void(int32_t itemIndex)> OnNewItemShowCallback;  // for the scripts' own use
  Callback<void()> OnSnappingStartedCallback, OnSnappingEndedOrCancelled;
  Callback<void(double normPos)> OnScrollPositionChangedCallback;

  // Calls one of them. What it throws is logged, and the list goes on.
  template <auto Field, class... A>
  void tell(A... arguments) const {
    D::guarded([&] { (this->*Field)(arguments...); });
  }
};

}  // namespace kvrn
