-- A valley in two styles. Who follows its path sees the day go by and the lamps go on.
local Engine = Kvrn.Engine
local stations = 6
local colors = {
  Color(0.36, 0.54, 0.24), Color(0.17, 0.5, 0.6), Color(0.88, 0.54, 0.12),
  Color(0.72, 0.33, 0.23), Color(0.49, 0.31, 0.53), Color(0.24, 0.28, 0.5), Color(0.16, 0.2, 0.36),
}

return function(view)
  local picture = view.transform:find("StoryMainWnd").object:get(RawImage)
  local map = view.transform:find("Stations").object:get(PointColorCtrl)
  local valley, story, launcher
  local station = 0

  local Part, Way = PointColorCtrl.PointColorItemRect, PointColorCtrl.PointColorItemRectList
  local ways = {}
  for point = 0, stations do
    map:SetColorIndex(point, colors[point + 1], false)
    map:SetUnlockProgressAtIndex(point, point == 0 and 1.1 or -1, false)
    -- First the road, then the station.
    table.insert(ways, Way(point, {Part(0, 0.5), Part(0.5, 1)}))
  end
  map.ItemRectList = ways
  map:UpdateColorArray()
  map:UpdateUnlockProgressArray()

  local function goOn()
    if station == stations or map.IsUnlocking then return end
    station = station + 1
    map:StartPlayUnlockAni(station, 0.8, nil)
    story:TweenToTarget(0.76 * station / stations, 1.5, nil)
  end

  local function open(prefab)
    if not view then return end
    valley = SceneObject.copy(prefab)
    story = valley:getBelow(StoryCameraControl)
    launcher = valley:getBelow(SceneLauncher)
    UI.Motor_CreateRandomTouziRenderTexture(story.Camera.object, picture, 1500, 820)
    picture.enabled = true  -- it is white without a texture
    Fog.enabled = true
    launcher:StartLoadStyle("Summer")
    for name, press in pairs {
      Next = goOn,
      Summer = function() launcher:StartLoadStyle("Summer") end,
      Winter = function() launcher:StartLoadStyle("Winter") end,
      Shake = function() Engine.CMainCamera.Inst:DoCameraShake(0.8, 12, 0.1, 0.9, 1, 1, 0, 0, 0, 4) end,
    } do
      OnClick(view, name, press)
    end
  end

  -- The main camera would draw the valley, too, behind this page.
  Engine.CMainCamera.Inst.CameraEnable = false
  Pellux.Engine.ResourceManager.Instance
    :GetAsset(SceneObject, "Assets/Valley/Valley.prefab", "StyledScene"):Then(open)
    :Catch(function(reason) if view then error(tostring(reason)) end end)  -- closed before it came
    :Done()

  return function()
    view = nil
    Engine.CMainCamera.Inst.CameraEnable = true
    Fog.enabled = false
    if valley then
      UI.Motor_ClearRandomTouziRenderTexture(story.Camera.object, picture)
      SceneObject.destroy(valley)
    end
    Pellux.Engine.ResourceManager.Instance:DestroyOrCancelAsset("Assets/Valley/Valley.prefab", "StyledScene")
  end
end
