// Keys and addresses of outside services. They come in a file beside the build and are never
// logged.
#pragma once

#include <string>

namespace kvrn {

// Reads a file of {"name": "text"}. Without it nothing is set; a damaged one is logged.
void readServiceKeys(const std::string& path);

// "" when it isn't set.
const std::string& serviceKey(const std::string& name);

}  // namespace kvrn
