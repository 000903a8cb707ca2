// Puts files into buckets of an object-storage service.
#pragma once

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
    NamedTexts headers;  // "Date" and "Content-Type" among them
  };
  // The status of the answer, 0 with an error text when there was none.
  using Done = std::function<void(int64_t status, const std::string& error)>;

  explicit ObjectStore(Account account) : account_(std::move(account)) {}

  // `done` comes on a worker thread, after the content has been closed. Throws at once when the
  // account is incomplete. A "/" in the key makes folders.
  void put(const std::string& bucket, const std::string& key, std::unique_ptr<std::istream> content,
           ObjectAccess access, Done done) const;

  // The value of the "Authorization" header. Another service may want another one.
  std::function<std::string(const Account&, const Upload&)> sign = signWithHmac;
  static std::string signWithHmac(const Account& account, const Upload& upload);

 private:
  std::string addressOf(const Upload& upload) const;

  Account account_;
};

}  // namespace engine
