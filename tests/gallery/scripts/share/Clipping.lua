-- What ordinary masks don't reach: other canvases, particles, and widgets that stand elsewhere.
return function(view)
  local backAndForth = 1
  local function part(path) return view.transform:find(path).object end

  -- Whoever puts something new into the view asks for this again.
  local clip = UI.Motor_GetRectClipSync(part "Canvases/View", "")
  UI.Motor_SetRectCliping(part "Canvases/View/Content")
  local isFaded = false
  OnClick(view, "Canvases/Fade", function()
    isFaded = not isFaded
    clip:DoAlphaChange(isFaded and 1 or 0.2, isFaded and 0.2 or 1, 0.4)
  end)

  local moves = {}
  local function sway(path, x, y, seconds)
    local rect = part(path):get(RectTransform)
    local rest = rect.anchoredPosition
    local move = Tween.value(-1, 1, seconds, function(share)
      rect.anchoredPosition = Vector2(rest.x + x * share, rest.y + y * share)
    end)
    move:setLoops(-1, backAndForth)
    table.insert(moves, move)
  end
  sway("Followers/Sun", 340, 0, 3)
  sway("Followers/Moon", -300, 0, 4)
  sway("Within/Frame/Door", 130, 0, 3)
  sway("Within/Frame/Lift", 130, -120, 4)

  return function()
    for _, move in ipairs(moves) do move:kill() end
  end
end
