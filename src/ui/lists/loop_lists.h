// Long lists whose rows the scripts fill, and what stands on and beside them.
#pragma once

#include "engine/widgets/loop_list.h"
#include "ui/lists/loop_list_view_helper.h"

namespace kvrn {

using namespace engine;

// The scripts fill its rows: `qGUILoopListViewHelper.InstantiateItemByIndex` has to be there before
// the list needs one.
class QGUILoopListView final : public LoopList {
 public:
  static void describe(Class<QGUILoopListView>& c);

  Ref<QGUILoopListViewHelper> qGUILoopListViewHelper = make<QGUILoopListViewHelper>();

  // Without a refill, the shown rows are filled again.
  void UpdateLoopListItem(int32_t CurCount, bool bNeedRefill, int32_t offset, bool animate,
                          float initX);
  void ClearList() { clearRows(); }
  void DeleteList() { deleteList(); }

  // The row that shows an item; none when it is not in view. The second one looks only among those
  // that should be.
  SceneObject* GetItemGoByIndex(int32_t index);
  SceneObject* OpGetItemGoByIndex(int32_t index);
  int32_t GetItemTypeStart() const { return firstShown; }
  int32_t GetItemTypeEnd() const { return endShown; }

  // For the rows to come.
  void ModifyPrefab(const Ref<SceneObject>& obj);
  void ModifyPrefabName(const std::string& name);

  void ResetContentPos();
  void ResetContentPosY();

  void onDestroyed() override { qGUILoopListViewHelper = nullptr; }

 protected:
  void fillRow(Transform& row, int index, bool isTaken) override;

 private:
  bool isReported_ = false;  // that nobody fills the rows
};

// On a row: which item it shows. When the row goes back to the pool, the heads in it let go of what
// they have loaded, and the scripts are told.
class ScrollID final : public Component, public RowListener {
 public:
  static void describe(Class<ScrollID>& c);

  int32_t id = -1;           // -1 while it shows none
  int32_t templateType = 0;  // which kind of row it is, for the scripts

  void ResetID();
  void onRowReturned() override { ResetID(); }
};

// Tells when the player lets go of a list that he has pulled beyond its end.
class LoopScrollRectBottomRefresh final : public Component {
 public:
  static constexpr bool replaceable = true;
  static void describe(Class<LoopScrollRectBottomRefresh>& c);
  LoopScrollRectBottomRefresh();

  static inline float BOTTOM_OFFSET = 0.0001f;
  const Ref<UiEvent<>> onRefreshAction = make<UiEvent<>>();

  void onCreated() override;
  void onUpdate() override;

 private:
  Ref<LoopList> _loopScrollRect;
  float _previousPos = 0;
  bool _leavedBottom = false;
};

}  // namespace kvrn
