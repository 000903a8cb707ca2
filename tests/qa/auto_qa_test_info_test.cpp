/*
 * Checks the test panel for the game's testers and the helpers it offers to scripts. The fixture
 * starts the component with keys from a file, sends its reports to a scripted server and gives the
 * scripts a message function that writes down what the player is told. Tests then press keys and
 * buttons, or call the component from Lua, and compare the requests, the labels and those
 * messages. Reports and captures need frames to finish, so the clock has to be stepped before a
 * result is read.
 */
#include "qa/auto_qa_test_info.h"

#include "core/client_version.h"
#include "core/service_keys.h"
#include "core/time/coroutine_starter.h"
#include "engine/base/files.h"
#include "engine/canvas/label.h"
#include "engine/device/device.h"
#include "engine/device/input.h"
#include "engine/frame/clock.h"
#include "engine/render/textures/picture.h"
#include "engine/widgets/text_input.h"
#include "platform/phone_fixture.h"
#include "support/screen.h"
#include "support/scripted_server.h"
#include "support/shaders.h"

namespace kvrn {
namespace {

using testing::Contains;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;
using testing::StartsWith;

const std::string kTools = "com.halcyra.kvrn.qa.DebugTools";

struct QaTest : PhoneTest {
  // The order matters: the keys are read before the component is made, since it builds its address
  // from them, and the address is replaced only after a first frame has let the component start.
  QaTest() {
    openShaders();
    const std::string keys = temporaryFolder() + "/keys.json";
    replaceFile(keys, R"({"AutoQATestInfo.CHIRP_HOST": "http://qa.example",
                          "AutoQATestInfo.EMAIL_LABEL_1": "north",
                          "AutoQATestInfo.EMAIL_LABEL_2": "south",
                          "AutoQATestInfo.EMAIL_DOMAIN": ".example"})");
    readServiceKeys(keys);
    SceneObject::create("CoroutineStarter")->add<CoroutineStarter>();
    qa = SceneObject::create("Main")->add<AutoQATestInfo>();
    run(R"(
      heard = ""
      function note(text) heard = heard .. tostring(text) .. "\n" end
      g_ClientMessageMgr = {ShowTopMessage = function(self, text, kind)
        assert(self == g_ClientMessageMgr)
        note(kind .. " " .. text)
      end}
      function GetIsOver16(globals) return globals == _G end
      QA = Kvrn.Test.AutoQATestInfo)");
    clock.step(0.02);
    // Keeps the address built from the keys for a test to compare, and points the component at the
    // test's own server.
    usualUrl = std::exchange(qa->CHIRP_URL, server.address("/api/bug/new"));
    log.take();
  }

  static std::string heard() { return run("local all = heard heard = '' return all"); }
  // What the player was told, once he is.
  std::string told() {
    // A request is answered at some later time, so frames are stepped until a message is there.
    // One more frame lets the panel show the result.
    EXPECT_TRUE(clock.stepUntil([] { return run("return heard") != ""; }));
    clock.step(0.02);
    return heard();
  }

  void openPanel() {
    // An empty application version and this version info make it a development build. Without them
    // F2 opens nothing.
    Device::applicationVersion = "";
    CClientVersion::g_VersionInfo = "Development Build";
    press(Key::F2);
  }
  void press(Key key) {
    // Down and up take a frame each, so that pressing the same key again counts as a new press.
    Input::feedKey(key, true);
    clock.step(0.02);
    Input::feedKey(key, false);
    clock.step(0.02);
  }
  // Presses the first button with this text. It returns at once, because the press may have closed
  // the panel and destroyed the other buttons in the list.
  void press(const std::string& text) {
    for (Button* button : qa->object().getAllBelow<Button>()) {
      if (button->object().getBelow<Label>()->text() != text) continue;
      button->press();
      clock.step(0.02);
      return;
    }
    ADD_FAILURE() << "no button " << text;
  }
  // Counts the input fields in the order in which the panel holds them: 0 is the reporter, 1 the
  // message.
  void write(int field, const std::string& text) {
    qa->object().getAllBelow<TextInput>().at(field)->setText(text);
    clock.step(0.02);
  }
  // The texts on the panel now. An empty list means that the panel is closed.
  Texts labels() {
    Texts texts;
    for (Label* label : qa->object().getAllBelow<Label>()) texts.push_back(label->text());
    return texts;
  }

  // "name=value", and for files "name=fileName(type)".
  static Texts partsOf(const ScriptedServer::Request& request) {
    Texts texts;
    for (auto& part : request.parts) {
      const bool isFile = !part.fileName.empty();
      texts.push_back(part.name + "=" +
                      (isFile ? part.fileName + "(" + part.type + ")" : part.bytes));
    }
    return texts;
  }

