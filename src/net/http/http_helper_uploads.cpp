// Pictures that players share, and the recordings of their voice messages.
#include <filesystem>

#include "core/logger.h"
#include "engine/base/files.h"
#include "media/sound/voice_msg.h"
#include "net/http/amazon_s3_manager.h"
#include "net/http/http_helper.h"
#include "ui/manager/ui_manager.h"

namespace kvrn {

// Notes every result, and hands it on.
static OnUploaded noted(const OnUploaded& next) {
  // Holds a copy of the callback, because the upload may end long after the caller's own is gone.
  return [next](bool success, const std::string& result) {
    D::LogWarningFormat("[Upload] {0} {1}", success ? "True" : "False", result);
    next(success, result);
  };
}

void HTTPHelper::UploadFBImage(const std::string& s3Key, const std::string& fileFullPath,
                               const std::string& s3Bucket, const std::string& s3BucketPath,
                               const OnText& onUploadFinishCallback) {
  // This and the next two differ only in where the picture comes from: a file, a Base64 text or
  // bytes in memory. Each gives its callback the stored key as the text.
  AmazonS3Manager::Instance()->PostObject(fileFullPath, s3Key, s3Bucket, s3BucketPath,
                                          noted(onUploadFinishCallback));
}

void HTTPHelper::UploadFBImageByBase64(const std::string& s3Key, const std::string& imgBase64,
                                       const std::string& s3Bucket, const std::string& s3BucketPath,
                                       const OnText& onUploadFinishCallback) {
  AmazonS3Manager::Instance()->PostObjectFromBase64(imgBase64, s3Key, s3Bucket, s3BucketPath,
                                                    noted(onUploadFinishCallback));
}

void HTTPHelper::UploadFBImageByBytes(const std::string& s3Key, const std::optional<Bytes>& bytes,
                                      const std::string& s3Bucket, const std::string& s3BucketPath,
                                      const OnText& onUploadFinishCallback) {
  AmazonS3Manager::Instance()->PostObjectFromBytes(bytes, s3Key, s3Bucket, s3BucketPath,
                                                   noted(onUploadFinishCallback));
}

void HTTPHelper::UploadVoice(const std::string& filePath, const VoiceRecordInfo& recordInfo,
                             double timeDuration) {
  // The identity is the object's name, so without one nothing is sent and no message follows.
  if (recordInfo.Identify.empty()) return;
  // The identity "ab12" and the file "/x/rec.amr" give the key "ab12.amr".
  const std::string key =
      recordInfo.Identify + std::filesystem::path(filePath).extension().string();
  AmazonS3Manager::Instance()->PostVoice(
      filePath, key,
      noted([filePath, recordInfo, timeDuration](bool success, const std::string& result) {
        OnUploadVoiceFinishCallBack(filePath, recordInfo, timeDuration, success, result);
      }));
}

void HTTPHelper::OnUploadVoiceFinishCallBack(const std::string& filePath,
                                             const VoiceRecordInfo& info, double timeDuration,
                                             bool success, const std::string& result) {
  if (!success) {
    // A failed upload is given up: the recording is deleted and no chat message is sent. The guard
    // lets the log line follow even when deleting fails.
    D::guarded([&] { deleteFile(ownPath(filePath)); });
    D::Log("upload error:" + result);
    return;
  }
  // Where the player's own message is looked for, before anybody downloads it.
  D::guarded([&] {
    // A missing recording skips only the copying. The upload has succeeded, so the message below
    // is still sent.
    if (!fileExists(filePath)) return;
    // `result` is the key that was uploaded, so the copy has the name that the message carries:
    // "ab12.amr" lies directly in the cache folder.
    const std::string cached = CACHE_DIR() + result;
    makeFolder(cached.substr(0, ownPath(cached).rfind('/')));
    // Copied before the original is deleted. If copying throws, the guard ends this step with the
    // recording still in place, and the message goes out all the same.
    copyFile(filePath, cached);
    deleteFile(ownPath(filePath));
  });
  // Built from the key and the duration alone; the sound itself stays on the server, and receivers
  // fetch it by that key.
  const std::string msg = CVoiceMsg::Encapsulate(result, timeDuration, "", "");
  D::LogWarningFormat("[OnUploadVoiceFinishCallBack] channel={0} key={1}", info.channel,
                      info.Identify);
  // Without a UIManager the message is dropped, though the recording stays uploaded.
  if (UIManager::instance) UIManager::instance->SendVoiceMsg(info.channel, msg);
}

void HTTPHelper::describeUploads(Class<HTTPHelper>& c) {
  c.methods<&HTTPHelper::UploadFBImage, &HTTPHelper::UploadFBImageByBase64,
            &HTTPHelper::UploadFBImageByBytes, &HTTPHelper::UploadVoice>();
}

}  // namespace kvrn
