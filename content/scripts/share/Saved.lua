-- What the player has chosen, from one start to the next. The game keeps it in a file of its own.
local Saved = {volume = 1, back = 0}

local path = CaptureTool.GetDefaultFilePath() .. "sample.txt"
local file = io.open(path)
if file then
  for name, value in file:read("a"):gmatch "(%w+)=(%S+)" do Saved[name] = tonumber(value) end
  file:close()
end

-- Beside the old file, and then in its place: a game may be stopped at any time.
function Saved.write()
  local new = io.open(path .. ".new", "w")
  if not new then return end
  for _, name in ipairs {"volume", "back"} do new:write(name, "=", Saved[name], "\n") end
  if new:close() then os.rename(path .. ".new", path) end
end

return Saved
