/*
 * Hands an address to the script's replacement when one is set, and otherwise to the device, never
 * to both.
 */
#include "app/custom_application.h"

#include "engine/device/device.h"

namespace kvrn {

void CustomApplication::OpenURL(const std::string& url) {
  if (auto& fix = hotfix<&CustomApplication::OpenURL>) return fix(url);
  Device::openUrl(url);
}

void CustomApplication::describe(Class<CustomApplication>& c) {
  c.name("CustomApplication");
  c.method<&CustomApplication::OpenURL>();
}

}  // namespace kvrn
