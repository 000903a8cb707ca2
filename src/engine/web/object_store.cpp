#include "engine/web/object_store.h"

#include <fmt/chrono.h>

#include "engine/base/date_time.h"
#include "engine/base/hash.h"
#include "engine/base/text.h"
#include "engine/web/host_names.h"
#include "engine/web/web_request.h"
#include "engine/web/web_thread.h"

namespace engine {

void ObjectStore::put(const std::string& bucket, const std::string& key,
                      std::unique_ptr<std::istream> content, ObjectAccess access, Done done) const {
  if (account_.endPoint.empty() || account_.keyId.empty() || account_.keySecret.empty()) {
    throw std::runtime_error("the object store has no end point or no keys");
  }
  if (!content || !*content) throw std::runtime_error("there is nothing to put");

  auto now = static_cast<time_t>(DateTime::utcNow().unixSeconds());
  Upload upload{bucket, key, {}};
  upload.headers = {{"Content-Type", "application/octet-stream"},
                    {"Date", fmt::format("{:%a, %d %b %Y %H:%M:%S} GMT", fmt::gmtime(now))}};
  if (access != ObjectAccess::BucketDefault) {
    upload.headers.emplace_back("x-oss-object-acl",
                                access == ObjectAccess::Private ? "private" : "public-read");
  }
  upload.headers.emplace_back("Authorization", sign(account_, upload));

  Transfer::Order order;
  order.method = "PUT";
  order.address = addressOf(upload);
  order.headers = upload.headers;
  order.content = std::move(content);
  order.rootCertificates = WebRequest::rootCertificates;
  order.endsInSilence = true;
  order.whenEnded = [done = std::move(done)](Transfer& transfer) {
    transfer.order.content = nullptr;
    Transfer::Answer answer = transfer.take();
    done(answer.error.empty() ? answer.status : 0, answer.error);
  };
  runOnWebThread(std::make_shared<Transfer>(std::move(order)));
}

// The bucket is a part of the host name, or of the path where the host is a plain address.
std::string ObjectStore::addressOf(const Upload& upload) const {
  size_t schemeEnd = account_.endPoint.find("://");
  bool hasScheme = schemeEnd != std::string::npos;
  std::string scheme = hasScheme ? account_.endPoint.substr(0, schemeEnd + 3) : "https://";
  std::string host = hasScheme ? account_.endPoint.substr(schemeEnd + 3) : account_.endPoint;
  std::string path = "/" + replaceAll(urlEscape(upload.key), "%2F", "/");
  bool isPlain = isAddress(host.substr(0, host.find(':')));
  return isPlain ? scheme + host + "/" + upload.bucket + path
                 : scheme + upload.bucket + "." + host + path;
}

std::string ObjectStore::signWithHmac(const Account& account, const Upload& upload) {
  std::string text = "PUT\n\n" + *findHeader(upload.headers, "Content-Type") + "\n" +
                     *findHeader(upload.headers, "Date") + "\n";
  for (auto& [name, value] : upload.headers) {
    if (name.starts_with("x-oss-")) text += name + ":" + value + "\n";
  }
  text += "/" + upload.bucket + "/" + upload.key;
  return "OSS " + account.keyId + ":" + base64(hmac(DigestKind::Sha1, account.keySecret, text));
}

}  // namespace engine
