// What scripts ask of web servers: texts, files, pictures, notices and uploads.
//
// Every result comes to the callback, on the main thread, failures too; a missing callback is
// fine. Operations that answer a routine leave it to the caller to start it. Nothing is retried.
// One class with a source file for each topic.
#pragma once

#include <optional>

#include "engine/scene/component.h"
#include "engine/script/script_value.h"

namespace engine {
class Routine;
class Texture2D;
}  // namespace engine

namespace kvrn {

using namespace engine;

class LoadCompletedHandler;
struct VoiceRecordInfo;

class HTTPHelper : public Component {
 public:
  static void describe(Class<HTTPHelper>& c);

  static inline int32_t DOWNLOAD_FILE_TIMEOUT = 10;  // seconds
  static std::string CACHE_DIR();                    // ends with "/"

  // --- Texts and files (http_helper.cpp) ---
  using OnText = Callback<void(bool ok, const std::string& text)>;
  using OnTexture = Callback<void(const Ref<Texture2D>& texture)>;  // none when it failed

  // The result goes to the two functions below. A new call ends the one before.
  static void GetServerlist(const std::string& serverListUrl);
  static Routine DownloadServerList(std::string serverListUrl, OnText onDownloadFinishCallback);
  static inline Callback<void(const std::string& list)> m_ServerListDownloadOk;
  static inline Callback<void(const std::string& answer)> m_ServerListDownloadFailed;

  // Error pages come as text as well. 0 seconds are no limit.
  static void SimpleHttpGet(const std::string& url, const OnText& f, int32_t timeout);
  static Routine SimpleHttpGetImpl(std::string url, int32_t timeout,
                                   OnText onDownloadFinishCallback);
  static void QASimpleHttpGet(const std::string& url, const OnText& f, int32_t timeout);
  static Routine QASimpleHttpGetImpl(std::string url, int32_t timeout,
                                     OnText onDownloadFinishCallback);

  // A form of the entries with text keys.
  static void SimpleHttpPost(const std::string& url, const ScriptTable& postData, const OnText& f);
  static Routine SimpleHttpPostImpl(std::string url, ScriptTable postData,
                                    OnText onDownloadFinishCallback);
  // The callback gets the answer, or why there is none.
  static void SimpleHttpPostHeaderRawBody(const std::string& url, int32_t timeout,
                                          const std::string& rawBodyString,
                                          const ScriptTable& headerLuaTable, const OnText& action);

  static void DownloadFileFromURL(const std::string& url,
                                  const Callback<void(bool ok, const std::optional<Bytes>& data,
                                                      int64_t code, const std::string& error)>& f);

  static Routine LoadTextureFromURL(std::string url, OnTexture action);
  // Keeps the picture, and asks the server only whether there is a newer one.
  static Routine LoadTextureFromURLCache(std::string url, OnTexture action);

  // --- Notices (http_helper_notices.cpp) ---
  // The player's language first, else the file for all. Types above 3 have the address that the
  // build's configuration calls `urlName`.
  static Routine LoadBulletinInfo(int32_t eType, Ref<LoadCompletedHandler> handler,
                                  std::string urlName);
  // "stop_EN.txt" for the prefix "stop". None for the one type that has no languages.
  static std::optional<std::string> GetLocalizeUrl(int32_t eType, const std::string& prefix);

  static std::string GetPlatformStr() { return "android"; }
  // A player's number is made of both.
  static uint64_t GetHostByPlayerId(uint64_t playerId) { return playerId % 10000; }
  static uint64_t GetUserNumByPlayerId(uint64_t playerId) { return playerId / 10000; }

  // --- Uploads (http_helper_uploads.cpp) ---
  static void UploadFBImage(const std::string& s3Key, const std::string& fileFullPath,
                            const std::string& s3Bucket, const std::string& s3BucketPath,
                            const OnText& onUploadFinishCallback);
  static void UploadFBImageByBase64(const std::string& s3Key, const std::string& imgBase64,
                                    const std::string& s3Bucket, const std::string& s3BucketPath,
                                    const OnText& onUploadFinishCallback);
  static void UploadFBImageByBytes(const std::string& s3Key, const std::optional<Bytes>& bytes,
                                   const std::string& s3Bucket, const std::string& s3BucketPath,
                                   const OnText& onUploadFinishCallback);
  // Sends a recording, and then the chat message that names it. The file goes either way.
  static void UploadVoice(const std::string& filePath, const VoiceRecordInfo& recordInfo,
                          double timeDuration);

  void onDestroyed() override;

 private:
  using OnFile = Callback<void(const std::optional<Bytes>& data, bool ok, int64_t code,
                               const std::string& error)>;
  static Routine DownloadFileFromURLImpl(std::string url, OnFile action);
  static Routine SimpleHttpPostAuthRawBodyInternal(std::string url, int32_t timeout,
                                                   std::string rawBodyString,
                                                   ScriptTable headerLuaTable, OnText action);
  static bool CanUseNewOnlineFormat();
  static void OnUploadVoiceFinishCallBack(const std::string& filePath, const VoiceRecordInfo& info,
                                          double timeDuration, bool success,
                                          const std::string& result);

  static void describeNotices(Class<HTTPHelper>& c);
  static void describeUploads(Class<HTTPHelper>& c);
};

}  // namespace kvrn
