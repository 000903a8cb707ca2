/*
 * Uploads one object with a signed PUT request. put checks the account and the content, works out
 * the address and hands a Transfer to the web thread, so the outcome comes later through `done`,
 * while missing keys or content throw at once. signWithHmac makes the date, access and
 * authorization headers from an Upload.
 */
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

  const size_t schemeEnd = account_.endPoint.find("://");
  const bool hasScheme = schemeEnd != std::string::npos;
  const std::string scheme = hasScheme ? account_.endPoint.substr(0, schemeEnd + 3) : "https://";
  Upload upload{bucket, key, access, static_cast<time_t>(DateTime::utcNow().unixSeconds())};
  upload.host = hasScheme ? account_.endPoint.substr(schemeEnd + 3) : account_.endPoint;
  // Slashes in the key stay separators in the path, so "a/b" gives "/a/b" and not "/a%2Fb".
  upload.path = "/" + replaceAll(urlEscape(key), "%2F", "/");
  // The bucket is a part of the host name, or of the path where the host is a plain address.
  if (isAddress(upload.host.substr(0, upload.host.find(':'))))
    upload.path = "/" + bucket + upload.path;
  else
    upload.host = bucket + "." + upload.host;

  Transfer::Order order;
  order.method = "PUT";
  order.address = scheme + upload.host + upload.path;
  order.headers = sign(account_, upload);
  order.headers.emplace_back("Content-Type", contentType);
  order.content = std::move(content);
  order.rootCertificates = WebRequest::rootCertificates;
  order.endsInSilence = true;
  order.whenEnded = [done = std::move(done)](Transfer& transfer) {
    // Lets go of the stream before the caller hears of the end.
    transfer.order.content = nullptr;
    Transfer::Answer answer = transfer.take();
    done(answer.error.empty() ? answer.status : 0, answer.error);
  };
  runOnWebThread(std::make_shared<Transfer>(std::move(order)));
}

NamedTexts ObjectStore::signWithHmac(const Account& account, const Upload& upload) {
  NamedTexts headers{
      {"Date", fmt::format("{:%a, %d %b %Y %H:%M:%S} GMT", fmt::gmtime(upload.time))}};
  // The store rebuilds this text from the request, so the type and the date must be the very ones
  // that are sent. The empty line is the place of a Content-MD5, which is not given.
  std::string text = std::string("PUT\n\n") + contentType + "\n" + headers[0].second + "\n";
  if (upload.access != ObjectAccess::BucketDefault) {
    const char* access = upload.access == ObjectAccess::Private ? "private" : "public-read";
    headers.emplace_back("x-oss-object-acl", access);
    text += std::string("x-oss-object-acl:") + access + "\n";
  }
  // The key goes in unescaped, and the bucket is named here even when the address has it in the
  // host.
  text += "/" + upload.bucket + "/" + upload.key;
  const std::string signature = base64(hmac(DigestKind::Sha1, account.keySecret, text));
  headers.emplace_back("Authorization", "OSS " + account.keyId + ":" + signature);
  return headers;
}

}  // namespace engine
