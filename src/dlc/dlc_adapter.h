// What the packages' engine needs from the application around it.
#pragma once

#include "dlc/dlc_records.h"
#include "engine/frame/routine.h"

namespace engine {
class WebRequest;
}

namespace kvrn {

class DLCAdapter {
 public:
  static void describe(Class<DLCAdapter>& c);

  // The MD5 of a file in lower-case digits. These throw for one that can't be read.
  static std::string Project_GetMD5WithFilePath(const std::string& downloadFile);
  static std::string GetFileMD5(const std::string& filePath, bool isLowerCase);
  static int32_t GetFileSize(const std::string& filePath);
  static bool Project_CheckDiskFreeEnough(float requiredDownloadMB);

  // Calls once, after so many seconds. Answers what cancels it.
  static Callback<void()> RegisterTick(uint32_t delaySeconds, const Callback<void()>& delayCall);
  static void UnRegisterTick(const Callback<void()>& cancel);

  // On a worker. What the function answers is of no interest.
  static void AsyncRun(std::function<bool()> taskFunc);
  // The same, or at once when the settings want nothing beside the main thread.
  static void AsyncRunTask(std::function<bool()> taskFunc);

  // --- Files of configuration ---
  // `holder` runs the routines. A transfer that stands still for `timeOut` seconds ends; one that
  // goes on may take as long as it likes.

  using OnList = Callback<void(bool succeeded, const std::optional<DLCListConfig>& list,
                               const std::string& text)>;
  static RoutineHandle Project_DownloadCfgFile(const std::string& url, const std::string& backUpUrl,
                                               Component* holder, const OnList& cb, float timeout);

  // Two tries for the address, and one for the other when there is one. T is what the JSON is read
  // into.
  template <class T>
  using OnJsonFile =
      Callback<void(bool succeeded, const std::optional<T>& value, const std::string& text)>;
  template <class T>
  static RoutineHandle DownloadJsonFileCoroutine(const std::string& url,
                                                 const std::string& backupUrl, Component* holder,
                                                 const OnJsonFile<T>& action, float timeOut,
                                                 const Callback<void()>& onTimeout);
  template <class T>
  static Routine DownloadJsonFileCoroutineInner(std::string url, std::string backupUrl,
                                                Ref<Component> holder, OnJsonFile<T> action,
                                                float timeOut, Callback<void()> onTimeout);

  // One try.
  template <class T>
  using OnJson = Callback<void(const std::optional<T>& value, const std::string& text,
                               bool succeeded, int64_t status, const std::string& error)>;
  template <class T>
  static void DownloadJsonFromURL(const std::string& url, const OnJson<T>& action,
                                  Component* holder, float timeOut,
                                  const Callback<void()>& onTimeout);
  using OnFile =
      Callback<void(WebRequest* request, bool succeeded, int64_t status, const std::string& error)>;
  static Routine DownloadFileFromURLImpl(std::string url, OnFile action, float timeOut,
                                         Callback<void()> onTimeout);
};

}  // namespace kvrn
