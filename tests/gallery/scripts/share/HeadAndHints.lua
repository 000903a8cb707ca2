-- What the parts of a head show, the scripts decide.
local hub = LuaHostManager.notifyCallback
function hub.UpdateHeadImage(head)
  head.ImgHead.enabled = false  -- OneLoadSucc shows it
  if head.ImageUrl ~= "" then
    head.ImgHead.sprite = nil  -- an image with a sprite would go on showing that
    UI.ReplaceMainTextureByURL_New(head.ImgHead, head.ImageUrl, head.OwnerId, true, false, "",
      function(isShown) if isShown then head:OneLoadSucc(1) end end)
    return
  end
  if head.HeadImage == 0 then return end
  UI.Motor_QGUIImageLoadSpriteNewFullPath(head.ImgHead, "Assets/Frames/Moon_" .. head.HeadImage .. ".png", head.OwnerId,
    function(isShown) if isShown then head:OneLoadSucc(1) end end)
end
function hub.UpdateHeadMedal(head) head.MedalGo:setActive(head.MedalId > 0) end
function hub.UpdateVip(head) head.VipGo:setActive(head.VipLevel > 0 and head.VipHideFlag == 0) end
function hub.UpdateHeadFrame(head) head.ImgHeadFrame.object:setActive(head.HeadFrameId > 0) end
function hub.UpdateTitleInfo(head)
  local title = head.TitleGo and head.TitleGo:get(Label)  -- the client's own heads have no text there
  if title then title.text = head.TitleId > 0 and "Master of cards" or "" end
end

return function(view)
  local function find(path) return view.transform:find(path).object end

  for name, shown in pairs {Large = {3, 1, 2, 1, 0}, Middle = {5, 0, 5, 1, 1}, Small = {7, 0, 0, 0, 0}} do
    local head = UI.Motor_AddHeadComp("Gallery", find(name .. "/Head"), 0)
    head:ReplaceHeadImage(shown[1], "")
    head:ReplaceMedal(shown[2])
    head:ReplaceVip(shown[3], 0)
    head:ReplaceHeadFrame(shown[4])
    head:ReplaceTitleInfo(shown[5])
  end

  -- The hole that is seen, and the one that is touched. The latter is told its place in the world.
  local cover = find("Guide/Cover")
  local design, guide = cover:get(NewbieGuideDesignHelper), find("Guide/Cover/Touches"):get(NewbieGuideEmptyRaycast)
  local isOval = true
  local function open()
    local power = isOval and 2 or 24
    design.NewbieGuideHallowedType = isOval and 1 or 2
    local from = cover.transform:pointToWorld(Vector3(design.PosX, design.PosY, 0))
    local size = cover.transform:vectorToWorld(Vector3(design.Width, design.Height, 0))
    guide:SetHollowedInfoAtIndex(0, Vector2(power, power), Vector4(from.x, from.y, size.x, size.y))
  end
  OnTurn(open)
  OnClick(view, "Next/Shape", function()
    isOval = not isOval
    UI.Motor_GetQGUIText(view, "Next/Shape/Text").text = isOval and "Oval" or "Square"
    open()
  end)
  OnClick(view, "Next/Mode", function()
    guide.PassThroughToNextUI = not guide.PassThroughToNextUI
    UI.Motor_GetQGUIText(view, "Next/Mode/Text").text = guide.PassThroughToNextUI and "Is handed on" or "Falls through"
  end)
  for _, name in ipairs {"First", "Second", "Third"} do
    OnClick(view, "Guide/" .. name, function()
      UI.Motor_GetQGUIText(view, "Next/Text").text = "touched: " .. name
    end)
  end
end
