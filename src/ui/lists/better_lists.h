// Lists that make rows only for what is in view, and have the scripts fill them.
//
//   list.notifyCallback.UpdateListItem = function(view)
//     UI.Motor_GetQGUIText(view.Root, "Name").text = names[view:GetItemIndex() + 1]
//   end
//   list:Fill(#names)
#pragma once

#include "ui/lists/pull_to_refresh.h"

namespace engine {
class FitToContent;
}

namespace kvrn {

class NestedListScrollViewChildList;

// --- Rows ---

class BetterListItemViewsHolder : public RowHolder {
 public:
  static void describe(Class<BetterListItemViewsHolder>& c);

  int32_t GetItemIndex() const { return itemIndex; }
  SceneObject* Root() const { return root; }
};

// As large as its content. What finds the size rests except while the row is measured.
class MutableBetterListItemViewsHolder : public BetterListItemViewsHolder {
 public:
  static void describe(Class<MutableBetterListItemViewsHolder>& c);

  Ref<FitToContent> ContentSizeFitter;

  void collectViews() override;
  void markForRebuild() override;
  void unmarkForRebuild() override;
};

// With a list in it.
class NestedListItemViewsHolder final : public MutableBetterListItemViewsHolder {
 public:
  static void describe(Class<NestedListItemViewsHolder>& c);

  Ref<NestedListScrollViewChildList> ChildListBrask;

  void collectViews() override;
  void UpdateViews(int32_t parentIndex);  // looks for the list unless it is known
};

class BetterGridItemViewsHolder final : public CellHolder {
 public:
  static void describe(Class<BetterGridItemViewsHolder>& c);

  int32_t GetItemIndex() const { return itemIndex; }
  SceneObject* Root() const { return root; }

  RectTransform* findViews() const override;
};

// --- What lists and grids have in common ---

class ScriptedList : public ListScroller {
 public:
  Ref<QGUILoopListViewHelper> notifyCallback = make<QGUILoopListViewHelper>();
  Ref<BetterScrollViewRefreshComponent> pullToRefreshComponent;

  void onCreated() override;
  void onBeginDrag(PointerEvent* event) override;
  void onDrag(PointerEvent* event) override;
  void onEndDrag(PointerEvent* event) override;

 protected:
  // The row object is going to show another item, or none. False when it is not to be seen anyway:
  // then nobody hears of it.
  bool recycleViews(const RowHolder& holder);
  void tellLateUpdate();
};

// --- Lists ---

using BetterListParams = ListParameters;

class AbstractBetterListView : public ScriptedList {
 public:
  static constexpr bool replaceable = true;
  static void describe(Class<AbstractBetterListView>& c);
  AbstractBetterListView();

  BetterListParams parameters;

  virtual void Fill(int32_t count);
  void Refresh(int32_t itemIndex);  // when it is in view
  // This point of the item meets that point of the view, each 0..1 from the start.
  void ScrollTo(int32_t itemIndex, float normalizedOffsetFromViewportStart,
                float normalizedPositionOfItemPivotToUse);
  bool SmoothScrollTo(int32_t itemIndex, float duration, float normalizedOffsetFromViewportStart,
                      float normalizedPositionOfItemPivotToUse,
                      const Callback<bool(float)>& onProgress, const Callback<void()>& onDone,
                      bool overrideCurrentScrollingAnimation);
  void RequestChangeSize(int32_t itemIndex, float size);
  // For use while a row is filled: the list changes when all rows are.
  void RequestChangeSizeOnUpdateItem(int32_t itemIndex, float size);

  Ref<BetterListItemViewsHolder> CreateViewsHolder(int32_t itemIndex);
  void UpdateViewsHolder(const Ref<BetterListItemViewsHolder>& newOrRecycled);
  void OnBeforeRecycleOrDisableViewsHolder(
      const Ref<BetterListItemViewsHolder>& inRecycleBinOrVisible, int32_t newItemIndex);

  void onLateUpdate() override;
  void onDisabled() override;

 protected:
  // Have the scripts told, while the list is enabled, where it is and what its snapper does.
  void tellPositions();
  void tellSnapping();

