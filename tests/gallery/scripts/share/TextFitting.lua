-- Texts of different lengths in boxes that stay as they are.
local words = {}
for word in ("Whoever has the highest card begins and the others follow in turn until all cards lie on the table"):gmatch("%S+") do
  words[#words + 1] = word
end

return function(view)
  local function find(path) return view.transform:find(path).object end
  local typer, count = find("Typed/Text"):get(Letterfall), 6
  local function show()
    local text = table.concat(words, " ", 1, count)
    for _, place in ipairs {"Fitted", "Cut"} do find(place .. "/Text"):get(Label).text = text end
    typer:TypeText(text .. ".", false, 0.05)
  end
  OnClick(view, "Typed/Skip", function() typer:Skip() end)
  OnClick(view, "More/Longer", function() count = math.min(count + 5, #words) show() end)
  OnClick(view, "More/Shorter", function() count = math.max(count - 5, 1) show() end)
  show()
end
