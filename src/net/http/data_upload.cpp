/*
 * Stores streams as objects in buckets. put() asks the subclass for the bucket's store through
 * Client(), starts the upload and passes the outcome to the callback. One service has a single
 * store for all buckets, which Initialize() has to create before the first upload. The other makes
 * a store at a bucket's first use, from the tokens that Initialize() entered, and keeps it in
 * static maps that all its instances share. signWithChain() signs the requests of those stores.
 */
#include "net/http/data_upload.h"

#include <fmt/chrono.h>

#include "core/logger.h"
#include "core/service_keys.h"
#include "engine/base/hash.h"
#include "engine/frame/dispatcher.h"

namespace kvrn {

namespace {

constexpr std::string_view _S3Region = "cn-northwest-1";

// The second service's signature: a chain of digests over the request as it will be sent.
NamedTexts signWithChain(const ObjectStore::Account& account, const ObjectStore::Upload& upload) {
  const std::string time = fmt::format("{:%Y%m%dT%H%M%SZ}", fmt::gmtime(upload.time));
  // The day is cut from the same UTC time that is sent, "20300102T030405Z" giving "20300102", so
  // the scope, the key and the header can't disagree around midnight.
  const std::string day = time.substr(0, 8);
  NamedTexts headers{
      {"x-amz-acl", upload.access == ObjectAccess::Public ? "public-read" : "private"},
      {"x-amz-content-sha256", "UNSIGNED-PAYLOAD"},
      {"x-amz-date", time}};

  // The signature scheme wants lower-case names in sorted order, the same in both lists. "host"
  // sorts before "x-amz-", so a new header needs its sorted place here.
  std::string lines = "host:" + upload.host + "\n", names = "host";
  for (auto& [name, value] : headers) {
    lines += name + ":" + value + "\n";
    names += ";" + name;
  }
  // The empty line after the path stands for a request without a query. The last word has to equal
  // the x-amz-content-sha256 header.
  const std::string request =
      "PUT\n" + upload.path + "\n\n" + lines + "\n" + names + "\nUNSIGNED-PAYLOAD";

  const std::string scope = fmt::format("{}/{}/s3/aws4_request", day, _S3Region);
  const std::string text =
      "AWS4-HMAC-SHA256\n" + time + "\n" + scope + "\n" + hex(digest(DigestKind::Sha256, request));
  // Each digest is the key of the next one. The text to sign comes last, so what is left after the
  // loop is the signature.
  Bytes key = ByteView("AWS4" + account.keySecret).copy();
  for (std::string_view part : {std::string_view(day), _S3Region, std::string_view("s3"),
                                std::string_view("aws4_request"), std::string_view(text)}) {
    key = hmac(DigestKind::Sha256, key, part);
  }
  headers.emplace_back("Authorization",
                       fmt::format("AWS4-HMAC-SHA256 Credential={}/{}, SignedHeaders={}, "
                                   "Signature={}",
                                   account.keyId, scope, names, hex(key)));
  return headers;
}

}  // namespace

void IDataUpload::put(std::unique_ptr<std::istream> stream, const std::string& s3Key,
                      const std::string& bucket, const std::string& path, ObjectAccess access,
                      const OnUploaded& callback) {
  const ObjectStore& store = Client(bucket);
  const std::string objectKey = path.empty() ? s3Key : path + "/" + s3Key;
  // The upload may end after put() has returned, so the callback and key are held by value.
  auto finish = [callback, s3Key](int64_t status, const std::string& error) {
    post([callback, s3Key, status, error] {
      if (!error.empty()) D::LogErrorFormat("PostObjectAsync error: {0}", error);
      callback(status == 200, s3Key);
    });
  };
  try {
    store.put(bucket, objectKey, std::move(stream), access, finish);
  } catch (...) {
    D::LogException(Failure::current());
    callback(false, s3Key);
  }
}

// --- The service that is used ---

void AliyunDataUpload::Initialize() {
  m_OssClient = std::make_unique<ObjectStore>(ObjectStore::Account{
      serviceKey("AliyunDataUpload.EndPoint"), serviceKey("AliyunDataUpload.AccessKeyID"),
      serviceKey("AliyunDataUpload.AccessKeySecret")});
}

// --- The other one ---

void AmazonDataUpload::InitializeTokensCN() {
  // These buckets share one pair of keys, while each overseas bucket has a pair under its own
  // name.
  for (auto* bucket : {"kt4-voices", "zolo-patch", "kt4-h5share", "kt4-ar", "kt4-appclient"}) {
    _BucketTokens[bucket] = {serviceKey("AmazonDataUpload.AccessKey"),
                             serviceKey("AmazonDataUpload.SecretAccessKey")};
  }
}

void AmazonDataUpload::InitializeTokensOverSea() {
  for (std::string bucket : {"zolo-patch", "kt04-appclient"}) {
    _BucketTokens[bucket] = {serviceKey("AmazonDataUpload.OverSea.AccessKey." + bucket),
                             serviceKey("AmazonDataUpload.OverSea.SecretAccessKey." + bucket)};
  }
}

const AmazonDataUpload::S3Credential& AmazonDataUpload::Credentials(const std::string& bucket) {
  auto known = _credentialsDir.find(bucket);
  if (known != _credentialsDir.end()) return known->second;
  // Only explains the failure: at() below then throws std::out_of_range.
  if (!_BucketTokens.count(bucket)) {
    D::LogError("bucket name=" + bucket + " can't find in BucketTokens");
  }
  return _credentialsDir.emplace(bucket, _BucketTokens.at(bucket)).first->second;
}

const ObjectStore& AmazonDataUpload::Client(const std::string& bucket) {
  auto known = _s3ClientDir.find(bucket);
  if (known != _s3ClientDir.end()) return known->second;
  const S3Credential& credential = Credentials(bucket);
  ObjectStore client(
      {serviceKey("AmazonDataUpload.EndPoint"), credential.AccessKey, credential.SecretAccessKey});
  // Has to be set before the store moves into the map, from where it is handed out as const.
  client.sign = signWithChain;
  return _s3ClientDir.emplace(bucket, std::move(client)).first->second;
}

}  // namespace kvrn
