// What the scripts download around the start: the newest version, the hours of maintenance with
// their notice, and the login servers for the next start.
#pragma once

#include "engine/frame/promise.h"

namespace kvrn {

using namespace engine;

class LoadCompletedHandler;

class CLaunchInfoMgr final : public Object {
 public:
  static constexpr bool replaceable = true;
  static void describe(Class<CLaunchInfoMgr>& c);
  CLaunchInfoMgr();

  static CLaunchInfoMgr* Instance();

  // Call the action when everything has come, empty or not.
  void LoadAllInfo(const Callback<void()>& action);
  void DownLoadVersionInfo(const Callback<void()>& action);
  Ref<Promise> LoadVersionInfo();
  Ref<Promise> LoadServerStopTimeInfo();
  void SetServerStopTimeInfo(const std::string& text);

  void LoadStopNotice(const Ref<LoadCompletedHandler>& handler);
  // Puts the hours of maintenance into a notice.
  std::string GenerateStopNoticeContent(const std::string& content);

  void DownloadAndSaveLoginList(const std::string& identifier);
  void SaveLoginList(const Bytes& bytes, const std::string& serverGroupId);

  // "" in place of a failure.
  Ref<PromiseOf<std::string>> HttpDownloadTextNoError(const std::string& url, bool makeTimestamp);
  Ref<PromiseOf<Bytes>> HttpDownloadBytes(const std::string& url);

  std::string VersionInfo;
  std::string ServerStopTimeInfo;  // "2024.3.1-2:00~2024.3.1-6:30", in UTC
};

}  // namespace kvrn
