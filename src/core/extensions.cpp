/*
 * Resolves the host's own name and returns the first address without a colon, unless a hotfix
 * takes the call over.
 */
#include "core/extensions.h"

#include "engine/web/host_names.h"

namespace kvrn {

std::string Extensions::GetLocalIp() {
  if (auto& fix = hotfix<&Extensions::GetLocalIp>) return fix();
  for (auto& address : resolve(hostName())) {
    if (address.find(':') == std::string::npos) return address;
  }
  return "";
}

void Extensions::describe(Class<Extensions>& c) {
  c.name("Extensions");
  c.method<&Extensions::GetLocalIp>("GetLocalIp");
}

}  // namespace kvrn
