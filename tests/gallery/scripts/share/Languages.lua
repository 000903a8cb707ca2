-- One sentence in twelve languages, each in the font that takes the place of the first one there.
local changes = {
  CN = "ZenHei", ZH_T = "ZenHei", JP = "ZenHei", KO = "ZenHei", RU = "DejaVuSans", AR = "DejaVuSans",
}

return function(view)
  local fonts = FontRouteManager.Instance
  if not fonts.Initialized then
    for language, font in pairs(changes) do
      fonts:Initialize("Assets/Font.ttf", language, "Assets/Fonts/" .. font .. ".ttf")
    end
    fonts:InitializeFinish()
  end

  -- The player has one language at a time, so each text is told while its own is on.
  local player = GameMain.Inst.m_App.m_LocalData
  local own = player.m_Language
  for language in ("EN CN ZH_T JP KO ES PT_BR FR IT DE AR RU"):gmatch("%S+") do
    player.m_Language = language
    view.transform:find(language .. "/Text").object:get(Kvrn.UI.LocalizeFont):ApplyFontSetting()
  end
  player.m_Language = own

  -- This one comes in reading order and is turned round here.
  local arabic = view.transform:find("AR/Text").object
  local layout = Kvrn.UI.LocalizeLayoutText
  layout.EnableARSaveOptimization = false
  arabic:get(layout):SetForceFix(true)
  arabic:get(Label).text = "وزّع <color=#b85c42>الأوراق</color> على جميع اللاعبين حول الطاولة!"
  return function() layout.EnableARSaveOptimization = true end
end