  virtual Ref<BetterListItemViewsHolder> newHolder() const;
  const ListParameters& settings() const final { return parameters; }
  Ref<RowHolder> makeHolder(int index) final { return CreateViewsHolder(index); }
  void bind(RowHolder* holder) override;
  void recycle(RowHolder* holder, int newIndex) final;

 private:
  std::map<int32_t, float> _changeSizeRequest;
  Ref<ListSnapper> snapper_;
  ListenerId positions_ = 0, snapStarted_ = 0, snapEnded_ = 0;
};

// All rows are of one kind.
class BetterListView final : public AbstractBetterListView {
  using AbstractBetterListView::replaceable;  // what it adds isn't

 public:
  static void describe(Class<BetterListView>& c);

  void onEnabled() override;
  void onLateUpdate() override;
};

// In a row of another list.
class NestedListScrollViewChildList final : public AbstractBetterListView {
  using AbstractBetterListView::replaceable;

 public:
  static void describe(Class<NestedListScrollViewChildList>& c);

  void onEnabled() override;
  void onStarted() override;
};

// Rows that are as large as their content. Can be pulled beyond its start, but not beyond its end.
class ElasticListView : public AbstractBetterListView {
 public:
  const Ref<UiEvent<>> OnItemsUpdated = make<UiEvent<>>();
  bool DisableBottomPullElasticity = true;

  void Fill(int32_t count) override;
  void ChangeItemsCount(CountChange changeMode, int32_t itemsCount,
                        int32_t indexIfInsertingOrRemoving, bool contentPanelEndEdgeStationary,
                        bool keepVelocity);
  void SetElasticMovement(bool elasticMovement) { parameters.elastic = elasticMovement; }
  void SetElasticMovementByScrollDirection(PointerEvent* eventData);

  void changeCount(CountChange change, int count, int index, bool holdEndEdge,
                   bool keepVelocity) override;
  void onBeginDrag(PointerEvent* event) override;
  void onDrag(PointerEvent* event) override;
  void onLateUpdate() override;

 protected:
  template <class T>
  static void describeElastic(Class<T>& c);
};

class MutableBetterListView final : public ElasticListView {
  using AbstractBetterListView::replaceable;

 public:
  static void describe(Class<MutableBetterListView>& c);

  void onEnabled() override { tellPositions(); }

 protected:
  Ref<BetterListItemViewsHolder> newHolder() const override;
};

// Its rows are lists themselves.
class NestedListScrollView final : public ElasticListView {
  using AbstractBetterListView::replaceable;

 public:
  static void describe(Class<NestedListScrollView>& c);

 protected:
  Ref<BetterListItemViewsHolder> newHolder() const override;
  void bind(RowHolder* holder) override;
};

// Lets an animation scroll the list beside it.
class ListViewPositionValue final : public Component {
 public:
  static void describe(Class<ListViewPositionValue>& c);

  float position = 0;

  void onCreated() override { list_ = object().get<MutableBetterListView>(); }
  void onLateUpdate() override;

 private:
  Ref<MutableBetterListView> list_;
};

// --- Grids ---

class BetterGridView final : public ScriptedList {
 public:
  static constexpr bool replaceable = true;
  static void describe(Class<BetterGridView>& c);
  BetterGridView();

  GridParameters parameters;

  void Fill(int32_t count);
  void Refresh(int32_t itemIndex);
  BetterGridItemViewsHolder* GetHolder(int32_t idx);  // none when it isn't in view
  void GridScrollTo(int32_t itemIndex, float normalizedOffsetFromViewportStart,
                    float normalizedPositionOfItemPivotToUse);
  bool GridSmoothScrollTo(int32_t itemIndex, float duration,
                          float normalizedOffsetFromViewportStart,
                          float normalizedPositionOfItemPivotToUse,
                          const Callback<bool(float)>& onProgress, const Callback<void()>& onDone,
                          bool overrideCurrentScrollingAnimation);

  void onLateUpdate() override;

 protected:
  const ListParameters& settings() const override { return parameters; }
  const GridParameters* grid() const override { return &parameters; }
  Ref<RowHolder> makeHolder(int index) override;
  void bind(RowHolder* holder) override;
  void recycle(RowHolder* holder, int newIndex) override;
};

}  // namespace kvrn
