/*
 * Appends the log lines heard while the component is enabled to one text file. onCreated makes the
 * folder, clears room in it and sets the path last, so a failure before that leaves the path empty
 * and write does nothing. Lines may come from several threads at once, so the mutex guards both
 * the file and hasFailed_.
 */
#include "qa/log_handler.h"

#include "core/logger.h"
#include "engine/base/files.h"
#include "engine/base/folders.h"
#include "engine/base/log_event.h"
#include "engine/scene/scene_object.h"

namespace kvrn {

// The names tell the date, so the oldest are the first.
static void makeRoom(const std::string& folder) {
  std::vector<std::string> files = listFiles(folder);
  uint64_t size = 0;
  // Files of every kind count towards the limit, though only texts are deleted.
  for (auto& file : files) size += fileSize(file);
  if (size < LogHandler::DIR_SIZE_LIMITED) return;
  std::erase_if(files, [](auto& file) { return !file.ends_with(".txt"); });
  std::sort(files.begin(), files.end());
  // Keeps the older half in the list of what to delete: of 5 texts the 2 oldest go. A single one
  // stays, as 1 / 2 is 0.
  files.resize(files.size() / 2);
  for (auto& file : files) deleteFile(file);
}

std::string LogHandler::fileOfToday() {
  return folders.persistentData + logFileDir + "/log" + DateTime::localNow().text("yyyyMMdd") +
         ".txt";
}

void LogHandler::onCreated() {
  object().surviveSceneChanges();
  D::guarded(
      [&] {
        const std::string folder = folders.persistentData + logFileDir;
        makeFolder(folder);
        makeRoom(folder);
        logFilePath_ = fileOfToday();
      },
      this);
}

void LogHandler::onEnabled() {
  listener_ = log::threadedLines().add([this](const LogLine& line) { write(line); });
}

void LogHandler::onDisabled() { log::threadedLines().remove(listener_); }

void LogHandler::write(const LogLine& line) {
  if (logFilePath_.empty()) return;
  std::string record = std::string(nameOf(line.kind)) + "\t" + line.text;
  if (line.kind != LogKind::Log && line.kind != LogKind::Assert) record += "\n" + line.stack;
  record += "\n";

  std::lock_guard lock(mutex_);
  try {
    File file(logFilePath_, FileMode::Append);
    // The mark belongs at the very start of a file, so only the first record gets it.
    if (file.size() == 0) record.insert(0, utf8Mark);
    file.write(record);
  } catch (const FileError&) {
    // What goes on from here is logged. On a full disk that is news only once.
    if (!std::exchange(hasFailed_, true)) throw;
  }
}

void LogHandler::describe(Class<LogHandler>& c) {
  c.name("LogHandler").base<Component>();
  c.property<&LogHandler::logFilePath>();
}

}  // namespace kvrn
