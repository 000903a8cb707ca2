/*
 * Forwards a debug note with its type number to the OnDebugLog notice while RecordRenderObjLog is
 * on; otherwise the note is dropped, not kept for later.
 */
#include "core/bug_log_recorder.h"

#include "core/script/lua_notify_handler.h"

namespace kvrn {

void BugLogRecorder::LogDebugInfo(int32_t infoType, const std::string& info) {
  if (RecordRenderObjLog) notify<&LuaNotifyHandler::OnDebugLog>(infoType, info);
}

void BugLogRecorder::describe(Class<BugLogRecorder>& c) {
  c.name("BugLogRecorder");
  c.fields<&BugLogRecorder::RecordRenderObjLog, &BugLogRecorder::EnableWriteLog>();
  c.methods<&BugLogRecorder::LogDebugInfo, &BugLogRecorder::WriteLog>();
}

}  // namespace kvrn
