-- A picture that comes with a package: the player fetches it when he wants it.
local package, path = "postcards", "Assets/Postcards/Lake.png"

-- The gallery is newer than the application that shows it. It says which versions it needs.
local function tellVersions()
  local needed = DLCCore._LoadPersistOrStreamingAssetsFile(DLCCore.BaseStreamingAssetsPath .. "/dlc_ver.json")
  DLCCore.ParseDLCVersionFromChecksumAsset(tostring(CClientVersion.g_CodeVersionInfo + 1), needed)
  DLCCore.UpdateLocalDLCVerByPatch()
end

return function(view)
  local function find(path) return view.transform:find(path).object end
  local picture, empty = find("Frame/Picture"), find("Frame/Empty")
  local bar, state = find("Track/Bar"):get(QGUISlicedProgressBar), UI.Motor_GetQGUIText(find("State"), "")

  local function show(text)
    local isThere = DLCMgr.CheckValid(package) == DLC_CheckValid_Result.Valid
    picture:setActive(isThere)
    empty:setActive(not isThere)
    bar.Progress = isThere and 1 or 0
    state.text = text
    if isThere then UI.Motor_QGUIImageLoadSpriteNewFullPath(picture, path, "Gallery") end
  end

  local actions = {
    Ask = function()
      DLCMgr.GetDownloadSize(package, function(bytes, result)
        local answered = result == DLC_GetSize_Result.Succeed
        state.text = answered and ("%.0f KB to fetch"):format(bytes / 1000) or "No answer"
      end)
    end,
    Download = function()
      DLCMgr.Download(package, nil, function(info)
        local all, done = info:GetAllDownloadSize()
        bar.Progress = done / all
      end, function(succeeded) show(succeeded and "Here it is" or "It could not be fetched") end)
    end,
    Clear = function()
      DLCMgr.ClearOneDLC(package)
      show("Cleared")
    end,
  }
  for name, action in pairs(actions) do
    OnClick(view, "Actions/" .. name, action)
  end
  tellVersions()
  show("")
end
