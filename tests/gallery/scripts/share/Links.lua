-- What the scripts hear of a touched link.
return function(view)
  local function text(path) return UI.Motor_GetQGUIText(view, path) end
  LuaHostManager.notifyCallback.RichText_OnRichTextHrefClick = function(link)
    text("Heard").text = "Touched: " .. link
  end
  text("Chat/Text").text = "Anna: come to <color=#4d8c66><a href='table7'>table 7</a></color>, and look at the "
    .. "<color=#b85c42><a href='shop'>cards that are new in the shop this week</a></color>! There "
    .. "<color=green><a href='ben'>Ben</a> and <a href='cleo'>Cleo</a></color> play against all."
  text("Plain/Text").text = "The rules are <color='#4d8c66'><a href=rules>written here</a></color>, and <color='#b85c42'><a href=news>news</a></color> there."
end
