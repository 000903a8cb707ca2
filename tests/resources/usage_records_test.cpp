// The records of used bundles and of what the scripts count.
#include <gmock/gmock.h>

#include "core/client_version.h"
#include "core/helpers/utilities.h"
#include "engine/base/json.h"
#include "engine/base/settings.h"
#include "engine/content/packer.h"
#include "engine/device/device.h"
#include "platform/phone_fixture.h"
#include "platform/plexa_sdk_manager.h"
#include "resources/common_record_usage_manager.h"
#include "resources/record_res_usage_manager.h"

namespace kvrn {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

TEST(OneHotEncoding, IsARowOfBits) {
  CapturedLog log;
  // The length is rounded up to whole bytes, so 10 becomes 16.
  OneHotEncoding bits(10);
  EXPECT_EQ(bits.Length(), 16);
  // Positions -1 and 16 lie outside and are ignored. Bits 0 and 9 make the bytes 1 and 2, which is
  // "AQI=" in base64.
  for (int i : {0, 9, -1, 16}) bits.Add(i);
  EXPECT_EQ(bits.ToString(), "AQI=");
  OneHotEncoding read("AQI=");
  EXPECT_TRUE(read.Get(9));
  EXPECT_FALSE(read.Get(8) || read.Get(16));
  read.Remove(9);
  // Three bytes against two: the whole Or is skipped, or else bit 1 would appear in the text
  // below.
  read.Or(OneHotEncoding("AwAA"));  // another length
  EXPECT_EQ(read.ToString(), "AQA=");
  read.Or(bits);
  EXPECT_EQ(read.ToString(), "AQI=");
  read.Clear();
  EXPECT_TRUE(read.IsEmpty());
  // Text that can't be decoded gives an empty row and a line in the log.
  EXPECT_EQ(OneHotEncoding("?").Length(), 0);
  log.expect("base65 decode error:?");
}

struct UsageRecords : PhoneTest {
  UsageRecords() {
    Device::applicationVersion = "1.1.5";  // "10005"
    folders.streamingAssets = temporaryFolder();
    startReports();
  }
  // The events that leave in the next frame.
  Texts events() {
    // Reports leave with the frame, so the clock has to move before they are collected.
    clock.step(0.1);
    return reportTexts(calls());
  }
};

TEST_F(UsageRecords, BundlesOfOneVersionAddUp) {
  // The position in this table is the bit that is recorded: a is 0, b is 1, and the conflicts
  // follow the hashes, so c is 2.
  const Json table = {{"type", "RecordResIndexHashListData"},
                      {"hashes", {Utilities::GetStringHash("a"), Utilities::GetStringHash("b")}},
                      {"conflicts", {"c"}}};
  packBundles({{"builtin", {{"assets", {{{"name", "IndexHashList"}, {"content", table}}}}}}}, "",
              folders.streamingAssets);
  auto* records = RecordResUsageManager::Instance();
  Utilities::RecordResourceUsage("a");  // nobody has asked for it yet
  records->Init();
  records->onFocus(false);
  // The use of a came before Init and isn't counted, so losing the focus has nothing to save.
  EXPECT_FALSE(settings().has("RecordResUsagePrefsKey"));

  Utilities::RecordResourceUsage("b");
  Utilities::RecordResourceUsage("d");
  log.expect(":d not found in hash dic");
  // Records are written when the focus is lost, not when it returns.
  records->onFocus(true);
  EXPECT_FALSE(settings().has("RecordResUsagePrefsKey"));
  records->onFocus(false);
  // Only b counts, as d is not in the table: bit 1 is the byte 2, or "Ag==".
  EXPECT_EQ(settings().getText("RecordResUsagePrefsKey"), "Ag==");
  EXPECT_EQ(settings().getInt("RecordResUsageVerPrefsKey"), 10005);

  // Init sends what was saved and, under the same version, goes on from it. That is why adding c
  // gives bits 1 and 2, the byte 6 or "Bg==".
  records->Init();  // the next start
  EXPECT_THAT(events(),
              ElementsAre(AllOf(HasSubstr(R"("indexs":"Ag==","ver":"10005","system":"android")"),
                                HasSubstr(R"("eventName":"client_app_recordresusage_v2")"))));
  Utilities::RecordResourceUsage("c");
  records->onFocus(false);
  EXPECT_EQ(settings().getText("RecordResUsagePrefsKey"), "Bg==");

  // Under a new version the old record is still sent once, then both keys are removed and counting
  // starts afresh.
  Device::applicationVersion = "1.1.6";
  records->Init();
  EXPECT_EQ(events().size(), 1u);
  EXPECT_FALSE(settings().has("RecordResUsagePrefsKey") ||
               settings().has("RecordResUsageVerPrefsKey"));
  records->UnInit();
  // Recording must also pass after UnInit.
  Utilities::RecordResourceUsage("a");
}

TEST_F(UsageRecords, ScriptsCountWhatTheyLike) {
  const std::string key = "KEY_COMMON_RECORD_USAGE";
  // What is registered before Initialize is lost, so "early" is missing from the stored text.
  run("R = CommonRecordUsageManager.Instance R:RegisterRecord('early', 5) R:Initialize()");
  run("R:RegisterRecord('items', 10) R:OnRecordUsed('items', 10) R:SaveCommonRecordUsage()");
  // Scripts count from 1: entry 10 is bit 9, which makes the bytes 0 and 2, or "AAI=".
  const std::string stored = R"({"KEY_VERSION":"10005","items":"AAI="})";
  EXPECT_EQ(settings().getText(key), stored);

  // The stored text is emptied to show whether a save writes. Using entry 10 again changes
  // nothing, so nothing is written until the check for changes is switched off.
  settings().set(key, "");
  run("R:OnRecordUsed('items', 10) R:SaveCommonRecordUsage()");
  EXPECT_EQ(settings().getText(key), "") << "nothing has changed";
  run("CommonRecordUsageManager.s_CheckDirtySwitch = false R:SaveCommonRecordUsage()");
  EXPECT_EQ(settings().getText(key), stored);
  EXPECT_TRUE(events().empty());

  // Entry 11 is refused although the bits are rounded up to 16. The lowest integer must be refused
  // before 1 is taken from it, as that would overflow.
  run("R:OnRecordUsed('items', 11) R:OnRecordUsed('items', -2147483648)");
  run("R:OnRecordUsed('others', 1) R:RegisterRecord('items', -1)");
  for (auto line : {"items has no entry 11", "items has no entry -2147483648",
                    "!!! OnRecordUsed not found: others", "negative length"}) {
    log.expect(line);
  }
  run("R:RegisterRecord('many', 2500) R:OnRecordUsed('many', 2500)");
  log.expect("!!! RegisterRecord many 2500 > 2000");

  // Initialize sends the stored record and restores it, so "items" can be used without registering
  // again. Entry 1 adds bit 0 to bit 9.
  run("R:Initialize() R:OnRecordUsed('items', 1) R:SaveCommonRecordUsage()");
  EXPECT_THAT(events(), ElementsAre(HasSubstr(R"("KEY_VERSION":"10005","items":"AAI=")")));
  EXPECT_EQ(settings().getText(key), R"({"KEY_VERSION":"10005","items":"AQI="})");

  // A new version sends the old record, empties the store and forgets the names, so "items" would
  // have to be registered again.
  Device::applicationVersion = "1.1.6";
  run("R:Initialize()");
  EXPECT_EQ(events().size(), 1u);
  EXPECT_EQ(settings().getText(key), "");
  run("R:OnRecordUsed('items', 1)");
  log.expect("!!! OnRecordUsed not found: items");

  // Broken text is logged, and it stays as it is even after a save.
  settings().set(key, "{");
  run("R:Initialize() R:RegisterRecord('items', 5) R:SaveCommonRecordUsage()");
  log.expect("Exception: JsonError");
  EXPECT_EQ(settings().getText(key), "{");
}

}  // namespace
}  // namespace kvrn
