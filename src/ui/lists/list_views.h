// A list whose rows all exist, and how rows come into view.
#pragma once

#include "engine/script/script_value.h"
#include "engine/widgets/loop_list.h"

namespace engine {
class FadeGroup;
class Tween;
}  // namespace engine

namespace kvrn {

using namespace engine;

// Adds rows below its object, where a layout arranges them. The scripts fill them. Indexes count
// from 0.
class QGUIListView final : public Component {
 public:
  static constexpr bool replaceable = true;
  static void describe(Class<QGUIListView>& c);
  QGUIListView();

  Ref<SceneObject> m_ItemTemplate;
  Ref<SceneObject> m_ItemAdded;  // another one
  std::vector<Ref<SceneObject>> m_ItemList;
  // Rows keep the placement of their template. Off, they begin at the list's own place, unscaled.
  static inline bool AddItemFromTemplateOpt = true;

  // Each answers the new last row, and gives its index back. `animate` lets it appear.
  SceneObject* AddItemFromTemplate(InOut<int32_t> idx, bool animate);
  SceneObject* AddItemFromTemplate2(const Ref<SceneObject>& itemTemplate, InOut<int32_t> idx,
                                    bool animate);
  SceneObject* AddItemFromTemplateDefaultShow(InOut<int32_t> idx, bool animate, bool bDefaultShow);
  SceneObject* AddItemFromAdded(InOut<int32_t> idx, bool animate);
  // Takes an object that is there. Answers its index, -1 for none and for what has no rectangle.
  int32_t AddItem(SceneObject* newItem, bool animate);

  void RemoveItem(SceneObject* item);  // destroys it
  void ClearList();
  // Gives the rows to the scripts, hidden. All children leave the object, a template, too.
  ScriptTable RemoveAllItem();
  ScriptTable GetItemListGameObject();
  SceneObject* GetItemByIdx(int32_t idx);
  int32_t GetItemCount();
  // Lets all rows appear once more, up to the first that has no animation.
  void RefreshAnimator();

  void SetAnchoredPosition(Vec2 pos);
  void SetAnchoredPositionWithDelta(Vec2 delta);

 private:
  SceneObject* adoptCopy(const Ref<SceneObject>& source, int32_t& idx, bool animate);
};

// On a row: lets it appear. Lists start it.
class ItemAnimatorControllerBase : public Component, public RowListener {
 public:
  static void describe(Class<ItemAnimatorControllerBase>& c);

  // The higher the index, the later it begins.
  virtual void StartAnimator(int32_t animatorIndex);
  void onRowAppears(int index) override { StartAnimator(index); }
};

// Fades the row in. All rows share the settings; times are milliseconds.
class ItemAnimatorControllerVertical final : public ItemAnimatorControllerBase {
 public:
  static void describe(Class<ItemAnimatorControllerVertical>& c);

  static inline int32_t MaxAnimatorIndex = 5;  // those after it appear at once
  static inline int32_t StartDelay = 0, DelayPerItem = 100, AnimatorTime = 317;

  void StartAnimator(int32_t animatorIndex) override;
  void onCreated() override;
  void onDestroyed() override;

 private:
  Ref<FadeGroup> m_CanvasGroup;
  int32_t m_AnimatorIndex = 0;
  Ref<Tween> m_AnimatorTweener;
};

// Each row has settings of its own, and its content may slide up.
class QGUIListItemAnimatorController final : public ItemAnimatorControllerBase {
 public:
  static void describe(Class<QGUIListItemAnimatorController>& c);

  int32_t MaxAnimatorIndex = 0;
  int32_t StartDelay = 33, DelayPerItem = 100, AnimatorTime = 250;
  int32_t AnimatorGroupNum = 1;     // so many rows begin together
  int32_t AnimatorMoveChange = 10;  // how far it slides
  Ref<SceneObject> ContentPanel;
  Vec3 ContentPanelStartPos{0};  // where it comes to rest

  void StartAnimator(int32_t animatorIndex) override;
  // In place of the delay that the index gives.
  void SetCustomDelayTime(float delayTime);
  void ResetCustomDelayTime() { m_CustomDelay = false; }

  void onCreated() override;
  void onDestroyed() override;

 private:
  float delay() const;
  void stop();

  Ref<FadeGroup> m_CanvasGroup;
  int32_t m_AnimatorIndex = 0;
  Ref<Tween> m_AlphaAnimatorTweener, m_MoveAnimatorTweener;
  bool m_CustomDelay = false;
  float m_CustomDelayTime = 0;  // seconds
};

}  // namespace kvrn
