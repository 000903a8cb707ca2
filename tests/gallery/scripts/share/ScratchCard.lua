return function(view)
  local function find(path) return view.transform:find(path).object end
  local eraser = find("Card/Cover"):get(UIEraserTextureAutoOpt)
  local States = Kvrn.UI.EraserState
  local isOpen = true
  local function tell(text) UI.Motor_GetQGUIText(view, "Told").text = text end

  -- Enough when most parts of the card were touched, or the automatic way has come to its end.
  local function uncover()
    eraser:EraseAllByTween()
    tell("There it is!")
  end
  eraser.OnStateChanged = function(state)
    if state == States.ePointerClicked then tell("Go on ...") end
    if state == States.eErasedAll then uncover() end
  end
  local function count()
    if not isOpen then return end
    local marks, all = eraser:GetCurrMarkCount(), eraser:GetMaxMarkCount()
    UI.Motor_GetQGUIText(view, "Count").text = marks .. " of " .. all .. " parts"
    if marks >= all - 3 then uncover() end
    UI.Motor_TweenKitFloat(function() end, 0, 1, 0.2, 0):onComplete(count)
  end
  count()

  -- From side to side and down, in the space of the world.
  OnTurn(function()
    local way, place = {}, find("Card/Cover").transform
    for row = 0, 5 do
      local side = row % 2 == 0 and 1 or -1
      for step = 0, 2 do
        local a = place:pointToWorld(Vector3((step * 150 - 220) * side, 250 - row * 100, 0))
        local b = place:pointToWorld(Vector3((step * 150 - 80) * side, 250 - row * 100, 0))
        way[#way + 1] = Vector4(a.x, a.y, b.x, b.y)
      end
    end
    eraser._DefaultScratchPoints = way
  end)

  OnClick(view, "New", function()
    eraser:ResetScratchMarkInfo()
    eraser:ResetEraserState()
    tell("Scratch with your finger.")
  end)
  OnClick(view, "Auto", function()
    eraser:ResetEraserState()
    eraser.AutoMove = true
    tell("Watch ...")
  end)
  return function() isOpen = false end
end
