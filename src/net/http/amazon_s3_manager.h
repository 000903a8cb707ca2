// Uploads to the game's buckets. Every failure reaches the callback as (false, key).
#pragma once

#include "core/singleton.h"
#include "net/http/data_upload.h"

namespace kvrn {

// Uploads work from onCreated on; a call before that fails through its callback. A new kind of
// upload should end in one of the two stream calls, because the key is checked there.
class AmazonS3Manager : public SingletonBehaviour<AmazonS3Manager> {
 public:
  static void describe(Class<AmazonS3Manager>& c);

  // A folder inside s3Bucket_AppClient and, despite its prefix, not a bucket.
  static inline const std::string s3Bucket_loginInfo_directory = "logininfo";
  static inline const std::string s3Bucket_AppClient = "rq590-kt4-appclient";
  static inline const std::string s3Bucket_Voice = "rq590-kt4-voices";

  // Takes the stream over, also when the key is refused.
  void PostObject(std::unique_ptr<std::istream> stream, const std::string& s3Key,
                  const std::string& S3BucketName, const std::string& path,
                  const OnUploaded& onUploadFinishCallBack);
  void PostObjectPrivate(std::unique_ptr<std::istream> stream, const std::string& s3Key,
                         const std::string& S3BucketName, const std::string& path,
                         const OnUploaded& onUploadFinishCallBack);
  // `fileName` is the local file; the uploaded name comes from `s3Key` alone, and only that one is
  // checked.
  void PostObject(const std::string& fileName, const std::string& s3Key,
                  const std::string& S3BucketName, const std::string& path,
                  const OnUploaded& onUploadFinishCallBack);
  // Text that is empty or cannot be decoded ends in the callback with false.
  void PostObjectFromBase64(const std::string& base64Img, const std::string& s3Key,
                            const std::string& S3BucketName, const std::string& path,
                            const OnUploaded& onUploadFinishCallBack);
  static std::optional<Bytes> Base64ToBytes(const std::string& base64Img);  // none for ""
  void PostObjectFromBytes(const std::optional<Bytes>& dataBytes, const std::string& s3Key,
                           const std::string& S3BucketName, const std::string& path,
                           const OnUploaded& onUploadFinishCallBack);

  // Goes to s3Bucket_Voice, with "voices" as the path.
  void PostVoice(const std::string& fileName, const std::string& s3Key,
                 const OnUploaded& onUploadFinishCallBack);
  // What players' logins were like, for finding faults; a module's go into a folder of the day.
  void PostLoginInfo(const Bytes& bytes, const std::string& s3Key,
                     const OnUploaded& onUploadFinishCallBack);
  // `moduleName` becomes the last folder, below the day.
  void PostLoginInfo(const Bytes& bytes, const std::string& s3Key, const std::string& moduleName,
                     const OnUploaded& onUploadFinishCallBack);

  void onCreated() override;

 private:
  static std::unique_ptr<IDataUpload> GetDataUploader();
  // Has to be asked before `_uploader` is used, as it tests for null as well as for a fit key.
  bool canPost(const std::string& s3Key) const;

  // Null until onCreated.
  std::unique_ptr<IDataUpload> _uploader;
};

}  // namespace kvrn
