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
local sheet, list, place  -- all that is on the screen, and its two parts
local current, view, closePage, turnPage
local handles = {}
local pageId = 0  -- counts the pages that were opened

-- What a click on a part of a page does. The function goes with the button.
function OnClick(view, path, action)
  view.transform:find(path).object:get(Button).click:add(action)
end

-- Takes the handle that a function beginning with "Motor_Register" answers: the client keeps what was
-- registered until it gets the handle back, which is when the page closes.
function UntilClosed(handle) table.insert(handles, handle) end

-- Calls back at once, and whenever the phone is turned while the page is open. A page has one such action.
function OnTurn(action)
  turnPage = action
  action()
end

-- A grid gets the shape of its place, and has as many columns as fit. Other pages are scaled.
local function fitPage()
  local page, room = view.transform, place.size
  if view:get(GridLayout) then
    page.sizeDelta = room
    return LayoutElement.rebuildNow(page)  -- the script is to find the cells in their places
  end
  local scale = math.min(room.x / page.size.x, room.y / page.size.y)
  page.localScale = Vector3(scale, scale, 1)
end

-- The client calls this when the phone is turned. On an upright screen the list is above the page, and all
-- is as large as on one that lies.
function OnResolutionChange(width, height)
  if not sheet then return end  -- the window is on its way
  local isUpright = height > width
  if isUpright then UI.ModifyCanvasRefResolution(1080, 1920) else UI.ResetCanvasRefResolution() end
  sheet.sizeDelta = isUpright and Vector2(1080, 1920) or Vector2(1920, 1080)
  list.sizeDelta = isUpright and Vector2(1032, 222) or Vector2(200, 1032)
  place.sizeDelta = isUpright and Vector2(1032, 1626) or Vector2(1648, 1032)
  if view then fitPage() end
  if turnPage then turnPage() end
end

function OpenPage(name)
  if name == current then return end
  if closePage then closePage() end
  closePage, turnPage = nil, nil
  while #handles > 0 do UI.Motor_UnRegisterLuaFun(table.remove(handles)) end
  if pageId > 0 then UI.UnLoadComponent(pageId, "Page", "Gallery") end
  pageId = pageId + 1
  current, view = name, nil
  require(name)  -- a view may ask for its functions when it is made
  UI.LoadComponent(pageId, 0, place.object, "Assets/Gallery/" .. name .. ".prefab", "Gallery")
end

function LoadCompOkCallback(component, id)
  if id ~= pageId then return end
  view = component
  fitPage()
  closePage = require(current)(view)
end

local function fillList()
  local template = list:find("Page").object
  for _, name in ipairs(pages) do
    local row = SceneObject.copy(template)
    row.transform:setParent(list, false)
    row:setActive(true)
    UI.Motor_GetQGUIText(row, "Text").text = name:gsub("(%l)(%u)", "%1 %2")
    OnClick(row, "", function() OpenPage(name) end)
  end
end

function LoadWidgetOkCallback(widget, id)
  widget:setActive(true)
  if id == 2 then
    sheet = widget.transform:find("Sheet")
    list, place = sheet:find("Pages"), sheet:find("Place")
    OnResolutionChange(Device.screenWidth, Device.screenHeight)
    fillList()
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
