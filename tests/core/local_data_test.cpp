/*
 * Checks how the player's local data is kept as one JSON text under a single settings key. Changes
 * made through the setters mark the data, and the next Update writes it; load reads the text back
 * and falls back to defaults. The tests compare the stored text itself, because texts saved
 * earlier have to remain readable.
 */
#include "core/local_data.h"

#include <gtest/gtest.h>

#include "engine/base/folders.h"
#include "engine/base/json.h"
#include "engine/base/settings.h"
#include "support/test_clock.h"
#include "support/test_data.h"

namespace kvrn {
namespace {

struct LocalDataTest : testing::Test {
  // A temporary folder keeps the settings of a test apart from the real ones.
  LocalDataTest() { folders.persistentData = temporaryFolder(); }
  std::string stored() { return settings().getText("UserLocalData"); }
  void store(const std::string& text) { settings().set("UserLocalData", text); }
  TestClock clock;
};

TEST_F(LocalDataTest, IsSavedOnceAFrameWhenItHasChanged) {
  auto data = LocalData::load();
  // True is the default, so this set changes nothing, and the plain assignment to the field below
  // goes unnoticed. Update therefore has no reason to save. The assigned 2 is written later, along
  // with the first change that a setter reports.
  data->set(&LocalData::m_SoundOn, true);
  data->m_FunGameGuidanceNum = 2;
  data->Update();
  EXPECT_EQ(stored(), "");

  data->set(&LocalData::m_SoundOn, false);
  data->SetBulletinMD5(2, "abc");
  EXPECT_EQ(stored(), "");
  data->Update();
  auto again = LocalData::load();
  EXPECT_FALSE(again->m_SoundOn);
  EXPECT_EQ(again->m_FunGameGuidanceNum, 2);
  EXPECT_EQ(again->GetBulletinMD5(2), "abc");
  EXPECT_EQ(again->GetBulletinMD5(3), "");
  // Emptying the text shows whether Update writes: freshly loaded data counts as unchanged.
  store("");
  again->Update();
  EXPECT_EQ(stored(), "");
}

// Stored texts of other versions have this form.
TEST_F(LocalDataTest, HasAFixedForm) {
  time_zone::set("Asia/Shanghai");
  auto data = make<LocalData>();
  data->m_BulletinMD5Map = {{7, "x"}};
  data->m_FirstEnterGame = false;
  // Half a second appears as ".5". Noon UTC on the test clock is 20:00 in Shanghai, so the offset
  // +08:00 is stored too, while an unset time has none.
  data->m_LastUpdateGuideBuyTime = DateTime::localNow() + std::chrono::milliseconds(500);
  data->Save();
  std::string text = stored();
  EXPECT_TRUE(text.starts_with("{\n  \"m_BGMusicOn\": true,\n  \"m_SoundOn\": true,")) << text;
  EXPECT_TRUE(
      text.ends_with("\"m_bHasPopVoiceDontAskTips\": false,\n  \"FirstEnterGame\": false\n}"))
      << text;
  Json json = parseJson(text);
  EXPECT_EQ(json.size(), 32u);
  EXPECT_EQ(json["m_BulletinMD5Map"], Json({{"7", "x"}}));
  EXPECT_EQ(json["m_LastUpdateFunGameGuidanceTime"], "0001-01-01T00:00:00");
  EXPECT_EQ(json["m_LastUpdateGuideBuyTime"], "2024-03-01T20:00:00.5+08:00");
}

TEST_F(LocalDataTest, ReadsWhatItCan) {
  // Unknown keys are ignored and absent ones keep their defaults, here 3.
  store(
      R"({"m_SoundOn": false, "m_Removed": 1, "m_LastUpdateGuideBuyTime": "0001-01-01T00:00:00"})");
  auto data = LocalData::load();
  EXPECT_FALSE(data->m_SoundOn);
  EXPECT_EQ(data->m_FunGameGuidanceNum, 3);
  EXPECT_TRUE(data->m_LastUpdateGuideBuyTime.unset());

  // One value of the wrong type discards the whole text: m_SoundOn stays true although the last
  // text says false. Update must leave the damaged text in place, since loading it is no change.
  for (const char* damaged :
       {"not JSON", "[1]", "null", R"({"m_SoundOn": false, "m_YearAge": []})"}) {
    store(damaged);
    data = LocalData::load();
    EXPECT_TRUE(data->m_SoundOn) << damaged;
    data->Update();
    EXPECT_EQ(stored(), damaged);
  }
}

TEST_F(LocalDataTest, TakesTheDevicesLanguageOnce) {
  // The device's language fills an empty choice; a later call must not overwrite the "FR" that was
  // picked since.
  auto data = make<LocalData>();
  data->LoadDefaultValue();
  EXPECT_EQ(data->m_Language, "EN");
  data->m_Language = "FR";
  data->LoadDefaultValue();
  EXPECT_EQ(data->m_Language, "FR");
}

}  // namespace
}  // namespace kvrn
