/*
 * Holds the keys in one map that is emptied before each read, so after a missing or damaged file
 * lookups answer a shared empty string.
 */
#include "core/service_keys.h"

#include "engine/base/files.h"
#include "engine/base/json.h"
#include "engine/base/log.h"

using namespace engine;

namespace kvrn {

static std::map<std::string, std::string> keys;

void readServiceKeys(const std::string& path) {
  keys.clear();
  if (!fileExists(path)) return;
  guarded({}, [&] { keys = parseJson(readText(path)).get<decltype(keys)>(); });
}

const std::string& serviceKey(const std::string& name) {
  static const std::string none;
  auto found = keys.find(name);
  return found == keys.end() ? none : found->second;
}

}  // namespace kvrn
