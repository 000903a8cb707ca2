/*
 * Tests windows that take lists from the scripts, and the rows that show single entries of them. A
 * typical test opens a window with its list, hands it data by a piece of Lua that calls the
 * window's Inst, builds a row by hand, fills it by index and reads its widgets. Calls to the
 * scripts, to the hub and for pictures end up in the shared notes; comparing these exactly also
 * checks the order of the calls and that no others came. The last tests need no list: they move
 * the test clock or press a button.
 */
#include "core/event_manager.h"
#include "engine/render/material.h"
#include "engine/render/renderer.h"
#include "resources/resource_manager.h"
#include "screen_fixture.h"
#include "screens/community_cup_round_info_change.h"
#include "screens/mail_and_chat.h"
#include "screens/pull_lists.h"
#include "screens/replay_windows.h"
#include "screens/small_screens.h"
#include "screens/spectator_window.h"
#include "ui/lists/loop_lists.h"
#include "ui/motion/frame_animations.h"

namespace kvrn {
namespace {

using ScreensTest = ScreenTest;

// --- Recent matches ---

const std::vector<std::string> kMatch{"WinIcon",
                                      "LoseIcon",
                                      "Single_Title Label",
                                      "Single_Title/Text_Time Label",
                                      "Double_Title Label",
                                      "Double_Title/Double_Title2 Label",
                                      "Double_Title/Text_Time Label",
                                      "Text_Rank Label",
                                      "Icon_Award/Icon Image",
                                      "Icon_Award/Icon_mat Image",
                                      "Icon_Award/TextNum Label",
                                      "Icon_Award/Text_Broke Label",
                                      "BtnCheck Button",
                                      "BtnReplay Button"};

TEST_F(ScreensTest, MatchesHaveOneTitleOrTwo) {
  run(R"(CProfileWnd = {OnBtnScoreClick = function(...) note('score', ...) end,
                        OnBtnReplayClick = function(...) note('replay', ...) end})");
  open<RecentMatchReplayWndMain>(&RecentMatchReplayWndMain::replayListScrollRect);
  // The entries are read by position. The first has an empty second title and a plain picture
  // name, the second has two titles and a name ending in ".mat", so that each takes the other
  // branch for title and picture.
  run(R"(RecentMatchReplayWndMain.Inst:UpdateRecentMatchReplayData({
    {31, true, 'Duel', '', '12:00', '1st', 'coin', '+5', '', true, false, false},
    {32, false, 'Cup', 'Final', '13:00', '2nd', 'cup.mat', '', 'broke', false, true, true},
  }, true, false))");
  SceneObject& row = makeRow<RecentMatchReplayWnd_ReplayItemTemplate>(kMatch);
  const std::vector<std::string> parts{"WinIcon",      "LoseIcon",        "Single_Title",
                                       "Double_Title", "Icon_Award/Icon", "Icon_Award/Icon_mat"};
  fill(row, 0);
  EXPECT_EQ(shown(row, parts), "WinIcon Single_Title Icon_Award/Icon");
  EXPECT_EQ(text(row, "Single_Title/Text_Time"), "12:00");
  // A click that got through would add "score 31" to the notes compared below.
  click(row, "BtnCheck");  // can't be clicked
  click(row, "BtnReplay");
  // The same row is filled again, so this also checks that the parts shown for the first match are
  // hidden.
  fill(row, 1);
  EXPECT_EQ(shown(row, parts), "LoseIcon Double_Title Icon_Award/Icon_mat");
  EXPECT_EQ(text(row, "Double_Title/Double_Title2"), "Final");
  click(row, "BtnCheck");
  // One list for both fills: each picture is asked for while filling, before the clicks on that
  // row. "coin" came as a sprite and "cup.mat" as a material.
  EXPECT_THAT(notes.take(), ElementsAre("coin", "replay 31", "cup.mat", "score 32"));

  // The pictures of the own matches go with the row.
  hotfix<& ResourceManager::DestroyOrCancelAllAsset> = [&](ResourceManager*, const Value& owner) {
    // A release for another owner is noted as well, so it would break the comparison instead of
    // passing unseen.
    notes.add(owner == Value(&row) ? "released" : "something else");
  };
  destroy(&row);
  clock.step(0.1);
  EXPECT_THAT(notes.take(), ElementsAre("released"));
  // The replacement refers to the local `row` and would outlast this test, so it has to be taken
  // out before the fixture destroys the remaining objects.
  hotfix<&ResourceManager::DestroyOrCancelAllAsset>.clear();
}

