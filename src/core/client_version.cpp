/*
 * Turns the application's dotted version into a single number as text, and publishes it next to
 * the stamped version texts. With fewer than three parts, g_VersionInfo is returned instead.
 */
#include "core/client_version.h"

#include "engine/base/numbers.h"
#include "engine/base/text.h"
#include "engine/device/device.h"

namespace kvrn {

std::string CClientVersion::VersionInfo() {
  auto parts = split(Device::applicationVersion, ".");
  if (parts.size() < 3) return g_VersionInfo;
  int64_t minor = parseInteger(parts[1]).value_or(0);
  int64_t revision = parseInteger(parts[2]).value_or(0);
  // 1.2.34 gives "20034". The first part doesn't count, and parts that aren't numbers count as 0.
  return std::to_string(minor * 10000 + revision);
}

void CClientVersion::describe(Class<CClientVersion>& c) {
  c.name("CClientVersion");
  c.fields<&CClientVersion::g_VersionInfo, &CClientVersion::g_ChannelInfo,
           &CClientVersion::g_RPCProListVersionInfo, &CClientVersion::g_CodeVersionInfo,
           &CClientVersion::g_ServerGroupId>();
  c.property<&CClientVersion::VersionInfo>();
  c.method<&CClientVersion::VersionInfo>("GetBuildVersion");
}

}  // namespace kvrn
