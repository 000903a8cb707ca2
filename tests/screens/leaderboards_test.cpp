/*
 * Fills single rows of the leaderboards from script tables and checks what they show and which
 * script functions they call. A test opens a window, hands it a list through UpdateRankDetailData,
 * builds a row from a list of paths, and fills that row by its index in the list. Script stubs and
 * C++ callbacks write their calls into shared notes, and taking the notes empties them for the
 * next check. The list must be handed over before a row is filled or clicked, because a row finds
 * its player there.
 */
#include "core/app_global_define.h"
#include "screen_fixture.h"
#include "screens/game_friend_window.h"
#include "screens/rank_rows.h"
#include "ui/controls/buttons.h"

namespace kvrn {
namespace {

struct LeaderboardsTest : ScreenTest {
  LeaderboardsTest() {
    // Stands in for the scripts behind the windows. The functions take the manager as their first
    // argument, and those that note its name prove that it was passed along. AddFriend really
    // changes the friends, so a row that is filled again sees the new state.
    run(R"(
      g_ClientRankMgr = {
        name = 'manager', friends = {friend = true},
        IsFriend = function(m, id) return m.friends[id] == true end,
        OnHeadClick = function(m, ...) note('head', m.name, ...) end,
        AddFriend = function(m, id, ...) m.friends[id] = true; note('add', id, ...) end,
        OnRankListBtnCoinClick = function(m, id, button) note('coins', id, button.name) end,
        UpdateCoinStatus = function(m, owner, id, button) note('status', owner, id, button.name) end,
        OnScrollRect2Bottom = function(m) note('bottom', m.name) end,
      }
      function CSeasonTierRankWnd_UpdateGradingInfo_ByCfgId(...) note('tier', ...) end
      function g_GetLocalizeDesignData(...) note('text', ...); return 'France' end
    )");
  }

