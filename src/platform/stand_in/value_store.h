// Small values that the phone keeps for the application beside its settings.
#pragma once

#include <mutex>
#include <string>

#include "engine/base/bytes.h"
#include "engine/base/settings.h"

namespace kvrn {

// Values survive a restart. Secret ones are encrypted, with a key in a file of its own that only
// this user can read. Any thread may call.
class ValueStore {
 public:
  // Without a folder the values live in memory only.
  explicit ValueStore(std::string folder);

  std::string load(const std::string& name);  // "" when there is none
  void save(const std::string& name, const std::string& value);
  std::string loadSecret(const std::string& name);
  void saveSecret(const std::string& name, const std::string& value);

 private:
  const engine::Bytes& key();

  std::mutex mutex_;
  std::string folder_;
  engine::Settings values_;
  engine::Bytes key_;
};

}  // namespace kvrn
