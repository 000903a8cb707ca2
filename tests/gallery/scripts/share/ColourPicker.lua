-- Four gems to choose a colour from. The chosen one passes its look on to the others.
local colours = {"Red", "Yellow", "Green", "Blue"}

return function(view)
  local resources = Pellux.Engine.ResourceManager.Instance
  local camera = Kvrn.Engine.CMainCamera.Main
  local notify = LuaHostManager.notifyCallback
  local line = UI.Motor_GetQGUIText(view, "Line")
  local template, gems, chosen

  -- The main camera draws them, behind the windows.
  local backdrop = 1  -- the number of its window
  local clearColor = camera.clearColor
  UI.SetVisible_s(backdrop, false)
  camera.clearColor = Color(0.93, 0.89, 0.83)
  local angle = camera.fieldOfView

  -- The gems stand in the middle of the page, and are as large on each screen.
  local function place()
    local upright = Device.screenHeight / Device.screenWidth
    local height = upright > 1 and upright or math.max(1, 16 / 9 * upright)
    camera.fieldOfView = 2 * math.deg(math.atan(math.tan(math.rad(angle / 2)) * height))
    local middle = UI.instance.MainCamera:worldToScreen(view.transform.position)
    if gems then gems.transform.position = camera:screenToWorld(Vector3(middle.x, middle.y, 9.5)) end
  end
  local function show()
    gems = SceneObject.copy(template, camera.transform)
    place()
  end
  OnTurn(place)

  function notify.InputHandler_OnTapOnObject(name)
    for index, colour in ipairs(colours) do
      if name == "Gem_" .. colour then
        chosen = colour
        UI.PlayChooseColorModelClickAnim(gems, index - 1)
      end
    end
  end

  function notify.ChooseColorModelFinish()
    line.text = chosen .. " it is! Once more?"
    show()
  end

  resources:GetAsset(SceneObject, "Assets/Gallery/Gems.prefab", "ColourPicker")
    :Then(function(prefab)
      template = prefab
      if view then show() end
    end)
    :Catch(function(reason) if view then error(tostring(reason)) end end)  -- closed before it came
    :Done()

  return function()
    view = nil
    notify.InputHandler_OnTapOnObject, notify.ChooseColorModelFinish = nil, nil
    UI.SetVisible_s(backdrop, true)
    camera.clearColor, camera.fieldOfView = clearColor, angle
    if gems then UI.DestoryChooseColorModel(gems) end
    resources:DestroyOrCancelAsset("Assets/Gallery/Gems.prefab", "ColourPicker")
  end
end