// --- Watching ---

TEST_F(ScreensTest, MatchesToWatchAreShownAsFarAsTheirNumbersGo) {
  // The localizing function returns its key, so the labels show which key was asked for.
  run(R"(
    CCommunityWnd = {OnBtnWatchFriendClick = function(...) note('watch', ...) end,
                     OnFriendScrollRect2Bottom = function() note('moved') end}
    function g_GetLocalizeDesignData(_, _, key) return key end
  )");
  auto* opened = open<SpectatorWndMain>(&SpectatorWndMain::friendListScrollRect);
  // The three differ in what is parsed: 'a' has a mode with spaces around it and hides its gift,
  // 'b' has a gender that is no number, 'c' has a mode without a title and an unusual gender.
  run(R"(
    local function friend(id, gender, mode)
      return {PlayId = 'm' .. id, PlayerId = id, PlayerName = 'N' .. id, Gender = gender,
              Grade = '9', PlayMode = mode, WatchNum = '4', ReceiveGiftNum = '8', CharmNum = '6',
              FullPathHeadImage = 'head.mat', ShowGift = id ~= 'a'}
    end
    SpectatorWndMain.Inst:UpdateFriendListData(
      {friend('a', '1', ' 2 '), friend('b', 'x', '1'), friend('c', '7', '3')}, true, false)
  )");
  SceneObject& row = makeRow<SpectatorWnd_FriendItemTemplate>(
      {"TitlePanel/One Image", "TitlePanel/Two Image", "Img_Head Image", "Img_Sex Image",
       "Img_CharmBg Button", "Img_CharmBg/Img_Charm Image", "Img_CharmBg/Img_Gift Image",
       "Img_CharmBg/Text_Charm Label", "Trophy/TrophyNum Label",
       "Img_PeopleNumBg/Text_PeopleNum Label", "Tex_Grade Label", "Btn_PlayerInfo Button",
       "NameContainer/PlayerNameComp/ZoloProRoot"});
  fill(row, 0);
  // The spaces in ' 2 ' don't matter: the second title is shown. The gift part is hidden, as
  // ShowGift is false for 'a'.
  EXPECT_EQ(shown(row, {"TitlePanel/One", "TitlePanel/Two", "Img_CharmBg"}), "TitlePanel/Two");
  // The two labels are joined to compare them at once. The end is the Grade '9' followed by
  // ReceiveGiftNum '8'; CharmNum '6' doesn't appear.
  EXPECT_EQ(text(row, "Tex_Grade") + text(row, "Img_CharmBg/Text_Charm"), "PLAYER_INFO_LV_198");
  EXPECT_THAT(notes.take(), ElementsAre("head.mat", "PROFILE_ICON_SEX_2"));

  // No gender: the rest stays, but the row is the other player's.
  at(row, "Tex_Grade").get<Label>()->setText("old");
  // Filling stops at the gender 'x': the head is asked for, but no gender icon, and the grade
  // keeps the text set above. The click already passes on PlayId, PlayerId and PlayerName of 'b'.
  fill(row, 1);
  click(row, "Btn_PlayerInfo");
  EXPECT_EQ(text(row, "Tex_Grade"), "old");
  EXPECT_THAT(notes.take(), ElementsAre("head.mat", "watch mb b Nb"));

  fill(row, 2);  // there is no third title
  EXPECT_EQ(shown(row, {"TitlePanel/One", "TitlePanel/Two", "Img_CharmBg"}), "Img_CharmBg");
  // Gender '7' ends at icon 3, where '1' gave icon 2.
  EXPECT_THAT(notes.take(), ElementsAre("head.mat", "PROFILE_ICON_SEX_3"));

  opened->OnFriendScrollViewValueChanged();  // without rows it isn't at its end
  EXPECT_THAT(notes.take(), ElementsAre("moved"));
  // Clears Inst. The row still stands and was filled with 'c', yet its click no longer reaches the
  // scripts.
  opened->OnDestory();
  EXPECT_FALSE(SpectatorWndMain::Inst);
  click(row, "Btn_PlayerInfo");
  EXPECT_THAT(notes.take(), IsEmpty());
}

// --- Mails and voice messages ---

