-- The backs that cards can have. The last ones come with the content package "backs", which is fetched
-- when the player first wants it.
local Saved = require "Saved"

local Backs = {names = {"Suns", "Moons", "Leaves", "Drops", "Garden", "Night"}}

local package, ownBacks = "backs", 4

-- Which packages this build needs, and how new. One for development has no version of its own content.
if not tonumber(DLCCore.resSvnVersion) then DLCMgr.ForceChange_resSvnVersion "1" end
DLCCore.UpdateLocalDLCVerByApp()

function Backs.areAllThere() return DLCMgr.CheckValid(package) == DLC_CheckValid_Result.Valid end

-- How many can be chosen now.
function Backs.count() return Backs.areAllThere() and #Backs.names or ownBacks end

-- `progress` hears how far it is, from 0 to 1, and `ended` whether they have come.
function Backs.fetch(progress, ended)
  DLCMgr.Download(package, nil, function(info)
    local all, done = info:GetAllDownloadSize()
    if all > 0 then progress(done / all) end
  end, ended)
end

-- The chosen one may have been cleared from the device.
if Saved.back >= Backs.count() then Saved.back = 0 end

return Backs
