#include "qa/message_log_handler.h"

#include "core/helpers/utilities.h"
#include "engine/base/files.h"
#include "engine/base/folders.h"

namespace kvrn {

class MessageLogHandler::Filter final : public engine::LogHandler {
 public:
  void line(const LogLine& line) override {
    if (isSilent()) return;
    if (LogTagEnabled || line.kind != LogKind::Log || showReleaseLog) {
      m_DefaultLogHandler->line(line);
    }
  }

 private:
  // The answer may come from a script that logs in turn, or fails: such lines go the way of those
  // before.
  static bool isSilent() {
    thread_local bool isAsking = false, answer = true;
    if (LogTagEnabled) return false;
    if (!std::exchange(isAsking, true)) {
      D::guarded([] { answer = IsEVTQ(); });
      isAsking = false;
    }
    return answer;
  }

  engine::LogHandler* const m_DefaultLogHandler = log::handler();
};

MessageLogHandler::MessageLogHandler() {
  TAG_LOG_ENABLE_DIR = folders.persistentData + "/LOG_ENABLE";
  LogTagEnabled = folderExists(TAG_LOG_ENABLE_DIR);
  Init();
  // Never destroyed: lines come until the process ends, whatever becomes of this object.
  static Filter& filter = *new Filter;
  log::setHandler(&filter);
}

bool MessageLogHandler::IsEVTQ() { return Utilities::IsEvtq(); }

void MessageLogHandler::describe(Class<MessageLogHandler>& c) {
  c.name("MessageLogHandler").base<Object>();
  c.property<&MessageLogHandler::Instance>();
  c.methods<&MessageLogHandler::Init, &MessageLogHandler::IsEVTQ>();
  c.fields<&MessageLogHandler::showReleaseLog, &MessageLogHandler::TAG_LOG_ENABLE_DIR,
           &MessageLogHandler::LogTagEnabled>();
}

}  // namespace kvrn
