/*
 * Covers the Utilities helpers for texts, numbers, time, files, network names, the device and
 * updates, mostly through Lua, where the fixture makes them known as U. Many helpers answer a
 * default on bad input and log the reason, so a test first compares the results and then takes the
 * messages from the log. The clock, folders, device language and host names are set by the tests,
 * which keeps the results independent of the machine. Some helpers keep state between calls, and
 * there the order of the cases matters.
 */
#include "core/helpers/utilities.h"

#include "core/local_data.h"
#include "core/records.h"
#include "core/script/lua_library.h"
#include "engine/base/files.h"
#include "engine/base/folders.h"
#include "engine/base/settings.h"
#include "engine/device/device.h"
#include "engine/device/java_stand_in.h"
#include "engine/scene/scene_object.h"
#include "engine/script/script_fixture.h"
#include "engine/web/host_names.h"
#include "launch/patch/patch_mgr.h"
#include "support/test_clock.h"
#include "support/test_data.h"

namespace kvrn {
namespace {

struct UtilitiesTest : ScriptTest {
  UtilitiesTest() { run("U = Utilities"); }
  void expect(std::initializer_list<std::pair<const char*, const char*>> cases) {
    for (auto& [expressions, results] : cases) EXPECT_EQ(text(expressions), results) << expressions;
  }

