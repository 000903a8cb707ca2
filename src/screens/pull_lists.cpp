/*
 * Connects lists to the scripts, which own the contents of the rows. A window receives a count or
 * a table, of which only the length is used, and passes the number to its loop list. When a row
 * gets an index in UpdateData, it sends its own object and the index to the scripts and then
 * remembers the index for later clicks. The promotion rows differ: they check the index against
 * the window's count and note in a ScrollID what the scripts have filled.
 */
#include "screens/pull_lists.h"

#include "core/script/lua_host_manager.h"
#include "engine/canvas/label.h"
#include "ui/lists/loop_lists.h"

namespace kvrn {

// --- The bag, and who asks for a chat ---

void GameBagWnd_BagItemTemplate::UpdateData(int32_t idx) {
  // The scripts get the old place and the new one, both counted from 1, so m_Index may change only
  // after the call. A fresh row has -1 and reports 0 as its old place; moving from idx 4 to idx 7
  // reports 5 and 8.
  notify<&LuaNotifyHandler::ProfileWnd_OnBagItemUpdate>(&object(), m_Index + 1, idx + 1);
  m_Index = idx;
}
void GameBagWnd_BagItemTemplate::OnItemClick() {
  notify<&LuaNotifyHandler::ProfileBagWnd_OnItemClick>(m_Index);
}

// Works like the bag row, with its own notification: old place first, then the new one, and only
// then the new m_Index.
void ChatRequestWnd_BagItemTemplate::UpdateData(int32_t idx) {
  notify<&LuaNotifyHandler::ChatRequestWnd_OnBagItemUpdate>(&object(), m_Index + 1, idx + 1);
  m_Index = idx;
}
void ChatRequestWnd_BagItemTemplate::OnItemClick() {
  notify<&LuaNotifyHandler::ChatRequestWnd_OnItemClick>(m_Index);
}

// --- Achievements ---

void AchievementWndMain::onCreated() {
  takeOver(Inst, this);
  // The function is static and may still hold one from an earlier window, so it is emptied before
  // the lookup by name.
  OnBtnClaimRewardClick = {};
  findScript(OnBtnClaimRewardClick, "AchievementWnd_OnBtnClaimRewardClick");
}

void AchievementWndMain::UpdateAchievementItemList(const ScriptTable& info, bool bNeedRefill,
                                                   bool animate) {
  // Only the length of the table matters here. An empty table passes 0 on to the list, unlike in
  // the bag windows, which skip it.
  showRows(DetailScrollListView, info.length(), bNeedRefill, 0, animate);
}

void AchievementWndMain::DeleteList() {
  if (DetailScrollListView) DetailScrollListView->deleteList();
}

void AchievementWnd_AchievementItemTemplate::onCreated() {
  onClick("BtnClaimReward", &AchievementWnd_AchievementItemTemplate::OnBtnClaimRewardClick);
}

void AchievementWnd_AchievementItemTemplate::UpdateData(int32_t idx) {
  // As in the bag rows, the call needs the old m_Index and has to come before the assignment.
  notify<&LuaNotifyHandler::ProfileWnd_OnAchvItemUpdate>(&object(), m_Index + 1, idx + 1);
  m_Index = idx;
}

void AchievementWnd_AchievementItemTemplate::OnBtnClaimRewardClick() {
  // Goes to the script function the window found in onCreated, with the index counted from 0 and
  // the row's object.
  AchievementWndMain::OnBtnClaimRewardClick({m_Index, &object()});
}

// --- Promotions ---

void PromoteAniWndMain::UpdateRankDetailData(int32_t itemCount, bool bNeedRefill, bool animate) {
  // The count is stored even when it is negative. With -1 the list is not touched, and every row
  // update then returns early, because each idx from 0 up is at or above -1.
  ItemCount = itemCount;
  if (itemCount >= 0) showRows(rankScrollRect, itemCount, bNeedRefill, 0, animate);
}

// Looked up once and allowed to be absent; UpdateData tests it before writing.
void PromoteAniWnd_ItemTemplate::onCreated() { m_ID = object().get<ScrollID>(); }

void PromoteAniWnd_ItemTemplate::UpdateData(int32_t idx) {
  // Without a window there is no count to check against, so the row keeps its contents and its
  // m_Index.
  if (!PromoteAniWndMain::Inst || idx >= PromoteAniWndMain::Inst->ItemCount) return;
  // The row counts as showing the item only when the scripts have filled it.
  if (notify<&LuaNotifyHandler::PromoteAniWnd_OnUpdateItem>(idx, this) && m_ID) m_ID->id = idx;
  // Set whether or not the scripts filled the row, so it can differ from the id in m_ID.
  m_Index = idx;
}

// --- Descriptions ---

void GameBagWnd_BagItemTemplate::describe(Class<GameBagWnd_BagItemTemplate>& c) {
  c.name("GameBagWnd_BagItemTemplate").base<RowTemplate>();
  c.method<&GameBagWnd_BagItemTemplate::OnItemClick>();
}

void ChatRequestWnd_BagItemTemplate::describe(Class<ChatRequestWnd_BagItemTemplate>& c) {
  c.name("ChatRequestWnd_BagItemTemplate").base<RowTemplate>();
  c.method<&ChatRequestWnd_BagItemTemplate::OnItemClick>();
}

void AchievementWndMain::describe(Class<AchievementWndMain>& c) {
  c.name("AchievementWndMain").base<Component>();
  c.fields<&AchievementWndMain::Inst, &AchievementWndMain::OnBtnClaimRewardClick,
           &AchievementWndMain::DetailScrollListView>();
  c.methods<&AchievementWndMain::UpdateAchievementItemList, &AchievementWndMain::DeleteList,
            &AchievementWndMain::OnDestory>();
}

void AchievementWnd_AchievementItemTemplate::describe(
    Class<AchievementWnd_AchievementItemTemplate>& c) {
  c.name("AchievementWnd_AchievementItemTemplate").base<RowTemplate>();
  c.method<&AchievementWnd_AchievementItemTemplate::OnBtnClaimRewardClick>();
}

void PromoteAniWndMain::describe(Class<PromoteAniWndMain>& c) {
  c.name("PromoteAniWndMain").base<Component>();
  c.fields<&PromoteAniWndMain::Inst, &PromoteAniWndMain::rankScrollRect>();
  // Passed in anew with each UpdateRankDetailData.
  c.field<&PromoteAniWndMain::ItemCount>().stored(false);
  c.methods<&PromoteAniWndMain::UpdateRankDetailData, &PromoteAniWndMain::OnDestory>();
}

void PromoteAniWnd_ItemTemplate::describe(Class<PromoteAniWnd_ItemTemplate>& c) {
  c.name("PromoteAniWnd_ItemTemplate").base<RowTemplate>();
  // Found on the row's own object in onCreated.
  c.field<&PromoteAniWnd_ItemTemplate::m_ID>().stored(false);
  c.fields<&PromoteAniWnd_ItemTemplate::txtTemplate, &PromoteAniWnd_ItemTemplate::goTemplate,
           &PromoteAniWnd_ItemTemplate::imageTemplate>();
}

}  // namespace kvrn
