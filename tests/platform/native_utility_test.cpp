#include "platform/native_utility.h"

#include "app/app_client.h"
#include "core/helpers/utilities.h"
#include "engine/base/files.h"
#include "engine/device/device.h"
#include "phone_fixture.h"
#include "platform/android_utility.h"
#include "platform/platform_start.h"

namespace kvrn {
namespace {

struct NativeUtilityTest : PhoneTest {
  NativeUtilityTest() {
    run("N = NativeUtility");
    startPhone();
    clock.step(0.1);
    calls();
    log.take();
  }
};

TEST_F(NativeUtilityTest, AnswersSomethingNeutralWhenTheDeviceFails) {
  javaStandIn().removeClass(kUtility);
  javaStandIn().removeClass("DeviceInfoUtil");
  javaStandIn().removeClass("android.os.Build$VERSION");
  const std::pair<const char*, const char*> cases[] = {
      {"return N.GetCopyFilesProgress()", "-1"},
      {"return N.GetNetworkInfo()", "0"},
      {"return N.GetDetailNetworkInfo()", "0"},
      {"return N.GetFreeDiskSpace()", "0"},
      {"return N.GetCarrierName()", ""},
      {"return N.LoadOrvoTokenFromLocal()", ""},
      {"return N.GetCpuModel() == nil", "True"},
      {"N.CopyTextToClipboard('x') return N.GetAbosolutePath()", ""},
  };
  for (auto& [text, result] : cases) {
    EXPECT_EQ(run(text), result) << text;
    log.expect("JavaError");
    log.take();
  }
  EXPECT_THROW(AndroidUtility::readFreeDiskSpace(), JavaError);
}

TEST_F(NativeUtilityTest, AsksTheDevice) {
  const std::pair<const char*, const char*> cases[] = {
      {"return N.GetOSType() + N.GetNetworkInfo()", "3"},
      {"return N.GetSystemTime()", "12:00"},
      {"return N.Convert2IPV6('10.0.0.1')", "::ffff:10.0.0.1"},
      {"return N.Convert2IPV6('::1')", "::1"},
      {"return N.Convert2IPV6('example.com')", "example.com"},
      {"return N.IsAppInstalled('x', 'com.vorlakjv.zolo')", "True"},
      {"return N.IsAppInstalled('x', 'com.other')", "False"},
      {"return N.IsSupportODR() or N.DetectDeviceWithNotch()", "False"},
      {"N.SaveBirthdayToLocal('2001-02-03') return CAppClient.LoadBirthdayFromLocal()",
       "2001-02-03"},
  };
  for (auto& [text, result] : cases) EXPECT_EQ(run(text), result) << text;
  Device::ownSafeArea = Rect{50, 0, 100, 100};
  EXPECT_EQ(run("return N.DetectDeviceWithNotch()"), "True");
  calls();
  run("N.StartCopyFileProcess({'a'}, {'/b'})");
  EXPECT_EQ(calls().back(), "Utility.StartCopyProcess([a], [/b], false, 1, 1)");

  // Android 11 and later don't tell.
  EXPECT_EQ(run("return N.GetDetailNetworkInfo()"), "0");
  EXPECT_EQ(calls(), Texts{"android.os.Build$VERSION.SDK_INT"});
  javaStandIn().answer("android.os.Build$VERSION", "SDK_INT", 29);
  javaStandIn().answer(kUtility, "GetDetailNetworkInfo", 4);
  EXPECT_EQ(run("return N.GetDetailNetworkInfo()"), "4");
}

TEST_F(NativeUtilityTest, OpensStoresAndApplications) {
  run(R"(
    N.TryJump2AppStore("https://store.example.com")
    N.Jump2AppStoreOverSea()
    N.OpenAppSchemaUrl("https://a.example.com", "ios://a", "a://b", "com.other")
    N.OpenAppSchemaUrl("https://a.example.com", "ios://a", "a://b", "com.vorlakjv.zolo"))");
  Texts opened;
  for (auto& call : calls()) {
    if (call.starts_with("open ")) opened.push_back(call.substr(5));
  }
  EXPECT_EQ(opened, (Texts{"https://store.example.com", "market://details?id=com.vorlakjv.zolo",
                           "https://a.example.com", "a://b"}));
}

// The device's identity outlives the application in a file that others can write.
TEST_F(NativeUtilityTest, KeepsAnIdentityInTheSharedStorage) {
  std::string answer;
  auto load = [&] {
    answer = "";
    NativeUtility::LoadUUIDFromExternal(
        [&](bool found, const std::string& uuid) { answer = (found ? "found " : "new ") + uuid; });
    clock.step(0.1);
    return answer;
  };
  std::string own = Utilities::GetAppTimeUUID();
  EXPECT_EQ(load(), "new " + own);
  EXPECT_EQ(load(), "found " + own);

  bool saved = false;
  NativeUtility::SaveUUIDToExternal("u-1", [&](bool ok) { saved = ok; });
  EXPECT_TRUE(saved);
  std::string path = AndroidUtility::GetExternalUUIDPath();
  EXPECT_EQ(readText(path), "u-1");
  EXPECT_EQ(load(), "found u-1");
  EXPECT_EQ(NativeUtility::LoadUUIDFromLocal(), "u-1");

  for (std::string wrong : {std::string(129, 'a'), std::string("a b"), std::string("a\"b"),
                            std::string("a\\b"), std::string("a\n"), std::string("é")}) {
    replaceFile(path, wrong);
    EXPECT_EQ(load(), "found u-1") << wrong;
  }
  replaceFile(path, std::string(128, 'a'));
  EXPECT_EQ(load(), "found " + std::string(128, 'a'));

  // Without the permission for it.
  run("hub.Android_FuncGetPermissionLanguage = function(code) return 'for ' .. code end");
  openPermissions = {{8, false}};
  replaceFile(path, "u-2");
  EXPECT_EQ(load(), "found " + std::string(128, 'a'));
  saved = true;
  NativeUtility::SaveUUIDToExternal("u-3", [&](bool ok) { saved = ok; });
  clock.step(0.1);
  EXPECT_FALSE(saved);
  EXPECT_EQ(readText(path), "u-2");
  openPermissions = {{8, true}};
  EXPECT_EQ(load(), "found u-2");
}

}  // namespace
}  // namespace kvrn
