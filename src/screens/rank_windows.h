// The leaderboards. The scripts' rank manager owns the players and answers the clicks; a window
// turns what it is given into records, and has its rows show them.
#pragma once

#include "core/script/lua_host_manager.h"
#include "screens/list_window.h"

namespace engine {
class Image;
}

namespace kvrn {

using namespace engine;

// A line of any leaderboard; each shows some of it.
struct RankRecord {
  int32_t m_RankId = 0;  // -1: coins can be given in place of an invitation
  int32_t m_Rank = 0;
  std::string m_PlayerId, m_PlayerName;
  std::string m_RankValue;
  bool m_IsMe = false;

  int32_t m_PlayerHeadImage = 0;
  std::string m_PlayerHeadImageUrl;
  int32_t m_medalid = 0, m_VipLevel = 0, m_VipHideFlag = 0;
  int32_t m_HeadImageFrame = 0, m_HeadImageFrameEffect = 0, m_TitleId = 0;

  std::string m_ProvinceName;
  int32_t m_ZOLOTrophyNum = 0;

  // Only for the scripts.
  int32_t m_Grade = 0;
  bool m_isOnline = false, m_isFriend = false;
  std::string m_FBID;
};

struct RankWnd_RankTemplateData : RankRecord {
  static void describe(Class<RankWnd_RankTemplateData>& c);
  void read(const ScriptTable& row);

  int32_t m_RankType = 0, m_TabType = 0;
  std::string m_ZOLOTrophyNum_Str;
  ScriptFunction m_SeasonLevelFunc;
  int32_t m_CrtCoinsLeagueLevel = 0, m_CrtCoinsLeagueStar = 0;
  int32_t m_ZoloProTimeStamp = 0;
};
struct CoinRankWnd_RankTemplateData : RankRecord {
  static void describe(Class<CoinRankWnd_RankTemplateData>& c);
  void read(const ScriptTable& row);
};
struct CrossGasCNRankWnd_RankTemplateData : RankRecord {
  static void describe(Class<CrossGasCNRankWnd_RankTemplateData>& c);
  void read(const ScriptTable& row);
};
struct CrossGasCNRankWnd_RankTemplateNormalData : RankRecord {
  static void describe(Class<CrossGasCNRankWnd_RankTemplateNormalData>& c);
  void read(const ScriptTable& row);

  std::string m_RankType;  // the name of its icon
};
struct CountryRecord : RankRecord {
  std::string m_CountryUrl;  // the flag's material
  std::string m_CountryName;
};
struct CrossGasRankWnd_RankTemplateData : CountryRecord {
  static void describe(Class<CrossGasRankWnd_RankTemplateData>& c);
  void read(const ScriptTable& row);
};
struct CrossGasRankWnd_RankTemplateNormalData : CountryRecord {
  static void describe(Class<CrossGasRankWnd_RankTemplateNormalData>& c);
  void read(const ScriptTable& row);
};
struct SeasonTierRankWnd_RankTemplateNormalData : RankRecord {
  static void describe(Class<SeasonTierRankWnd_RankTemplateNormalData>& c);
  void read(const ScriptTable& row);
};

// What all leaderboards do.
class RankWindow : public Component {
 public:
  static void describe(Class<RankWindow>& c);

  Ref<LoopList> rankScrollRect;

  // Of the scripts; those that a leaderboard has no button for are not called.
  ScriptTable clientRankMgr;
  ScriptFunction OnHeadClick, OnAddFriend, OnRankListBtnCoinClick;
  ScriptFunction UpdateCoinStatus, IsFriend, OnScrollRect2Bottom, UpdateGradingInfo;

  // For whom heads and pictures are loaded.
  virtual const Value& owner() const = 0;

  void RefreshCellsData() { refreshRows(rankScrollRect); }
  void ClearRankData();  // leaves an empty list
  void ClearCells();
  void DeleteList();  // with the idle rows
  void DeletePool() { rankScrollRect->deletePool(); }
  void OnScrollBarValueChanged();
  // The scripts call it when they close the window.
  void OnDestory();

 protected:
  void findScripts();
  virtual void clearRecords() = 0;
  virtual void releaseMore() = 0;
};

template <class Window, class Record>
class RankWindowOf : public RankWindow {
 public:
  static inline Ref<Window> Inst;
  static inline std::vector<Record> rankDataList;    // of the last fill, whatever window it was
  static inline Value OwnerId;                       // set by the scripts
  static inline ScriptFunction UpdateHeadMedalById;  // for the scripts of some

