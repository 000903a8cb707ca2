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
  "ColourPicker", "Leaderboard", "Mail", "Chat", "Bag", "Phone", "Downloads", "QA",
}
local place, current, closePage
local pageId = 0  -- counts the pages that were opened

function OpenPage(name)
  if name == current then return end
  if closePage then closePage() end
  closePage = nil
  if pageId > 0 then UI.UnLoadComponent(pageId, "Page", "Gallery") end
  pageId = pageId + 1
  current = name
  UI.LoadComponent(pageId, 0, place, "Assets/Gallery/" .. name .. ".prefab", "Gallery")
end

function LoadCompOkCallback(view, id)
  if id == pageId then closePage = require(current)(view) end
end

local function fillIndex(window)
  place = window.transform:find("Place").object
  local template = window.transform:find("Pages/Page").object
  for _, name in ipairs(pages) do
    local row = SceneObject.copy(template)
    row.transform:setParent(template.transform.parent, false)
    row:setActive(true)
    UI.Motor_GetQGUIText(row, "Text").text = name:gsub("(%l)(%u)", "%1 %2")
    UI.Motor_RegisterQGUIButtonOnClick(row:get(Button), function() OpenPage(name) end)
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
