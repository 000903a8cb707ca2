-- One sentence in twelve languages; the Arabic one comes in reading order and is turned round here.
return function(view)
  local arabic = view.transform:find("AR/Text").object
  local layout = Kvrn.UI.LocalizeLayoutText
  layout.EnableARSaveOptimization = false
  arabic:get(layout):SetForceFix(true)
  arabic:get(Label).text = "وزّع <color=#b85c42>الأوراق</color> على جميع اللاعبين حول الطاولة!"
  return function() layout.EnableARSaveOptimization = true end
end
