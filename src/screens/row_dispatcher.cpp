/*
 * Fills one row of a list at a time by having each RowTemplate on and below the row's object show
 * the item at an index. Requests enter through provide(), which notes the rows being filled in
 * running_, so that a row asked for again during its own filling is not filled in a nested call.
 * fill() then collects the views, sorts them by type and updates them, with the buttons'
 * cool-downs ended before and after.
 */
#include "screens/row_dispatcher.h"

#include "screens/mail_and_chat.h"
#include "screens/pull_lists.h"
#include "screens/rank_rows.h"
#include "screens/replay_windows.h"
#include "screens/spectator_window.h"
#include "ui/controls/buttons.h"
#include "ui/lists/components_below.h"

namespace kvrn {

namespace {

// When a row has several views, they are filled in this order.
template <class... Row>
int orderAmong(const ClassInfo& kind) {
  // Counts the types tested before the first match: a ChatRequestWnd_BagItemTemplate fails the
  // first test and passes the second, which gives 1. A type that isn't listed gets 17, the number
  // of types, and comes last.
  int order = 0;
  ((kind.isA(classOf<Row>()) || (++order, false)) || ...);
  return order;
}

int orderOf(const RowTemplate& view) {
  return orderAmong<GameBagWnd_BagItemTemplate, ChatRequestWnd_BagItemTemplate,
                    ProfileWndMain_MailInfoTemplate, ChatWndMain_ChatInfoTemplate,
                    RankWnd_RankTemplate, CoinRankWnd_RankTemplate,
                    SeasonTierRankWnd_RankTemplateNormal, CrossGasRankWnd_RankTemplate,
                    CrossGasRankWnd_RankTemplateNormal, CrossGasCNRankWnd_RankTemplate,
                    CrossGasCNRankWnd_RankTemplateNormal, AchievementWnd_AchievementItemTemplate,
                    RecentMatchReplayWnd_ReplayItemTemplate, NetRecentRecord_ReplayItemTemplate,
                    SpectatorWnd_HighEndPlayerItemTemplate, SpectatorWnd_FriendItemTemplate,
                    PromoteAniWnd_ItemTemplate>(view.classInfo());
}

void endCoolDowns(SceneObject& row) {
  forEachBelow<QGUIButtonWithCD>(row, Search::ActiveOnly,
                                 [](QGUIButtonWithCD& button) { button.SetState(0); });
}

}  // namespace

void RowDispatcher::provide(Transform* row, int index) {
  if (!row) return;
  for (Filling* filling : running_) {
    if (filling->row != row) continue;
    // Only the latest wish counts: asked for 5 and then 6 while 3 is being filled, the row goes on
    // to 6.
    filling->next = index;
    return;
  }
  // Tells after the first filling whether the object still exists, which the bare pointer can't.
  const Ref<SceneObject> object = &row->object();
  Filling filling(running_, row);
  fill(*object, index);
  if (filling.next && object) fill(*object, *filling.next);
}

// Ending the cool-downs makes the buttons clickable: that comes before the views decide about them.
void RowDispatcher::fill(SceneObject& row, int index) {
  endCoolDowns(row);
  // A view's update may destroy another view. The references make that visible to the test before
  // each call.
  std::vector<Ref<RowTemplate>> views;
  for (auto* view : row.getAllBelow<RowTemplate>()) views.emplace_back(view);
  if (views.size() > 1) {
    // Stable, so views of equal order keep the order in which they were found.
    std::stable_sort(views.begin(), views.end(),
                     [](auto& a, auto& b) { return orderOf(*a) < orderOf(*b); });
  }
  for (const Ref<RowTemplate>& view : views) {
    if (view) view->UpdateData(index);
  }
  // The first pass saw active buttons only. This one also reaches those that the views have
  // switched on since.
  endCoolDowns(row);
}

void RowDispatcher::describe(Class<RowDispatcher>& c) {
  c.name("RowDispatcher").base<RowProvider>();
}

}  // namespace kvrn
