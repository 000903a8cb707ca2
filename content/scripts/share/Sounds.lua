-- The sounds of the game. Everybody asks for them by the names of their events.
local Saved = require "Saved"

local Sounds = {}

local Manager = Pellux.Engine.NewSoundManager
local events = {
  table = {clip = "Assets/Sounds/Music.ogg", isMusic = true, volume = 0.6},
  deal = {clip = "Assets/Sounds/Slide.wav"},
  land = {clip = "Assets/Sounds/Land.wav"},
  praise = {clip = "Assets/Sounds/Praise.wav"},
}
local lastHandle = 0

-- Answers a handle, by which the sound can be stopped. Music goes on until then.
function Sounds.play(name)
  local event = events[name]
  if not event then return -1 end
  lastHandle = lastHandle + 1
  local group = event.isMusic and Manager.freeSoundGroup or Manager.limitSoundGroup
  local kind = event.isMusic and Manager.SoundType.MUSIC or Manager.SoundType.SFX
  return group:Play2DSound(lastHandle, kind, event.clip, Manager.SoundEventPriority.NORMAL,
    event.isMusic or false, nil, event.volume or 1)
end

function Sounds.stop(handle)
  Manager.freeSoundGroup:StopSound(handle)
  Manager.limitSoundGroup:StopSound(handle)
end

-- Of everything, from 0 to 1.
function Sounds.setVolume(value)
  Saved.volume = value
  Manager.Inst:Motor_SetGlobalVolume(value)
end
Sounds.setVolume(Saved.volume)

-- Timelines and the client's own widgets ask here, too.
LuaHostManager.notifyCallback.NewSoundManager_PlaySound = Sounds.play
LuaHostManager.notifyCallback.NewSoundManager_StopSound = Sounds.stop

return Sounds
