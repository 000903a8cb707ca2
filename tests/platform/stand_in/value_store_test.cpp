/*
 * Checks that stored values survive trouble with their files. If files can't be opened, saving a
 * secret throws and the old secret stays; if the content is damaged, the file is moved aside and
 * the store goes on.
 */
#include "platform/stand_in/value_store.h"

#include <gtest/gtest.h>

#include "engine/base/files.h"
#include "support/captured_log.h"
#include "support/no_file_handles.h"
#include "support/test_data.h"

namespace kvrn {
namespace {

using namespace engine;

TEST(ValueStore, KeepsAllWhileItsFilesCantBeOpened) {
  CapturedLog log;
  std::string folder = temporaryFolder();
  ValueStore(folder).saveSecret("token", "secret");
  ValueStore store(folder);  // its key isn't read yet
  {
    NoFileHandles none;
    ValueStore late(folder);
    late.save("id", "new");
    EXPECT_THROW(late.saveSecret("token", "other"), FileError);
    EXPECT_THROW(store.saveSecret("token", "other"), FileError);
  }
  log.expect("cannot open");
  EXPECT_EQ(store.loadSecret("token"), "secret");
  EXPECT_EQ(ValueStore(folder).loadSecret("token"), "secret");
}

TEST(ValueStore, PutsDamagedFilesAside) {
  CapturedLog log;
  std::string folder = temporaryFolder();
  for (std::string name : {"/values.json", "/values.key"}) {
    // "{" is broken JSON. The old content must be kept under ".damaged", and a newly saved secret
    // must be readable by another store.
    replaceFile(folder + name, "{");
    ValueStore(folder).saveSecret("token", "secret");
    log.expect("damaged");
    EXPECT_EQ(readText(folder + name + ".damaged"), "{");
    EXPECT_EQ(ValueStore(folder).loadSecret("token"), "secret");
  }
}

}  // namespace
}  // namespace kvrn