  // The rows 1, 2, ... of the table.
  void UpdateRankDetailData(int32_t rankId, const ScriptTable& info, bool bNeedRefill,
                            bool animate) {
    rankDataList = readRecords<Record>(info, [&](Record& record) { record.m_RankId = rankId; });
    showRows(rankScrollRect, rankDataList.size(), bNeedRefill, 0, animate);
  }

  const Value& owner() const override { return OwnerId; }
  void onCreated() override {
    takeOver(Inst, static_cast<Window*>(this));
    findScripts();
    UpdateHeadMedalById = {};
    findScript(UpdateHeadMedalById, "g_ClientPlayerInfoMgr.UpdateHeadMedalById");
  }

 protected:
  void clearRecords() override { rankDataList.clear(); }
  void releaseMore() override {
    UpdateHeadMedalById = {};
    clearRecords();
  }
  static void describeWindow(Class<Window>& c, const char* name) {
    c.name(name).template base<RankWindow>();
    c.template field<&Window::Inst>();
    c.template field<&Window::rankDataList>();
    c.template method<&Window::UpdateRankDetailData>();
  }
};

class RankWndMain final : public RankWindowOf<RankWndMain, RankWnd_RankTemplateData> {
 public:
  static void describe(Class<RankWndMain>& c);

  std::vector<Ref<Image>> imageExps;

  void UpdateRankDetailData(int32_t rankId, int32_t RankType, int32_t tabType,
                            const ScriptTable& info, bool bNeedRefill, int32_t offset, bool animate,
                            const ScriptFunction& seasonLevelFunc);
  void SetExpImages(const Callback<void(Image*)>& func);

 protected:
  void releaseMore() override { UpdateHeadMedalById = {}; }  // the rows stay
};

class CoinRankWndMain final : public RankWindowOf<CoinRankWndMain, CoinRankWnd_RankTemplateData> {
 public:
  static void describe(Class<CoinRankWndMain>& c);
};

// Of a region: a short and a full one.
class CrossGasCNRankWndMain final
    : public RankWindowOf<CrossGasCNRankWndMain, CrossGasCNRankWnd_RankTemplateData> {
 public:
  static void describe(Class<CrossGasCNRankWndMain>& c);
};
class CrossGasCNRankWndMainNormal final
    : public RankWindowOf<CrossGasCNRankWndMainNormal, CrossGasCNRankWnd_RankTemplateNormalData> {
 public:
  static void describe(Class<CrossGasCNRankWndMainNormal>& c);
};

// Of countries, in two layouts. Each window has an owner of its own.
template <class Window, class Record>
class CountryRankWindow : public RankWindowOf<Window, Record> {
 public:
  Value m_WndOwner;

  void UpdateWndOwner(const Value& owner) { m_WndOwner = owner; }
  const Value& owner() const override { return m_WndOwner; }

 protected:
  void releaseMore() override {
    RankWindowOf<Window, Record>::releaseMore();
    m_WndOwner = nullptr;
  }
  static void describeCountries(Class<Window>& c, const char* name) {
    Window::describeWindow(c, name);
    c.template field<&Window::m_WndOwner>().stored(false);
    c.template field<&Window::m_WndOwner>("WndOwner").stored(false);
    c.template method<&Window::UpdateWndOwner>();
  }
};
class CrossGasRankWndMain final
    : public CountryRankWindow<CrossGasRankWndMain, CrossGasRankWnd_RankTemplateData> {
 public:
  static void describe(Class<CrossGasRankWndMain>& c);
};
class CrossGasRankWndMainNormal final
    : public CountryRankWindow<CrossGasRankWndMainNormal, CrossGasRankWnd_RankTemplateNormalData> {
 public:
  static void describe(Class<CrossGasRankWndMainNormal>& c);
};

class SeasonTierRankWndMainNormal final
    : public RankWindowOf<SeasonTierRankWndMainNormal, SeasonTierRankWnd_RankTemplateNormalData> {
 public:
  static void describe(Class<SeasonTierRankWndMainNormal>& c);
};

}  // namespace kvrn
