-- A leaderboard of 200 players. The rank manager answers what its rows ask.
local hub = LuaHostManager.notifyCallback

local ranks = {}
g_ClientRankMgr = ranks
ranks.friends = {}
function ranks:IsFriend(id) return self.friends[id] end
function ranks:OnHeadClick(id) self.tell("This is " .. id) end
function ranks:AddFriend(id, name)
  self.friends[id] = true
  self.tell(name .. " is a friend now")
  self.window:RefreshCellsData()
end
function ranks:OnRankListBtnCoinClick(id) self.tell("Coins for " .. id) end
function ranks:UpdateCoinStatus(_, id, button) UI.Motor_GetQGUIText(button, "Label").text = "Give to " .. id end
function ranks:OnScrollRect2Bottom() self.tell "This is the end of the list" end

-- The numbers are those that the window knows its rows by.
local honour, coins, seasonLevel, league = 1, 3, 11, 12
local ordinary, rewards, seasons, leagues = 1, 7, 10, 11
local tabs = {
  {0, honour, ordinary}, {-1, coins, ordinary}, {0, seasonLevel, seasons}, {0, league, leagues}, {0, honour, rewards},
}

local function players()
  local rows = {}
  for i = 1, 200 do
    rows[i] = {
      [1] = i, [2] = "P" .. i, [3] = i == 4 and "You" or "Player " .. i, [5] = i % 8 + 1, [7] = tostring(90000 - i * 37),
      [10] = "", [11] = i % 3 == 0 and 1 or 0, [12] = i % 5, [13] = 0, [14] = i == 4, [16] = i % 2, [19] = 0,
      [20] = tostring(400 - i), [21] = 6 - i // 40, [22] = i % 5 + 1, [23] = i % 4 == 0 and 1 or 0,
    }
  end
  return rows
end

local function showSeason(root, value) UI.Motor_GetQGUIText(root, "").text = "level " .. value:sub(1, 2) end
function hub.UpdateRankCoinsLeagueInfo(_, root, level, star)
  UI.Motor_GetQGUIText(root, "Text").text = "League " .. level .. ", " .. star .. " stars"
end
function hub.RankWnd_OnUpdateRankItemRewardGroup(root, index)
  UI.Motor_GetQGUIText(root, "Text").text = (200 - index) * 50 .. " coins"
end

return function(view)
  require "HeadAndHints"
  ranks.window = view:get(RankWndMain)
  ranks.tell = function(text) UI.Motor_GetQGUIText(view, "Told").text = text end
  RankWndMain.OwnerId = "Gallery"
  local function show(tab)
    local rank, kind, page = table.unpack(tabs[tab])
    ranks.window:UpdateRankDetailData(rank, kind, page, players(), true, 0, false, showSeason)
  end
  for i, name in ipairs {"Honour", "Coins", "Season", "League", "Rewards"} do
    OnClick(view, name, function() show(i) end)
  end
  show(1)
  return function() ranks.window:OnDestory() end
end
