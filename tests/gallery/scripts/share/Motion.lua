return function(view)
  local function find(path) return view.transform:find(path).object end
  local isOpen = true

  -- One text after another, as long as the page is open.
  local words, next = {"Your turn", "Well played", "One card left"}, 1
  local text = UI.Motor_GetQGUIText(view, "Swap/Text")
  local function swap()
    if not isOpen then return end
    next = next % #words + 1
    UIAnimation.SwapText(text, words[next], 0.8)
    UI.Motor_TweenKitFloat(function() end, 0, 1, 2, 0):onComplete(swap)
  end
  swap()

  local moon = find("Moon/Picture"):get(QGUISpriteAnimation)
  moon:InitSpriteAniInfo(6, 8, "Assets/Frames/Moon")
  moon:Play()
  OnClick(view, "Moon/Turn", function() if moon.Foward then moon:PlayReverse() else moon:Play() end end)
  OnClick(view, "Moon/Pause", function() if moon.IsPlaying then moon:Pause(false) else moon:Resume() end end)

  local spinner = find("Spinner/Card"):get(RandomRotate)
  OnClick(view, "Spinner/Whirl", function() spinner:Rotate() end)

  local piece = find("Design/Piece")
  OnClick(view, "Design/Shuffle", function()
    piece.transform.localPosition = Vector3(math.random(-150, 150), math.random(0, 60), 0)
    piece.transform.localEuler = Vector3(0, 0, math.random(360))
    piece.transform.localScale = Vector3(1.3, 0.7, 1)
    piece:get(FadeGroup).alpha = 0.5
    find("Design/Moved"):setActive(true)
  end)
  OnClick(view, "Design/Back", function()
    piece:get(PropertyResetter):ResetPropertyData(-1)
    find("Design/Moved"):setActive(false)
  end)

  local touches = 0
  OnClick(view, "Polygon/Triangle", function()
    touches = touches + 1
    UI.Motor_GetQGUIText(view, "Polygon/Answer").text = "The triangle was touched " .. touches .. " times."
  end)
  return function() isOpen = false end
end
