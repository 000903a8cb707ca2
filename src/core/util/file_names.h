// Names of files that others give: servers, packages, pages.
#pragma once

#include <string_view>

namespace kvrn {

// Whether the name, put behind a folder, leads to something below that folder: "a/b.txt", but
// neither "../b.txt" nor "/b.txt" nor "".
bool isInnerName(std::string_view name);

}  // namespace kvrn