  TestClock clock;
};

TEST_F(UtilitiesTest, Texts) {
  // Empty input tells the encoders apart: ToBase64String gives an empty text, Base64Encode gives
  // nil. A byte order mark at the start of unpacked text is dropped. The forty letters without a b
  // would cost a matcher that backtracks through the nested repeats about 2^40 steps. U+FEFC is
  // the last character of its block to count as Arabic.
  expect({
      {"U.ToBase64String('é'), U.FromBase64String('w6k='), U.FromBase64String('/w==')", "w6k= é �"},
      {"U.ToBase64String('') == '', U.Base64Encode(''), U.Base64Decode(nil)", "true nil nil"},
      {"U.Base64Encode('é'), U.Base64Decode('w6k=')", "w6k= é"},

      {"U.ZipUnCompressStringToString(U.CompressGZip('Zürich'))", "Zürich"},
      {"U.ZipUnCompressStringToString(U.CompressGZip('\\u{FEFF}x'))", "x"},
      {"U.ZipUnCompressStringToString('?')", "invalid_argument: not a Base64 text"},
      {"U.ZipUnCompressBytesToString('\\x78\\x9c\\x3b\\xbc\\x12\\0\\x02\\x31\\x01\\x6d')", "é"},

      {"U.UrlPathEncode('a b/é?x=1'), U.UrlPathEncode(nil)", "a%20b/%c3%a9?x=1 nil"},
      {"U.RegexReplaceString('a1b22', '(\\\\d+)', '<$1>')", "a<1>b<22>"},
      {"U.RegexReplaceString(('a'):rep(40), '(a+)+b', '') == ('a'):rep(40)", "true"},
      {"U.ReplaceString('a.b.c', '.', '--')", "a--b--c"},
      {"U.ReplaceSpaceWithInvisible('a b c')", "a\u00A0b\u00A0c"},
      {"U.IsArabic('abc م'), U.IsArabic('\\u{FEFC}'), U.IsArabic('\\u{FEFD} é')",
       "true true false"},
  });
  // These calls answer a default and log one message each, unlike the ones in the next test, which
  // raise.
  expect({{"U.Base64Decode('x')", "nil"},
          {"U.ZipUnCompressBytesToString('x') == ''", "true"},
          {"U.IsArabic(nil)", "false"}});
  log.expect("Error: not a Base64 text");
  log.expect("Error: Zip Uncompress Fail: ");
  log.expect("Error: IsArabic");
}

TEST_F(UtilitiesTest, RaisesWhatCallersMustKnow) {
  for (const char* call :
       {"FromBase64String('x')", "ToBase64String(nil)", "RegexReplaceString('a', '(', '')",
        "SafeParseFloat('x')", "SafeParseDouble('(1)')"}) {
    // The helper answers "no error" when a call passes, so any other text means that it raised.
    EXPECT_NE(error("U." + std::string(call)), "no error") << call;
  }
  // Empties the log, since the wording of the messages does not matter here.
  log.take();
}

TEST_F(UtilitiesTest, ScramblesAsTheInterpretersLibraryReads) {
  run("scrambled = U.tolua_ddfile('a\\0 longer text')");
  Bytes bytes = ByteView(env->global("scrambled").text()).copy();
  // The text holds a zero byte, so its length of 14 must be given; a view of the bare literal
  // would end after the "a".
  EXPECT_NE(bytes, ByteView(std::string_view("a\0 longer text", 14)).copy());
  // Works on the bytes in place and undoes what the Lua call did.
  tolua_ddfile(bytes, bytes.size());
  EXPECT_EQ(ByteView(bytes).text(), std::string_view("a\0 longer text", 14));
}

TEST_F(UtilitiesTest, HashesAndIdentifiers) {
  // The emoji becomes two question marks because it takes two UTF-16 units. A null text hashes to
  // -1 and is logged. GetNewGUID differs from call to call, while GetAppTimeUUID repeats the one
  // kept in the settings. A range of 0 or less gives 0.
  expect({
      {"U.GetStringMD5('é')", "d1457b72c3fb323a2671125aef3eab5d"},   // of "?"
      {"U.GetStringMD5('a😀')", "dd59fecedd4c2bf8682c6cc05f051f53"},  // of "a??"
      {"U.GetHMAC_SHA256('key', 'The quick brown fox jumps over the lazy dog')",
       "f7bc83f430538424b13298e6aa6fb143ef4d59a14946175997479dbc2d1a3cd8"},
      {"U.GetStringHash(''), U.GetStringHash('a'), U.GetStringHash('abc'), U.GetStringHash(nil)",
       "757602046 -842352707 -320589142 -1"},
      {"#U.GetNewGUID(), U.GetNewGUID() == U.GetNewGUID()", "36 false"},
      {"U.GetAppTimeUUID() == U.GetAppTimeUUID(), #U.GetAppTimeUUID()", "true 32"},
      {"U.GetUniformRandomRange(0), U.GetUniformRandomRange(-5), U.GetUniformRandomRange(1)",
       "0 0 0"},
  });
  EXPECT_EQ(settings().getText("KEY_CLIENT_APP_TIME_UUID"), Utilities::GetAppTimeUUID());
  log.expect("Error: GetStringHash");

  // The smallest hash has no absolute value.
  run("hotfix(U, 'GetStringHash', function() return -2147483648 end)");
  // GetUniformRandomRange takes the remainder of the hash without its sign: 2147483648 divided by
  // 10 leaves 8, which stays within the range.
  EXPECT_EQ(Utilities::GetUniformRandomRange(10), 8);
}

TEST_F(UtilitiesTest, Numbers) {
  // TryParseInt allows spaces around the number but gives 0 for trailing letters and for
  // 2147483648, one above the largest int. The unsigned helpers read -1 as 2^64 - 1. The float
  // parsers take thousands separators and a minus at the end, but no exponent. The comparisons
  // allow a small difference, so 0.9999999 and 1 count as equal.
  expect({
      {"U.TryParseInt(' -12 '), U.TryParseInt('12x'), U.TryParseInt('2147483648')", "-12 0 0"},
      {"U.LongNum2Str(-1), U.ULongToDouble(-1)", "18446744073709551615 1.844674407371e+19"},
      {"U.SafeTryParseFloat('1,234.5')", "true 1234.5"},
      {"U.SafeTryParseFloat('1e3')", "false 0"},
      {"U.SafeTryParseDouble(' 0.1- ')", "true -0.1"},
      {"U.SafeParseFloat('+.5'), U.SafeParseDouble('2.25')", "0.5 2.25"},
      {"U.NumberGreat(1, 0.9999999), U.NumberGreatOrEqual(0.9999999, 1)", "false true"},
      {"U.NumberLess(0.9999999, 1), U.NumberLessOrEqual(1, 0.9999999)", "false true"},
      {"U.NumberEqual(0, 1e-44), U.NumberGreat(2, 1), U.NumberLess(1, 2)", "true true true"},
  });
  // Refusing a text such as '1e3' is an ordinary answer and logs nothing.
  EXPECT_EQ(log.take(), std::vector<std::string>{});

  // Empty and null texts count as parsed and give 0, yet each call logs a message with its own
  // name.
  expect({{"U.SafeTryParseFloat('')", "true 0"},
          {"U.SafeTryParseDouble(nil)", "true 0"},
          {"U.SafeParseFloat(''), U.SafeParseDouble('')", "0 0"}});
  for (const char* name :
       {"SafeTryParseFloat", "SafeTryParseDouble", "SafeParseFloat", "SafeParseDouble"}) {
    log.expect("Error: !!! " + std::string(name) + " str == null");
  }
}

TEST_F(UtilitiesTest, Clock) {
  // The last field counts units of 100 nanoseconds, so this is 0.9999999 seconds. The milliseconds
  // are cut to 999, and the seconds do not move on to the next one.
  clock.setWallClock(DateTime({2024, 7, 1, 12, 0, 0, 9'999'999}, DateKind::Utc));
  time_zone::set("America/New_York");
  expect({{"U.GetClientUTCTimeMillisecond()", "1719835200999"},
          {"U.GetClientUTCTimeSecond()", "1719835200"},
          {"U.GetMailOccurredTimeDesc()", "07/01/2024 08:00:00 UTC+-05:00:00"}});
}

TEST_F(UtilitiesTest, Checks) {
  EXPECT_FALSE(Utilities::IsNull("x") || Utilities::IsNullObj("x"));
  EXPECT_TRUE(Utilities::IsNull(""));
  EXPECT_TRUE(Utilities::IsNullObj(nullptr));
  // With the switch off both checks answer false for anything and log nothing. That is why the log
  // at the end holds one assertion for each, from the calls before.
  run("U.EnableNullCheck = false");
  EXPECT_FALSE(Utilities::IsNull("") || Utilities::IsNullObj(nullptr));

  for (const Value& value :
       {Value(), Value(0), Value(0.0), Value(false), Value(Vec3(0)), Value(DateTime()),
        toValue(typeOf<Rect>(), AnyPlace(typeOf<Rect>()).get())}) {
    EXPECT_TRUE(Utilities::IsNullOrDefault(value)) << value.toText();
  }
  // An empty text and an empty list count as set, unlike a zero, false or a zero vector.
  for (const Value& value : {Value(1), Value(true), Value(""), Value(Value::List())}) {
    EXPECT_FALSE(Utilities::IsNullOrDefault(value)) << value.toText();
  }

  auto* object = SceneObject::create("Main");
  Utilities::CheckMultipleInst(object);
  destroyNow(object);
  // An empty Ref is passed over in silence; just the live object above is reported, with its name
  // and type.
  Utilities::CheckMultipleInst(Ref<SceneObject>());
  EXPECT_EQ(log.take(),
            (std::vector<std::string>{
                "Error: Assert str IsNull failed", "Error: Assert obj IsNull failed",
                "Error: Multiple Instance Main type: SceneObject found, Please Check"}));
}

TEST_F(UtilitiesTest, ContentPackageOfABundle) {
  // The order of the rows matters, as they share what the helper has learned. "dlc_a/other/y"
  // gives an empty text until "dlc_a/assets/x.bundle" has made dlc_a known, and then gives dlc_a.
  // A path that begins with the assets folder has no identifier before it, and a bare "dlc_a"
  // without a slash gives none either.
  const std::vector<std::pair<std::optional<std::string>, std::optional<std::string>>> cases = {
      {std::nullopt, std::nullopt},
      {"", std::nullopt},
      {"assets/x/assets/y", ""},
      {"dlc_a/other/y", ""},  // not known yet
      {"dlc_a/assets/x.bundle", "dlc_a"},
      {"dlc_a/other/y", "dlc_a"},
      {"dlc_ab/assets/z", "dlc_ab"},
      {"dlc_a", ""},
      {"/assets/x", ""},
  };
  for (auto& [path, identifier] : cases) {
    EXPECT_EQ(Utilities::GetDLCIdentifierByABPath(path), identifier) << path.value_or("none");
  }
}

TEST_F(UtilitiesTest, KeepsTheServersToLogInAt) {
  // The second call repeats the address and port of the first and is not added, so two entries
  // remain. They are counted from 0, which puts port 81 at index 1.
  run(R"(
    U.TryAddDefaultIPPort('10.0.0.1', '80')
    U.TryAddDefaultIPPort('10.0.0.1', '80')
    U.TryAddDefaultIPPort('10.0.0.1', '81'))");
  expect({
      {"U.LoginListCount, U.GetLoginListCount()", "2 2"},
      {"U.GetIPPort(1).ip, U.GetIPPort(1).port, U.GetIPPort(2)", "10.0.0.1 81 nil"},
      {"U.IsLoginListContains('10.0.0.1', 81), U.IsLoginListContains('10.0.0.1', 82)",
       "true false"},
      {"pcall(U.TryAddDefaultIPPort, '10.0.0.1', 'x') == false", "true"},
      {"U.IsServerGroupIdValid('7'), U.IsServerGroupIdValid('')", "true false"},
      {"U.IsServerGroupIdValid(nil), U.IsServerGroupIdValid('Development ServerGroupId')",
       "false false"},
  });
  // The bad port is logged although pcall caught the error. An index past the end answers nil in
  // silence, so nothing else is left in the log.
  log.expect("is no port");
  EXPECT_TRUE(log.take().empty());
  // A negative index also gives nil, but logs an error.
  expect({{"U.GetIPPort(-1)", "nil"}});
  log.expect("Error: GetIPPort");
  run("U.ClearLoginList() U.ServerIP = 'a' U.ServerPort = 5");
  expect({{"U.LoginListCount, U.ServerIP, U.ServerPort", "0 a 5"}});
}

TEST_F(UtilitiesTest, AsksTheNetwork) {
  // Planted names are answered without a real lookup. A single address comes back bare, while
  // several are each followed by a comma, and a name without addresses gives "None" and a log
  // entry.
  plantName("one.test", {"192.0.2.1"});
  plantName("two.test", {"192.0.2.1", "2001:db8::1"});
  plantName("none.test", {});
  expect({
      {"U.IsIPValid('192.0.2.1'), U.IsIPValid('::1'), U.IsIPValid('one.test')", "true true false"},
      {"U.GetUsedIP('192.0.2.1', 80, 2), U.GetUsedIP('192.0.2.1', 80, 3)",
       "192.0.2.1 ::ffff:192.0.2.1"},
      {"U.GetHostAddressesV4('one.test'), U.GetHostAddressesV4('two.test')",
       "192.0.2.1 192.0.2.1,2001:db8::1,"},
      {"U.GetHostAddressesV6('192.0.2.1'), U.GetHostAddressesV4('none.test')",
       "::ffff:192.0.2.1 None"},
  });
  log.expect("Error: ");
}

TEST_F(UtilitiesTest, FindsFiles) {
  folders.temporaryCache = temporaryFolder();
  // GetRemovePathSuffix keeps what follows the first dot, even when that dot is in a folder name:
  // 'a.b/c' gives "b/c". Without a dot it gives an empty text.
  expect({
      {"U.GetRemovePathSuffix('icon.png'), U.GetRemovePathSuffix('a.b/c')", "png b/c"},
      {"U.GetRemovePathSuffix('abc') == '', U.GetRemovePathSuffix(nil) == ''", "true true"},
      {"U.GetLocalIconPath(nil), U.GetLocalIconPath('') == ''", "nil true"},
  });
  const std::string url = "https://example.com/a.png";
  const std::string kept = Utilities::GetLocalIconPath(url).value();
  EXPECT_TRUE(kept.starts_with(folders.temporaryCache + "/cache_other_texture/")) << kept;
  Utilities::CreateFilePathDirectoryIfNotExist(kept);
  replaceFile(kept, "picture");
  // With false the helper just names the place of the copy; with true it also makes the copy from
  // the kept picture.
  EXPECT_EQ(Utilities::GetPlayerHeadLocalIconPath(url, false), kept + ".png");
  EXPECT_FALSE(fileExists(kept + ".png"));
  Utilities::GetPlayerHeadLocalIconPath(url, true);
  EXPECT_EQ(readText(kept + ".png"), "picture");

  // The kept path is a file, so no folder can be made below it. Both helpers log this and do not
  // throw.
  Utilities::SafeCreateDirectory(kept + "/folder/file");
  log.expect("Error: ");
  Utilities::CreateFilePathDirectoryIfNotExist(kept + "/folder/file");
  log.expect("Exception: ");
  // Makes the Java call fail. GetABBExtractPath catches that, logs it and answers nothing, while
  // CallStatic lets the JavaError through to its caller.
  javaStandIn().fail("com.halcyra.tools.Utility", "GetInternalPath", "no storage");
  EXPECT_EQ(Utilities::GetABBExtractPath(), std::nullopt);
  log.expect("no storage");
  EXPECT_THROW(Utilities::CallStatic("com.halcyra.tools.Utility", "GetInternalPath", {}),
               JavaError);
}

TEST_F(UtilitiesTest, KnowsTheLanguageOfTheDevice) {
  // Belarusian uses the Russian texts and counts as supported. Thai falls back to EN, so the code
  // alone does not tell whether the language is supported.
  for (auto& [language, code, known] : {std::tuple(Language::Belarusian, "RU", true),
                                        {Language::ChineseTraditional, "ZH_T", true},
                                        {Language::English, "EN", true},
                                        {Language::Thai, "EN", false}}) {
    Device::language = language;
    EXPECT_EQ(Utilities::GetSystemLanguage(), code);
    EXPECT_EQ(Utilities::IsSystemLanguageSupport(), known) << code;
  }
}

TEST_F(UtilitiesTest, KnowsWhenToUpdate) {
  // The first number of a version decides and the second counts only when the first are equal, so
  // 5.9 is older than 6.0. Equal or newer versions need nothing.
  expect({
      {"U.NeedReInstall(1, 2), U.NeedReInstall(2, 2)", "true false"},
      {"U.NeedHotfix(5, 3, 5, 4), U.NeedHotfix(5, 4, 5, 4)", "true false"},
      {"U.NeedHotfix(5, 9, 6, 0), U.NeedHotfix(6, 0, 5, 9)", "true false"},
  });

  PatchMgr& patches = *PatchMgr::Inst();
  patches.m_LocalData = make<LocalData>();
  patches.SetLanguageDictionary({{"EN",
                                  {{"LAUNCH_PATCH_NEED_DOWNLOAD_KB", "{0} KB"},
                                   {"LAUNCH_PATCH_NEED_DOWNLOAD_MB", "{0} MB"},
                                   {"LAUNCH_NO_WIFI_DOWNLOAD_TIP", "{0} MB without Wi-Fi"}}}});
  // Both limits belong to the smaller side: 1'048'576 bytes still show as 1024.0 KB, and one byte
  // more as 1.0 MB. Likewise 20 * 1'048'576 bytes give the plain message, and the next byte brings
  // the one about Wi-Fi.
  for (auto& [size, message] : {std::pair(1'048'576, "1024.0 KB"),
                                {1'048'577, "1.0 MB"},
                                {20'971'520, "20.0 MB"},
                                {20'971'521, "20.0 MB without Wi-Fi"}}) {
    EXPECT_EQ(Utilities::GetDownloadMessage(size), message);
  }
}

TEST_F(UtilitiesTest, OrdersOfLists) {
  // Each call passes a fresh table for NextPermutation to fill, so an order left from the call
  // before can't show up in the text.
  run("function nextOrder() t = {} return U.NextPermutation(t), table.concat(t) end");
  // This makes 123 the current order, so the first one asked for is 132. After 321 the answer
  // stays false and the table stays empty.
  run("U.InitializePermutation(3)");
  for (const char* order : {"132", "213", "231", "312", "321"}) {
    EXPECT_EQ(text("nextOrder()"), "true " + std::string(order));
  }
  EXPECT_EQ(text("nextOrder()"), "false ");
  EXPECT_EQ(text("nextOrder()"), "false ");

  std::map<std::vector<int>, int> orders;
  // Six orders share 600 shuffles, about 100 each with a standard deviation near 9, so a fair
  // shuffle practically never falls to 50.
  for (int i = 0; i < 600; ++i) {
    std::vector<int> list{1, 2, 3};
    Utilities::Shuffle<int>(list);
    ++orders[list];
  }
  EXPECT_EQ(orders.size(), 6u);
  for (auto& [order, count] : orders) EXPECT_GT(count, 50);
}

TEST_F(UtilitiesTest, EveryMethodCanBeReplaced) {
  run("hotfix(U, 'GetStringMD5', function(text) return 'md5 of ' .. #text end)");
  // The replacement shows that GetSafeUUID passes a text of 49 bytes through GetStringMD5.
  EXPECT_EQ(Utilities::GetSafeUUID(), "md5 of 49");
  // A nil replacement brings the built-in method back, whose hash has 32 digits. A table can't
  // become a number, so GetStringHash throws.
  run("hotfix(U, 'GetStringMD5', nil) hotfix(U, 'GetStringHash', function() return {} end)");
  EXPECT_EQ(Utilities::GetSafeUUID().size(), 32u);
  EXPECT_THROW(Utilities::GetStringHash("a"), WrongValue);

  // A replacement that answers nothing leaves the list alone.
  run("hotfix(U, 'Shuffle', function(list) end)");
  Value::List list{1, 2};
  Utilities::Shuffle<Value>(list);
  EXPECT_EQ(list, (Value::List{1, 2}));
}

}  // namespace
}  // namespace kvrn
