-- The window knows how many items there are; what a row shows, the scripts fill in.
return function(view)
  local window, hub = view:get(GameBagWndMain), LuaHostManager.notifyCallback
  local items = {}
  for i = 1, 200 do items[i] = i * i % 97 + 1 end
  function hub.ProfileWnd_OnBagItemUpdate(row, _, index)
    UI.Motor_GetQGUIImage(row, "Item").color = Color(index * 37 % 100 / 100, 0.45, index * 13 % 100 / 100, 1)
    UI.Motor_GetQGUIText(row, "Count").text = "x " .. items[index]
  end
  -- Updates count from 1, touches from 0.
  function hub.ProfileBagWnd_OnItemClick(index)
    items[index + 1] = items[index + 1] + 1
    UI.Motor_GetQGUIText(view, "Told").text = "One more of item " .. index + 1
    window:UpdateBagItemDetailData(items, false, false)
  end
  window:UpdateBagItemDetailData(items, true, false)
end
