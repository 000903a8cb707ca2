-- Lists that make rows only for what is in view, and one whose rows all exist.
return function(view)
  local function part(path) return view.transform:find(path).object end
  local function write(row, path, text) UI.Motor_GetQGUIText(row, path).text = text end
  local function paint(row, path, hue) UI.Motor_GetQGUIImage(row, path).color = Color(hue, 0.42, 0.45, 1) end
  -- What a list tells stands above it.
  local function teller(column) return function(text) write(view, column .. "/Told", text) end end

  -- Pulled down far enough, the friends come anew.
  local friends = UI.Motor_GetQGUIBetterListView(part "Friends", "List")
  local told = friends.notifyCallback
  local tell = teller "Friends"
  tell "Pull me down"
  function told.UpdateListItem(row)
    local index = row:GetItemIndex()
    paint(row.Root, "Head", index * 37 % 100 / 100)
    write(row.Root, "Name", "Friend " .. index + 1)
    write(row.Root, "Coins", index * 7919 % 100000 .. " coins")
    row.Root.transform:find("Online").object:setActive(index % 3 == 0)
  end
  function told.OnPullDragCallback(power) tell(power > 0.8 and "Let go" or "Further") end
  function told.OnEndPullDragCallback(power)
    tell(power > 0.8 and "They are new" or "Pull me down")
    if power > 0.8 then friends:Fill(5000) end
  end
  friends:Fill(5000)
  OnClick(view, "Friends/Start", function() friends:SmoothScrollTo(0, 0.6) end)
  OnClick(view, "Friends/Middle", function() friends:SmoothScrollTo(2500, 0.6, 0.5, 0.5) end)

  -- Each message is as high as its text. One of them grows while it is in view.
  local messages = UI.Motor_GetQGUIMutableBetterListView(part "Messages", "List")
  local words = "A row that is longer than the others needs more room, and gets it. "
  local lengths = {}
  local function countMessages() teller "Messages"(#lengths .. " messages") end
  for i = 1, 300 do lengths[i] = i * i % 5 end
  function messages.notifyCallback.UpdateListItem(row)
    local index = row:GetItemIndex() + 1
    write(row.Root, "Text", "Message " .. index .. ". " .. words:rep(lengths[index]))
  end
  messages.OnItemsUpdated:add(countMessages)
  messages:Fill(#lengths)
  OnClick(view, "Messages/Add", function()
    table.insert(lengths, 1, 1)
    messages:ChangeItemsCount(CountChange.Insert, 1, 0, false, false)
    messages:ScrollTo(0)
  end)
  OnClick(view, "Messages/Grow", function()
    lengths[1] = lengths[1] + 1
    messages:Fill(#lengths)
  end)

  local bag = UI.Motor_GetQGUIBetterGridView(part "Bag", "List")
  function bag.notifyCallback.UpdateGridItem(cell)
    local index = cell:GetItemIndex()
    paint(cell.Root, "Views/Item", index * 13 % 100 / 100)
    write(cell.Root, "Views/Count", "x " .. index + 1)
  end
  bag:Fill(999)
  teller "Bag"("999 items")
  OnClick(view, "Bag/Start", function() bag:GridSmoothScrollTo(0, 0.6) end)
  OnClick(view, "Bag/End", function() bag:GridSmoothScrollTo(998, 0.6, 1, 1) end)

  -- Every shelf is a list that scrolls sideways.
  local shelves = UI.Motor_GetQGUINestedListScrollView(part "Shelves", "List")
  function shelves.notifyCallback.UpdateListItem(row)
    local shelf = row:GetItemIndex() + 1
    write(row.Root, "Name", "Shelf " .. shelf)
    row.ChildListBrask.notifyCallback.UpdateListItem = function(cell)
      write(cell.Root, "Text", shelf .. "." .. cell:GetItemIndex() + 1)
    end
    row.ChildListBrask:Fill(20)
  end
  shelves:Fill(100)
  teller "Shelves"("100 shelves of 20")
  OnClick(view, "Shelves/Start", function() shelves:SmoothScrollTo(0, 0.6) end)
  OnClick(view, "Shelves/End", function() shelves:SmoothScrollTo(99, 0.6, 1, 1) end)

  -- Pulled beyond its end, it gets ten more.
  local ranks = UI.Motor_GetQGUILoopListView(part "Ranks", "List")
  local players = 30
  local function countPlayers() teller "Ranks"(players .. " players") end
  function ranks.qGUILoopListViewHelper.InstantiateItemByIndex(index, _, row)
    write(row, "Place", tostring(index + 1))
    write(row, "Name", "Player " .. index + 1)
  end
  local function fill() ranks:UpdateLoopListItem(players, true, 0, true, 0) end
  fill()
  countPlayers()
  OnClick(view, "Ranks/Fill", fill)
  UntilClosed(UI.Motor_RegisterLoopScollRectOnRefresh(ranks, function()
    players = players + 10
    ranks:UpdateLoopListItem(players, false, 0, false, 0)
    countPlayers()
  end))

  local tasks = UI.Motor_GetQGUIListView(part "Ranks", "Today")
  local function addTask()
    if tasks:GetItemCount() == 4 then return end
    local row, index = tasks:AddItemFromTemplate(0, true)
    write(row, "Panel/Text", "Task " .. index + 1)
  end
  for _ = 1, 3 do addTask() end
  OnClick(view, "Ranks/Add", addTask)
  OnClick(view, "Ranks/Clear", function() tasks:ClearList() end)
end