  // Takes the first list by value, so it can be extended and returned while the shared constants
  // stay as they are. Calls can be nested.
  static std::vector<std::string> with(std::vector<std::string> parts,
                                       const std::vector<std::string>& more) {
    parts.insert(parts.end(), more.begin(), more.end());
    return parts;
  }
  // An entry is a path below the row and, after a space, the component that the object there
  // needs.
  const std::vector<std::string> kRank{"rankNo/No1", "rankNo/No2", "rankNo/No3",
                                       "rankNo/TxtNo Label"};
  // The order follows the type numbers: 1 is Honor, 3 is Coin, 4 is Zan and 11 is SeasonLevel.
  // Types 12 and 13 have no picture here.
  const std::vector<std::string> kTypes{
      "rankType/Honor",  "rankType/Exp",        "rankType/Coin",       "rankType/Zan",
      "rankType/Meili",  "rankType/Huanying",   "rankType/SendGift",   "rankType/RecvGift",
      "rankType/Trophy", "rankType/BattlePass", "rankType/SeasonLevel"};
  const std::vector<std::string> kButtons{"Img_HeadBg Button", "Btn/BtnAdd QGUIButtonWithCD",
                                          "Btn/BtnCoin Button", "Btn/BtnCoin/Label Label",
                                          "Hilight"};
  // Builds a main row with all the parts it can show, so that a test can also see which of them
  // stay hidden.
  SceneObject& makeMainRow() {
    return makeRow<RankWnd_RankTemplate>(
        with(with(with(kRank, kTypes), kButtons),
             {"HeadRoot", "Trophy/TrophyNum Label", "RankValue Label", "RankTypeBg",
              "CoinsLeagueInfo", "PlayerNameComp/PlayerNameText Label",
              "PlayerNameComp/ZoloProRoot/ZoloPro_Diamond_Fx", "ItemRoot"}));
  }
};

TEST_F(LeaderboardsTest, MainRowsShowWhatTheirKindNeeds) {
  open<RankWndMain>(&RankWndMain::rankScrollRect);
  // The owner is handed on to the scripts and comes back in the note "status wnd a BtnCoin".
  RankWndMain::OwnerId = "wnd";
  SceneObject& row = makeMainRow();
  // These two callbacks are set from C++ and not from the scripts, but write into the same notes,
  // so one comparison covers both.
  hub->RankWnd_OnUpdateRankItemRewardGroup = [&](Object* group, int32_t index) {
    notes.add("rewards " + group->name() + " " + std::to_string(index));
  };
  hub->UpdateRankCoinsLeagueInfo = [&](Object*, Object* info, int32_t level, int32_t star) {
    notes.add(info->name() + " " + std::to_string(level) + " " + std::to_string(star));
  };
  // The visible parts are listed in this order, which the expected texts below have to follow.
  const auto parts =
      with(with({"rankNo/No1", "rankNo/No2", "rankNo/No3", "rankNo/TxtNo", "RankValue",
                 "RankTypeBg", "CoinsLeagueInfo", "ItemRoot", "Btn", "Btn/BtnAdd", "Btn/BtnCoin",
                 "Hilight", "PlayerNameComp/ZoloProRoot/ZoloPro_Diamond_Fx"},
                kTypes),
           {});
  // Places 1 to 3 have a picture, while 4 and 0 use the text. A first argument of -1 offers coins
  // instead of adding a friend. The player's own row, [14]=true, offers neither and is
  // highlighted. Type 11 passes key 7 to the level function, and type 12 shows the league from
  // keys 21 and 22; both hide the usual value. Key 23 turns on the diamond effect. On tab 7 the
  // rewards replace the buttons, and their index counts from 0.
  const struct {
    std::string arguments, row, shown;  // rank, type and tab; the place, the player, and himself
    std::vector<std::string> notes;
  } cases[] = {
      {"0, 1, 1",
       "[1]=1, [2]='a'",
       "rankNo/No1 RankValue RankTypeBg Btn Btn/BtnAdd rankType/Honor",
       {}},
      {"0, 13, 1",
       "[1]=4, [2]='a', [23]=1",
       "rankNo/TxtNo RankValue RankTypeBg Btn Btn/BtnAdd "
       "PlayerNameComp/ZoloProRoot/ZoloPro_Diamond_Fx",
       {}},
      {"-1, 3, 1",
       "[1]=0, [2]='a'",
       "rankNo/TxtNo RankValue RankTypeBg Btn Btn/BtnCoin rankType/Coin",
       {"status wnd a BtnCoin"}},
      {"-1, 3, 1",
       "[1]=3, [2]='me', [14]=true",
       "rankNo/No3 RankValue RankTypeBg Btn Hilight rankType/Coin",
       {}},
      {"0, 11, 10",
       "[1]=2, [2]='a', [7]='gold'",
       "rankNo/No2 Btn Btn/BtnAdd rankType/SeasonLevel",
       {"level SeasonLevel gold"}},
      {"0, 12, 11",
       "[1]=2, [2]='a', [21]=5, [22]=3",
       "rankNo/No2 CoinsLeagueInfo Btn Btn/BtnAdd",
       {"CoinsLeagueInfo 5 3"}},
      {"0, 4, 7",
       "[1]=2, [2]='a'",
       "rankNo/No2 RankValue RankTypeBg ItemRoot rankType/Zan",
       {"rewards ItemRoot 0"}},
  };
  for (auto& c : cases) {
    // The keys of the case are joined with the name under key 3 into a list of one player, so the
    // row is always filled with index 0.
    run("RankWndMain.Inst:UpdateRankDetailData(" + c.arguments + ", {{[3]='Ann', " + c.row +
        "}}, false, 0, false, function(go, value) note('level', go.name, value) end)");
    // One row serves all cases in turn, so a part left visible by the case before would be
    // noticed.
    fill(row, 0);
    EXPECT_EQ(shown(row, parts), c.shown) << c.arguments << ": " << c.row;
    EXPECT_EQ(notes.take(), c.notes) << c.arguments << ": " << c.row;
    EXPECT_EQ(text(row, "PlayerNameComp/PlayerNameText"), "Ann");
  }
}

TEST_F(LeaderboardsTest, ButtonsActOnThePlayerThatIsShown) {
  auto* opened = open<RankWndMain>(&RankWndMain::rankScrollRect);
  SceneObject& row = makeMainRow();
  auto* add = at(row, "Btn/BtnAdd").get<QGUIButtonWithCD>();
  // Without explicit keys the values count from 1: place, player and name.
  run("RankWndMain.Inst:UpdateRankDetailData(0, 1, 1, {{1, 'a', 'Ann'}, {2, 'b', 'Bob'}}, false, "
      "0, false, nil)");
  fill(row, 0);
  click(row, "Img_HeadBg");
  click(row, "Btn/BtnAdd");
  // The add button passes on the name too, while the head passes the player alone.
  EXPECT_THAT(notes.take(), ElementsAre("head manager a", "add a Ann"));
  // A new friend can't be added again, though filling ends the button's cool-down.
  fill(row, 0);
  EXPECT_FALSE(add->interactable());

  // The scripts fail while the row becomes another player's.
  run("g_ClientRankMgr.IsFriend = function() error('no friends') end");
  // The window holds the function it was given, so changing the script table isn't enough and the
  // failing one is set here as well.
  opened->IsFriend = {};
  opened->IsFriend = ScriptFunction(scripts->path("g_ClientRankMgr.IsFriend").callable());
  // The error escapes from filling, but the row must already belong to Bob by then. Otherwise a
  // click would still act on Ann.
  EXPECT_ANY_THROW(fill(row, 1));
  click(row, "Img_HeadBg");
  EXPECT_THAT(notes.take(), ElementsAre("head manager b"));

  // The row keeps its index 1 while the list has become empty. A click must notice that and do
  // nothing.
  run("RankWndMain.Inst:UpdateRankDetailData(0, 1, 1, {}, false, 0, false, nil)");
  click(row, "Img_HeadBg");
  EXPECT_THAT(notes.take(), IsEmpty());
  // An entry that is no table is refused when the list is handed over, before a row is filled. The
  // message counts rows from 1.
  EXPECT_ANY_THROW(
      run("RankWndMain.Inst:UpdateRankDetailData(0, 1, 1, {5}, false, 0, false, nil)"));
  log.expect("row 1 is no table");
}

// Two entries of a list that is refilled by the scripts while a row asks them something.
TEST_F(LeaderboardsTest, ARowThatIsFilledAnewMeanwhileShowsTheNewPlayer) {
  open<RankWndMain>(&RankWndMain::rankScrollRect);
  SceneObject& row = makeMainRow();
  run("RankWndMain.Inst:UpdateRankDetailData(-1, 1, 1, {{1, 'a', 'Ann'}, {2, 'b', 'Bob'}}, false, "
      "0, false, nil)");
  // Lets the replaced method refill the row just once. Without it the inner fill would call the
  // method again without end.
  bool isFirst = true;
  // The coin and league callbacks are removed, so that the replaced method below is the one place
  // where this test interferes.
  RankWndMain::Inst->UpdateCoinStatus = {};
  run("g_ClientRankMgr.UpdateCoinStatus = nil");
  hub->UpdateRankCoinsLeagueInfo = nullptr;
  // Runs in the middle of filling the row for Ann and fills it for Bob. When the outer call goes
  // on, it must not write Ann's data over his.
  hotfix<& RankWnd_RankTemplate::UpdateZoloProShow> = [&](RankWnd_RankTemplate* self, int32_t) {
    if (std::exchange(isFirst, false)) fill(self->object(), 1);
  };
  fill(row, 0);
  // The label shows the player's id here: "b" proves that the inner fill has won.
  EXPECT_EQ(text(row, "Btn/BtnCoin/Label"), "b");
  EXPECT_EQ(row.get<RankWnd_RankTemplate>()->GetIndex(), 1);
  // The replacement belongs to the method and not to this row, so it has to be removed before
  // other tests fill rows.
  hotfix<&RankWnd_RankTemplate::UpdateZoloProShow>.clear();
}

TEST_F(LeaderboardsTest, TheOtherLeaderboardsReadTheirOwnKeys) {
  const std::vector<std::string> common =
      with(kRank, {"HeadRoot", "Text_Name Label", "RankValue Label", "Trophy/TrophyNum Label",
                   "Img_ProvinceBg/Text_ProvinceName Label"});
  // Counted from 1, the name is at 3, the province at 10, the value at 13, the type at 15 and the
  // trophies at 17.
  const std::string province =
      "{{1, 'a', 'Ann', 0, '', 0, 0, 0, 0, 'Ulm', 0, 0, '900', false, 'Zan', 0, 7}}";

  // This row has no buttons, so filling it asks the scripts nothing and notes just the background.
  open<CoinRankWndMain>(&CoinRankWndMain::rankScrollRect);
  run("CoinRankWndMain.Inst:UpdateRankDetailData(0, " + province + ", true, false)");
  SceneObject& coins = makeRow<CoinRankWnd_RankTemplate>(common);
  fill(coins, 0);
  EXPECT_THAT(notes.take(), ElementsAre("General_Panel_BottomPlate_LightBlue"));

  open<CrossGasCNRankWndMain>(&CrossGasCNRankWndMain::rankScrollRect);
  run("CrossGasCNRankWndMain.Inst:UpdateRankDetailData(0, " + province + ", true, false)");
  SceneObject& region = makeRow<CrossGasCNRankWnd_RankTemplate>(with(common, kButtons));
  fill(region, 0);
  click(region, "Btn/BtnAdd");
  EXPECT_THAT(notes.take(), ElementsAre("General_Panel_BottomPlate_LightBlue", "add a Ann"));

  open<CrossGasCNRankWndMainNormal>(&CrossGasCNRankWndMainNormal::rankScrollRect);
  // With -1 this window offers coins instead of adding a friend, like the main one.
  run("CrossGasCNRankWndMainNormal.Inst:UpdateRankDetailData(-1, " + province + ", true, false)");
  SceneObject& full =
      makeRow<CrossGasCNRankWnd_RankTemplateNormal>(with(with(common, kButtons), kTypes));
  fill(full, 0);
  EXPECT_EQ(shown(full, {"rankType/Exp", "rankType/Zan", "Btn/BtnAdd", "Btn/BtnCoin"}),
            "rankType/Zan Btn/BtnCoin");
  click(full, "Btn/BtnCoin");
  // No owner was set for this window, so the scripts receive nil.
  EXPECT_THAT(notes.take(), ElementsAre("General_Panel_BottomPlate_LightBlue",
                                        "status nil a BtnCoin", "coins a BtnCoin"));
  // The three kinds of row read the same keys, so one text fits all: Ann, 900, 7 and Ulm in a row.
  for (SceneObject* row : {&coins, &region, &full}) {
    EXPECT_EQ(text(*row, "Text_Name") + text(*row, "RankValue") + text(*row, "Trophy/TrophyNum") +
                  text(*row, "Img_ProvinceBg/Text_ProvinceName"),
              "Ann9007Ulm");
    EXPECT_EQ(shown(*row, {"rankNo/No1", "rankNo/No2", "rankNo/No3", "rankNo/TxtNo"}),
              "rankNo/No1");
  }

  // Countries have shorter entries: the picture is at 4, the code at 5 and the value at 6. The
  // owner is set through a method here.
  open<CrossGasRankWndMain>(&CrossGasRankWndMain::rankScrollRect)->UpdateWndOwner("wnd");
  run("CrossGasRankWndMain.Inst:UpdateRankDetailData(0, {{5, 'f', 'F', 'fr.mat', 'FRA', '12', "
      "true}}, true, false)");
  SceneObject& country = makeRow<CrossGasRankWnd_RankTemplate>(
      with(kRank, {"Text_Name Label", "Label Label", "Img_Country Image", "Text_Country Label"}));
  fill(country, 0);
  // The name that the script stub returns for the code, then the value 12, then place 5, which has
  // no picture of its own.
  EXPECT_EQ(text(country, "Text_Country") + text(country, "Label") + text(country, "rankNo/TxtNo"),
            "France125");
  EXPECT_THAT(notes.take(), ElementsAre("fr.mat", "text LanguageText  FRA",
                                        "General_Panel_BottomPlate_LightYellow"));

  open<SeasonTierRankWndMainNormal>(&SeasonTierRankWndMainNormal::rankScrollRect);
  SeasonTierRankWndMainNormal::OwnerId = "wnd";
  // This window has keys of its own again: the grading at 7, the province at 18 and the trophies
  // at 20.
  run("SeasonTierRankWndMainNormal.Inst:UpdateRankDetailData(0, {{[1]=1, [2]='a', [7]='31', "
      "[18]='Ulm', [20]=7}}, true, false)");
  SceneObject& tier = makeRow<SeasonTierRankWnd_RankTemplateNormal>(
      with(common,
           {"Img_Head Button", "Img_Head/HeadRoot", "Img_HeadBg Button", "SeasonGradingTemplate"}));
  fill(tier, 0);
  click(tier, "Img_Head");
  const auto tierNotes = notes.take();
  ASSERT_EQ(tierNotes.size(), 3u);
  // The middle of the note is an object printed as text, which can differ between runs, so only
  // both ends are compared.
  EXPECT_TRUE(tierNotes[0].starts_with("tier wnd ") && tierNotes[0].ends_with(" 31"));
  EXPECT_EQ(tierNotes[2], "head manager a");
  EXPECT_EQ(text(tier, "Trophy/TrophyNum"), "7");
}

TEST_F(LeaderboardsTest, TellsOfTheBottomOnceInAWhile) {
  auto* opened = open<RankWndMain>(&RankWndMain::rankScrollRect);
  const Ref<SceneObject> content = SceneObject::create("Content", &window->transform());
  // The window is 100 high and the row 40, so a single row leaves the end of the list in view
  // without scrolling.
  window->transform().makeRect().setSize({100, 100});
  SceneObject* row = SceneObject::create("Template");
  row->transform().makeRect().setSize({100, 40});
  // The template is only there to be copied and must not be visible itself.
  row->setActive(false);
  opened->rankScrollRect->content = &content->transform().makeRect();
  opened->rankScrollRect->source.rowTemplate = row;
  opened->OnScrollBarValueChanged();  // a list without rows has no end
  run("RankWndMain.Inst:UpdateRankDetailData(0, 1, 1, {{1}}, true, 0, false, nil)");
  // Of the three calls from here on two are noted. The one after 0.06 comes too soon and is
  // dropped, while the one after 0.14 is told again.
  opened->OnScrollBarValueChanged();
  clock.step(0.02, 3);
  opened->OnScrollBarValueChanged();
  clock.step(0.02, 4);
  opened->OnScrollBarValueChanged();
  EXPECT_THAT(notes.take(), ElementsAre("bottom manager", "bottom manager"));
}

TEST_F(LeaderboardsTest, ForwardToTheFriendWindow) {
  open<RankWndMain>(&RankWndMain::rankScrollRect);
  SceneObject& row = makeMainRow();
  auto* view = row.get<RankWnd_RankTemplate>();
  // The row passes the call on to the friend window, and must bear it if the window, or later the
  // function, is not there.
  view->UpdateHeadMedalById(&row, 5);  // nobody there
  auto* friends = window->add<GameFriendWndMain>();
  // The owner set here is the one that the function receives below.
  friends->UpdateWndOwner("friends");
  friends->notifyHandler = make<GameFriendWndMainHandler>();
  view->UpdateHeadMedalById(&row, 5);  // nor a function
  friends->notifyHandler->UpdateHeadMedalById = [&](const Value& owner, SceneObject* go,
                                                    int32_t id) {
    notes.add(owner.text() + " " + go->name() + " " + std::to_string(id));
  };
  view->UpdateHeadMedalById(&row, 5);
  EXPECT_THAT(notes.take(), ElementsAre("friends Row 5"));

  // A second window of this kind is reported in the log.
  window->add<GameFriendWndMain>();
  log.expect("Multiple Instance");
}

}  // namespace
}  // namespace kvrn
