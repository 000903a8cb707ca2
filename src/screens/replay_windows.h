// The recent matches of a player: the own ones, and somebody else's.
#pragma once

#include "screens/list_window.h"
#include "screens/row_templates.h"

namespace kvrn {

using namespace engine;

// The two types derived from it add a description of their own but no fields, so a row can take a
// plain copy of this base from either list and lose nothing.
struct ReplayRecord {
  void read(const ScriptTable& row);

  int32_t m_ReplayIdx = 0;  // what the scripts call the match
  bool m_IsWin = false;
  std::string m_MatchName, m_DeputyTitle;  // the second line, if any
  std::string m_MatchTime, m_RankInfo;
  std::string m_RewardIcon;  // a sprite's name, or the path of a material
  bool m_UseMat = false;
  std::string m_RewardInfo, m_BKInfo;
  bool m_hasReplayFile = false, m_CanCheckScore = false;
};
struct RecentMatchReplayWnd_ReplayItemTemplateData : ReplayRecord {
  static void describe(Class<RecentMatchReplayWnd_ReplayItemTemplateData>& c);
};
struct NetRecentRecord_ReplayItemTemplateData : ReplayRecord {
  static void describe(Class<NetRecentRecord_ReplayItemTemplateData>& c);
};

// What both windows do.
class ReplayWindow : public Component {
 public:
  static void describe(Class<ReplayWindow>& c);

  Ref<LoopList> replayListScrollRect;
  ScriptFunction OnBtnScoreClick, OnBtnReplayClick, OnScrollRect2Bottom;

  void ClearCells() { replayListScrollRect->clearRows(); }  // the records stay
  void DeleteList();
  void OnScrollViewValueChanged();
  virtual void OnDestory();

 protected:
  // The records lie in static vectors of the derived classes, with a different element type each,
  // so the base class can empty them only through this hook.
  virtual void clearRecords() = 0;
};

class RecentMatchReplayWndMain final : public ReplayWindow {
 public:
  static void describe(Class<RecentMatchReplayWndMain>& c);

  static inline Ref<RecentMatchReplayWndMain> Inst;
  // Static: the records belong to the class, not to a window object, and outlast one unless
  // clearRecords() empties them.
  static inline std::vector<RecentMatchReplayWnd_ReplayItemTemplateData> replayListDataList;
  static inline Value OwnerId;  // for the scripts

  void UpdateRecentMatchReplayData(const ScriptTable& info, bool bNeedRefill, bool animate);
  void onCreated() override;

 private:
  void clearRecords() override { replayListDataList.clear(); }
};

class NetRecentRecordMain final : public ReplayWindow {
 public:
  static void describe(Class<NetRecentRecordMain>& c);

  static inline Ref<NetRecentRecordMain> Inst;
  static inline std::vector<NetRecentRecord_ReplayItemTemplateData> replayListDataList;
  Value m_WndOwner;  // for whom the rewards' pictures are loaded

  // Only stores the owner. Rows that are already filled are not touched by it.
  void UpdateWndOwner(const Value& owner) { m_WndOwner = owner; }
  void UpdateRecentMatchReplayData(const ScriptTable& info, bool bNeedRefill);
  void OnDestory() override;
  void onCreated() override;

 private:
  void clearRecords() override { replayListDataList.clear(); }
};

// The filling and the two clicks are the same for both lists. What differs is left to three hooks:
// where the record comes from, which window is told, and in whose name pictures are loaded.
class ReplayRow : public RowTemplate {
 public:
  static void describe(Class<ReplayRow>& c);

  void UpdateData(int32_t idx) override;
  void OnBtnScoreClick();
  void OnBtnReplayClick();
  void onCreated() override;

 protected:
  // Gives a copy, not a reference into the vector, which an update may replace while the row is
  // still at work. Empty stands for a place without a record.
  virtual std::optional<ReplayRecord> record(int32_t index) const = 0;
  virtual ReplayWindow* window() const = 0;
  virtual Value owner() = 0;
};

class RecentMatchReplayWnd_ReplayItemTemplate final : public ReplayRow {
 public:
  static void describe(Class<RecentMatchReplayWnd_ReplayItemTemplate>& c);
  void onReleased() override;

 private:
  std::optional<ReplayRecord> record(int32_t index) const override;
  // Inst is read at each call instead of being kept in the row, so the row follows the window of
  // the moment. The result can be null, and callers have to test it.
  ReplayWindow* window() const override { return RecentMatchReplayWndMain::Inst; }
  // Here the row's own object is the owner, so what is loaded in its name hangs on this row and
  // not on the window.
  Value owner() override { return &object(); }
};

class NetRecentRecord_ReplayItemTemplate final : public ReplayRow {
 public:
  static void describe(Class<NetRecentRecord_ReplayItemTemplate>& c);

 private:
  std::optional<ReplayRecord> record(int32_t index) const override;
  ReplayWindow* window() const override { return NetRecentRecordMain::Inst; }
  Value owner() override;
};

}  // namespace kvrn
