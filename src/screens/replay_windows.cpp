/*
 * Shows lists of played matches in two windows, one fed by CProfileWnd and one by
 * CNetPlayerInfoWnd. A fill turns the script table into records in a list that belongs to the
 * window's class, then tells the scroll list how many rows to show. Each row fetches its record by
 * index, both when it is drawn and when it is clicked, and passes clicks to the script functions
 * that its window looked up on creation. The records must therefore be replaced before the rows
 * are shown.
 */
#include "screens/replay_windows.h"

#include "core/script/lua_host_manager.h"
#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "engine/widgets/control.h"
#include "resources/resource_manager.h"
#include "screens/row_columns.h"
#include "ui/manager/ui_manager.h"

namespace kvrn {

namespace {

using R = ReplayRecord;
using ReplayColumns =
    Columns<Column<&R::m_ReplayIdx, 1>, Column<&R::m_IsWin, 2>, Column<&R::m_MatchName, 3>,
            Column<&R::m_DeputyTitle, 4>, Column<&R::m_MatchTime, 5>, Column<&R::m_RankInfo, 6>,
            Column<&R::m_RewardIcon, 7>, Column<&R::m_RewardInfo, 8>, Column<&R::m_BKInfo, 9>,
            Column<&R::m_hasReplayFile, 10>, Column<&R::m_UseMat, 11>,
            Column<&R::m_CanCheckScore, 12>>;

}  // namespace

// Every column has its own position, 1 to 12 without a gap, so a fill needs no extra values set on
// the records as the leaderboards do.
void ReplayRecord::read(const ScriptTable& row) { ReplayColumns::read(*this, row); }

// --- Windows ---

void ReplayWindow::DeleteList() {
  // The list is taken down first, so the records still exist while deleteList runs.
  replayListScrollRect->deleteList();
  clearRecords();
}

void ReplayWindow::OnScrollViewValueChanged() {
  // Called without arguments, unlike on the leaderboards, where the manager is passed along.
  if (isAtBottom(replayListScrollRect, object())) OnScrollRect2Bottom();
}

// The assignments run from the right: the last function becomes empty and the others take over
// that empty value. The records are not touched here.
void ReplayWindow::OnDestory() { OnBtnScoreClick = OnBtnReplayClick = OnScrollRect2Bottom = {}; }

void RecentMatchReplayWndMain::onCreated() {
  // Makes this window the one that Inst refers to, which is how code outside it, such as a row,
  // gets at the current window.
  takeOver(Inst, this);
  findScript(OnBtnScoreClick, "CProfileWnd.OnBtnScoreClick");
  findScript(OnBtnReplayClick, "CProfileWnd.OnBtnReplayClick");
  findScript(OnScrollRect2Bottom, "CProfileWnd.OnScrollRect2Bottom");
}

void RecentMatchReplayWndMain::UpdateRecentMatchReplayData(const ScriptTable& info,
                                                           bool bNeedRefill, bool animate) {
  // The whole list is replaced, not added to, so info has to hold all the matches to show,
  // including those already on the screen.
  replayListDataList = readRecords<RecentMatchReplayWnd_ReplayItemTemplateData>(info);
  showRows(replayListScrollRect, replayListDataList.size(), bNeedRefill, 0, animate);
}

// Same steps as in the other window, but the functions come from CNetPlayerInfoWnd, so a click
// here ends up in different scripts.
void NetRecentRecordMain::onCreated() {
  takeOver(Inst, this);
  findScript(OnBtnScoreClick, "CNetPlayerInfoWnd.OnBtnScoreClick");
  findScript(OnBtnReplayClick, "CNetPlayerInfoWnd.OnBtnReplayClick");
  findScript(OnScrollRect2Bottom, "CNetPlayerInfoWnd.OnScrollRect2Bottom");
}

void NetRecentRecordMain::UpdateRecentMatchReplayData(const ScriptTable& info, bool bNeedRefill) {
  replayListDataList = readRecords<NetRecentRecord_ReplayItemTemplateData>(info);
  // The scripts have no say in the animation here; it is always on.
  showRows(replayListScrollRect, replayListDataList.size(), bNeedRefill, 0, true);
}

void NetRecentRecordMain::OnDestory() {
  // The rows load their pictures for this owner, so one drawn after this point would pass a null
  // owner. The base call is still needed to drop the script functions.
  m_WndOwner = nullptr;
  ReplayWindow::OnDestory();
}

// --- Rows ---

void ReplayRow::onCreated() {
  onClick("BtnCheck", &ReplayRow::OnBtnScoreClick);
  onClick("BtnReplay", &ReplayRow::OnBtnReplayClick);
}

void ReplayRow::OnBtnScoreClick() {
  // The record is looked up at the time of the click, as the list may have been cleared or
  // refilled since the row was drawn. Without a record or a window the click does nothing. The
  // scripts get m_ReplayIdx, which came from them, and not the row's index.
  const auto match = record(m_Index);
  if (match && window()) window()->OnBtnScoreClick({match->m_ReplayIdx});
}

void ReplayRow::OnBtnReplayClick() {
  const auto match = record(m_Index);
  if (match && window()) window()->OnBtnReplayClick({match->m_ReplayIdx});
}

void ReplayRow::UpdateData(int32_t idx) {
  const auto match = record(idx);
  // A row without a record stays as it was, m_Index included, so the index moves only to a place
  // that had a record.
  if (!match) return;
  m_Index = idx;
  show("WinIcon", match->m_IsWin);
  show("LoseIcon", !match->m_IsWin);

  // Covers the titles of both layouts, before any of them is written to.
  for (const char* title : {"Single_Title", "Double_Title", "Double_Title/Double_Title2"}) {
    UIManager::Motor_SetTextEnableAnchorFix(&part<Label>(title), false);
  }
  // An empty m_DeputyTitle picks the layout. Without one, the name goes to Single_Title and the
  // time to Single_Title/Text_Time; with one, they go to Double_Title and Double_Title/Text_Time,
  // and the second title is written as well. Both layouts are switched each time, because a row
  // can be filled again with another kind of match.
  const bool isSingle = match->m_DeputyTitle.empty();
  const std::string title = isSingle ? "Single_Title" : "Double_Title";
  show("Single_Title", isSingle);
  show("Double_Title", !isSingle);
  write(title, match->m_MatchName);
  write(title + "/Text_Time", match->m_MatchTime);
  if (!isSingle) write("Double_Title/Double_Title2", match->m_DeputyTitle);
  write("Text_Rank", match->m_RankInfo);

  show("Icon_Award/Icon", !match->m_UseMat);
  show("Icon_Award/Icon_mat", match->m_UseMat);
  // m_RewardIcon names a material or a sprite, depending on m_UseMat. Only the image that was just
  // shown is loaded, and in both cases for owner(), so that it can be released by that owner.
  if (match->m_UseMat) {
    UIManager::Motor_QGUIImageLoadUIMaterial(&part<Image>("Icon_Award/Icon_mat"),
                                             match->m_RewardIcon, owner());
  } else {
    UIManager::Motor_QGUIImageLoadSpriteNew(&part<Image>("Icon_Award/Icon"), match->m_RewardIcon,
                                            owner(), nullptr);
  }
  write("Icon_Award/TextNum", match->m_RewardInfo);
  write("Icon_Award/Text_Broke", match->m_BKInfo);
  // The two flags are independent: a match may have a score to look at but no replay file, or the
  // other way round.
  part<Button>("BtnReplay").setInteractable(match->m_hasReplayFile);
  part<Button>("BtnCheck").setInteractable(match->m_CanCheckScore);
}

std::optional<ReplayRecord> RecentMatchReplayWnd_ReplayItemTemplate::record(int32_t index) const {
  return recordAt(RecentMatchReplayWndMain::replayListDataList, index);
}

// The rewards' pictures belong to the row.
void RecentMatchReplayWnd_ReplayItemTemplate::onReleased() {
  // Releases by owner, not by picture, so it covers whatever UpdateData loaded for this owner()
  // over all fills, including loads still under way.
  ResourceManager::Instance()->DestroyOrCancelAllAsset(owner());
}

std::optional<ReplayRecord> NetRecentRecord_ReplayItemTemplate::record(int32_t index) const {
  return recordAt(NetRecentRecordMain::replayListDataList, index);
}

// The rows of this window share the owner that the window holds. Without a window the value is
// empty, so a row can ask at any time.
Value NetRecentRecord_ReplayItemTemplate::owner() {
  return NetRecentRecordMain::Inst ? NetRecentRecordMain::Inst->m_WndOwner : Value();
}

// --- Descriptions ---

void RecentMatchReplayWnd_ReplayItemTemplateData::describe(
    Class<RecentMatchReplayWnd_ReplayItemTemplateData>& c) {
  // Both records have the same columns and differ only in the name they are described under.
  ReplayColumns::describe(c.name("RecentMatchReplayWnd_ReplayItemTemplateData"));
}
void NetRecentRecord_ReplayItemTemplateData::describe(
    Class<NetRecentRecord_ReplayItemTemplateData>& c) {
  ReplayColumns::describe(c.name("NetRecentRecord_ReplayItemTemplateData"));
}

void ReplayWindow::describe(Class<ReplayWindow>& c) {
  c.name("ReplayWindow").base<Component>();
  c.field<&ReplayWindow::replayListScrollRect>();
  // The functions are looked up anew by each window's onCreated, hence stored(false).
  c.field<&ReplayWindow::OnBtnScoreClick>().stored(false);
  c.field<&ReplayWindow::OnBtnReplayClick>().stored(false);
  c.field<&ReplayWindow::OnScrollRect2Bottom>().stored(false);
  c.methods<&ReplayWindow::ClearCells, &ReplayWindow::DeleteList,
            &ReplayWindow::OnScrollViewValueChanged, &ReplayWindow::OnDestory>();
}

void RecentMatchReplayWndMain::describe(Class<RecentMatchReplayWndMain>& c) {
  using Window = RecentMatchReplayWndMain;
  c.name("RecentMatchReplayWndMain").base<ReplayWindow>();
  c.fields<&Window::Inst, &Window::replayListDataList, &Window::OwnerId>();
  c.method<&Window::UpdateRecentMatchReplayData>();
}

void NetRecentRecordMain::describe(Class<NetRecentRecordMain>& c) {
  using Window = NetRecentRecordMain;
  c.name("NetRecentRecordMain").base<ReplayWindow>();
  c.fields<&Window::Inst, &Window::replayListDataList>();
  c.field<&Window::m_WndOwner>().stored(false);
  // The same member under a second name, so scripts can use either.
  c.field<&Window::m_WndOwner>("WndOwner").stored(false);
  c.methods<&Window::UpdateWndOwner, &Window::UpdateRecentMatchReplayData>();
}

void ReplayRow::describe(Class<ReplayRow>& c) {
  c.name("ReplayRow").base<RowTemplate>();
  // Described once on the base, so the two row classes below add only their names.
  c.methods<&ReplayRow::OnBtnScoreClick, &ReplayRow::OnBtnReplayClick>();
}
void RecentMatchReplayWnd_ReplayItemTemplate::describe(
    Class<RecentMatchReplayWnd_ReplayItemTemplate>& c) {
  c.name("RecentMatchReplayWnd_ReplayItemTemplate").base<ReplayRow>();
}
void NetRecentRecord_ReplayItemTemplate::describe(Class<NetRecentRecord_ReplayItemTemplate>& c) {
  c.name("NetRecentRecord_ReplayItemTemplate").base<ReplayRow>();
}

}  // namespace kvrn
