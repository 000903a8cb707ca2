-- What the gallery plays for the names of sound events; a timeline asks for them as well.
local effects = Pellux.Engine.NewSoundManager.limitSoundGroup
local clips = {deal = "Assets/Sounds/Slide.wav", land = "Assets/Sounds/Land.wav"}
local lastHandle = 0

local hub = LuaHostManager.notifyCallback
function hub.NewSoundManager_PlaySound(event)
  lastHandle = lastHandle + 1
  return effects:PlayOneShot2DSound(lastHandle, clips[event], 1, nil, 1)
end
function hub.NewSoundManager_StopSound(handle) effects:StopSound(handle) end
