return function(view)
  local function find(path) return view.transform:find(path).object end
  local function tell(words) UI.Motor_GetQGUIText(view, "Told/Text").text = words end

  for i = 1, 3 do
    local piece = UI.Motor_GetQGUIDragable(find("Shelf/Piece" .. i), "")
    piece.OnBeginDragCallback = function() tell("piece " .. i .. " is lifted") end
    piece.OnEndDragCallback = function(hole)
      if not hole then
        piece:ResetToBeforeDrag()
        return tell("piece " .. i .. " goes back")
      end
      piece.transform.position = hole.transform.position
      tell("piece " .. i .. " lies on " .. hole.name)
    end
  end

  for _, name in ipairs {"Across", "Up"} do
    local handle = UI.Motor_GetQGUIDragableControl(find("Slide/" .. name), "")
    UI.Motor_RegisterQGUIDragableEndDrag(handle, function(x, y)
      UI.Motor_GetQGUIText(view, "Slide/Text").text = ("dragged by %.0f, %.0f"):format(x, y)
    end)
  end
end