  Screen screen{400, 300};
  ScriptedServer server;
  // Turns false once the component is destroyed, which the last test relies on.
  Ref<AutoQATestInfo> qa;
  std::string usualUrl;
};

TEST_F(QaTest, APanelsReportArrivesWithItsPicture) {
  // The key gives just the host; the port and the path are added by the component.
  EXPECT_EQ(usualUrl, "http://qa.example:9528/api/bug/new");
  server.answer("POST", "/api/bug/new", "number 7");
  const std::string version = CClientVersion::VersionInfo();
  openPanel();
  qa->playerid = "12";
  // Both fields are still empty, so the report is refused with a message and no request.
  press("@bug");
  EXPECT_EQ(heard(), "2 ERROR: Email Pfx or Content is empty!\n");
  write(0, "tester");
  write(1, "the card is gone");
  // This button shows the current mail label and switches to the other, so the reporter's address
  // gets "south".
  press("north");
  press("@bug");
  EXPECT_EQ(told(), "1 反馈成功\n");

  const auto requests = server.take();
  ASSERT_EQ(requests.size(), 1u);
  EXPECT_THAT(partsOf(requests[0]),
              testing::ElementsAre("project_id=zolo_cn", "keyword_type=bug",
                                   "reporter=tester@south.example",
                                   "message=@bug [tester]\nthe card is gone\n2024-03-01 "
                                   "12:00:00,version:" +
                                       version + ",playerid:12\n",
                                   "files=image.png(image/png)"));
  // The bytes sent are those of the file that was saved, not a second picture.
  const std::string& picture = requests[0].parts.back().bytes;
  EXPECT_EQ(picture, readText(folders.persistentData + "/chirp.png"));
  // It shows the game without the panel, which is back.
  const auto decoded = decodePicture(picture);
  ASSERT_TRUE(decoded);
  EXPECT_EQ(decoded->width, 400);
  const Color32 background = screen.pixel(2, 2);
  // 150 * 401 = 150 * 400 + 150, so this is the pixel at column 150 of row 150, where the open
  // panel would be. Its third byte is blue.
  const uint8_t* middle = &decoded->pixels[Picture::bytesPerPixel(decoded->format) * 150 * 401];
  EXPECT_EQ(middle[2], background.b);
  // On the screen the same place differs from the background again: the panel was hidden for the
  // picture only.
  EXPECT_NE(screen.pixel(150, 150), background);
  EXPECT_THAT(labels(), Contains("Result:反馈成功-12:00:00."));

  // Words alone, and a server that refuses them.
  server.answerOnly("POST", "/api/bug/new", {500, "", {}});
  // Switches from pictures to words, so the next report has four parts and no file.
  press("Images");
  EXPECT_EQ(heard(), "2 Current Send chirp Type is Words!!!\n");
  press("@suggest");
  EXPECT_THAT(told(), StartsWith("1 反馈失败, 500 - "));
  log.expect("!!! SendFeedbackInternal Error: ");
  const Texts parts = partsOf(server.take().at(0));
  EXPECT_EQ(parts.size(), 4u);
  EXPECT_EQ(parts[1], "keyword_type=suggestion");
  EXPECT_THAT(parts[3], StartsWith("message=@建议 [tester]\n"));
  EXPECT_THAT(labels(), Contains(StartsWith("Result:12:00:00-反馈失败500,")));
}

TEST_F(QaTest, JsonDescribesRequests) {
  replaceFile(folders.persistentData + "/a.png", "picture");
  for (auto method : {"GET", "POST", "PATCH"}) server.answer(method, "/form", "done");
  // One call and the request it must cause. Parts describe a form, the body is for requests
  // without one, and headers are written as "name=value" with spaces between them.
  struct Case {
    std::string call, json;  // "U" stands for the address
    std::string method;      // none arrives without
    Texts parts;
    std::string body, headers;
  };
  const std::string file = folders.persistentData + "/a.png";
  // SendHttpPost turns each entry into a form part, in order, but "token" becomes the
  // authorization header. A file goes out twice, as its path and as its content, and an empty path
  // only as text. The third method sends the entries as JSON, without the method and the headers,
  // and a GET sends no body. Without an address nothing leaves.
  for (auto& c : std::initializer_list<Case>{
           {"SendHttpPost",
            R"({"b":"1","url":"U","token":"key","a":"ü"})",
            "POST",
            {"b=1", "a=ü"},
            "",
            "authorization=key"},
           {"SendHttpPost",
            R"({"url":"U","file":")" + file + R"("})",
            "POST",
            {"file=" + file, "file=image.png(image/png)"}},
           {"SendHttpPost", R"({"url":"U","file":""})", "POST", {"file="}},
           {"SendHttpPost", R"({"url":"","a":"1"})"},
           {"SendHttpPost", R"({"a":"1"})"},
           {"TakePictureAndHttpPost",
            R"({"url":"U","a":"1"})",
            "POST",
            {"a=1", "file=" + folders.persistentData + "/chirp.png", "file=image.png(image/png)"}},
           {"SendHttpWithMethodAndHeader", R"({"url":"U","method":"GET","a":1})", "GET"},
           {"SendHttpWithMethodAndHeader",
            R"({"url":"U","method":"PATCH","a":1,"Content-Type":"x/y","Accept":"z","b":[true]})",
            "PATCH",
            {},
            R"({"a":1,"b":[true]})",
            "content-type=x/y accept=z"},
           {"SendHttpWithMethodAndHeader", R"({"a":1})"}}) {
    SCOPED_TRACE(c.call + c.json);
    // Lua's long brackets take the JSON as it is, with its quotes and backslashes.
    run("QA.Inst:" + c.call + "([[" +
        replaceAll(c.json, "\"U\"", "\"" + server.address("/form") + "\"") + "]])");
    if (c.method.empty()) {
      // A request that must not come can't be waited for, so five frames pass before its absence
      // is checked.
      clock.step(0.1, 5);
      EXPECT_EQ(heard(), "");
      EXPECT_THAT(server.take(), IsEmpty());
      continue;
    }
    EXPECT_EQ(told(), "1 成功:done\n");
    auto request = server.take().at(0);
    EXPECT_EQ(request.method, c.method);
    EXPECT_EQ(partsOf(request), c.parts);
    if (c.parts.empty()) {
      EXPECT_EQ(request.body, c.body);
    }
    for (auto& header : split(c.headers, " ")) {
      const size_t middle = header.find('=');
      // Entries without "=" are passed over, so a case that lists no headers checks none.
      if (middle != header.npos) {
        EXPECT_EQ(request.headers[header.substr(0, middle)], header.substr(middle + 1));
      }
    }
  }

  struct Failure {
    std::string call, json, line;
  };
  // These calls are wrong in themselves, so they end with a line in the log and the player is told
  // nothing. A "file" entry is refused there because the new picture takes that place.
  for (auto& [call, json, line] : std::initializer_list<Failure>{
           {"TakePictureAndHttpPost", R"({"url":"U","file":"a"})", "the place of \"file\""},
           {"SendHttpWithMethodAndHeader", R"({"url":"U","a":1})", "needs a method"},
           {"SendHttpPost", "{", "line 1"}}) {
    run("QA.Inst:" + call + "([[" + json + "]])");
    clock.step(0.1, 5);
    log.expect(line);
  }
  EXPECT_EQ(heard(), "");
  // A server that refuses is different: the player hears of it, here with 404 for a path that has
  // no answer.
  run("QA.Inst:SendHttpPost([[{\"url\":\"" + server.address("/none") + "\"}]])");
  EXPECT_THAT(told(), StartsWith("1 发送失败, 404 - "));
  log.expect("!!! InnerSendHttpPost Error: ");
}

TEST_F(QaTest, EachCaptureHasAPictureOfItsOwn) {
  const std::string path = folders.persistentData + "/_screen.png";
  replaceFile(path, "an old one");
  for (int i = 0; i < 2; ++i) {
    run("QA.Inst:CaptureScreen('json', function(path, json) note(path .. json) end)");
    // The old picture is removed during the call itself, so whoever finds a file at this path has
    // the new one. The second round starts with the picture of the first.
    EXPECT_FALSE(fileExists(path));
    // It outlives the component.
    if (i == 1) destroy(&qa->object());
    clock.step(0.1, 3);
    EXPECT_EQ(heard(), path + "json\n");
    EXPECT_TRUE(decodePicture(readBytes(path)));
  }
}

TEST_F(QaTest, CallsFunctionsOfTheScripts) {
  // f() describes its arguments: a table by its name, or "G" for the globals, which have none. It
  // returns two values, so the test sees that the second isn't lost.
  run(R"(
    A = {B = {name = "B"}}
    function A.B.f(...)
      local names = {}
      for i, v in ipairs({...}) do names[i] = type(v) == "table" and (v.name or "G") or v end
      return table.concat(names, " "), 2
    end
    function top(...) return A.B.f(...) end
    function fails() error("broken") end
    _GTable = {f = top})");
  struct Case {
    std::string call, result, line;
  };
  // Self puts the table in front of the arguments, NoSelf doesn't: "B 1 x" against "1 x". An empty
  // path and "_G" both mean the globals. A missing function, a missing table or an error inside
  // gives nil.
  for (auto& [call, result, line] :
       std::initializer_list<Case>{{"Self('A.B', 'f', {1, 'x'})", "B 1 x,2"},
                                   {"Self('_G.A.B', 'f', {})", "B,2"},
                                   {"NoSelf('A.B', 'f', {1, 'x'})", "1 x,2"},
                                   {"Self('', 'top', {})", "G,2"},
                                   {"NoSelf('_G', 'top', {1})", "1,2"},
                                   {"Self('A.B', 'g', {})", "nil", "!!! fail to get fun: A.B.g"},
                                   {"Self('A.C', 'f', {})", "nil"},
                                   {"Self('C.D', 'f', {})", "nil", "no table C.D"},
                                   {"Self('_GTable', 'f', {})", "nil", "no table _GTable"},
                                   {"Self('', 'fails', {})", "nil", "broken"}}) {
    // The results come as an array that starts at 0, unlike Lua's own tables.
    EXPECT_EQ(run("local all = QA.Inst:CallLuaFunction" + call +
                  " return all and all[0] .. ',' .. all[1] or 'nil'"),
              result)
        << call;
    if (!line.empty()) log.expect(line);
  }
}

TEST_F(QaTest, KnowsTheFigures) {
  // Frames of 0.02 s give 1 / 0.02 = 50. Half the game's speed must not change that, and a stopped
  // game shows 0.00, not infinity or NaN.
  EXPECT_EQ(run("return QA.Inst:GetFps()"), "50.00");
  engine::clock().setTimeScale(0.5f);
  clock.step(0.02);
  clock.step(0.02);
  EXPECT_EQ(qa->GetFps(), "50.00");
  engine::clock().setTimeScale(0);
  clock.step(0.02);
  clock.step(0.02);
  EXPECT_EQ(qa->GetFps(), "0.00");
  EXPECT_THAT(qa->GetUsedRAM(), testing::EndsWith(" MB"));
  EXPECT_THAT(qa->GetUsedCPU(), testing::MatchesRegex("[0-9]+%"));
  // The failure reaches the caller, and the handles opened on the way are closed all the same.
  javaStandIn().fail(kTools, "GetUsedMemory", "broken");
  EXPECT_THROW(qa->GetUsedRAM(), JavaError);
  EXPECT_EQ(JavaHandle::open, 0);

  EXPECT_EQ(qa->LoginStr(), "");
  run("g_Login = {m_LoginServerIp = '10.0.0.1', m_LoginServerPort = 8001}");
  EXPECT_EQ(qa->LoginStr(), "10.0.0.1:8001");
  // Has to be set before OtherInfo is first read, because the text is then kept.
  run("g_EnableOrvoPlatformLogin = true");
  EXPECT_EQ(run("return QA.Inst.OtherInfo"),
            "useWeb: False, g_EnableOrvoPlatform: True, g_UseOfficaial: False, isOver16: True");
  // The kept text still comes back although its function is gone. Once it is emptied, it is built
  // anew and the missing function makes that fail.
  run("GetIsOver16 = nil");
  EXPECT_THAT(qa->OtherInfo(), StartsWith("useWeb"));
  qa->setOtherInfo("");
  EXPECT_ANY_THROW(qa->OtherInfo());
}

TEST_F(QaTest, TextsAreAsLargeOnEveryScreen) {
  // The size is a tenth of the dots per inch, rounded to the nearest whole number, with halves
  // going to the even one: 16.5 gives 16 and 17.5 gives 18.
  for (auto [dots, size] : {std::pair(240.f, "24"), {165.f, "16"}, {175.f, "18"}}) {
    // Set before the component is made, which works out its size when it starts.
    Device::dotsPerInch = dots;
    auto* other = SceneObject::create("Other")->add<AutoQATestInfo>();
    clock.step(0.02);
    EXPECT_EQ(other->debugInfo, std::string("Font=") + size + ", W=400, H=300");
    destroy(&other->object());
    clock.step(0.02);
  }
  log.take();
}

TEST_F(QaTest, ThePanelIsForDevelopment) {
  auto isOpen = [&] { return !labels().empty(); };
  auto touch = [&](int fingers, TouchPhase phase) {
    for (int i = 0; i < fingers; ++i) Input::feedTouch(i, phase, Vec2(10.f * i, 10));
    clock.step(0.02);
  };
  // Not a development build yet, so neither the key nor a script may open the panel.
  press(Key::F2);
  run("QA.Inst:OpenWnd(true)");
  clock.step(0.02);
  EXPECT_FALSE(isOpen());
  openPanel();
  EXPECT_TRUE(isOpen());
  press(Key::F2);
  EXPECT_FALSE(isOpen());
  for (bool opens : {true, false}) {
    // Three fingers change nothing, so the panel is still as the round before left it.
    touch(3, TouchPhase::Began);
    EXPECT_EQ(isOpen(), !opens);
    touch(3, TouchPhase::Ended);
    touch(4, TouchPhase::Began);
    // The four fingers stay down for three frames and must switch the panel once, not in each
    // frame.
    clock.step(0.02, 3);
    EXPECT_EQ(isOpen(), opens);
    touch(4, TouchPhase::Ended);
  }
}

TEST_F(QaTest, ThePanelFollowsATurnedScreen) {
  openPanel();
  Device::screenChanged(300, 400);
  clock.step(0.02);
  // The window follows the new size: a tenth of it as margin (30 of 300, 40 of 400), 60% of the
  // width (180) and 80% of the height (320).
  EXPECT_EQ(toText(qa->testinfownd), toText(Rect{30, 40, 180, 320}));
  EXPECT_THAT(labels(), Contains("Font=16, W=300, H=400"));
}

TEST_F(QaTest, ThePanelLeavesOutWhatFails) {
  openPanel();
  EXPECT_THAT(labels(), Contains(StartsWith("useWeb")));
  EXPECT_THAT(labels(), Contains(StartsWith("Memory ：")));
  // Emptying the kept text forces it to be built again, which now fails.
  run("GetIsOver16 = function() error('broken') end QA.Inst.OtherInfo = ''");
  javaStandIn().fail(kTools, "GetUsedMemory", "broken");
  qa->playerid = "12";
  qa->playerName = "Überlänge";
  clock.step(0.02, 2);
  EXPECT_THAT(labels(), Not(Contains(StartsWith("useWeb"))));
  EXPECT_THAT(labels(), Not(Contains(StartsWith("Memory"))));
  // The name is cut to 8 letters, not bytes: in UTF-8 the two umlauts take two bytes each.
  EXPECT_THAT(labels(), Contains("Überläng, ID: 12"));
  // A button further on is still there, so a failed line doesn't take the rest of the panel with
  // it.
  EXPECT_THAT(labels(), Contains("WinPlay"));
  log.take();
}

TEST_F(QaTest, GiftsComeFromTheScripts) {
  openPanel();
  qa->playerid = "12";
  // Each function notes its name, the player's id and the amount. Buttons that give something pass
  // 10000, those that end a game pass no amount, hence the nil.
  run(R"(
    AutoQARpc = {}
    for _, name in ipairs {"AddGold", "AddExp", "AddDiamond", "EndZoloPlay", "LoseZoloPlay",
                           "WinZoloPlay"} do
      AutoQARpc[name] = function(self, id, amount)
        note(name .. " " .. id .. " " .. tostring(amount))
        return "ok"
      end
    end)");
  for (auto* button : {"Gold", "Exp", "Diamond", "EndPlay", "LosePlay", "WinPlay"}) press(button);
  EXPECT_EQ(heard(),
            "AddGold 12 10000\nAddExp 12 10000\nAddDiamond 12 10000\nEndZoloPlay 12 nil\n"
            "LoseZoloPlay 12 nil\nWinZoloPlay 12 nil\n");
  log.expect("CallLuaFunction AddGold");

  // Whatever the scripts do to the panel in such a call.
  for (auto* act : {"QA.Inst:OpenWnd(false)", "SceneObject.destroy(SceneObject.find('QAPanel'))",
                    "SceneObject.destroy(SceneObject.find('Main'))"}) {
    // Replaces the function behind "Gold" by one that closes or destroys the panel while its
    // button is still being handled. The note after it shows that the script ran to its end.
    run("function AutoQARpc.AddGold() " + std::string(act) + " note('done') end");
    // The act before may have closed the panel, so it is opened again. Destroying "Main" has to
    // come last, since it takes the component along and nothing could open the panel after that.
    if (labels().empty()) press(Key::F2);
    press("Gold");
    clock.step(0.02, 3);
    EXPECT_EQ(heard(), "done\n") << act;
  }
  EXPECT_FALSE(qa);
}

}  // namespace
}  // namespace kvrn
