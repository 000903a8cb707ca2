/*
 * Turns files, bytes and Base64 text into streams and gives them to one uploader. Unless there is
 * nothing to send, the convenience calls end in the stream versions of PostObject or
 * PostObjectPrivate, and these ask canPost before they touch _uploader. A refusal runs the
 * callback at once, inside the call; otherwise the callback is passed on to the uploader. The
 * uploader exists from onCreated on, so that has to run before the first upload.
 */
#include "net/http/amazon_s3_manager.h"

#include <fstream>
#include <sstream>

#include "core/helpers/extensions.h"
#include "engine/base/files.h"
#include "engine/base/hash.h"

namespace kvrn {

namespace {

std::unique_ptr<std::istream> streamOf(const Bytes& bytes) {
  // The stream owns a copy, so it may outlive the caller's bytes.
  return std::make_unique<std::istringstream>(std::string(ByteView(bytes).text()));
}

}  // namespace

void AmazonS3Manager::onCreated() {
  SingletonBehaviour::onCreated();
  object().surviveSceneChanges();
  _uploader = GetDataUploader();
  _uploader->Initialize();
}

std::unique_ptr<IDataUpload> AmazonS3Manager::GetDataUploader() {
  // The one place that names a concrete uploader; the rest knows just IDataUpload.
  return std::make_unique<AliyunDataUpload>();
}

// Scripts make keys of what other players and servers send, and a key becomes a part of addresses
// and of paths.
bool AmazonS3Manager::canPost(const std::string& s3Key) const {
  // Logged because it means that onCreated has not run. A key that is refused gets no log line
  // here.
  if (!_uploader) D::LogError("nothing can be uploaded: " + object().name() + " was never active");
  return _uploader && isInnerName(s3Key);
}

void AmazonS3Manager::PostObject(std::unique_ptr<std::istream> stream, const std::string& s3Key,
                                 const std::string& S3BucketName, const std::string& path,
                                 const OnUploaded& onUploadFinishCallBack) {
  // The stream was handed over, so it is closed on this way out too.
  if (!canPost(s3Key)) return onUploadFinishCallBack(false, s3Key);
  _uploader->PostObject(std::move(stream), s3Key, S3BucketName, path, onUploadFinishCallBack);
}

void AmazonS3Manager::PostObjectPrivate(std::unique_ptr<std::istream> stream,
                                        const std::string& s3Key, const std::string& S3BucketName,
                                        const std::string& path,
                                        const OnUploaded& onUploadFinishCallBack) {
  // Checked here as well, since this call does not pass through PostObject.
  if (!canPost(s3Key)) return onUploadFinishCallBack(false, s3Key);
  _uploader->PostObjectPrivate(std::move(stream), s3Key, S3BucketName, path,
                               onUploadFinishCallBack);
}

void AmazonS3Manager::PostObject(const std::string& fileName, const std::string& s3Key,
                                 const std::string& S3BucketName, const std::string& path,
                                 const OnUploaded& onUploadFinishCallBack) {
  // Opened as binary, because text mode changes line ends on some platforms and would damage a
  // recording.
  PostObject(std::make_unique<std::ifstream>(fileName, std::ios::binary), s3Key, S3BucketName, path,
             onUploadFinishCallBack);
}

std::optional<Bytes> AmazonS3Manager::Base64ToBytes(const std::string& base64Img) {
  // An empty text counts as nothing to upload, not as an empty object.
  if (base64Img.empty()) return {};
  return fromBase64(base64Img);
}

void AmazonS3Manager::PostObjectFromBase64(const std::string& base64Img, const std::string& s3Key,
                                           const std::string& S3BucketName, const std::string& path,
                                           const OnUploaded& onUploadFinishCallBack) {
  std::optional<Bytes> bytes;
  // When decoding throws, the exception stops here and `bytes` stays none, which the next call
  // reports as (false, key).
  D::guarded([&] { bytes = Base64ToBytes(base64Img); });
  PostObjectFromBytes(bytes, s3Key, S3BucketName, path, onUploadFinishCallBack);
}

void AmazonS3Manager::PostObjectFromBytes(const std::optional<Bytes>& dataBytes,
                                          const std::string& s3Key, const std::string& S3BucketName,
                                          const std::string& path,
                                          const OnUploaded& onUploadFinishCallBack) {
  // Only none is a failure; a value that is present but empty goes on to the uploader.
  if (!dataBytes) return onUploadFinishCallBack(false, s3Key);
  PostObject(streamOf(*dataBytes), s3Key, S3BucketName, path, onUploadFinishCallBack);
}

void AmazonS3Manager::PostVoice(const std::string& fileName, const std::string& s3Key,
                                const OnUploaded& onUploadFinishCallBack) {
  PostObject(fileName, s3Key, s3Bucket_Voice, "voices", onUploadFinishCallBack);
}

void AmazonS3Manager::PostLoginInfo(const Bytes& bytes, const std::string& s3Key,
                                    const OnUploaded& onUploadFinishCallBack) {
  PostObjectPrivate(streamOf(bytes), s3Key, s3Bucket_AppClient, s3Bucket_loginInfo_directory,
                    onUploadFinishCallBack);
}

void AmazonS3Manager::PostLoginInfo(const Bytes& bytes, const std::string& s3Key,
                                    const std::string& moduleName,
                                    const OnUploaded& onUploadFinishCallBack) {
  // The day makes three levels: for the module "chat" the folders are logininfo, year, month, day
  // and chat, each inside the one before.
  const std::string folder = s3Bucket_loginInfo_directory + "/" +
                             Extensions::FormatDateTimeNow("yyyy/MM/dd") + "/" + moduleName;
  PostObjectPrivate(streamOf(bytes), s3Key, s3Bucket_AppClient, folder, onUploadFinishCallBack);
}

void AmazonS3Manager::describe(Class<AmazonS3Manager>& c) {
  c.name("AmazonS3Manager").base<Component>();
  c.property<&AmazonS3Manager::Instance>();
  c.fields<&AmazonS3Manager::s3Bucket_AppClient, &AmazonS3Manager::s3Bucket_Voice>();
  // PostObject, PostObjectPrivate and PostLoginInfo are left out of this list.
  c.methods<&AmazonS3Manager::PostObjectFromBase64, &AmazonS3Manager::PostObjectFromBytes,
            &AmazonS3Manager::PostVoice>();
}

}  // namespace kvrn
