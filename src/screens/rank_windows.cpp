/*
 * Turns the tables the scripts hand over into records and has a scrolling list show them. A column
 * set ties a field to its position in a script row and serves both read and describe, so the two
 * stay in step. A window looks up its script functions when it is created, later replaces the
 * record list its class shares, and only then tells the list how many rows there are, because rows
 * find their record by index. Scrolling to the end goes back to the scripts, until OnDestory lets
 * go of their functions.
 */
#include "screens/rank_windows.h"

#include "engine/canvas/image.h"
#include "screens/row_columns.h"

namespace kvrn {

// --- Where the scripts' rows hold what ---

namespace {

using R = RankRecord;

using MainColumns =
    Columns<Column<&R::m_RankId>, Column<&R::m_Rank, 1>, Column<&R::m_PlayerId, 2>,
            Column<&R::m_PlayerName, 3>, Column<&R::m_PlayerHeadImage, 5>, Column<&R::m_Grade, 6>,
            Column<&R::m_RankValue, 7>, Column<&R::m_isFriend, 8>, Column<&R::m_isOnline, 9>,
            Column<&R::m_PlayerHeadImageUrl, 10>, Column<&R::m_medalid, 11>,
            Column<&R::m_VipLevel, 12>, Column<&R::m_VipHideFlag, 13>, Column<&R::m_IsMe, 14>,
            Column<&R::m_FBID, 15>, Column<&R::m_HeadImageFrame, 16>,
            Column<&R::m_HeadImageFrameEffect, 17>, Column<&R::m_TitleId, 19>>;

using Main = RankWnd_RankTemplateData;
using MainExtras =
    Columns<Column<&Main::m_RankType>, Column<&Main::m_TabType>, Column<&Main::m_SeasonLevelFunc>,
            Column<&Main::m_ZOLOTrophyNum_Str, 20>, Column<&Main::m_CrtCoinsLeagueLevel, 21>,
            Column<&Main::m_CrtCoinsLeagueStar, 22>, Column<&Main::m_ZoloProTimeStamp, 23>>;

using SeasonExtras = Columns<Column<&R::m_ProvinceName, 18>, Column<&R::m_ZOLOTrophyNum, 20>>;

// Shared by the coin and region leaderboards, which differ only in the key for position 17:
// m_TrophyNum for coins, m_ZOLOTrophyNum for regions. Position 15 is left out here because one
// region record reads it by itself. The positions are not those of MainColumns: 5 is the picture's
// URL here, but m_PlayerHeadImage there.
template <RowKey trophies>
using ProvinceColumns =
    Columns<Column<&R::m_RankId>, Column<&R::m_Rank, 1>, Column<&R::m_PlayerId, 2>,
            Column<&R::m_PlayerName, 3>, Column<&R::m_PlayerHeadImage, 4>,
            Column<&R::m_PlayerHeadImageUrl, 5, "m_ImgUrl">, Column<&R::m_medalid, 6, "m_Medalid">,
            Column<&R::m_VipLevel, 7>, Column<&R::m_VipHideFlag, 8>,
            Column<&R::m_Grade, 9, "m_PlayerGrade">, Column<&R::m_ProvinceName, 10>,
            Column<&R::m_HeadImageFrame, 11>, Column<&R::m_HeadImageFrameEffect, 12>,
            Column<&R::m_RankValue, 13>, Column<&R::m_IsMe, 14>, Column<&R::m_TitleId, 16>,
            Column<&R::m_ZOLOTrophyNum, 17, trophies>>;
using CoinColumns = ProvinceColumns<"m_TrophyNum">;
using RegionColumns = ProvinceColumns<"m_ZOLOTrophyNum">;

using CountryColumns =
    Columns<Column<&R::m_RankId>, Column<&R::m_Rank, 1>, Column<&R::m_PlayerId, 2>,
            Column<&R::m_PlayerName, 3>, Column<&CountryRecord::m_CountryUrl, 4>,
            Column<&CountryRecord::m_CountryName, 5>, Column<&R::m_RankValue, 6>,
            Column<&R::m_IsMe, 7>>;

}  // namespace

// Two sets fill one record. The extras whose columns have no number (m_RankType, m_TabType,
// m_SeasonLevelFunc) are the same for a whole fill and are set in UpdateRankDetailData.
void RankWnd_RankTemplateData::read(const ScriptTable& row) {
  MainColumns::read(*this, row);
  MainExtras::read(*this, row);
}
// Shares positions 1 to 19 with the main leaderboard's layout, then adds 18, which MainColumns
// skips, and 20. Position 20 goes into the number m_ZOLOTrophyNum here, but into the text
// m_ZOLOTrophyNum_Str on the main leaderboard.
void SeasonTierRankWnd_RankTemplateNormalData::read(const ScriptTable& row) {
  MainColumns::read(*this, row);
  SeasonExtras::read(*this, row);
}
void CoinRankWnd_RankTemplateData::read(const ScriptTable& row) { CoinColumns::read(*this, row); }
void CrossGasCNRankWnd_RankTemplateData::read(const ScriptTable& row) {
  RegionColumns::read(*this, row);
}
void CrossGasCNRankWnd_RankTemplateNormalData::read(const ScriptTable& row) {
  RegionColumns::read(*this, row);
  // Fills the gap that ProvinceColumns leaves between m_IsMe at 14 and m_TitleId at 16. It is text
  // here, unlike the main record's m_RankType, which is a number.
  m_RankType = row.get<std::string>(15);
}
// Country rows are shorter: 4 and 5 hold the flag and the country's name, and m_RankValue comes at
// 6 instead of 13.
void CrossGasRankWnd_RankTemplateData::read(const ScriptTable& row) {
  CountryColumns::read(*this, row);
}
void CrossGasRankWnd_RankTemplateNormalData::read(const ScriptTable& row) {
  CountryColumns::read(*this, row);
}

// --- RankWindow ---

void RankWindow::findScripts() {
  // The manager's table is kept beside its functions because OnScrollBarValueChanged has to pass
  // it along.
  findScript(clientRankMgr, "g_ClientRankMgr");
  findScript(OnHeadClick, "g_ClientRankMgr.OnHeadClick");
  findScript(OnAddFriend, "g_ClientRankMgr.AddFriend");
  findScript(OnRankListBtnCoinClick, "g_ClientRankMgr.OnRankListBtnCoinClick");
  findScript(UpdateCoinStatus, "g_ClientRankMgr.UpdateCoinStatus");
  findScript(IsFriend, "g_ClientRankMgr.IsFriend");
  findScript(OnScrollRect2Bottom, "g_ClientRankMgr.OnScrollRect2Bottom");
  // The one function here that is looked up by a global name and not inside g_ClientRankMgr.
  findScript(UpdateGradingInfo, "CSeasonTierRankWnd_UpdateGradingInfo_ByCfgId");
}

// The records go before the rows are counted anew, so the list and the records agree on zero. The
// refill starts at offset 0 without animation.
void RankWindow::ClearRankData() {
  clearRecords();
  showRows(rankScrollRect, 0, true, 0, false);
}

void RankWindow::ClearCells() {
  clearRecords();
  clearRows(rankScrollRect);
}

// The count is zero before forceRefresh, so the refresh already works on an empty list, and the
// pool goes last. DeletePool, by contrast, leaves the records and the count alone.
void RankWindow::DeleteList() {
  clearRecords();
  rankScrollRect->totalCount = 0;
  rankScrollRect->forceRefresh();
  rankScrollRect->deletePool();
}

void RankWindow::OnScrollBarValueChanged() {
  // The function was fetched as a plain value, so the manager is passed explicitly as its first
  // argument, the place where a Lua method expects self.
  if (isAtBottom(rankScrollRect, object())) OnScrollRect2Bottom({clientRankMgr.callable()});
}

// Lets go of what findScripts looked up; a script function added there belongs in this list too.
// The rest depends on the window through releaseMore: most clear their records, RankWndMain keeps
// them, and the country windows also drop their owner.
void RankWindow::OnDestory() {
  clientRankMgr = {};
  for (ScriptFunction* function :
       {&OnHeadClick, &OnAddFriend, &OnRankListBtnCoinClick, &UpdateCoinStatus, &IsFriend,
        &OnScrollRect2Bottom, &UpdateGradingInfo}) {
    *function = {};
  }
  releaseMore();
}

// --- The leaderboards ---

void RankWndMain::UpdateRankDetailData(int32_t rankId, int32_t RankType, int32_t tabType,
                                       const ScriptTable& info, bool bNeedRefill, int32_t offset,
                                       bool animate, const ScriptFunction& seasonLevelFunc) {
  // Stamps the four values that hold for the whole fill on each record, so a row can be drawn or
  // clicked from its record alone. This method hides the shorter one of RankWindowOf, so
  // describeWindow, which names it through Window, gives the scripts this version.
  rankDataList = readRecords<RankWnd_RankTemplateData>(info, [&](RankWnd_RankTemplateData& record) {
    record.m_RankId = rankId;
    record.m_RankType = RankType;
    record.m_TabType = tabType;
    record.m_SeasonLevelFunc = seasonLevelFunc;
  });
  // The count is taken from the new list, so it must follow the assignment. Only this leaderboard
  // takes an offset from the scripts; the shared version passes 0.
  showRows(rankScrollRect, rankDataList.size(), bNeedRefill, offset, animate);
}

void RankWndMain::SetExpImages(const Callback<void(Image*)>& func) {
  // Walks a copy of the list, so func may change imageExps without upsetting the loop.
  for (const Ref<Image>& image : std::vector(imageExps)) func(image);
}

// --- Descriptions ---

void RankWnd_RankTemplateData::describe(Class<RankWnd_RankTemplateData>& c) {
  // The class gets its name first, then both column sets add their fields, the same two that read
  // uses.
  MainColumns::describe(c.name("RankWnd_RankTemplateData"));
  MainExtras::describe(c);
}
void CoinRankWnd_RankTemplateData::describe(Class<CoinRankWnd_RankTemplateData>& c) {
  CoinColumns::describe(c.name("CoinRankWnd_RankTemplateData"));
}
void CrossGasCNRankWnd_RankTemplateData::describe(Class<CrossGasCNRankWnd_RankTemplateData>& c) {
  RegionColumns::describe(c.name("CrossGasCNRankWnd_RankTemplateData"));
}
void CrossGasCNRankWnd_RankTemplateNormalData::describe(
    Class<CrossGasCNRankWnd_RankTemplateNormalData>& c) {
  RegionColumns::describe(c.name("CrossGasCNRankWnd_RankTemplateNormalData"));
  // Described by hand because it is also read by hand, outside RegionColumns.
  c.field<&CrossGasCNRankWnd_RankTemplateNormalData::m_RankType>();
}
void CrossGasRankWnd_RankTemplateData::describe(Class<CrossGasRankWnd_RankTemplateData>& c) {
  CountryColumns::describe(c.name("CrossGasRankWnd_RankTemplateData"));
}
void CrossGasRankWnd_RankTemplateNormalData::describe(
    Class<CrossGasRankWnd_RankTemplateNormalData>& c) {
  CountryColumns::describe(c.name("CrossGasRankWnd_RankTemplateNormalData"));
}
void SeasonTierRankWnd_RankTemplateNormalData::describe(
    Class<SeasonTierRankWnd_RankTemplateNormalData>& c) {
  MainColumns::describe(c.name("SeasonTierRankWnd_RankTemplateNormalData"));
  SeasonExtras::describe(c);
}

void RankWindow::describe(Class<RankWindow>& c) {
  c.name("RankWindow").base<Component>();
  c.field<&RankWindow::rankScrollRect>();
  // What findScripts fills at run time is marked stored(false); the list itself is not.
  c.field<&RankWindow::clientRankMgr>().stored(false);
  c.field<&RankWindow::OnHeadClick>().stored(false);
  c.field<&RankWindow::OnAddFriend>().stored(false);
  c.field<&RankWindow::OnRankListBtnCoinClick>().stored(false);
  c.field<&RankWindow::UpdateCoinStatus>().stored(false);
  c.field<&RankWindow::IsFriend>().stored(false);
  c.field<&RankWindow::OnScrollRect2Bottom>().stored(false);
  c.field<&RankWindow::UpdateGradingInfo>().stored(false);
  c.methods<&RankWindow::RefreshCellsData, &RankWindow::ClearRankData, &RankWindow::ClearCells,
            &RankWindow::DeleteList, &RankWindow::DeletePool, &RankWindow::OnScrollBarValueChanged,
            &RankWindow::OnDestory>();
}

void RankWndMain::describe(Class<RankWndMain>& c) {
  describeWindow(c, "RankWndMain");
  // The scripts set OwnerId, and owner() hands it out for loading pictures, so it has to be
  // described along with the window.
  c.fields<&RankWndMain::OwnerId, &RankWndMain::UpdateHeadMedalById, &RankWndMain::imageExps>();
  c.method<&RankWndMain::SetExpImages>();
}
void CoinRankWndMain::describe(Class<CoinRankWndMain>& c) {
  describeWindow(c, "CoinRankWndMain");
  c.field<&CoinRankWndMain::OwnerId>();
}
void CrossGasCNRankWndMain::describe(Class<CrossGasCNRankWndMain>& c) {
  describeWindow(c, "CrossGasCNRankWndMain");
  c.field<&CrossGasCNRankWndMain::OwnerId>();
}
void CrossGasCNRankWndMainNormal::describe(Class<CrossGasCNRankWndMainNormal>& c) {
  describeWindow(c, "CrossGasCNRankWndMainNormal");
  c.field<&CrossGasCNRankWndMainNormal::OwnerId>();
}
void CrossGasRankWndMain::describe(Class<CrossGasRankWndMain>& c) {
  // Describes m_WndOwner in place of OwnerId, since owner() of a country window returns the
  // former.
  describeCountries(c, "CrossGasRankWndMain");
}
void CrossGasRankWndMainNormal::describe(Class<CrossGasRankWndMainNormal>& c) {
  describeCountries(c, "CrossGasRankWndMainNormal");
}
void SeasonTierRankWndMainNormal::describe(Class<SeasonTierRankWndMainNormal>& c) {
  describeWindow(c, "SeasonTierRankWndMainNormal");
  c.fields<&SeasonTierRankWndMainNormal::OwnerId,
           &SeasonTierRankWndMainNormal::UpdateHeadMedalById>();
}

}  // namespace kvrn
