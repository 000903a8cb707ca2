// A leaderboard of 200 players: what handing over the rows costs, and what filling one of them does
// while the list is scrolled. The scripts themselves do next to nothing.
#include <benchmark/benchmark.h>

#include "core/script/lua_host_manager.h"
#include "engine/canvas/label.h"
#include "engine/scene/life_cycle.h"
#include "engine/widgets/control.h"
#include "engine/widgets/loop_list.h"
#include "screens/rank_rows.h"
#include "screens/row_dispatcher.h"
#include "ui/controls/buttons.h"

namespace kvrn {
namespace {

// Builds what both benchmarks need, outside of their timed loops: a window with its list, and a
// single row with the places and widgets below it.
struct Leaderboard {
  Ref<LuaEnv> scripts = LuaHostManager::m_LuaEnv = make<LuaEnv>();
  Ref<LuaNotifyHandler> hub = LuaNotifyHandler::m_notifyCallback = make<LuaNotifyHandler>();
  SceneObject* window = SceneObject::create("Window");
  SceneObject* row = SceneObject::create("Row");

  Leaderboard() {
    // The two functions answer at once, which keeps the scripts' share of the time small. Each row
    // is a table of 23 values that are told apart by position alone, so their order matters.
    scripts->run(R"(
      g_ClientRankMgr = {IsFriend = function() return false end}
      function g_GetLocalizeDesignData() return '' end
      rows = {}
      for i = 1, 200 do
        rows[i] = {i, 'player' .. i, 'Name ' .. i, 0, 3, 1, '9000', false, true, '', 1, 2, 0, false,
                   '', 1, 1, 0, 4, '70', 1, 2, 0}
      end
    )",
                 "benchmark");
    for (const char* path : {"HeadRoot",
                             "Hilight",
                             "RankTypeBg",
                             "CoinsLeagueInfo",
                             "ItemRoot",
                             "rankNo/No1",
                             "rankNo/No2",
                             "rankNo/No3",
                             "rankType/Honor",
                             "rankType/Exp",
                             "rankType/Coin",
                             "rankType/Zan",
                             "rankType/Meili",
                             "rankType/Huanying",
                             "rankType/SendGift",
                             "rankType/RecvGift",
                             "rankType/Trophy",
                             "rankType/BattlePass",
                             "rankType/SeasonLevel",
                             "PlayerNameComp/ZoloProRoot/ZoloPro_Diamond_Fx"}) {
      add(path);
    }
    for (const char* path : {"Trophy/TrophyNum", "RankValue", "rankNo/TxtNo", "Btn/BtnCoin/Label",
                             "PlayerNameComp/PlayerNameText"}) {
      add(path).add<Label>();
    }
    // "Btn/BtnCoin" exists since its label was added above; here it is found again and gets its
    // button.
    for (const char* path : {"Img_HeadBg", "Btn/BtnCoin"}) add(path).add<Button>();
    add("Btn/BtnAdd").add<QGUIButtonWithCD>();
    window->add<RankWndMain>()->rankScrollRect = window->add<LoopList>();
    row->add<RankWnd_RankTemplate>();
  }

  // rankDataList is static and would outlast this board, so it is emptied before the environment
  // is disposed of. The objects go before both.
  ~Leaderboard() {
    LifeCycle::destroyAll();
    RankWndMain::rankDataList.clear();
    LuaNotifyHandler::m_notifyCallback = nullptr;
    LuaHostManager::DisposeLuaEnv();
  }

  // With "rankNo/No1" the first pass cuts off "rankNo" and the slash, 7 characters. The second
  // takes "No1", where min limits the cut to the 3 characters left instead of 4. Places that exist
  // are reused.
  SceneObject& add(std::string_view path) {
    Transform* place = &row->transform();
    while (!path.empty()) {
      const std::string name(path.substr(0, path.find('/')));
      Transform* next = place->find(name);
      place = next ? next : &SceneObject::create(name, place)->transform();
      path.remove_prefix(std::min(name.size() + 1, path.size()));
    }
    return place->object();
  }
};

void Rows(benchmark::State& state) {
  Leaderboard board;
  // Declared after the board, so it is let go before the board disposes of the environment that
  // the table comes from.
  const ScriptTable rows(board.scripts->global("rows").callable());
  for (auto _ : state) {
    RankWndMain::Inst->UpdateRankDetailData(0, 1, 1, rows, true, 0, false, {});
  }
}
BENCHMARK(Rows)->Unit(benchmark::kMicrosecond);

void OneRow(benchmark::State& state) {
  Leaderboard board;
  const ScriptTable rows(board.scripts->global("rows").callable());
  // Handed over once, before the timing starts: the loop measures the filling alone.
  RankWndMain::Inst->UpdateRankDetailData(0, 1, 1, rows, true, 0, false, {});
  auto dispatcher = make<RowDispatcher>();
  int index = 0;
  // The index runs 1, 2, up to 199, then 0 and 1 again, so two fills in succession never ask for
  // the same player.
  for (auto _ : state) dispatcher->provide(&board.row->transform(), ++index % 200);
}
BENCHMARK(OneRow)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace kvrn
