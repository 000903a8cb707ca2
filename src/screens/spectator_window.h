// Matches that can be watched: those of friends, and those of the best players.
#pragma once

#include "screens/list_window.h"
#include "screens/row_templates.h"

namespace kvrn {

using namespace engine;

class ScrollID;

// Nearly all of it comes as text.
struct SpectatorRecord {
  std::string m_PlayId;  // the match
  std::string m_PlayerId, m_PlayerName, m_Grade;
  std::string m_HeadImage;  // the path of a material; the picture at the address comes first
  std::string m_HeadImageUrl;
  // The gender has to be a number to be shown, while the two counts are written just as they come.
  std::string m_Gender, m_CharmNum, m_WatchNum;
  std::string m_PlayMode;  // which title, counted from 1
  std::string m_RecvGiftNum, m_ZoloTrophyNum;
  bool m_ZoloProState = false;
};
struct SpectatorWnd_FriendItemTemplateData : SpectatorRecord {
  static void describe(Class<SpectatorWnd_FriendItemTemplateData>& c);
  void read(const ScriptTable& row);

  // Decides whether the badge is visible at all, whichever of the two counts it holds, not just
  // that of the gifts.
  bool m_ShowGift = false;
};
struct SpectatorWnd_HighEndPlayerItemTemplateData : SpectatorRecord {
  static void describe(Class<SpectatorWnd_HighEndPlayerItemTemplateData>& c);
  void read(const ScriptTable& row);
};

// Keeps two independent lists, each with its own records, scroll list and handlers. The rows know
// no window object of their own and reach it through Inst.
class SpectatorWndMain final : public Component {
 public:
  static void describe(Class<SpectatorWndMain>& c);

  static inline Ref<SpectatorWndMain> Inst;
  Ref<LoopList> friendListScrollRect, highEndPlayerListScrollRect;
  // Static, so rows can read the records without a window. An index is only valid for the present
  // contents, since an update replaces the whole vector.
  static inline std::vector<SpectatorWnd_HighEndPlayerItemTemplateData> highEndPlayerListData;
  static inline std::vector<SpectatorWnd_FriendItemTemplateData> friendListData;

  // Set in onCreated() and emptied in OnDestory(). The rows call the three click handlers through
  // Inst, the window calls the two scroll handlers itself.
  ScriptFunction OnBtnWatchHighEndPlayerClick, OnBtnWatchFriendClick;
  ScriptFunction OnFriendScrollRect2Bottom, OnHighEndPlayerScrollRect2Bottom, OnBtnCharmTipClick;

  void UpdateFriendListData(const ScriptTable& info, bool bNeedRefill, bool animate);
  void UpdateHighEndPlayerListData(const ScriptTable& info, bool bNeedRefill, bool animate);
  // Takes no new records: the vector stays as the last update left it.
  void RefreshFriendListData() { refreshRows(friendListScrollRect); }
  void RefreshHighEndPlayerListData() { refreshRows(highEndPlayerListScrollRect); }

  // The scripts hear of every movement that doesn't end at the bottom.
  void OnFriendScrollViewValueChanged();
  void OnHighEndPlayerScrollViewValueChanged();

  // Static because the rows use it while they are being filled, when there need not be a window.
  static std::string GetGenderSpriteName(int32_t gender);
  void OnDestory();

  void onCreated() override;
};

// Draws what both lists have in common. A derived row fetches m_ID in onCreated(), and in
// UpdateData() it calls begin() once it has a record and showPlayer() last.
class SpectatorRow : public RowTemplate {
 public:
  static void describe(Class<SpectatorRow>& c);
  // Null if the row's object has no ScrollID; begin() allows for that.
  Ref<ScrollID> m_ID;

 protected:
  void begin(int32_t idx);
  // A gender or a mode that is no number ends it there.
  void showPlayer(const SpectatorRecord& record, const ScriptFunction& localizer,
                  std::optional<bool> hasCharm = {});
  void tellCharmTip();

 private:
  void showHead(const SpectatorRecord& record);
  void showCharm(const SpectatorRecord& record, std::optional<bool> isShown);
  // False if the mode is no number. A number without a matching title still counts as success.
  bool showMode(const std::string& mode);
};

// The constructor and the methods that describe() lists each look for a replacement first;
// onCreated() doesn't.
class SpectatorWnd_FriendItemTemplate final : public SpectatorRow {
 public:
  static constexpr bool replaceable = true;
  static void describe(Class<SpectatorWnd_FriendItemTemplate>& c);
  SpectatorWnd_FriendItemTemplate();

  // Shared by all rows of this type and filled by the first one that finds the scripts' function.
  static inline ScriptFunction GetLocalizeDesignData;

  void UpdateData(int32_t idx) override;
  void UpdateZoloPro(const SpectatorWnd_FriendItemTemplateData& record);
  int32_t GetIndex() override;
  SceneObject* GetGo() override;
  void OnBtnWatchFriendClick();
  void OnBtnCharmTipClick();

  void onCreated() override;
};

// Differs from the friends' row in three points: it writes the player's name, leaves the badge's
// visibility alone, and doesn't ask the scripts for a friend's icon.
class SpectatorWnd_HighEndPlayerItemTemplate final : public SpectatorRow {
 public:
  static constexpr bool replaceable = true;
  static void describe(Class<SpectatorWnd_HighEndPlayerItemTemplate>& c);
  SpectatorWnd_HighEndPlayerItemTemplate();

  static inline ScriptFunction GetLocalizeDesignData;

  void UpdateData(int32_t idx) override;
  void UpdateZoloPro(const SpectatorWnd_HighEndPlayerItemTemplateData& record);
  int32_t GetIndex() override;
  SceneObject* GetGo() override;
  void OnBtnWatchHighEndPlayerClick();
  void OnBtnCharmTipClick();

  void onCreated() override;
};

}  // namespace kvrn