TEST_F(ScreensTest, MailsShowOneIconEach) {
  open<ProfileWndMain>(&ProfileWndMain::MailListScrollRect);
  SceneObject& row = makeRow<ProfileWndMain_MailInfoTemplate>(
      {"TextTitle Label", "TextReceiveTime Label", "TextExpiredTime Label", "IconHasRead",
       "IconUnread", "IconUnreadWithItem", "IconHasReadWithItem"});
  // The hub gets the index counted from 1, as Lua does: rows 0 to 3 give "1" to "4".
  hub->ProfileWnd_OnMailItemClick = [&](int32_t index) { notes.add(std::to_string(index)); };
  // The four combinations of read and item, in the order of `icons` below. A field left out counts
  // as false.
  run("ProfileWndMain.Inst:UpdateMailInfoList({{MsgTitle = 'Hi', IsRead = true, HasItem = true}, "
      "{IsRead = true}, {HasItem = true}, {}}, true, false)");
  const char* icons[] = {"IconHasReadWithItem", "IconHasRead", "IconUnreadWithItem", "IconUnread"};
  for (int i = 0; i < 4; ++i) {
    fill(row, i);
    EXPECT_EQ(
        shown(row, {"IconHasRead", "IconUnread", "IconUnreadWithItem", "IconHasReadWithItem"}),
        icons[i]);
    row.get<ProfileWndMain_MailInfoTemplate>()->OnItemClick();
  }
  fill(row, 4);  // there is none
  // The row takes over the index even though no mail belongs to it. It isn't clicked, so the notes
  // end at "4".
  EXPECT_EQ(row.get<ProfileWndMain_MailInfoTemplate>()->GetIndex(), 4);
  EXPECT_THAT(notes.take(), ElementsAre("1", "2", "3", "4"));
}

TEST_F(ScreensTest, ChatsKeepTheNewestMessages) {
  auto* opened = open<ChatWndMain>(&ChatWndMain::ChatListScrollRect);
  // Set before the messages arrive, since the limit is applied as they are added: of v1 to v4 the
  // oldest goes, leaving v2, v3 and v4 as rows 0 to 2.
  opened->HistoryCount = 3;
  run(R"(
    local chat = ChatWndMain.Inst
    chat:UpdateChatInfoList({{VoiceID = 'v1'}, {VoiceID = 'v2'}}, false)
    chat:AddChatInfoList({{VoiceID = 'v3', PlayerName = 'Ann'},
                          {VoiceID = 'v4', PlayerName = 'Me', IsMe = true}}, true)
  )");
  ASSERT_EQ(ChatWndMain::chatInfoDataList.size(), 3u);
  EXPECT_EQ(opened->ChatListScrollRect->totalCount, 3);

  SceneObject& row = makeRow<ChatWndMain_ChatInfoTemplate>(
      {"Name Label", "ImgIcon Image", "VoiceItem Image", "Bubble Image"});
  auto* view = row.get<ChatWndMain_ChatInfoTemplate>();
  view->m_HeadPosX_Left = -100;
  view->m_HeadPosX_Right = 100;
  view->spriteAni = at(row, "Bubble").add<QGUISpriteAnimation>();
  // The x of the name is mirrored for others' messages, so it must differ from 0 for the test to
  // see it.
  at(row, "Name").transform().makeRect().setAnchoredPosition({40, 5});
  auto place = [&](const char* path) {
    return at(row, path).transform().rect()->anchoredPosition();
  };
  // Row 1 is v3 from Ann: the name moves from 40 to -40, the icon goes to the left position, and
  // the voice item is turned half around.
  fill(row, 1);
  EXPECT_EQ(place("Name"), Vec2(-40, 5));
  EXPECT_EQ(place("ImgIcon").x, -100);
  EXPECT_NEAR(at(row, "VoiceItem").transform().localEuler().y, 180, 0.01);
  // Row 2 is v4, the player's own. The same row is reused, so everything turned for Ann has to be
  // turned back.
  fill(row, 2);
  EXPECT_EQ(place("Name"), Vec2(40, 5));
  EXPECT_EQ(place("ImgIcon").x, 100);
  EXPECT_EQ(at(row, "VoiceItem").transform().localEuler().y, 0);

  // Only the bubble whose message is heard moves.
  auto hears = [&](EnumEventType event, const std::string& voice) {
    EventManager::Broadcast(event, voice);
    return view->spriteAni->enabled();
  };
  EXPECT_TRUE(hears(EnumEventType::OnVoicePlayStart, "v4"));
  // The end of another message leaves this bubble moving, while the start of another one, next,
  // stops it.
  EXPECT_TRUE(hears(EnumEventType::OnVoicePlayFinish, "v3"));
  EXPECT_FALSE(hears(EnumEventType::OnVoicePlayStart, "v3"));
  hears(EnumEventType::OnVoicePlayStart, "v4");
  // Recording stops the bubble whichever message it shows; this event carries no voice.
  EventManager::Broadcast(EnumEventType::OnVoiceRecordStart);
  EXPECT_FALSE(view->spriteAni->enabled());
  hears(EnumEventType::OnVoicePlayStart, "v4");
  // Disabling has to stop the running animation too: the next start of v4 must find it off and
  // leave it off.
  view->setEnabled(false);
  EXPECT_FALSE(hears(EnumEventType::OnVoicePlayStart, "v4"));

  // Here an empty table does empty the list, unlike the bag's update in the next test.
  run("ChatWndMain.Inst:UpdateChatInfoList({}, false)");
  EXPECT_EQ(opened->ChatListScrollRect->totalCount, 0);
}

