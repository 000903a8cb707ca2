/*
 * Refuses a name by its characters first, then by its parts between slashes.
 */
#include "core/util/file_names.h"

#include "engine/base/text.h"

namespace kvrn {

bool isInnerName(std::string_view name) {
  // The length 2 keeps the null character in the set.
  if (name.find_first_of(std::string_view("\\\0", 2)) != name.npos) return false;
  for (auto& part : engine::split(name, "/")) {
    if (part.empty() || part == "." || part == "..") return false;
  }
  return true;
}

}  // namespace kvrn
