// A phone without content packages, and two servers that offer the same ones.
#pragma once

#include <gmock/gmock.h>

#include "dlc/packages_phone.h"
#include "support/captured_log.h"
#include "support/folder_server.h"
#include "support/test_clock.h"

namespace kvrn {

struct PackagesTest : testing::Test {
  PackagesTest() { clock.step(0.02, 2); }  // the main object starts

  std::string offered = temporaryFolder();
  TestClock clock;
  CapturedLog log;
  FolderServer server{offered}, backup{offered};
  Phone phone{temporaryFolder(), server.address(), backup.address()};
};

}  // namespace kvrn
