/*
 * Shows matches to watch in two lists, friends and best players. The scripts hand a table to one
 * of the window's update methods, which turns it into records in a static vector and has the list
 * show its rows. Each row then reads its record from that vector by index, and a touch goes back
 * to the scripts through the handlers of the window in Inst. What both kinds of row draw is in
 * SpectatorRow; the concrete rows add the name or icon, the clicks and the test for a replacement.
 */
#include "screens/spectator_window.h"

#include "core/app_global_define.h"
#include "core/script/lua_host_manager.h"
#include "engine/canvas/image.h"
#include "screens/game_friend_window.h"
#include "screens/row_columns.h"
#include "ui/lists/loop_lists.h"
#include "ui/manager/ui_helpers.h"
#include "ui/manager/ui_manager.h"

namespace kvrn {

namespace {

using R = SpectatorRecord;
using PlayerColumns =
    Columns<Column<&R::m_PlayId, "PlayId">, Column<&R::m_PlayerId, "PlayerId">,
            Column<&R::m_PlayerName, "PlayerName">, Column<&R::m_Grade, "Grade">,
            Column<&R::m_HeadImage, "FullPathHeadImage">,
            Column<&R::m_HeadImageUrl, "HeadImageUrl">, Column<&R::m_Gender, "Gender">,
            Column<&R::m_CharmNum, "CharmNum">, Column<&R::m_WatchNum, "WatchNum">,
            Column<&R::m_PlayMode, "PlayMode">, Column<&R::m_RecvGiftNum, "ReceiveGiftNum">,
            Column<&R::m_ZoloTrophyNum, "ZoloTrophyNum">,
            Column<&R::m_ZoloProState, "ZoloProState">>;

}  // namespace

void SpectatorWnd_FriendItemTemplateData::read(const ScriptTable& row) {
  PlayerColumns::read(*this, row);
  // The one field that only friends have, so it is read apart from the shared columns.
  m_ShowGift = row.get<bool>("ShowGift");
}
void SpectatorWnd_HighEndPlayerItemTemplateData::read(const ScriptTable& row) {
  PlayerColumns::read(*this, row);
}

// --- The window ---

void SpectatorWndMain::onCreated() {
  takeOver(Inst, this);
  // The scripts keep these handlers under CCommunityWnd, not under this class's name, so the paths
  // must change together with the scripts.
  findScript(OnBtnWatchHighEndPlayerClick, "CCommunityWnd.OnBtnWatchHighEndPlayerClick");
  findScript(OnBtnWatchFriendClick, "CCommunityWnd.OnBtnWatchFriendClick");
  findScript(OnFriendScrollRect2Bottom, "CCommunityWnd.OnFriendScrollRect2Bottom");
  findScript(OnHighEndPlayerScrollRect2Bottom, "CCommunityWnd.OnHighEndPlayerScrollRect2Bottom");
  findScript(OnBtnCharmTipClick, "CCommunityWnd.OnBtnCharmTipClick");
}

void SpectatorWndMain::UpdateFriendListData(const ScriptTable& info, bool bNeedRefill,
                                            bool animate) {
  // The vector is replaced before the list is told, because the rows read their records from it by
  // index. The other way round, they could show the old ones.
  friendListData = readRecords<SpectatorWnd_FriendItemTemplateData>(info);
  showRows(friendListScrollRect, friendListData.size(), bNeedRefill, 0, animate);
}

void SpectatorWndMain::UpdateHighEndPlayerListData(const ScriptTable& info, bool bNeedRefill,
                                                   bool animate) {
  // The same order as for the friends: records first, then rows.
  highEndPlayerListData = readRecords<SpectatorWnd_HighEndPlayerItemTemplateData>(info);
  showRows(highEndPlayerListScrollRect, highEndPlayerListData.size(), bNeedRefill, 0, animate);
}

void SpectatorWndMain::OnFriendScrollViewValueChanged() {
  if (friendListScrollRect->normalizedPosition().y < 1) OnFriendScrollRect2Bottom();
}

void SpectatorWndMain::OnHighEndPlayerScrollViewValueChanged() {
  if (highEndPlayerListScrollRect->normalizedPosition().y < 1) OnHighEndPlayerScrollRect2Bottom();
}

std::string SpectatorWndMain::GetGenderSpriteName(int32_t gender) {
  // The digits in the sprites' names don't follow the gender: 1 gives the sprite ending in 2, and
  // 2 the one ending in 1. Every other number, 0 included, gives the third.
  return gender == 1   ? "PROFILE_ICON_SEX_2"
         : gender == 2 ? "PROFILE_ICON_SEX_1"
                       : "PROFILE_ICON_SEX_3";
}

void SpectatorWndMain::OnDestory() {
  // Lets go of the scripts' functions. onCreated() is where they are looked up.
  OnBtnWatchHighEndPlayerClick = OnBtnWatchFriendClick = OnBtnCharmTipClick = {};
  OnFriendScrollRect2Bottom = OnHighEndPlayerScrollRect2Bottom = {};
  // The rows test Inst before they call a handler, so their touches have no effect from here on.
  // The two vectors are static and keep their records.
  Inst = nullptr;
}

// --- What the rows share ---

void SpectatorRow::begin(int32_t idx) {
  // The layout may lack a ScrollID; the row then does without it.
  if (m_ID) m_ID->id = idx;
  // The watch clicks find their record by this index later. It is set only once a record has been
  // found, so a failed update leaves the old index in place.
  m_Index = idx;
}

void SpectatorRow::showHead(const SpectatorRecord& record) {
  Image& head = part<Image>("Img_Head");
  const Value owner = GameFriendWndMain::owner();
  const bool hasUrl = !record.m_HeadImageUrl.empty();
  // With neither an address nor a material there is nothing to draw, and the picture is hidden.
  head.object().setActive(hasUrl || !record.m_HeadImage.empty());
  // The address wins over the material, but the material's path is handed along with it. Nothing
  // below is reached in this case.
  if (hasUrl) {
    return UIManager::LoadWebTextureByURL_New(&head, record.m_HeadImageUrl, record.m_HeadImage,
                                              owner, true, false, "", nullptr);
  }
  // The row may have shown a player with an address before, so that web picture is taken down
  // before the material is loaded or unloaded.
  UIManager::DestroyWebTexture_New(&head);
  if (record.m_HeadImage.empty())
    UIManager::Motor_QGUIImageUnloadUIMaterial(&head);
  else
    UIManager::Motor_QGUIImageLoadUIMaterial(&head, record.m_HeadImage, owner);
}

// One edition counts gifts, the others charm.
void SpectatorRow::showCharm(const SpectatorRecord& record, std::optional<bool> isShown) {
  const bool hasGifts = AppGlobalDefine::APP_CHINESE_VER();
  Transform& row = object().transform();
  // Without a value for isShown the badge's visibility is left as it is. The icons and numbers
  // below are set in either case.
  if (Transform* charm = row.find("Img_CharmBg"); charm && isShown) {
    charm->object().setActive(*isShown);
  }
  // The two icons lie in the same badge and exclude each other: exactly one of the two calls
  // passes true.
  UIHelper::SetUICompoentEnable(UIHelper::GetChildUIComponent<Image>(&row, "Img_CharmBg/Img_Charm"),
                                !hasGifts);
  UIHelper::SetUICompoentEnable(UIHelper::GetChildUIComponent<Image>(&row, "Img_CharmBg/Img_Gift"),
                                hasGifts);
  write("Trophy/TrophyNum", record.m_ZoloTrophyNum);
  write("Img_PeopleNumBg/Text_PeopleNum", record.m_WatchNum);
  // The number has to follow the same choice as the icon above, or a gift icon would stand beside
  // a charm count.
  write("Img_CharmBg/Text_Charm", hasGifts ? record.m_RecvGiftNum : record.m_CharmNum);
}

bool SpectatorRow::showMode(const std::string& mode) {
  const auto number = parseInteger(mode);
  // The titles stay as they were, and false tells showPlayer() to leave out the grade.
  if (!number) return false;
  // Titles hidden by an earlier filling have to be found too. Otherwise they would be missing from
  // the count, and the numbers would point to the wrong titles.
  const auto titles = child("TitlePanel").getAllBelow<Image>(Search::InactiveToo);
  // Modes count from 1, the vector from 0: mode 2 shows titles[1] and hides the rest. A number
  // without a title, such as 0, hides them all.
  for (int32_t i = 1; i <= std::ssize(titles); ++i) titles[i - 1]->object().setActive(i == *number);
  return true;
}

void SpectatorRow::showPlayer(const SpectatorRecord& record, const ScriptFunction& localizer,
                              std::optional<bool> hasCharm) {
  // Drawn first because it needs no number. With a gender like "x" the head is all that changes;
  // with a readable gender and a mode like "x", the sex and the charm are drawn as well.
  showHead(record);
  const auto gender = parseInteger(record.m_Gender);
  if (!gender) return;
  UIManager::Motor_QGUIImageLoadSpriteNew(&part<Image>("Img_Sex"),
                                          SpectatorWndMain::GetGenderSpriteName(*gender),
                                          GameFriendWndMain::owner(), nullptr);
  showCharm(record, hasCharm);
  if (!showMode(record.m_PlayMode)) return;
  // The label in the player's language, directly followed by the grade. If the scripts give no
  // answer, the grade stands alone.
  write("Tex_Grade", localized(localizer, "PLAYER_INFO_LV_1") + record.m_Grade);
}

void SpectatorRow::tellCharmTip() {
  // The touched row's badge goes along as the argument, so the scripts can tell which one it was.
  // Without a window, nothing happens.
  if (SpectatorWndMain::Inst) SpectatorWndMain::Inst->OnBtnCharmTipClick({&child("Img_CharmBg")});
}

// --- Friends ---

SpectatorWnd_FriendItemTemplate::SpectatorWnd_FriendItemTemplate() {
  // A replacement that has been set is run on the new object. It can't count on m_ID or the click
  // handlers yet, since onCreated() comes later.
  if (auto& fix = constructorHotfix<SpectatorWnd_FriendItemTemplate>) fix(this);
}

void SpectatorWnd_FriendItemTemplate::onCreated() {
  m_ID = object().get<ScrollID>();
  onClick("Btn_PlayerInfo", &SpectatorWnd_FriendItemTemplate::OnBtnWatchFriendClick);
  onClick("Img_CharmBg", &SpectatorWnd_FriendItemTemplate::OnBtnCharmTipClick);
  // The function is static, so once one row has found it, the later rows of this type skip the
  // search.
  findLocalizer(GetLocalizeDesignData, "SpectatorWnd_FriendItemTemplate.Awake error, ex:{0}");
}

void SpectatorWnd_FriendItemTemplate::UpdateData(int32_t idx) {
  // A replacement takes the place of the whole method, and nothing below it is run. The other
  // methods with this test work the same way, each with a replacement of its own.
  if (auto& fix = hotfix<&SpectatorWnd_FriendItemTemplate::UpdateData>) return fix(this, idx);
  const auto player = recordAt(SpectatorWndMain::friendListData, idx);
  // No record at this place: the row keeps its picture and its index.
  if (!player) return;
  begin(idx);
  UpdateZoloPro(*player);
  notify<&LuaNotifyHandler::UpdateSpectatorFBFriendIcon>(&object(), player->m_PlayerId);
  // The record decides whether a friend's badge is visible; the best players' rows pass no such
  // value.
  showPlayer(*player, GetLocalizeDesignData, player->m_ShowGift);
}

void SpectatorWnd_FriendItemTemplate::UpdateZoloPro(
    const SpectatorWnd_FriendItemTemplateData& record) {
  if (auto& fix = hotfix<&SpectatorWnd_FriendItemTemplate::UpdateZoloPro>) return fix(this, record);
  // Sets only the sign. Unlike the best players' row, this one doesn't write the name here, and
  // its path begins with NameContainer.
  show("NameContainer/PlayerNameComp/ZoloProRoot", record.m_ZoloProState);
}

// The same result as in RowTemplate; the override gives this type a replacement of its own.
int32_t SpectatorWnd_FriendItemTemplate::GetIndex() {
  if (auto& fix = hotfix<&SpectatorWnd_FriendItemTemplate::GetIndex>) return fix(this);
  return m_Index;
}

SceneObject* SpectatorWnd_FriendItemTemplate::GetGo() {
  if (auto& fix = hotfix<&SpectatorWnd_FriendItemTemplate::GetGo>) return fix(this);
  return &object();
}

void SpectatorWnd_FriendItemTemplate::OnBtnWatchFriendClick() {
  if (auto& fix = hotfix<&SpectatorWnd_FriendItemTemplate::OnBtnWatchFriendClick>) return fix(this);
  // Looked up at the time of the touch, not kept from the filling: if the list has been replaced
  // meanwhile, the scripts hear of the player who is at this index now.
  const auto player = recordAt(SpectatorWndMain::friendListData, m_Index);
  if (!player || !SpectatorWndMain::Inst) return;
  // The scripts take these by position: the match, the player, the name.
  SpectatorWndMain::Inst->OnBtnWatchFriendClick(
      {player->m_PlayId, player->m_PlayerId, player->m_PlayerName});
}

void SpectatorWnd_FriendItemTemplate::OnBtnCharmTipClick() {
  if (auto& fix = hotfix<&SpectatorWnd_FriendItemTemplate::OnBtnCharmTipClick>) return fix(this);
  tellCharmTip();
}

// --- The best players ---

SpectatorWnd_HighEndPlayerItemTemplate::SpectatorWnd_HighEndPlayerItemTemplate() {
  if (auto& fix = constructorHotfix<SpectatorWnd_HighEndPlayerItemTemplate>) fix(this);
}

void SpectatorWnd_HighEndPlayerItemTemplate::onCreated() {
  using Row = SpectatorWnd_HighEndPlayerItemTemplate;
  m_ID = object().get<ScrollID>();
  onClick("Btn_PlayerInfo", &Row::OnBtnWatchHighEndPlayerClick);
  onClick("Img_CharmBg", &Row::OnBtnCharmTipClick);
  // This type has a static function of its own, so it is searched for apart from that of the
  // friends' rows.
  findLocalizer(GetLocalizeDesignData,
                "SpectatorWnd_HighEndPlayerItemTemplate.Awake error, ex:{0}");
}

void SpectatorWnd_HighEndPlayerItemTemplate::UpdateData(int32_t idx) {
  if (auto& fix = hotfix<&SpectatorWnd_HighEndPlayerItemTemplate::UpdateData>) {
    return fix(this, idx);
  }
  const auto player = recordAt(SpectatorWndMain::highEndPlayerListData, idx);
  if (!player) return;
  begin(idx);
  UpdateZoloPro(*player);
  // No value for the charm: the badge's visibility is left alone.
  showPlayer(*player, GetLocalizeDesignData);
}

void SpectatorWnd_HighEndPlayerItemTemplate::UpdateZoloPro(
    const SpectatorWnd_HighEndPlayerItemTemplateData& record) {
  if (auto& fix = hotfix<&SpectatorWnd_HighEndPlayerItemTemplate::UpdateZoloPro>) {
    return fix(this, record);
  }
  // Here the row writes the name itself, together with the sign.
  write("PlayerNameComp/PlayerNameText", record.m_PlayerName);
  show("PlayerNameComp/ZoloProRoot", record.m_ZoloProState);
}

int32_t SpectatorWnd_HighEndPlayerItemTemplate::GetIndex() {
  if (auto& fix = hotfix<&SpectatorWnd_HighEndPlayerItemTemplate::GetIndex>) return fix(this);
  return m_Index;
}

SceneObject* SpectatorWnd_HighEndPlayerItemTemplate::GetGo() {
  if (auto& fix = hotfix<&SpectatorWnd_HighEndPlayerItemTemplate::GetGo>) return fix(this);
  return &object();
}

void SpectatorWnd_HighEndPlayerItemTemplate::OnBtnWatchHighEndPlayerClick() {
  if (auto& fix = hotfix<&SpectatorWnd_HighEndPlayerItemTemplate::OnBtnWatchHighEndPlayerClick>) {
    return fix(this);
  }
  // Uses the index from the last successful filling, as the friends' row does, but on the other
  // vector.
  const auto player = recordAt(SpectatorWndMain::highEndPlayerListData, m_Index);
  if (!player || !SpectatorWndMain::Inst) return;
  SpectatorWndMain::Inst->OnBtnWatchHighEndPlayerClick(
      {player->m_PlayId, player->m_PlayerId, player->m_PlayerName});
}

void SpectatorWnd_HighEndPlayerItemTemplate::OnBtnCharmTipClick() {
  if (auto& fix = hotfix<&SpectatorWnd_HighEndPlayerItemTemplate::OnBtnCharmTipClick>) {
    return fix(this);
  }
  tellCharmTip();
}

// --- Descriptions ---

void SpectatorWnd_FriendItemTemplateData::describe(Class<SpectatorWnd_FriendItemTemplateData>& c) {
  // The same columns serve for reading and describing, so a field added there turns up in both.
  // They have no alias: a field is described as m_PlayId, though its key in the table is PlayId.
  PlayerColumns::describe(c.name("SpectatorWnd_FriendItemTemplateData"));
  c.field<&SpectatorWnd_FriendItemTemplateData::m_ShowGift>();
}
void SpectatorWnd_HighEndPlayerItemTemplateData::describe(
    Class<SpectatorWnd_HighEndPlayerItemTemplateData>& c) {
  PlayerColumns::describe(c.name("SpectatorWnd_HighEndPlayerItemTemplateData"));
}

void SpectatorWndMain::describe(Class<SpectatorWndMain>& c) {
  using Window = SpectatorWndMain;
  c.name("SpectatorWndMain").base<Component>();
  c.fields<&Window::Inst, &Window::friendListScrollRect, &Window::highEndPlayerListScrollRect,
           &Window::highEndPlayerListData, &Window::friendListData>();
  // The handlers are not stored, since onCreated() looks them up anew.
  c.field<&Window::OnBtnWatchHighEndPlayerClick>().stored(false);
  c.field<&Window::OnBtnWatchFriendClick>().stored(false);
  c.field<&Window::OnFriendScrollRect2Bottom>().stored(false);
  c.field<&Window::OnHighEndPlayerScrollRect2Bottom>().stored(false);
  c.field<&Window::OnBtnCharmTipClick>().stored(false);
  c.methods<&Window::UpdateFriendListData, &Window::UpdateHighEndPlayerListData,
            &Window::RefreshFriendListData, &Window::RefreshHighEndPlayerListData,
            &Window::OnFriendScrollViewValueChanged, &Window::OnHighEndPlayerScrollViewValueChanged,
            &Window::GetGenderSpriteName, &Window::OnDestory>();
}

void SpectatorRow::describe(Class<SpectatorRow>& c) {
  c.name("SpectatorRow").base<RowTemplate>();
  // Not stored either: the rows fetch it from their object in onCreated().
  c.field<&SpectatorRow::m_ID>().stored(false);
}

void SpectatorWnd_FriendItemTemplate::describe(Class<SpectatorWnd_FriendItemTemplate>& c) {
  using Row = SpectatorWnd_FriendItemTemplate;
  c.name("SpectatorWnd_FriendItemTemplate").base<SpectatorRow>();
  c.field<&Row::GetLocalizeDesignData>();
  // The described methods are the ones that look for a replacement.
  c.methods<&Row::UpdateData, &Row::UpdateZoloPro, &Row::GetIndex, &Row::GetGo,
            &Row::OnBtnWatchFriendClick, &Row::OnBtnCharmTipClick>();
}

void SpectatorWnd_HighEndPlayerItemTemplate::describe(
    Class<SpectatorWnd_HighEndPlayerItemTemplate>& c) {
  using Row = SpectatorWnd_HighEndPlayerItemTemplate;
  c.name("SpectatorWnd_HighEndPlayerItemTemplate").base<SpectatorRow>();
  c.field<&Row::GetLocalizeDesignData>();
  c.methods<&Row::UpdateData, &Row::UpdateZoloPro, &Row::GetIndex, &Row::GetGo,
            &Row::OnBtnWatchHighEndPlayerClick, &Row::OnBtnCharmTipClick>();
}

}  // namespace kvrn
