// Services that store uploaded files. Their addresses and keys are service keys; without them every
// upload fails.
#pragma once

#include <istream>
#include <map>
#include <memory>

#include "engine/object/callback.h"
#include "engine/web/object_store.h"

namespace kvrn {

using namespace engine;

// The key comes without its folder. Main thread.
using OnUploaded = Callback<void(bool success, const std::string& key)>;

class IDataUpload {
 public:
  virtual ~IDataUpload() = default;
  virtual void Initialize() = 0;

  // The path is a folder in the bucket, "" for none.
  void PostObject(std::unique_ptr<std::istream> stream, const std::string& s3Key,
                  const std::string& S3BucketName, const std::string& path,
                  const OnUploaded& onUploadFinishCallBack) {
    put(std::move(stream), s3Key, S3BucketName, path, access_, onUploadFinishCallBack);
  }
  // Only the service's account may read it.
  void PostObjectPrivate(std::unique_ptr<std::istream> stream, const std::string& s3Key,
                         const std::string& S3BucketName, const std::string& path,
                         const OnUploaded& onUploadFinishCallBack) {
    put(std::move(stream), s3Key, S3BucketName, path, ObjectAccess::Private,
        onUploadFinishCallBack);
  }

 protected:
  // `access` is that of objects which aren't private.
  explicit IDataUpload(ObjectAccess access) : access_(access) {}
  virtual const ObjectStore& Client(const std::string& bucket) = 0;

 private:
  void put(std::unique_ptr<std::istream> stream, const std::string& s3Key,
           const std::string& bucket, const std::string& path, ObjectAccess access,
           const OnUploaded& callback);

  const ObjectAccess access_;
};

class AliyunDataUpload final : public IDataUpload {
 public:
  AliyunDataUpload() : IDataUpload(ObjectAccess::BucketDefault) {}
  void Initialize() override;

 private:
  const ObjectStore& Client(const std::string&) override { return *m_OssClient; }

  std::unique_ptr<ObjectStore> m_OssClient;
};

// Every bucket has keys of its own.
class AmazonDataUpload final : public IDataUpload {
 public:
  struct S3Credential {
    std::string AccessKey, SecretAccessKey;
  };

  AmazonDataUpload() : IDataUpload(ObjectAccess::Public) {}
  void Initialize() override { InitializeTokens(); }
  void InitializeTokens() { InitializeTokensCN(); }
  void InitializeTokensCN();
  void InitializeTokensOverSea();

  // Throw for a bucket without keys.
  const S3Credential& Credentials(const std::string& bucket);
  const ObjectStore& Client(const std::string& bucket) override;

 private:
  std::map<std::string, S3Credential> _BucketTokens;
  // Those of the buckets used so far.
  static inline std::map<std::string, S3Credential> _credentialsDir;
  static inline std::map<std::string, ObjectStore> _s3ClientDir;
};

}  // namespace kvrn
