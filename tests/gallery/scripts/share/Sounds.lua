-- Music on its two channels, effects, and what the scripts hear of them.
local Manager = Pellux.Engine.NewSoundManager
local Ticks = Kvrn.Engine.CTickMgr

local piece = 1000  -- the last one may still fade out when the page is opened again

return function(view)
  local manager = Manager.Inst
  local music, effects = Manager.freeSoundGroup, Manager.limitSoundGroup
  local function part(path, kind) return view.transform:find(path).object:get(kind) end

  local lines = {}
  local function hear(text)
    table.insert(lines, text)
    if #lines > 8 then table.remove(lines, 1) end
    part("Heard/Lines", Label).text = table.concat(lines, "\n")
  end
  manager:RegLuaGlobalFunctions(function(handle) hear("Sound " .. handle .. " ends") end)

  -- Each piece fades in while the one before it fades out.
  local isPaused = false
  local function nextPiece()
    music:StopSound(piece)
    piece, isPaused = piece + 1, false
    local handle = piece
    music:Play2DSound(handle, Manager.SoundType.MUSIC, "Assets/Sounds/Music.ogg", 1, true,
      function(isThere) hear("Piece " .. handle .. (isThere and " begins" or " is missing")) end, 1)
  end
  OnClick(view, "Music/Next", nextPiece)
  OnClick(view, "Music/Pause", function()
    isPaused = not isPaused
    if music:IsPlaying(piece) then music:PauseSound(piece, isPaused) end
  end)
  OnClick(view, "Music/Stop", function() music:StopSound(piece) end)
  nextPiece()

  local handles = {}
  local function play(event) table.insert(handles, manager:Motor_PlayerSound(event)) end
  OnClick(view, "Effects/Deal", function() play "deal" end)
  OnClick(view, "Effects/Land", function() play "land" end)
  OnClick(view, "Effects/Many", function() for _ = 1, 15 do play "land" end end)
  OnClick(view, "Effects/Fade", function()
    for _, handle in ipairs(handles) do effects:StopSoundWithFade(handle, 0.4) end
  end)

  local function onChange(path, kind, action) part(path, kind).changed:add(action) end
  part("Settings/MusicOn", Toggle).isOn = manager.EnableMusic
  part("Settings/EffectsOn", Toggle).isOn = manager.EnableSfx
  onChange("Settings/MusicOn", Toggle, function(on)
    manager.EnableMusic = on
    if music:IsPlaying(piece) then music:PauseSound(piece, not on) end
  end)
  onChange("Settings/EffectsOn", Toggle, function(on) manager.EnableSfx = on end)
  onChange("Settings/Volume", Slider, function(volume) manager:Motor_SetGlobalVolume(volume) end)

  local mixer = manager.SoundMixerGroup.mixer
  local tick = Ticks.RegisterUpdateTick_lua(function()
    for channel = 0, 1 do
      local decibels = mixer:get("volume_music" .. channel)
      part("Music/Channel" .. channel, Slider).value = 10 ^ (decibels / 20)
    end
    for i = #handles, 1, -1 do
      if not effects:IsPlaying(handles[i]) then table.remove(handles, i) end
    end
    part("Effects/Count", Label).text = #handles .. " of them play"
  end, 1)

  return function()
    Ticks.UnRegisterUpdateTick_lua(tick)
    manager:RegLuaGlobalFunctions(nil)
    music:StopSound(piece)
  end
end