// --- Lists that the scripts fill ---

TEST_F(ScreensTest, TheScriptsFillRowsOfTheirOwn) {
  auto update = [&](const char* name) {
    // `name` is copied into the inner function, because the outer parameter is gone by the time
    // the hub calls it.
    return [&, name](Object*, int32_t old, int32_t index) {
      notes.add(name + std::to_string(old) + " " + std::to_string(index));
    };
  };
  hub->ProfileWnd_OnBagItemUpdate = update("bag ");
  hub->ChatRequestWnd_OnBagItemUpdate = update("request ");
  hub->ProfileWnd_OnAchvItemUpdate = update("achievement ");
  hub->ProfileBagWnd_OnItemClick = [&](int32_t index) { notes.add(std::to_string(index)); };

  auto* bag = open<GameBagWndMain>(&GameBagWndMain::scrollRect);
  run("GameBagWndMain.Inst:UpdateBagItemDetailData({1, 2, 3}, true, false)");
  run("GameBagWndMain.Inst:UpdateBagItemDetailData({}, true, false)");  // changes nothing
  EXPECT_EQ(bag->scrollRect->totalCount, 3);
  SceneObject& item = makeRow<GameBagWnd_BagItemTemplate>({});
  fill(item, 0);
  fill(item, 2);
  item.get<GameBagWnd_BagItemTemplate>()->OnItemClick();
  fill(makeRow<ChatRequestWnd_BagItemTemplate>({}), 4);
  // The update gets the former index and the new one, both counted from 1, with 0 for a row not
  // filled before: "bag 0 1", then "bag 1 3" for index 2. The click passes the index counted from
  // 0, hence "2".
  EXPECT_THAT(notes.take(), ElementsAre("bag 0 1", "bag 1 3", "2", "request 0 5"));

  run("function AchievementWnd_OnBtnClaimRewardClick(i, row) note('claim', i, row.name) end");
  auto* achievements = open<AchievementWndMain>(&AchievementWndMain::DetailScrollListView);
  run("AchievementWndMain.Inst:UpdateAchievementItemList({}, true, false)");
  EXPECT_EQ(achievements->DetailScrollListView->totalCount, 0);
  SceneObject& row = makeRow<AchievementWnd_AchievementItemTemplate>({"BtnClaimReward Button"});
  fill(row, 3);
  click(row, "BtnClaimReward");
  // A fresh achievement row gives 1 as its former index, not 0 as the bags do. The claim passes
  // the index from 0 and the row's object, whose name "Row" comes from makeRow.
  EXPECT_THAT(notes.take(), ElementsAre("achievement 1 4", "claim 3 Row"));

  auto* promotions = open<PromoteAniWndMain>(&PromoteAniWndMain::rankScrollRect);
  promotions->UpdateRankDetailData(2, true, false);
  SceneObject& promoted = makeRow<PromoteAniWnd_ItemTemplate>({});
  auto* view = promoted.get<PromoteAniWnd_ItemTemplate>();
  view->m_ID = promoted.add<ScrollID>();
  // The answer tells whether the row was filled; it is true for index 0 alone.
  hub->PromoteAniWnd_OnUpdateItem = [](int32_t index, Object*) { return index == 0; };
  fill(promoted, 0);
  fill(promoted, 1);  // the scripts didn't fill it
  fill(promoted, 2);  // there is none
  // The id stays at 0 from the first fill, while m_Index follows to 1 even though the second
  // wasn't filled. Index 2 lies beyond the two rows and changes neither.
  EXPECT_EQ(view->m_ID->id, 0);
  EXPECT_EQ(view->m_Index, 1);
  // A negative count is ignored and the list keeps its 2 rows.
  promotions->UpdateRankDetailData(-1, true, false);
  EXPECT_EQ(promotions->rankScrollRect->totalCount, 2);
}

