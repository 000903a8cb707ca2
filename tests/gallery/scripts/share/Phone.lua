-- Each button asks the phone for something; its answers appear as the scripts get them.
local hub = LuaHostManager.notifyCallback

return function(view)
  local function find(path) return view.transform:find(path).object end
  local answers, lines = UI.Motor_GetQGUIText(find("Answers"), "Text"), {}
  local picture = find("Answers/Picture")
  picture:setActive(false)

  local function show(...)
    table.insert(lines, 1, table.concat({...}, " "))
    lines[10] = nil
    answers.text = table.concat(lines, "\n")
  end

  function hub.onLoginDone(code, data)
    show("Signed in:", code == 0 and data:match('"uid":"(.-)"') or "no")
  end
  function hub.WebPaneManager_ToLuaHostCallback(message, data)
    show("The page says", message, data)
    WebPaneManager.Inst:DestroyWebPane()
  end
  function hub.Android_FuncGetPermissionLanguage() return "So that your friends hear you." end

  local services = {
    SignIn = function() HxPlexaSdk.Motor3d.SdkM3d.hxLogin() end,
    Device = function()
      show("Battery", NativeUtility.GetBatteryLevel(), "free", NativeUtility.GetFreeDiskSpace(), "MB")
    end,
    Web = function()
      local pages = WebPaneManager.Inst
      pages:ShowWebPane("https://game.example/news", Vector4(0, 0, 0, 0), true, true, false)
      pages.object:get(WebView):goTo("plexasdk-jsbridge://Hello?player=Anna")
    end,
    Reminder = function()
      show("Reminder", LocalNotificationMgr.Inst:NotificationMessage(
        1, "Your cards are waiting.", 3600, 0, false, "ZOLO!", "", "", 0), "in an hour")
    end,
    Location = function()
      local service = LocationServiceMgr.Inst
      service:StartLocationService()
      show("Latitude", service.m_Latitude, "longitude", service.m_Longtitude)
    end,
    Microphone = function()
      PermissionServiceMgr.Instance:RequestPermission(
        PermissionProvider.PermissionRequestCodeEnum.Microphone,
        function(granted) show("The microphone is", granted and "open" or "closed") end)
    end,
    Review = function()
      show("Reviewed:", EnvSDKManager.reviewAndReplaceWords("Good luck!", "1", "chat"))
    end,
    Advert = function() show("An advert is ready:", tostring(AdCacheManager.Instance:IsAdCached("Gallery"))) end,
    Clipboard = function()
      NativeUtility.CopyTextToClipboard("Table 7")
      show("Copied: Table 7")
    end,
    Screen = function()
      CaptureTool.Instance:SetRawImageFromShot(picture:get(RawImage), function()
        picture:setActive(true)
        show("The screen, as it was")
      end)
    end,
  }
  for name, call in pairs(services) do
    OnClick(view, "Services/" .. name, call)
  end
end
