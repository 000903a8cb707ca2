#include "platform/stand_in/java_answers.h"

#include <gmock/gmock.h>
#include <sys/stat.h>

#include "engine/base/files.h"
#include "engine/base/folders.h"
#include "engine/device/device.h"
#include "engine/scene/scene_object.h"
#include "platform/stand_in/copy_service.h"
#include "support/captured_log.h"
#include "support/phone_record.h"
#include "support/test_clock.h"
#include "support/test_data.h"

using namespace engine;

namespace kvrn {
namespace {

class JavaAnswersTest : public testing::Test {
 protected:
  JavaAnswersTest() {
    folders.persistentData = temporaryFolder();
    folders.streamingAssets = temporaryFolder();
    answerJavaCalls();
    javaStandIn().strict = true;
  }

  // Starts a copy and steps the clock until it ends, well (progress of 1 or more) or badly (below
  // 0). Returns the progress seen right after the start, which tells whether a result of the copy
  // before was still showing.
  float copy(std::vector<std::string> sources, std::vector<std::string> targets) {
    utility.callStatic("StartCopyProcess", {sources, targets, false, 1, 1});
    // Must be read before any frame passes, or the copy may already be over.
    float first = utility.callStatic<float>("GetCopyFilesProgress");
    EXPECT_TRUE(clock.stepUntil([&] {
      float progress = utility.callStatic<float>("GetCopyFilesProgress");
      return progress < 0 || progress >= 1;
    }));
    return first;
  }

