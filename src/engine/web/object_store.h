// Puts files into buckets of an object-storage service.
#pragma once

#include <ctime>
#include <functional>
#include <istream>
#include <memory>
#include <string>

#include "engine/web/transfer.h"

namespace engine {

enum class ObjectAccess { BucketDefault, Private, Public };

class ObjectStore {
 public:
  // Where the service is and who asks; from settings, never from source.
  struct Account {
    std::string endPoint;  // a host, or an address with its scheme
    std::string keyId, keySecret;
  };
  struct Upload {
    std::string bucket, key;
    ObjectAccess access;
    std::time_t time;
    std::string host, path;  // as they are asked for
  };
  // The status of the answer, 0 with an error text when there was none.
  using Done = std::function<void(int64_t status, const std::string& error)>;

  explicit ObjectStore(Account account) : account_(std::move(account)) {}

  // `done` comes on a worker thread, after the content has been closed. Throws at once when the
  // account is incomplete. A "/" in the key makes folders.
  void put(const std::string& bucket, const std::string& key, std::unique_ptr<std::istream> content,
           ObjectAccess access, Done done) const;

  // The headers in which a service wants the date, the access and the signature. Another service
  // may want others.
  std::function<NamedTexts(const Account&, const Upload&)> sign = signWithHmac;
  static NamedTexts signWithHmac(const Account& account, const Upload& upload);

  static constexpr const char* contentType = "application/octet-stream";

 private:
  Account account_;
};

}  // namespace engine