// --- Small ones ---

TEST_F(ScreensTest, TheCupsSignShowsItsPicturesInTurn) {
  auto* renderer = window->add<MeshRenderer>();
  auto* sign = window->add<CommunityCupRoundInfoChange>();
  sign->SetRoundInfo(0);
  // The renderer is there but has no material yet, which brings the same message.
  log.expect("SetRoundInfo fail! meshRenderer is null");
  renderer->setMaterial(make<Material>());
  sign->SetRoundInfo(0);
  // No pictures are in the list yet, so even 0 is out of range.
  log.expect("SetRoundInfo fail! Out of index!");
  for (int i = 0; i < 3; ++i) sign->billboardTextureList.push_back(make<Texture2D>(1, 1));
  auto isShown = [&](int i) {
    return renderer->ownMaterial()->mainTexture() == sign->billboardTextureList[i];
  };
  sign->StartPlayBillboard(5);
  // Each picture stays for 5 seconds. Two steps of 2.6 make 5.2, just enough for one change, and
  // after the third picture the first returns.
  for (int i : {0, 1, 2, 0}) {
    EXPECT_TRUE(isShown(i)) << i;
    clock.step(2.6, 2);
  }
  // The loop left picture 1 on show with its 5 seconds already running, so it still takes 5.2 to
  // reach picture 2. That one stays for 1 second, and two steps of 0.6 pass it.
  sign->displayTime = 1;  // of the next ones
  clock.step(2.6, 2);
  EXPECT_TRUE(isShown(2));
  clock.step(0.6, 2);
  EXPECT_TRUE(isShown(0));
  sign->setEnabled(false);
  // 18 seconds would be enough for several changes if the sign still ran.
  clock.step(6, 3);
  EXPECT_TRUE(isShown(0));
  sign->StartPlayBillboard(0);
}

TEST_F(ScreensTest, APictureIsShownOnceItsCameraHasDrawn) {
  auto addCamera = [] {
    auto* camera = SceneObject::create("Camera")->add<Camera>();
    camera->setEnabled(false);  // the test draws
    return camera;
  };
  Camera* camera = addCamera();
  auto* screen = window->add<CreateRoleWndRtCtrl>();
  screen->RtCamera = camera;
  screen->RtTragetObj = SceneObject::create("Picture", &window->transform());
  screen->RtTragetObj->setActive(false);
  // Announces that a camera has drawn, lets some frames pass and tells whether the picture is
  // active.
  auto isShownAfter = [&](Camera* drawn, int frames) {
    Camera::rendered(drawn);
    clock.step(0.02, frames);
    return screen->RtTragetObj->activeSelf();
  };
  // Another camera's drawing doesn't count, however many frames follow.
  EXPECT_FALSE(isShownAfter(addCamera(), 5));
  // With the right camera one frame is still too early; the picture comes a little later.
  EXPECT_FALSE(isShownAfter(camera, 1));
  // Disabling drops the wait begun above, and drawing while disabled starts none. If either had
  // shown the picture, it would still be active at the check below.
  screen->setEnabled(false);
  clock.step(0.02, 5);
  EXPECT_FALSE(isShownAfter(camera, 5));
  screen->setEnabled(true);
  EXPECT_TRUE(isShownAfter(camera, 3));
}

TEST_F(ScreensTest, TipsHideAtATouch) {
  SceneObject& tip = makeRow<TipPanelWnd>({"BgBtn Button"});
  // Adding TipPanelWnd hides its object at once, so the tip has to be activated before the press
  // can show any effect.
  EXPECT_FALSE(tip.activeSelf());
  tip.setActive(true);
  click(tip, "BgBtn");
  EXPECT_FALSE(tip.activeSelf());
}

}  // namespace
}  // namespace kvrn
