-- How an online game begins: players log in, see who is there, and talk. Its server has to run:
--   python3 tests/gallery/server.py
require "HeadAndHints"  -- shows the heads
local Ticks = Kvrn.Engine.CTickMgr
local hub = LuaHostManager.notifyCallback
local address, port = "127.0.0.1", tonumber(os.getenv "ONLINE" or 7100)

-- The texts of the template have keys, by which the client asks for them in the player's language.
local texts = {
  EN = {
    LogIn = "Log in", Say = "Send", Cut = "Cut the line", Language = "Arabic",
    Offline = "You aren't there yet", Connecting = "Connecting ...", Online = "You are there",
    NoServer = "There is no server", Lost = "Connection lost",
  },
  AR = {
    LogIn = "تسجيل الدخول", Say = "إرسال", Cut = "قطع الاتصال", Language = "English",
    Offline = "لم تدخل بعد", Connecting = "جارٍ الاتصال", Online = "أنت متصل",
    NoServer = "لا يوجد خادم", Lost = "انقطع الاتصال",
  },
}
function hub.LocalizeText_GetLocalizeDesignData(_, language, key) return (texts[language] or texts.EN)[key] end

return function(view)
  local function part(path, kind) return view.transform:find(path).object:get(kind) end
  local name, words = part("Name", TextInput), part("Words", TextInput)
  local connection = Kvrn.Engine.RPC.RPCConnection()
  local players, messages = {}, {}
  local unanswered  -- pings; none before there is a connection
  local state

  -- Both sides know the calls by their numbers and the kinds of their values. S is a text behind its length
  -- (2 bytes), b a boolean. Whole numbers are C (1 byte), H (2) and I (4), with a sign h and i; f and d have
  -- fractions (4 and 8). c also has a sign, but is sent with 2 bytes and read with 1.
  local function caller(number, format)
    local send = rpc_create_pack_cclosure(number, format, connection, 0)
    return function(...) send(nil, connection, ...) end
  end
  local logIn, say, ping = caller(1, "S"), caller(2, "S"), caller(3, "")

  local function change(to)
    state = to
    local text = part("State", Kvrn.UI.LocalizeText)
    text.LocalizeKey = to
    text:ApplayLanguageSetting()
  end

  -- One connection dials once. `Shutdown` lets go of the last one, and `Connect` would do nothing before.
  local function connect()
    connection:Shutdown()
    unanswered = nil
    change "Connecting"
    connection:Connect(address, port, 0)
  end
  function connection.onConnected()
    connection:DropSend(false)  -- whatever is sent before this is dropped
    unanswered = 0
    logIn(name.text)
  end
  function connection.onConnectFailed() change "NoServer" end
  function connection.onDisconnected() change "Lost" end

  -- Nobody tells of a server that falls silent: it is asked now and then, and given up in the end.
  local tick = Ticks.RegisterTick_lua(function()
    if state == "Lost" or state == "NoServer" then return connect() end
    if not unanswered then return end
    if unanswered == 10 then return connection:CloseRecv() end  -- calls `onDisconnected`
    unanswered = unanswered + 1
    ping()
  end, 1000)

  local function showPlayers()
    for row = 1, 6 do
      local player, place = players[row], part("Players/Row" .. row, Transform).object
      place:setActive(player ~= nil)
      if player then
        UI.Motor_GetQGUIText(place, "Name").text = player.name
        UI.Motor_AddHeadComp("Gallery", UI.Motor_FindQGUIGameObject(place, "Head"), 0):ReplaceHeadImage(0, player.face)
      end
    end
  end

  local function remove(left)
    for i = #players, 1, -1 do
      if players[i].name == left then table.remove(players, i) end
    end
  end

  -- What others write may run the other way than the game's own texts: each line follows its letters.
  local function showMessages()
    for row = 1, 10 do
      local line, message = "Messages/Line" .. row, messages[#messages - 10 + row] or ""
      local layout = part(line, Kvrn.UI.LocalizeLayoutText)
      layout:SetForceFix(layout:HasArabicCharacters(message))
      layout:SetEnableAnchorFix(false)  -- but all begin on the same side
      part(line, Label).text = message
    end
  end

  -- The functions get nothing, the connection, and the values.
  local function hear(number, format, action)
    connection:AddUnPackFunc(number, "Online", "", format, function(_, _, ...) action(...) end)
  end
  hear(11, "SS", function(arrived, face)
    if state ~= "Online" then
      players = {}
      change "Online"
    end
    remove(arrived)
    table.insert(players, {name = arrived, face = face})
    showPlayers()
  end)
  hear(12, "S", function(left)
    remove(left)
    showPlayers()
  end)
  hear(13, "SS", function(speaker, text)
    table.insert(messages, speaker .. ": " .. text)
    showMessages()
  end)
  hear(14, "", function() unanswered = 0 end)

  -- A field shows what is written in the direction of its letters.
  words.changed:add(function(text) UI.Motor_SetInputFieldRTL(words, Utilities.IsArabic(text)) end)
  OnClick(view, "LogIn", function() if name.text ~= "" then connect() end end)
  OnClick(view, "Say", function()
    if state ~= "Online" or words.text == "" then return end
    say(words.text)
    words.text = ""
  end)
  OnClick(view, "Cut", function() connection:CloseRecv() end)

  local player = GameMain.Inst.m_App.m_LocalData
  local own, isReady = player.m_Language, Kvrn.UI.LocalizeLayoutText.EnableARSaveOptimization
  Kvrn.UI.LocalizeLayoutText.EnableARSaveOptimization = false  -- these come in reading order
  OnClick(view, "Language", function()
    player.m_Language = player.m_Language == "AR" and "EN" or "AR"
    UI.ApplyLanguageChange()  -- asks for all texts anew
  end)

  name.text = "Player " .. math.random(100, 999)
  change "Offline"
  showPlayers()
  showMessages()

  return function()
    Ticks.UnRegisterTick_lua(tick)
    -- A connection still tells how it ends, and by then the view has gone.
    connection.onConnected, connection.onConnectFailed, connection.onDisconnected = nil, nil, nil
    connection:CloseRecv()
    connection:Shutdown()
    if player.m_Language ~= own then
      player.m_Language = own
      UI.ApplyLanguageChange()
    end
    Kvrn.UI.LocalizeLayoutText.EnableARSaveOptimization = isReady
  end
end
