/*
 * Fills the rows of the leaderboards and sends their clicks to the script functions of the window.
 * Each UpdateData fetches the record for its index from the static list of its window, stops if
 * there is none, calls begin to note the index, and then sets texts, head, plate and buttons
 * through the helpers of RankRow. Rows are filled again for other players, so a part that depends
 * on the record has to be set in both directions, shown or hidden. Click handlers take no argument
 * and fetch the player again through record(). The row of the main leaderboard also lets a hotfix
 * replace most of its methods.
 */
#include "screens/rank_rows.h"

#include "core/app_global_define.h"
#include "core/script/lua_notify_handler.h"
#include "engine/canvas/image.h"
#include "screens/game_friend_window.h"
#include "ui/controls/buttons.h"
#include "ui/controls/head_comp.h"
#include "ui/lists/loop_lists.h"
#include "ui/lists/rect_clip_sync.h"
#include "ui/manager/ui_manager.h"

namespace kvrn {

// --- What the rows share ---

void RankRow::onCreated() { m_ID = object().get<ScrollID>(); }

// Notes the index in both places. The rows call it only after they have found a record, so an
// index without one leaves the former state intact.
void RankRow::begin(int32_t idx) {
  if (m_ID) m_ID->id = idx;
  m_Index = idx;
}

// The player is fetched at the time of the click, and a row without a record ignores it. The first
// argument is the script object the function belongs to, as in the other calls through
// clientRankMgr.
void RankRow::OnBtnHeadClick() {
  const auto player = record();
  if (!player) return;
  RankWindow& scripts = window();
  scripts.OnHeadClick({scripts.clientRankMgr.callable(), player->m_PlayerId});
}

// Sends the name along with the id, unlike the click on the head.
void RankRow::OnBtnAddClick() {
  const auto player = record();
  if (!player) return;
  RankWindow& scripts = window();
  scripts.OnAddFriend({scripts.clientRankMgr.callable(), player->m_PlayerId, player->m_PlayerName});
}

// Passes the button's object too, so the scripts can change the very button that was clicked.
void RankRow::OnCoinsClick() {
  const auto player = record();
  if (!player) return;
  RankWindow& scripts = window();
  scripts.OnRankListBtnCoinClick(
      {scripts.clientRankMgr.callable(), player->m_PlayerId, &child("Btn/BtnCoin")});
}

// Needs a window with its rankScrollRect set. The clip is searched below the list, not below the
// row, so the heads are tied to the visible area of the whole list. The path says where in the row
// the head belongs, as the layouts differ.
void RankRow::showHead(const RankRecord& record, const std::string& path) {
  RankWindow& list = window();
  auto* clip = list.rankScrollRect->object().getBelow<RectClipSync>();
  const Ref<HeadComp> head = UIManager::Motor_AddHeadCompWithCanvas(
      list.owner(), &child(path), &list.object(), clip, true, false);
  // Each of them asks the scripts.
  head->ReplaceTitleInfo(record.m_TitleId);
  head->ReplaceHeadImage(record.m_PlayerHeadImage, record.m_PlayerHeadImageUrl);
  head->ReplaceMedal(record.m_medalid);
  head->ReplaceVip(record.m_VipLevel, record.m_VipHideFlag);
  head->ReplaceHeadFrame(record.m_HeadImageFrame);
  head->ReplaceHeadFrameEffect(record.m_HeadImageFrameEffect);
}

// The part shared by rows with the plain layout: they must have HeadRoot, Text_Name, RankValue and
// Trophy/TrophyNum. The main leaderboard and the season tiers set these themselves, since their
// paths or sources differ.
void RankRow::showPlayer(const RankRecord& record) {
  showHead(record, "HeadRoot");
  show("HeadRoot", true);
  write("Text_Name", record.m_PlayerName);
  write("RankValue", record.m_RankValue);
  write("Trophy/TrophyNum", std::to_string(record.m_ZOLOTrophyNum));
}

// Loads the background into the Image on the row's own object, so the player finds the own row by
// its colour.
void RankRow::showPlate(bool isMe) {
  UIManager::Motor_QGUIImageLoadSpriteNew(
      object().get<Image>(),
      isMe ? "General_Panel_BottomPlate_LightYellow" : "General_Panel_BottomPlate_LightBlue",
      window().owner(), nullptr);
}

// A button without this component is left alone, so the callers need not know which layout they
// have.
static void endCoolDown(SceneObject& button) {
  if (auto* locked = button.get<QGUIButtonWithCD>()) locked->SetState(0);
}

// Asks the scripts each time the row is filled, so the answer is as new as the row. No answer
// counts as not a friend, which leaves the button usable. The cool-down is ended only for a player
// who can be added; otherwise one started for an earlier player would carry over to this one.
void RankRow::showFriendButton(const RankRecord& record) {
  RankWindow& scripts = window();
  const auto answers = scripts.IsFriend({scripts.clientRankMgr.callable(), record.m_PlayerId});
  const bool isFriend = !answers.empty() && answers[0].boolean();
  part<Button>("Btn/BtnAdd").setInteractable(!isFriend);
  if (!isFriend) endCoolDown(child("Btn/BtnAdd"));
}

// Three cases. The own row shows neither button, is highlighted and can't have its head clicked.
// Another player gets the coin button if hasCoins is set and the friend button if not. Rows that
// call this must set btnHeadBg in onCreated, as it is used without a check.
void RankRow::showButtons(const RankRecord& record, bool hasCoins) {
  show("Btn/BtnAdd", !record.m_IsMe && !hasCoins);
  show("Btn/BtnCoin", !record.m_IsMe && hasCoins);
  // Written before the cases part, so a row that showed the coin button earlier doesn't keep the
  // former player's id.
  write("Btn/BtnCoin/Label", "0");
  btnHeadBg->setInteractable(!record.m_IsMe);
  show("Hilight", record.m_IsMe);
  if (record.m_IsMe) return;
  if (!hasCoins) return showFriendButton(record);
  // The label carries the id of the player whose coins the button is for. It is set before the
  // scripts are called with that button.
  write("Btn/BtnCoin/Label", record.m_PlayerId);
  RankWindow& scripts = window();
  scripts.UpdateCoinStatus({scripts.clientRankMgr.callable(), scripts.owner(), record.m_PlayerId,
                            &child("Btn/BtnCoin")});
  endCoolDown(child("Btn/BtnAdd"));
}

// --- The main leaderboard ---

RankWnd_RankTemplate::RankWnd_RankTemplate() {
  // Here the hotfix runs as part of the construction, while in the methods below it takes the
  // place of the whole body.
  if (auto& fix = constructorHotfix<RankWnd_RankTemplate>) fix(this);
}

void RankWnd_RankTemplate::onCreated() {
  RankRow::onCreated();
  // showButtons uses it without a check, so it has to be set before the first UpdateData.
  btnHeadBg = &part<Button>("Img_HeadBg");
  // The three clicks are bound to this class's own handlers, not to those of RankRow, so a hotfix
  // of a handler also catches the clicks.
  onClick("Img_HeadBg", &RankWnd_RankTemplate::OnBtnHeadClick);
  onClick("Btn/BtnAdd", &RankWnd_RankTemplate::OnBtnAddClick);
  onClick("Btn/BtnCoin", &RankWnd_RankTemplate::OnCoinsClick);
  findLocalizer(GetLocalizeDesignData, "RankWnd_RankTemplate.Awake error, e:{0}");
}

void RankWnd_RankTemplate::UpdateData(int32_t idx) {
  // A hotfix takes over everything, including the lookup of the record and the call of begin.
  if (auto& fix = hotfix<&RankWnd_RankTemplate::UpdateData>) return fix(this, idx);
  const auto player = recordAt(RankWndMain::rankDataList, idx);
  if (!player) return;
  begin(idx);
  showHead(*player, "HeadRoot");
  write("Trophy/TrophyNum", player->m_ZOLOTrophyNum_Str);
  write("RankValue", player->m_RankValue);
  showRank(player->m_Rank);
  // The name of the player is written there and not here, so leaving out this call would leave the
  // former name in the row.
  UpdateZoloProShow(idx);

  // Two kinds of leaderboards have the scripts draw the value.
  enum { SeasonLevel = 11, CoinsLeague = 12 };
  // The order is the meaning: m_RankType counts from 1 and picks the entry before it, so 3 shows
  // kTypes[2], rankType/Coin. 11 and 12 are the last two entries and have to agree with the enum
  // above. A type outside 1 to 12 hides them all.
  static constexpr const char* kTypes[] = {
      "rankType/Honor",  "rankType/Exp",        "rankType/Coin",        "rankType/Zan",
      "rankType/Meili",  "rankType/Huanying",   "rankType/SendGift",    "rankType/RecvGift",
      "rankType/Trophy", "rankType/BattlePass", "rankType/SeasonLevel", "CoinsLeagueInfo"};
  for (int type = 1; type <= std::ssize(kTypes); ++type) {
    show(kTypes[type - 1], player->m_RankType == type);
  }
  // For these two the plain number and its background are hidden, as the scripts draw the value
  // into other parts of the row.
  const bool hasValue = player->m_RankType != SeasonLevel && player->m_RankType != CoinsLeague;
  show("RankValue", hasValue);
  show("RankTypeBg", hasValue);

  // These are values of m_TabType, a different count from m_RankType: 11 means the coins league
  // here, but the season level above.
  enum { Rewards = 7, SeasonLevels = 10, CoinsLeagues = 11 };
  show("ItemRoot", player->m_TabType == Rewards);
  show("Btn", player->m_TabType != Rewards);
  // Runs on the rewards tab too, where the whole Btn group is hidden, because it also sets the
  // highlight and whether the head can be clicked. A m_RankId of -1 chooses the coin button
  // instead of the friend button.
  showButtons(*player, player->m_RankId == -1);

  // Comes last, after the groups have been shown or hidden. At most one branch runs; on other tabs
  // the scripts add nothing.
  if (player->m_TabType == Rewards) {
    notify<&LuaNotifyHandler::RankWnd_OnUpdateRankItemRewardGroup>(&child("ItemRoot"), idx);
  } else if (player->m_TabType == SeasonLevels) {
    // The function comes from the record itself, not from the window, and gets the part of the row
    // to draw into.
    player->m_SeasonLevelFunc({&child("rankType/SeasonLevel"), player->m_RankValue});
  } else if (player->m_TabType == CoinsLeagues) {
    notify<&LuaNotifyHandler::UpdateRankCoinsLeagueInfo>(&object(), &child("CoinsLeagueInfo"),
                                                         player->m_CrtCoinsLeagueLevel,
                                                         player->m_CrtCoinsLeagueStar);
  }
}

// Fetches the record by index itself, so it can be called on its own to renew the name and the
// effect without filling the whole row.
void RankWnd_RankTemplate::UpdateZoloProShow(int32_t index) {
  if (auto& fix = hotfix<&RankWnd_RankTemplate::UpdateZoloProShow>) return fix(this, index);
  const auto player = recordAt(RankWndMain::rankDataList, index);
  if (!player) return;
  write("PlayerNameComp/PlayerNameText", player->m_PlayerName);
  // Any time stamp above 0 shows the effect; it is not compared with the current time.
  show("PlayerNameComp/ZoloProRoot/ZoloPro_Diamond_Fx", player->m_ZoloProTimeStamp > 0);
}

// Counts from 0, and gives the index of the last update that found a record.
int32_t RankWnd_RankTemplate::GetIndex() {
  if (auto& fix = hotfix<&RankWnd_RankTemplate::GetIndex>) return fix(this);
  return m_Index;
}

// These three handlers add only the test for a hotfix; the work stays in RankRow, which the other
// leaderboards use directly.
void RankWnd_RankTemplate::OnBtnHeadClick() {
  if (auto& fix = hotfix<&RankWnd_RankTemplate::OnBtnHeadClick>) return fix(this);
  RankRow::OnBtnHeadClick();
}

void RankWnd_RankTemplate::OnBtnAddClick() {
  if (auto& fix = hotfix<&RankWnd_RankTemplate::OnBtnAddClick>) return fix(this);
  RankRow::OnBtnAddClick();
}

void RankWnd_RankTemplate::OnCoinsClick() {
  if (auto& fix = hotfix<&RankWnd_RankTemplate::OnCoinsClick>) return fix(this);
  RankRow::OnCoinsClick();
}

// This and the next two methods ignore the row's own record and work on the object passed in, so
// they can serve any head.
void RankWnd_RankTemplate::UpdateHeadMedalById(SceneObject* go, int32_t id) {
  if (auto& fix = hotfix<&RankWnd_RankTemplate::UpdateHeadMedalById>) return fix(this, go, id);
  GameFriendWndMain::UpdateHeadMedal(go, id);
}

void RankWnd_RankTemplate::UpdateVipLevelById(SceneObject* go, int32_t id, int32_t VipHideFlag) {
  if (auto& fix = hotfix<&RankWnd_RankTemplate::UpdateVipLevelById>) {
    return fix(this, go, id, VipHideFlag);
  }
  GameFriendWndMain::UpdateVipLevel(go, id, VipHideFlag);
}

void RankWnd_RankTemplate::UpdateFBIconById(SceneObject* go, const std::string& id) {
  if (auto& fix = hotfix<&RankWnd_RankTemplate::UpdateFBIconById>) return fix(this, go, id);
  GameFriendWndMain::UpdateFBIcon(go, id);
}

// --- Coins, regions ---

void CoinRankWnd_RankTemplate::onCreated() {
  RankRow::onCreated();
  findLocalizer(GetLocalizeDesignData, "CoinRankWnd_RankTemplate.Awake error, e:{0}");
}

// Adds the province to the common parts. Without buttons there is nothing to ask the scripts about
// friends.
void CoinRankWnd_RankTemplate::UpdateData(int32_t idx) {
  const auto player = recordAt(CoinRankWndMain::rankDataList, idx);
  if (!player) return;
  begin(idx);
  showPlayer(*player);
  write("Img_ProvinceBg/Text_ProvinceName", player->m_ProvinceName);
  showRank(player->m_Rank);
  showPlate(player->m_IsMe);
}

void CrossGasCNRankWnd_RankTemplate::onCreated() {
  RankRow::onCreated();
  // The handler is a member of RankRow, so the row type is named explicitly instead of being taken
  // from the pointer.
  onClick<CrossGasCNRankWnd_RankTemplate>("Btn/BtnAdd", &RankRow::OnBtnAddClick);
  findLocalizer(GetLocalizeDesignData, "CrossGasCNRankWnd_RankTemplate.Awake error, e:{0}");
}

void CrossGasCNRankWnd_RankTemplate::UpdateData(int32_t idx) {
  const auto player = recordAt(CrossGasCNRankWndMain::rankDataList, idx);
  if (!player) return;
  begin(idx);
  showPlayer(*player);
  // The overseas version hides the province together with its background.
  if (AppGlobalDefine::APP_OVERSEA_VER())
    show("Img_ProvinceBg", false);
  else
    write("Img_ProvinceBg/Text_ProvinceName", player->m_ProvinceName);
  showRank(player->m_Rank);
  showPlate(player->m_IsMe);
  show("Btn/BtnAdd", !player->m_IsMe);
  show("Hilight", player->m_IsMe);
  // The button is hidden on the own row, so the question to the scripts is spared there. btnHeadBg
  // is not set in this row, which is why it handles the button and the highlight here and doesn't
  // use showButtons.
  if (!player->m_IsMe) showFriendButton(*player);
}

void CrossGasCNRankWnd_RankTemplateNormal::onCreated() {
  using Row = CrossGasCNRankWnd_RankTemplateNormal;
  RankRow::onCreated();
  // Needed by showButtons, which UpdateData calls at the end.
  btnHeadBg = &part<Button>("Img_HeadBg");
  onClick<Row>("Img_HeadBg", &RankRow::OnBtnHeadClick);
  onClick<Row>("Btn/BtnAdd", &RankRow::OnBtnAddClick);
  onClick<Row>("Btn/BtnCoin", &RankRow::OnCoinsClick);
  findLocalizer(GetLocalizeDesignData, "CrossGasCNRankWnd_RankTemplateNormal.Awake error, e:{0}");
}

void CrossGasCNRankWnd_RankTemplateNormal::UpdateData(int32_t idx) {
  const auto player = recordAt(CrossGasCNRankWndMainNormal::rankDataList, idx);
  if (!player) return;
  begin(idx);
  showPlayer(*player);
  write("Img_ProvinceBg/Text_ProvinceName", player->m_ProvinceName);
  showRank(player->m_Rank);
  // Here m_RankType is a name, not a number as on the main leaderboard. "Coin" shows rankType/Coin
  // and hides the other seven; a name that isn't in the list hides all eight.
  for (const char* type :
       {"Exp", "Zan", "Meili", "Honor", "Coin", "Huanying", "SendGift", "RecvGift"}) {
    show(std::string("rankType/") + type, player->m_RankType == type);
  }
  showPlate(player->m_IsMe);
  // The same choice as on the main leaderboard: -1 stands for the coin button.
  showButtons(*player, player->m_RankId == -1);
}

// --- Countries ---

template <class Row, class Window>
void CountryRow<Row, Window>::UpdateData(int32_t idx) {
  // One body serves both country lists: Window supplies the records and Row the localizer. The
  // base class depends on the template parameters, so inherited methods are reached through
  // this->.
  const auto country = recordAt(Window::rankDataList, idx);
  if (!country) return;
  this->begin(idx);
  // The name of a country row arrives encoded and is converted first; the other leaderboards write
  // theirs unchanged.
  this->write("Text_Name", UIManager::ConvertUTF8CodetoString(country->m_PlayerName));
  this->write("Label", country->m_RankValue);
  UIManager::Motor_QGUIImageLoadUIMaterial(&this->template part<Image>("Img_Country"),
                                           country->m_CountryUrl, this->window().owner());
  // The record holds a key for the country, which is looked up through the localizer found in
  // onCreated.
  this->write("Text_Country", localized(Row::GetLocalizeDesignData, country->m_CountryName));
  this->showRank(country->m_Rank);
  this->showPlate(country->m_IsMe);
}

void CrossGasRankWnd_RankTemplate::onCreated() {
  RankRow::onCreated();
  findLocalizer(GetLocalizeDesignData, "CrossGasRankWnd_RankTemplate.Awake error, e:{0}");
}
void CrossGasRankWnd_RankTemplateNormal::onCreated() {
  RankRow::onCreated();
  // The message consists of the error alone, without the name of the row as in the other classes.
  findLocalizer(GetLocalizeDesignData, "{0}");
}

// --- Tiers of a season ---

void SeasonTierRankWnd_RankTemplateNormal::onCreated() {
  RankRow::onCreated();
  // The picture and its background both open the same player. The callbacks hold a Ref to the row
  // and test it before the call. btnHeadBg is not set here, so this row can't use showButtons.
  for (const char* path : {"Img_Head", "Img_HeadBg"}) {
    part<Button>(path).click->add([self = Ref(this)] {
      if (self) self->OnBtnHeadClick();
    });
  }
  findLocalizer(GetLocalizeDesignData, "SeasonTierRankWnd_RankTemplateNormal.Awake error, e:{0}");
}

void SeasonTierRankWnd_RankTemplateNormal::UpdateData(int32_t idx) {
  const auto player = recordAt(SeasonTierRankWndMainNormal::rankDataList, idx);
  if (!player) return;
  begin(idx);
  // The head sits one level deeper than in the other layouts, so this row can't use showPlayer,
  // which expects HeadRoot directly below the row.
  showHead(*player, "Img_Head/HeadRoot");
  show("Img_Head/HeadRoot", true);
  write("Text_Name", player->m_PlayerName);
  write("Trophy/TrophyNum", std::to_string(player->m_ZOLOTrophyNum));
  // Must come after begin: the method takes no index and relies on record() for the player.
  UpdateGradingInfo(&child("SeasonGradingTemplate"));
  showRank(player->m_Rank);
  write("Img_ProvinceBg/Text_ProvinceName", player->m_ProvinceName);
  showPlate(player->m_IsMe);
}

// The scripts draw the tier from the rank value into root. The object is a parameter, so a caller
// can have the tier of this row's player drawn elsewhere.
void SeasonTierRankWnd_RankTemplateNormal::UpdateGradingInfo(SceneObject* root) {
  if (const auto player = record()) {
    window().UpdateGradingInfo({window().owner(), root, player->m_RankValue});
  }
}
// Like the next two, passes straight on to the friend window and uses nothing of this row.
void SeasonTierRankWnd_RankTemplateNormal::UpdateHeadMedalById(SceneObject* go, int32_t id) {
  GameFriendWndMain::UpdateHeadMedal(go, id);
}
void SeasonTierRankWnd_RankTemplateNormal::UpdateVipLevelById(SceneObject* go, int32_t id,
                                                              int32_t VipHideFlag) {
  GameFriendWndMain::UpdateVipLevel(go, id, VipHideFlag);
}
void SeasonTierRankWnd_RankTemplateNormal::UpdateFBIconById(SceneObject* go,
                                                            const std::string& id) {
  GameFriendWndMain::UpdateFBIcon(go, id);
}

// --- Descriptions ---

void RankRow::describe(Class<RankRow>& c) {
  c.name("RankRow").base<RowTemplate>();
  // Both fields are looked up again in onCreated, so there is nothing to keep.
  c.field<&RankRow::m_ID>().stored(false);
  c.field<&RankRow::btnHeadBg>().stored(false);
  c.methods<&RankRow::OnBtnHeadClick, &RankRow::OnBtnAddClick, &RankRow::OnCoinsClick>();
}

void RankWnd_RankTemplate::describe(Class<RankWnd_RankTemplate>& c) {
  using Row = RankWnd_RankTemplate;
  describeRow(c, "RankWnd_RankTemplate");
  // The click handlers are registered again although RankRow has them, because this class has its
  // own versions with the test for a hotfix.
  c.methods<&Row::UpdateData, &Row::UpdateZoloProShow, &Row::GetIndex, &Row::OnBtnHeadClick,
            &Row::OnBtnAddClick, &Row::OnCoinsClick, &Row::UpdateHeadMedalById,
            &Row::UpdateVipLevelById, &Row::UpdateFBIconById>();
}
void CoinRankWnd_RankTemplate::describe(Class<CoinRankWnd_RankTemplate>& c) {
  describeRow(c, "CoinRankWnd_RankTemplate");
}
void CrossGasCNRankWnd_RankTemplate::describe(Class<CrossGasCNRankWnd_RankTemplate>& c) {
  describeRow(c, "CrossGasCNRankWnd_RankTemplate");
}
void CrossGasCNRankWnd_RankTemplateNormal::describe(
    Class<CrossGasCNRankWnd_RankTemplateNormal>& c) {
  describeRow(c, "CrossGasCNRankWnd_RankTemplateNormal");
}
void CrossGasRankWnd_RankTemplate::describe(Class<CrossGasRankWnd_RankTemplate>& c) {
  describeRow(c, "CrossGasRankWnd_RankTemplate");
}
void CrossGasRankWnd_RankTemplateNormal::describe(Class<CrossGasRankWnd_RankTemplateNormal>& c) {
  describeRow(c, "CrossGasRankWnd_RankTemplateNormal");
}
void SeasonTierRankWnd_RankTemplateNormal::describe(
    Class<SeasonTierRankWnd_RankTemplateNormal>& c) {
  using Row = SeasonTierRankWnd_RankTemplateNormal;
  describeRow(c, "SeasonTierRankWnd_RankTemplateNormal");
  // Only what this row adds is listed; the click handlers are already registered with RankRow.
  c.methods<&Row::UpdateGradingInfo, &Row::UpdateHeadMedalById, &Row::UpdateVipLevelById,
            &Row::UpdateFBIconById>();
}

}  // namespace kvrn
