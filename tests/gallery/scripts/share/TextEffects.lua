-- Effects that scripts switch.
return function(view)
  local function find(path) return view.transform:find(path).object end

  local play = find("Disabled/Play"):get(Button)
  OnClick(view, "Disabled/Switch", function()
    play.interactable = not play.interactable
    FontDisableManager.UpdateTextState(1, play)
  end)

  -- Both pictures share one material.
  local isGrey = false
  local function switch()
    isGrey = not isGrey
    local effect = find("Grey/Picture1"):get(UseNegativeGreyOpt)
    if isGrey then effect:SetGrey() else effect:UnSetGrey() end
  end
  OnClick(view, "Grey/Switch", switch)
  switch()
end
