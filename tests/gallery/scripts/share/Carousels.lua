-- A strip of cards. One of them is selected; each has a state machine that places it.
return function(view)
  local function part(path) return view.transform:find(path).object end
  local function tell(text) UI.Motor_GetQGUIText(view, "Told").text = text end

  local count = 7
  local suits = {"Sun", "Drop", "Moon", "Leaf"}
  local function materialOf(face)
    local material = Material(Graphic.defaultMaterial)
    material:setTexture("_MainTex", part("Faces/" .. face):get(Image).sprite.texture)
    return material
  end

  local strip = UI.Motor_GetClickScollerView(part "Strip", "")
  local selected = 1
  local isOpen = {[1] = true, [2] = true, [4] = true}
  local cells, shown = {}, {}  -- by the number of their item, and the item of each cell

  -- A cell is used for other items as the strip moves.
  function strip.onUpdateCellContent(cell, item)
    cells[item] = UI.Motor_GetCellItem(cell, "")
    if shown[cell] == item then return end
    shown[cell] = item
    cells[item]:SetupTriggerAction("Selected", "Moving")
    UI.Motor_GetQGUIImage(cell, "Card/Picture").material = materialOf(suits[item % 4 + 1])
    UI.Motor_GetQGUIText(cell, "Card/Number").text = tostring(item)
    local lock = cell.transform:find("Card/Lock").object
    lock:setActive(not isOpen[item])
    lock:get(FadeGroup).alpha = 1
    lock:get(RectTransform).anchoredPosition = Vector2(0, 0)
  end
  function strip.onCellClicked(item) strip:SelectCellNoTime(item) end
  function strip.onSelectionClick(item) tell("Card " .. item .. " is selected already") end
  function strip.onSelectionChanged(item)
    selected = item
    tell("Card " .. item .. " of " .. count)
  end
  -- Only a card that is open comes forward; the others wait to be unlocked.
  function strip.onScrollingEnd()
    if isOpen[selected] then cells[selected]:TriggerSelected(false) end
  end
  function strip.onUnLockPlayFinish(item)
    isOpen[item] = true
    tell("Card " .. item .. " is open")
    cells[item]:TriggerSelected(true)
  end
  function strip.onMysteryPlayFinish(item)
    tell("Card " .. item .. " was another one")
    cells[item]:TriggerSelected(true)
  end
  strip:Fill(count)
  strip:SelectCell(4, 0)

  OnClick(view, "Before", function() strip:SelectCell(selected - 1, 0.3) end)
  OnClick(view, "After", function() strip:SelectCell(selected + 1, 0.3) end)
  OnClick(view, "Jump", function() strip:SelectCell(3, 0) end)
  OnClick(view, "UnLock", function() cells[selected]:TriggerUnLock() end)
  OnClick(view, "Reveal", function()
    local cell = cells[selected]
    cell:SetupMysteryMaterial(UI.Motor_GetQGUIImage(cell.object, "Card/Picture"), materialOf "Back")
    cell:TriggerMystery()
  end)
end