  TestClock clock;
  CapturedLog log;
  JavaClass utility{"com.halcyra.tools.Utility"};
};

TEST_F(JavaAnswersTest, CopiesTwiceInARow) {
  std::string target = folders.persistentData + "/copied";
  replaceFile(folders.streamingAssets + "/list", "a");
  // 20 << 20 bytes are 20 MiB, enough for the copy to be still under way when its progress is
  // first read.
  replaceFile(folders.streamingAssets + "/much", std::string(20 << 20, 'x'));
  copy({"list"}, {target});
  EXPECT_EQ(utility.callStatic<float>("GetCopyFilesProgress"), 1);
  // The copy before ended at 1. The new one must not begin with that old value, or a caller would
  // take it for finished at once.
  EXPECT_LT(copy({"much", "list"}, {target + "1", target + "2"}), 1);
  EXPECT_EQ(utility.callStatic<float>("GetCopyFilesProgress"), 1);
  EXPECT_EQ(fileSize(target + "1"), 20u << 20);
  EXPECT_EQ(readText(target + "2"), "a");

  // A missing source ends the copy with a negative progress, and the error text names the source.
  copy({"missing"}, {target});
  EXPECT_LT(utility.callStatic<float>("GetCopyFilesProgress"), 0);
  EXPECT_THAT(utility.callStatic<std::string>("GetCopyFilesErrorInfo"),
              testing::HasSubstr("missing"));
  copyService().failNext("the disk is full");
  copy({"list"}, {target});
  EXPECT_EQ(utility.callStatic<std::string>("GetCopyFilesErrorInfo"), "the disk is full");
  // A copy that succeeds also clears the error of the one before.
  copy({"list"}, {target});
  EXPECT_EQ(utility.callStatic<std::string>("GetCopyFilesErrorInfo"), "");
}

TEST_F(JavaAnswersTest, KeepsValuesAndHidesSecrets) {
  // Values that were never saved read as empty texts, not as errors.
  EXPECT_EQ(utility.callStatic<std::string>("LoadUUIDFromLocal"), "");
  EXPECT_EQ(utility.callStatic<std::string>("LoadOrvoTokenFromLocal"), "");
  // The password has a letter outside ASCII, so the way to the file and back must keep its bytes.
  std::string secrets[] = {"token-1234", "token-5678", "Pässword"};
  utility.callStatic("SaveUUIDToLocal", {"uuid-1"});
  utility.callStatic("SaveAppOpenRecord", {"open"});
  utility.callStatic("SaveOrvoTokenToLocal", {secrets[0]});
  utility.callStatic("SaveFBTokenToLocal", {secrets[1]});
  utility.callStatic("SaveLastOrvoAccountPwdToLocal", {secrets[2]});

  answerJavaCalls();  // as after a restart
  EXPECT_EQ(utility.callStatic<std::string>("LoadUUIDFromLocal"), "uuid-1");
  EXPECT_EQ(utility.callStatic<std::string>("LoadAppOpenRecord"), "open");
  EXPECT_EQ(utility.callStatic<std::string>("LoadOrvoTokenFromLocal"), secrets[0]);
  EXPECT_EQ(utility.callStatic<std::string>("LoadFBTokenFromLocal"), secrets[1]);
  EXPECT_EQ(utility.callStatic<std::string>("LoadLastOrvoAccountPwdFromLocal"), secrets[2]);

  // Gathers the log and the content of each file in the persistent folder, to search them in one
  // go.
  std::string everything;
  for (auto& line : log.take()) everything += line;
  for (auto& file : listFiles(folders.persistentData, true)) {
    everything += readText(file);
    struct stat status;
    stat(file.c_str(), &status);
    // Read and write for the owner and nothing for others, in files with plain values too.
    EXPECT_EQ(status.st_mode & 0777, 0600u) << file;
  }
  // Shows that the gathered text really has the saved values in it. Without this, the search for
  // secrets below would also succeed on an empty text.
  EXPECT_THAT(everything, testing::HasSubstr("uuid-1"));
  for (auto& secret : secrets) EXPECT_THAT(everything, testing::Not(testing::HasSubstr(secret)));

  utility.callStatic("SaveOrvoTokenToLocal", {""});
  EXPECT_EQ(utility.callStatic<std::string>("LoadOrvoTokenFromLocal"), "");
}

// Receives the answers to permission requests. The request names an object, and the answer comes
// as a message to it, so both methods have to be registered in describe() to be found by name.
class Provider : public Component {
 public:
  static void describe(Class<Provider>& c) {
    c.name("Provider").base<Component>();
    c.method<&Provider::OnGranted>();
    c.method<&Provider::OnDenied>();
  }
  void OnGranted(const std::string& code) { heard += "granted " + code + " "; }
  void OnDenied(const std::string& code) { heard += "denied " + code + " "; }
  std::string heard;
};

TEST_F(JavaAnswersTest, AsksForOpenPermissions) {
  auto* provider = SceneObject::create("Provider")->add<Provider>();
  JavaClass java("com.halcyra.tools.PermissionProvider");
  EXPECT_TRUE(java.callStatic<bool>("HasPermission", {8}));
  // Maps each permission that is still open to the answer the player will give. Those not listed
  // count as granted, as the check above shows.
  openPermissions = {{8, true}, {1, false}};
  EXPECT_FALSE(java.callStatic<bool>("HasPermission", {8}));
  java.callStatic("RequestPermission", {8, "Provider"});
  java.callStatic("RequestPermission", {1, "Provider"});
  // The answers come with a later frame, in the order of the requests.
  clock.step(0.1);
  EXPECT_EQ(provider->heard, "granted 8 denied 1 ");
  EXPECT_TRUE(java.callStatic<bool>("HasPermission", {8}));
  EXPECT_FALSE(java.callStatic<bool>("HasPermission", {1}));
}

TEST_F(JavaAnswersTest, StartUpGetsItsAnswers) {
  EXPECT_EQ(utility.callStatic<int32_t>("GetNetworkInfo"), 1);
  EXPECT_GT(utility.callStatic<int64_t>("GetFreeDiskSpace"), 0);
  EXPECT_EQ(utility.callStatic<std::string>("GetNativeCountryCode"), "CN");
  utility.callStatic("CopyTextToClipboard", {"copied"});
  EXPECT_EQ(Device::clipboard(), "copied");
  EXPECT_EQ(JavaClass("android.os.Build$VERSION").staticField<int32_t>("SDK_INT"), 30);

  JavaObject sdk =
      JavaClass("com.halcyra.hxplexasdk.base.SdkM3d").callStatic<JavaObject>("getInst");
  EXPECT_NE(sdk.call<std::string>("getAppChannel"), "");
  EXPECT_FALSE(sdk.call<bool>("hasFeature", {"FEATURE_EXIT_VIEW"}));

  JavaObject activity = currentActivity();
  // Asks for the game's own package: that one is known, while another name throws, as Android does
  // for a package that isn't installed.
  std::string own = activity.call<std::string>("getPackageName");
  JavaObject packages = activity.call<JavaObject>("getPackageManager");
  EXPECT_EQ(packages.call<JavaObject>("getPackageInfo", {own, 0}).field<int32_t>("versionCode"), 1);
  EXPECT_THROW(packages.call<JavaObject>("getPackageInfo", {"com.other", 0}), JavaError);
}

}  // namespace
}  // namespace kvrn
