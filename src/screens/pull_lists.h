// Lists whose rows the scripts fill themselves: the window only says how many there are, and each
// row asks the scripts when it comes into view.
#pragma once

#include "screens/list_window.h"
#include "screens/row_templates.h"

namespace engine {
class Label;
}

namespace kvrn {

using namespace engine;

class ScrollID;

// --- The bag, and who asks for a chat ---

// An empty table leaves the list as it is.
template <class Window>
class BagWindow : public Component {
 public:
  // Being a static member of a template, it exists once for each window type, so the two windows
  // below don't share it.
  static inline Ref<Window> Inst;
  Ref<LoopList> scrollRect;

  // Only the number of entries is read from the table; what they hold is not passed to the rows. A
  // table with 5 entries gives 5 rows.
  void UpdateBagItemDetailData(const ScriptTable& info, bool bNeedRefill, bool animate) {
    const int count = info.length();
    if (count > 0) showRows(scrollRect, count, bNeedRefill, 0, animate);
  }
  // The cast relies on Window being the class that derives from BagWindow<Window>; another
  // argument would make it invalid.
  void onCreated() override { takeOver(Inst, static_cast<Window*>(this)); }

 protected:
  // Registers the shared members under the concrete window, so both windows offer the same fields
  // and method and differ only in name.
  static void describeWindow(Class<Window>& c, const char* name) {
    c.name(name).template base<Component>();
    c.template field<&Window::Inst>();
    c.template field<&Window::scrollRect>();
    c.template method<&Window::UpdateBagItemDetailData>();
  }
};

class GameBagWndMain final : public BagWindow<GameBagWndMain> {
 public:
  static void describe(Class<GameBagWndMain>& c) { describeWindow(c, "GameBagWndMain"); }
};
class ChatRequestWndMain final : public BagWindow<ChatRequestWndMain> {
 public:
  static void describe(Class<ChatRequestWndMain>& c) { describeWindow(c, "ChatRequestWndMain"); }
};

class GameBagWnd_BagItemTemplate final : public RowTemplate {
 public:
  static void describe(Class<GameBagWnd_BagItemTemplate>& c);
  // Marks a row that has shown nothing yet: its first UpdateData reports 0 as the old place, which
  // no real row has, since places count from 1.
  GameBagWnd_BagItemTemplate() { m_Index = -1; }

  void UpdateData(int32_t idx) override;
  void OnItemClick();
};
class ChatRequestWnd_BagItemTemplate final : public RowTemplate {
 public:
  static void describe(Class<ChatRequestWnd_BagItemTemplate>& c);
  // The same mark as in the bag row, so the first update reports 0 as the old place.
  ChatRequestWnd_BagItemTemplate() { m_Index = -1; }

  void UpdateData(int32_t idx) override;
  void OnItemClick();
};

// --- Achievements ---

class AchievementWndMain final : public Component {
 public:
  static void describe(Class<AchievementWndMain>& c);

  static inline Ref<AchievementWndMain> Inst;
  // Static, so the rows can call it without going through Inst. It is set in onCreated.
  static inline ScriptFunction OnBtnClaimRewardClick;
  Ref<LoopList> DetailScrollListView;

  void UpdateAchievementItemList(const ScriptTable& info, bool bNeedRefill, bool animate);
  void DeleteList();
  // Lets go of the script function, which as a static member would otherwise outlive the window.
  void OnDestory() { OnBtnClaimRewardClick = {}; }

  void onCreated() override;
};

class AchievementWnd_AchievementItemTemplate final : public RowTemplate {
 public:
  static void describe(Class<AchievementWnd_AchievementItemTemplate>& c);

  void UpdateData(int32_t idx) override;
  void OnBtnClaimRewardClick();
  void onCreated() override;
};

// --- Promotions ---

class PromoteAniWndMain final : public Component {
 public:
  static void describe(Class<PromoteAniWndMain>& c);

  static inline Ref<PromoteAniWndMain> Inst;
  Ref<LoopList> rankScrollRect;
  int32_t ItemCount = 0;  // below 0 the rows stay as they are

  void UpdateRankDetailData(int32_t itemCount, bool bNeedRefill, bool animate);
  // Does nothing, but is registered in describe like that of the achievement window, so the
  // scripts can call it on both.
  void OnDestory() {}

  void onCreated() override { takeOver(Inst, this); }
};

class PromoteAniWnd_ItemTemplate final : public RowTemplate {
 public:
  static void describe(Class<PromoteAniWnd_ItemTemplate>& c);

  // Holds the index of the last item the scripts reported as filled, while m_Index follows each
  // accepted update.
  Ref<ScrollID> m_ID;
  // For the scripts to fill.
  std::vector<Ref<Label>> txtTemplate;
  std::vector<Ref<SceneObject>> goTemplate, imageTemplate;

  void UpdateData(int32_t idx) override;
  void onCreated() override;
};

}  // namespace kvrn
