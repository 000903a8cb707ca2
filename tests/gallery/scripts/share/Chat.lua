-- A chat of voice messages that goes on. Touched ones are heard.
local names = {"Ann", "Bob", "You", "Cleo"}
local said = 0

return function(view)
  local window = view:get(ChatWndMain)
  window:UpdateWndOwner "Gallery"
  local function message(speaker)
    said = said + 1
    return {VoiceID = "voice" .. said, PlayerName = names[speaker], IsMe = speaker == 3,
            HeadImage = "Assets/Gallery/Speaker" .. speaker .. ".mat"}
  end
  local first = {}
  for i = 1, 12 do first[i] = message(i * 7 % 4 + 1) end
  window:UpdateChatInfoList(first, false)

  OnClick(view, "Say", function() window:AddChatInfoList({message(3), message(said % 3 < 1 and 4 or said % 3)}, false) end)
  OnClick(view, "Clear", function() window:ClearAllMsg() end)
  return function() window:ClearAllMsg() end
end
