-- One video in several widgets, and the player that fills the screen.
local backAndForth = 1

return function(view)
  local videos = VideoPlayManager.Inst
  local function part(path, kind) return view.transform:find(path).object:get(kind) end

  local widgets = {"Wide", "Round/Picture", "Fading/Picture"}
  for _, path in ipairs(widgets) do
    videos:LoadVideo(part(path, Image), "media/Suits.mp4", 640, 360)
  end
  local fading = Tween.value(1, 0.1, 2, function(now) part("Fading", FadeGroup).alpha = now end)
  fading:setLoops(-1, backAndForth)

  local player, whole = FullScreenVideoController.Instance, part("Whole", RawImage)
  local function close()
    player:DestroyVideo()
    whole.object:setActive(false)
  end
  OnClick(view, "Show", function()
    whole.object:setActive(true)
    player:Initialize(whole, Kvrn.Engine.PatchMgr.MediaPath .. "media/Suits.mp4", 640, 360, nil, close, "Gallery")
    player:Play()
  end)
  OnClick(view, "Whole", close)

  return function()
    fading:kill()
    close()
    for _, path in ipairs(widgets) do videos:DestroyVideo(view.transform:find(path).object) end
  end
end
