/*
 * Sends uploads to a scripted local server and checks what the callback hears, what the server was
 * asked and what the log says. Uploads start from script calls on H or from the C++ managers, and
 * both ways end in the script function note, whose words heard() returns. The fixture points the
 * end point at the local server before each test; a test that needs other keys sets them before it
 * uploads.
 */
#include "http_fixture.h"
#include "media/sound/voice_msg.h"
#include "net/http/amazon_s3_manager.h"
#include "net/http/http_helper.h"
#include "ui/manager/ui_manager.h"

namespace kvrn {
namespace {

struct UploadTest : HttpTest {
  UploadTest() {
    setKeys({{"AliyunDataUpload.EndPoint", server.address()},
             {"AliyunDataUpload.AccessKeyID", "id"},
             {"AliyunDataUpload.AccessKeySecret", "topsecret"}});
    D::SetLogLevel(D::ERROR);
  }
  // The path and the access that were asked for.
  std::string asked() {
    std::string texts;
    // Taking the requests also empties the server's list, so each call tells what came since the
    // one before.
    for (auto& request : server.take()) {
      // A request without the access header leaves two spaces between path and body, which is how
      // the first test sees that no access was asked for.
      texts += request.path + " " + request.headers["x-oss-object-acl"] + " " + request.body + "\n";
    }
    return texts;
  }
  // Hands the result to the script's note, so heard() reads C++ and script callbacks alike. The
  // key is pasted between single quotes, so it must hold neither a quote nor a backslash.
  OnUploaded noted() {
    return [](bool success, const std::string& key) {
      run("note(" + std::string(success ? "true" : "false") + ", '" + key + "')");
    };
  }
};

TEST_F(UploadTest, ScriptsSendPictures) {
  const std::string file = temporaryFolder() + "/a.png";
  replaceFile(file, "file");
  server.answer("PUT", "/bucket/pics/k.png", "");
  // One answer is enough for both uploads to this path, as the last one set stays in force.
  server.answer("PUT", "/bucket/k.png", "");
  run("H.UploadFBImage('k.png', '" + file + "', 'bucket', 'pics', note)");
  EXPECT_EQ(heard(), "true k.png ");
  // dGV4dA== is base64 for "text", so the body that arrives shows that the contents were decoded.
  // The empty folder adds no slash: the path is /bucket/k.png.
  run("H.UploadFBImageByBase64('k.png', 'dGV4dA==', 'bucket', '', note)");
  EXPECT_EQ(heard(), "true k.png ");
  run("H.UploadFBImageByBytes('k.png', 'bytes', 'bucket', '', note)");
  EXPECT_EQ(heard(), "true k.png ");
  EXPECT_EQ(asked(), "/bucket/pics/k.png  file\n/bucket/k.png  text\n/bucket/k.png  bytes\n");
  // Nothing was set up for this path, so the upload fails, and the callback still gets the key.
  run("H.UploadFBImageByBytes('other', 'bytes', 'bucket', '', note)");
  EXPECT_EQ(heard(), "false other ");
}

TEST_F(UploadTest, WhatCantBeSentFailsAtOnce) {
  const char* calls[] = {
      "H.UploadFBImageByBase64('k', '', 'b', '', note)",
      "H.UploadFBImageByBase64('k', 'no?', 'b', '', note)",
      "H.UploadFBImageByBytes('k', nil, 'b', '', note)",
      "H.UploadFBImage('k', '/no/such/file', 'b', '', note)",
  };
  for (auto* call : calls) {
    run(call);
    // The clock isn't stepped in between, so the callback must have run within the call itself.
    // The script empties heard in the same go, ready for the next case.
    EXPECT_EQ(run("local all = heard heard = '' return all"), "false k ") << call;
  }
  // Keys that climb out of their folder, start at the root or hold an empty part. The last one is
  // a\\k in the script's text, which Lua reads as a\k.
  for (std::string key : {"../k", "a/../k", "/k", "a//k", "a\\\\k"}) {
    run("H.UploadFBImageByBytes('" + key + "', 'bytes', 'b', '', note)");
    EXPECT_TRUE(run("local all = heard heard = '' return all").starts_with("false ")) << key;
  }
  log.take();
  EXPECT_EQ(asked(), "");
}

TEST_F(UploadTest, WithoutKeysNothingIsSent) {
  // setKeys replaces what was set before, so leaving the AccessKeyID out makes it missing.
  setKeys({{"AliyunDataUpload.EndPoint", server.address()},
           {"AliyunDataUpload.AccessKeySecret", "topsecret"}});
  run("H.UploadFBImageByBytes('k', 'bytes', 'b', '', note)");
  EXPECT_EQ(run("return heard"), "false k ");
  // The complaint about the missing key must not quote the secret that is there.
  for (auto& line : log.take()) EXPECT_EQ(line.find("topsecret"), line.npos) << line;
  EXPECT_EQ(asked(), "");
}

TEST_F(UploadTest, AManagerThatWasNeverActiveSaysSo) {
  auto* hidden = SceneObject::create("hidden uploads");
  hidden->setActive(false);
  // The object was switched off before the manager was added, so the manager has never been
  // active. It must still call back instead of leaving the caller to wait.
  hidden->add<AmazonS3Manager>()->PostVoice("/no/such/file", "k", noted());
  EXPECT_EQ(heard(), "false k ");
  log.expect("hidden uploads was never active");
}

TEST_F(UploadTest, LoginDataIsPrivate) {
  server.answer("PUT", "/rq590-kt4-appclient/logininfo/k", "");
  server.answer("PUT", "/rq590-kt4-appclient/logininfo/2024/03/01/m/k", "");
  AmazonS3Manager::Instance()->PostLoginInfo({'a'}, "k", noted());
  EXPECT_EQ(heard(), "true k ");
  // With "m" the path gains the day as well, so the expected address holds only while the test's
  // clock stands at 1 March 2024.
  AmazonS3Manager::Instance()->PostLoginInfo({'b'}, "k", "m", noted());
  EXPECT_EQ(heard(), "true k ");
  EXPECT_EQ(asked(),
            "/rq590-kt4-appclient/logininfo/k private a\n"
            "/rq590-kt4-appclient/logininfo/2024/03/01/m/k private b\n");
}

TEST_F(UploadTest, RecordingsBecomeMessages) {
  // Stands in for the scripts' own handler, so heard() shows its two arguments: the number from
  // the call, 5, and the message as JSON.
  run("SendVoiceMessageFromHostside = note");
  SceneObject::create("UIManager")->add<UIManager>();
  UIManager::RegLuaGlobalFunctions(LuaHostManager::GetLuaEnv());
  const std::string recording = folders.temporaryCache + "/rec.amr";
  server.answer("PUT", "/rq590-kt4-voices/voices/abc.amr", "");

  replaceFile(recording, "voice");
  HTTPHelper::UploadVoice(recording, {5, "abc"}, 3.5);
  EXPECT_EQ(heard(), R"(5 {"voiceId":"abc.amr","duration":3.5,"text":"","extra":""} )");
  EXPECT_EQ(readText(HTTPHelper::CACHE_DIR() + "abc.amr"), "voice");
  EXPECT_FALSE(fileExists(recording));

  // The server has no answer for the first id, and the second would leave the folder. Both times
  // the recording is deleted.
  for (std::string id : {"refused", "../../abc"}) {
    replaceFile(recording, "voice");
    HTTPHelper::UploadVoice(recording, {5, id}, 3.5);
    EXPECT_TRUE(clock.stepUntil([&] { return !fileExists(recording); })) << id;
  }
  // Without an id nothing is begun, so here the recording stays.
  replaceFile(recording, "voice");
  HTTPHelper::UploadVoice(recording, {5, ""}, 3.5);
  clock.step(0.1, 3);
  EXPECT_TRUE(fileExists(recording));
  // This covers the failed uploads above too, since heard was last emptied after the first
  // message.
  EXPECT_EQ(run("return heard"), "");
}

// The signature was reckoned by another program.
TEST_F(UploadTest, TheOtherServiceSignsItsOwnWay) {
  setKeys({{"AmazonDataUpload.EndPoint", server.address()},
           {"AmazonDataUpload.AccessKey", "id"},
           {"AmazonDataUpload.SecretAccessKey", "secret"}});
  AmazonDataUpload uploads;
  uploads.Initialize();
  // 1,709,294,400 is noon UTC on 1 March 2024, hence 20240301 in the credential. The path comes
  // with its space already written as %20.
  const ObjectStore::Upload upload{"kt4-ar",      "a/b c.png",          ObjectAccess::Public,
                                   1'709'294'400, "kt4-ar.example.com", "/a/b%20c.png"};
  // Keys and time are passed in, so the signature can be compared with a fixed text.
  const NamedTexts headers = uploads.Client("kt4-ar").sign({"", "id", "secret"}, upload);
  EXPECT_EQ(*findHeader(headers, "Authorization"),
            "AWS4-HMAC-SHA256 Credential=id/20240301/cn-northwest-1/s3/aws4_request, "
            "SignedHeaders=host;x-amz-acl;x-amz-content-sha256;x-amz-date, "
            "Signature=be7311b2d3ac3128b0cbf9e9a631cdab3ffde86900a98544ce8834956beb3545");

  server.answer("PUT", "/kt4-ar/pics/k", "");
  uploads.PostObject(std::make_unique<std::istringstream>("x"), "k", "kt4-ar", "pics", noted());
  EXPECT_EQ(heard(), "true k ");
  uploads.PostObjectPrivate(std::make_unique<std::istringstream>("x"), "k", "kt4-ar", "pics",
                            noted());
  EXPECT_EQ(heard(), "true k ");
  auto requests = server.take();
  EXPECT_EQ(requests.at(0).headers["x-amz-acl"], "public-read");
  EXPECT_EQ(requests.at(1).headers["x-amz-acl"], "private");
  EXPECT_THROW(uploads.Client("unknown"), std::out_of_range);
  log.expect("bucket name=unknown can't find in BucketTokens");
}

}  // namespace
}  // namespace kvrn
