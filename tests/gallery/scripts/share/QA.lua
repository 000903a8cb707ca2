-- What testers have in a build for development, and what it tells the scripts.
return function(view)
  local function find(path) return view.transform:find(path).object end
  local answers, lines, isClosed = UI.Motor_GetQGUIText(find("Tools"), "Answers"), {}, false
  local function show(...)
    if isClosed then return end
    table.insert(lines, 1, table.concat({...}, " "))
    lines[12] = nil
    answers.text = table.concat(lines, "\n")
  end

  g_ClientMessageMgr = {ShowTopMessage = function(_, text) show(text) end}
  function GetIsOver16() return true end
  AutoQARpc = setmetatable({}, {__index = function(_, name)
    return function(_, player, amount) show(name, player, amount or "") end
  end})

  local qa = Kvrn.Test.AutoQATestInfo.Inst
  qa.playerid, qa.playerName = "1001", "Anna"
  local isOpen = true
  qa:OpenWnd(true)

  local tools = {
    Panel = function()
      isOpen = not isOpen
      qa:OpenWnd(isOpen)
    end,
    Capture = function()
      qa:CaptureScreen("The screen", function(path, text) show(text, "is in", path:match("[^/]*$")) end)
    end,
    Files = function()
      UI.StartWriteSmallFilesTest(1024, 20)
      show("The log tells how 20 files are written")
    end,
    Assets = function()
      local loader, count, missing = QAResourceLoadManager.Instance, 0, 0
      local names = loader:GetSupportResources()
      for _, name in ipairs(names) do
        loader:LoadResource(name, "QA", function(asset)
          count = count + 1
          if not asset then missing = missing + 1 end
          if count < #names then return end
          UI.Motor_UnLoadResourceAll "QA"
          show(count, "assets were loaded,", missing, "are missing")
        end)
      end
    end,
  }
  for name, call in pairs(tools) do
    OnClick(view, "Tools/" .. name, call)
  end
  return function()
    isClosed = true
    qa:OpenWnd(false)
  end
end
