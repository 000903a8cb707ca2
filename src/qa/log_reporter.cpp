/*
 * Sends log files and texts to a web service as forms. UploadLogFile starts DoUploadLogFile as a
 * routine on GameMain; this reads the file, posts it and passes the outcome to a callback, which
 * here ends in a log line from OnUploadLogFinishCallBack. The addresses are shared by all uploads,
 * and those set by scripts win over those built from the service key.
 */
#include "qa/log_reporter.h"

#include "app/game_main.h"
#include "core/engine_setting.h"
#include "core/logger.h"
#include "core/service_keys.h"
#include "engine/base/files.h"
#include "engine/web/web_request.h"
#include "qa/log_handler.h"

namespace kvrn {

// An address without a host would name a file of the device.
static std::string serviceAddress(const char* path) {
  const std::string& host = serviceKey("LogReporter.LogServer");
  return host.empty() ? "" : host + path;
}

// What scripts have set.
static std::string ownURL, ownFilePos;

static void setLogFileServerURL(const std::string& address) { ownURL = address; }
static void setLogFileServerFilePos(const std::string& address) { ownFilePos = address; }

std::string LogReporter::LogFileServerURL() {
  // Setting "" brings back the address of the build.
  return ownURL.empty() ? serviceAddress("/openapi/uploadgamelog") : ownURL;
}
std::string LogReporter::LogFileServerFilePos() {
  return ownFilePos.empty() ? serviceAddress("/openapi/gamelog/") : ownFilePos;
}

void LogReporter::UploadLogFile(uint64_t playerId, const std::string& playerName) {
  // Serves as the flag, too: player 42 sends "42.txt", and the success line joins the same name to
  // LogFileServerFilePos.
  const std::string id = std::to_string(playerId);
  auto finish = [id, playerName](bool success, const std::string& result) {
    OnUploadLogFinishCallBack(id, id, playerName, success, result);
  };
  startRoutine(*GameMain::Inst, DoUploadLogFile(LogHandler::fileOfToday(), id, playerName, finish));
}

// The texts are taken by value because the routine outlives the call; references could dangle once
// it has been suspended.
Routine LogReporter::DoUploadLogFile(std::string filePath, std::string flag, std::string,
                                     OnUploaded onUploadFinishCallback) {
  if (!fileExists(filePath)) co_return;
  FormPart file("file", flag + ".txt", "application/octet-stream", {});
  file.bytes = readBytes(filePath);
  std::vector<FormPart> parts;
  parts.push_back(std::move(file));

  auto request = make<WebRequest>("POST", LogFileServerURL());
  request->setParts(std::move(parts));
  request->send();
  co_await request;
  // With this switch on, the callback comes a frame later than the answer.
  if (EngineSetting::s_SafeWWWEnabled) co_await nextFrame();
  const bool success = !request->networkError() && !request->httpError();
  onUploadFinishCallback(success, success ? request->text() : request->errorText());
}

void LogReporter::OnUploadLogFinishCallBack(const std::string&, const std::string& flag,
                                            const std::string& playerName, bool success,
                                            const std::string& result) {
  if (success)
    D::Log("SUCCESS upload " + playerName + " log finished:  " + LogFileServerFilePos() + flag +
           ".txt");
  else
    D::Log("FAIL upload " + playerName + " " + flag + "log: " + result);
}

// Ends when the request does, and passes on neither the answer nor an error.
Routine LogReporter::DoReport(std::string url, std::string logdata) {
  auto request = make<WebRequest>("POST", url);
  request->setForm({{"logdata", logdata}});
  request->send();
  co_await request;
  if (EngineSetting::s_SafeWWWEnabled) co_await nextFrame();
}

void LogReporter::WriteTxtToFile(const std::string& DirPath, const std::string& FileName,
                                 const std::optional<std::string>& Strs, bool IsCleanFile) {
  // Comes before anything touches the disk, so an empty text doesn't clear the file even with
  // IsCleanFile.
  if (!Strs || Strs->empty()) return;
  makeFolder(DirPath);
  const std::string path = DirPath + "/" + FileName;
  if (IsCleanFile && fileExists(path)) ownPath(path);
  File(path, IsCleanFile ? FileMode::Write : FileMode::Append).write(*Strs);
}

void LogReporter::describe(Class<LogReporter>& c) {
  c.name("LogReporter");
  // The setters are local to these sources, so other code reaches them only through this
  // description.
  c.property<&LogReporter::LogFileServerURL, &setLogFileServerURL>();
  c.property<&LogReporter::LogFileServerFilePos, &setLogFileServerFilePos>();
  c.methods<&LogReporter::UploadLogFile, &LogReporter::DoUploadLogFile,
            &LogReporter::OnUploadLogFinishCallBack, &LogReporter::DoReport,
            &LogReporter::WriteTxtToFile>();
}

}  // namespace kvrn
