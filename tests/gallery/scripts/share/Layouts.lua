return function(view)
  local function text(path) return UI.Motor_GetQGUIText(view, path) end

  for i = 0, 1 do text("Name/Line" .. i .. "/Text").text = "A player with quite a long name" end

  -- The line below grows and shrinks with the words.
  local isOpen, words, next = true, {"Short", "Somewhat longer", "As long as it gets"}, 0
  local function write()
    if not isOpen then return end
    next = next % #words + 1
    text("Shrunk/Text").text = words[next]
    UI.Motor_TweenKitFloat(function() end, 0, 1, 1.5, 0):onComplete(write)
  end
  write()

  -- Who has met whom on the way to the final.
  local names = {"Final", "Ada", "Ben", "Ada", "Cleo", "Ben", "Dan"}
  local parents = {0, 1, 1, 2, 2, 3, 3}
  local rows = {}
  for i, parent in ipairs(parents) do rows[i] = {Index = i, ID = i, NextChildId = parent} end
  local tree = view.transform:find("Tree/Wide/Content").object
  UI.Motor_SetAutoTreeLayoutData(tree, rows)
  for i, name in ipairs(names) do UI.Motor_GetQGUIText(tree, "Item" .. i .. "/Text").text = name end
  return function() isOpen = false end
end
