-- 200 mails. One that is touched has been read.
local mails = {}
for i = 1, 200 do
  mails[i] = {
    MailId = tostring(i), MsgTitle = i % 5 == 0 and "A present for you" or "News of the day, no. " .. i,
    ReceiveTime = 1 + i % 28 .. " May", ExpiredTimeStamp = 30 - i % 30 .. " days",
    IsRead = i % 3 == 0, HasItem = i % 5 == 0,
  }
end

return function(view)
  local window = view:get(ProfileWndMain)
  local function update(isNew) window:UpdateMailInfoList(mails, isNew, false) end
  LuaHostManager.notifyCallback.ProfileWnd_OnMailItemClick = function(index)
    mails[index].IsRead = true
    update(false)
  end
  OnClick(view, "ReadAll", function()
    for _, mail in ipairs(mails) do mail.IsRead = true end
    update(false)
  end)
  update(true)
end
