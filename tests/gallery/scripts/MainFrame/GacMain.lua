-- The gallery: a list of pages, and the place where the chosen one is shown.
UI = Kvrn.UI.UIManager
require "SoundEvents"

local pages = {
  "Buttons", "HeadAndHints", "DropDowns", "ProgressBars", "DragAndDrop",
  "Lists", "Clipping", "Carousels", "ScrollHelpers",
  "Layouts", "Motion", "Numbers", "ScratchCard",
  "Languages", "Links", "TextFitting", "Outlines", "TextEffects",
  "Effects", "CoinFly", "StyledScene", "Turntable", "Materials",
  "Sounds", "Video", "Timeline", "Skeletons", "SkeletonPreview",
  "ColourPicker", "Leaderboard", "Mail", "Chat", "Online", "Bag", "Phone", "Downloads", "QA",
}
local place, current, openPage, closePage
local handles = {}
local pageId = 0  -- counts the pages that were opened

-- What a click on a part of a page does. The function goes with the button.
function OnClick(view, path, action)
  view.transform:find(path).object:get(Button).click:add(action)
end

-- Takes the handle that a function beginning with "Motor_Register" answers: the client keeps what was
-- registered until it gets the handle back, which is when the page closes.
function UntilClosed(handle) table.insert(handles, handle) end

function OpenPage(name)
  if name == current then return end
  if closePage then closePage() end
  closePage = nil
  while #handles > 0 do UI.Motor_UnRegisterLuaFun(table.remove(handles)) end
  if pageId > 0 then UI.UnLoadComponent(pageId, "Page", "Gallery") end
  pageId = pageId + 1
  current = name
  local script = require(name)  -- a view may ask for its functions when it is made
  openPage = function(view) closePage = script(view) end
  UI.LoadComponent(pageId, 0, place, "Assets/Gallery/" .. name .. ".prefab", "Gallery")
end

function LoadCompOkCallback(view, id)
  if id == pageId then openPage(view) end
end

local function fillIndex(window)
  place = window.transform:find("Place").object
  local template = window.transform:find("Pages/Page").object
  for _, name in ipairs(pages) do
    local row = SceneObject.copy(template)
    row.transform:setParent(template.transform.parent, false)
    row:setActive(true)
    UI.Motor_GetQGUIText(row, "Text").text = name:gsub("(%l)(%u)", "%1 %2")
    OnClick(row, "", function() OpenPage(name) end)
  end
end

function LoadWidgetOkCallback(window, id)
  window:setActive(true)
  if id == 2 then
    fillIndex(window)
    local first = os.getenv("PAGE")
    if first then OpenPage(first) end
  end
end

function StartUp()
  for id, name in ipairs {"Backdrop", "Index"} do
    Kvrn.UI.UIDefine.GenerateUIData(id, "Assets/Gallery/" .. name .. ".prefab", "", true, 0, 0, id, true)
    UI.LoadWidget(id, id, name, 0, false, false, false)
  end
end
