return function(view)
  local function find(path) return view.transform:find(path).object end

  local options = {}
  for i = 1, 8 do
    local option = CustomDropdown.CustomOptionData()
    option.text = "Moon " .. i
    option.m_ImgPath = "Assets/Frames/Moon_" .. i .. ".png"
    options[i] = option
  end
  UI.Motor_GetCustomDropdown(find("Custom/Choice"), "").options = options

  local colors = {Color(0.9, 0.5, 0.4, 1), Color(0.5, 0.75, 0.5, 1), Color(0.5, 0.6, 0.85, 1)}
  UI.RegisterEnhancedDropdownListShowAction(find("Enhanced/Choice"), function(list)
    -- The first one is hidden; the others are copies of it.
    for i, item in pairs(list:getAllBelow(DropDownItem)) do
      if i > 0 then item.object:get(Image).color = colors[i] end
    end
  end)
end
