-- A prize wheel that stops where it is told.
return function(view)
  local wheel = view:get(TurntableRotatingAni_V2)
  local prize = UI.Motor_GetQGUIText(view, "Prize")
  wheel.OnRotatingEnd = function() prize.text = "Number " .. wheel.StopIdx .. "!" end
  OnClick(view, "Spin", function()
    if wheel.IsRotating then return end
    prize.text = "..."
    wheel.StopIdx = math.random(16)
    wheel:Play(false)
  end)
end
