// Sends the log, and what else scripts want the developers to see, to the log service.
#pragma once

#include "engine/frame/routine.h"

namespace kvrn {

using namespace engine;

class LogReporter {
 public:
  static void describe(Class<LogReporter>& c);

  // The service's answer, or why there is none.
  using OnUploaded = Callback<void(bool success, const std::string& result)>;

  // Where logs go, and where they can be read afterwards. Scripts may set both; until then they are
  // those of the build, "" while it names no service.
  static std::string LogFileServerURL();
  static std::string LogFileServerFilePos();

  // Sends today's log. Nothing happens when there is none, as after midnight in a run that began
  // before.
  static void UploadLogFile(uint64_t playerId, const std::string& playerName);
  // Sends a file as "<flag>.txt". Without such a file it ends, and calls nobody.
  static Routine DoUploadLogFile(std::string filePath, std::string flag, std::string playerName,
                                 OnUploaded onUploadFinishCallback);
  static void OnUploadLogFinishCallBack(const std::string& filePath, const std::string& flag,
                                        const std::string& playerName, bool success,
                                        const std::string& result);
  static Routine DoReport(std::string url, std::string logdata);

  // Makes the folder and the file when they are missing. An empty text, or none, changes nothing.
  static void WriteTxtToFile(const std::string& DirPath, const std::string& FileName,
                             const std::optional<std::string>& Strs, bool IsCleanFile);
};

}  // namespace kvrn
