// The scripts' host: the interpreter's life, the archive, the log, the notices and the calls to
// servers.
#include <gtest/gtest.h>

#include "app/custom_application.h"
#include "app/reg_common.h"
#include "core/helpers/extensions.h"
#include "core/helpers/utilities.h"
#include "core/logger.h"
#include "core/script/lua_host_manager.h"
#include "core/script/lua_host_type_validate.h"
#include "core/script/lua_library.h"
#include "engine/device/device.h"
#include "engine/render/supplied_effects.h"
#include "engine/scene/scene_object.h"
#include "fx/scene/main_camera.h"
#include "net/rpc.h"
#include "support/captured_log.h"

namespace kvrn {
namespace {

// Builds an archive in memory. The scripts pass through tolua_ddfile first, the form that the
// host's loader expects; it works on the bytes in place, hence the copy. Entries keep the order of
// the list, on which the tests of GetEntry depend.
std::unique_ptr<ZipArchive> archiveOf(
    std::initializer_list<std::pair<const char*, std::string>> scripts) {
  ZipWriter writer;
  for (auto& [name, text] : scripts) {
    Bytes code = ByteView(text).copy();
    tolua_ddfile(code, code.size());
    writer.add(name, code);
  }
  return ZipArchive::openBytes(writer.finish());
}

// The interpreter and the archive are static and would outlive a test, so the destructor drops
// both.
struct LuaHostTest : testing::Test {
  CapturedLog log;

  LuaHostTest() { D::SetLogLevel(D::ERROR); }  // without the lines about each step
  ~LuaHostTest() override {
    StaticLuaCallbacks::SetLuaZipArchive(nullptr);
    LuaHostManager::DisposeLuaEnv();
  }
  // Creates the interpreter when there is none. A run after DisposeLuaEnv therefore starts with
  // fresh globals.
  std::vector<Value> run(const std::string& text) {
    if (!LuaHostManager::m_LuaEnv) LuaHostManager::CreateLuaEnv();
    return LuaHostManager::m_LuaEnv->run(text, "test");
  }
  // Turns a script's failure into its text. Other exceptions, such as WrongValue, pass through to
  // the test.
  std::string error(const std::string& text) {
    try {
      run(text);
      return "no error";
    } catch (const ScriptError& error) {
      return error.what();
    }
  }
};

TEST_F(LuaHostTest, LivesOnce) {
  LuaEnv* env = LuaHostManager::CreateLuaEnv();
  auto hub = LuaNotifyHandler::m_notifyCallback;
  // A second call must return the running interpreter and keep its hub, or functions already
  // registered there would be lost.
  EXPECT_EQ(LuaHostManager::CreateLuaEnv(), env);
  EXPECT_EQ(LuaNotifyHandler::m_notifyCallback, hub);
  EXPECT_NE(LuaHostManager::PrintLuaStack().find("stack traceback:"), std::string::npos);

  auto* host = SceneObject::create("Main")->add<LuaHostManager>();
  EXPECT_EQ(LuaHostManager::Inst, host);
  // Destroying the component closes the interpreter and empties the hub. Ticks and the window's
  // end may still come after that and have to do nothing.
  destroyNow(&host->object());
  EXPECT_FALSE(LuaHostManager::m_LuaEnv);
  EXPECT_FALSE(LuaNotifyHandler::m_notifyCallback);
  EXPECT_EQ(LuaHostManager::PrintLuaStack(), "No Lua traceback");
  LuaHostManager::Tick();
  LuaHostManager::OnDestroyGameMainWindow();
}

TEST_F(LuaHostTest, AScriptMayEndItsOwnHost) {
  StaticLuaCallbacks::SetLuaZipArchive(archiveOf({{"late", "return 1"}}));
  // The chunk closes the interpreter that is running it. The rest of the chunk must still finish:
  // loading fails with an error that pcall catches, and printing works without a traceback. The
  // next run gets a new interpreter.
  run(R"(
    LuaHostManager.DisposeLuaEnv()
    pcall(loadfile, "late")
    pcall(require, "late")
    printerror("still here"))");
  log.expect("MissingObject: the interpreter is closed");
  log.expect("Error: LUA: still here\nNo Lua traceback");
  EXPECT_EQ(run("return 1"), std::vector<Value>{1});
}

TEST_F(LuaHostTest, SetsTheGlobalsOfTheStart) {
  LuaHostManager::CreateLuaEnv();
  LuaHostManager::InitSearchPath();
  LuaHostManager::RegPlatform();
  // Two arguments carry the mark "@0[t]", and the later one is taken. Its "]==]" would end a long
  // string in Lua, and os.exit() would then run as code, so the text has to reach g_sCmdLine as a
  // plain value.
  Device::commandLine = {"kvrn", "@0[t]first", "x @0[t]]==] os.exit()", "last"};
  LuaHostManager::ParseCommandLine();
  EXPECT_EQ(run("return g_bHasBinaryDesignData, PUB_RELEASE, Platform_Android, g_sCmdLine"),
            (std::vector<Value>{false, true, true, "x @0[t]]==] os.exit()"}));
  // The window's end calls the global CleanUp, if the scripts have one.
  run("function CleanUp() cleaned = true end");
  LuaHostManager::OnDestroyGameMainWindow();
  EXPECT_EQ(run("return cleaned"), std::vector<Value>{true});
  LuaHostManager::GC();
}

TEST_F(LuaHostTest, ScriptsPrintIntoTheLog) {
  run("print('a') printwarning('b')");
  EXPECT_TRUE(log.take().empty());
  // The values are joined by tabs in Lua's own form: the quotient 10 / 2 is a float and prints as
  // 5.0, and a nil at the end isn't lost.
  run("printerror('no card', 5, 10 / 2, nil)");
  auto lines = log.take();
  ASSERT_EQ(lines.size(), 1u);
  EXPECT_TRUE(lines[0].starts_with("Error: LUA: no card\t5\t5.0\tnil\nstack traceback:"))
      << lines[0];
  D::SetLogLevel(D::INFO);
  run("print('a') printwarning('b')");
  lines = log.take();
  ASSERT_EQ(lines.size(), 2u);
  EXPECT_NE(lines[0].find("LUA: a\n"), std::string::npos);
  EXPECT_TRUE(lines[1].starts_with("Warning: ")) << lines[1];
  // Printing looks up the global tostring at the time of the call. This comes last because the
  // interpreter is without tostring from here on.
  EXPECT_NE(error("tostring = nil print('a')").find("can not get tostring in print:"),
            std::string::npos);
}

TEST_F(LuaHostTest, FindsScriptsInTheArchive) {
  StaticLuaCallbacks::SetLuaZipArchive(archiveOf(
      {{"share/util", ""}, {"MainFrame/GacMain", ""}, {"DesignData/Client/share/x", ""}}));
  // The result is the entry's place in the archive. The folders share/ and DesignData/Client/ may
  // be left out of a name, so "share/x" finds the third entry.
  EXPECT_EQ(StaticLuaCallbacks::GetEntry("util"), 0);
  EXPECT_EQ(StaticLuaCallbacks::GetEntry("share/util"), 0);
  EXPECT_EQ(StaticLuaCallbacks::GetEntry("share/x"), 2);
  EXPECT_TRUE(log.take().empty());
  // Without its folder and in other letter case the name still leads to the entry, but the log
  // reports it as not found. An unknown name gives -1 as well as the line.
  EXPECT_EQ(StaticLuaCallbacks::GetEntry("gacmain"), 1);
  log.expect("Error: !!! GetEntry not found path: gacmain");
  EXPECT_EQ(StaticLuaCallbacks::GetEntry("nothing"), -1);
  log.expect("Error: !!! GetEntry not found path: nothing");
  // Both entries would answer to "util", so the archive is refused as a whole.
  EXPECT_THROW(StaticLuaCallbacks::SetLuaZipArchive(archiveOf({{"util", ""}, {"share/util", ""}})),
               std::invalid_argument);
}

TEST_F(LuaHostTest, ReadsArchivesWithFoldersAndDamagedEntries) {
  ZipWriter writer;
  for (auto name : {"share/", "DesignData/", "DesignData/Client/", "share/util"}) {
    // Storing at level 0 keeps the text readable inside the archive, where the search below finds
    // it.
    writer.add(name, ByteView(std::string_view(name) == "share/util" ? "plain text" : ""), 0);
  }
  // Changing one letter after the archive is finished breaks the entry's checksum. The folder
  // entries must not disturb opening, and the failure shows when the script is loaded.
  Bytes archive = writer.finish();
  *std::ranges::search(archive, std::string_view("plain")).begin() = 'P';
  StaticLuaCallbacks::SetLuaZipArchive(ZipArchive::openBytes(std::move(archive)));
  EXPECT_FALSE(LuaHostManager::CreateLuaEnv()->Loader("util"));
  log.expect("Error: ========LoadAsset failed:util share/util: ");
}

TEST_F(LuaHostTest, RunsEachFileOnce) {
  LuaEnv* env = LuaHostManager::CreateLuaEnv();
  // Before an archive is set, DoFile logs and returns nothing.
  EXPECT_FALSE(env->DoFile("MainFrame/GacMain"));
  log.expect("Error:  **** cant find lua assetbundle, please load it first !!!!");

  // "return 1 --" has 11 characters. The script "long" is thus exactly 4194304 bytes and still
  // loads, while this one exceeds the limit by 11.
  std::string large = "return 1 --" + std::string(4 << 20, 'x');
  StaticLuaCallbacks::SetLuaZipArchive(
      archiveOf({{"MainFrame/GacMain", "count = (count or 0) + 1 return count, ..."},
                 {"share/cards", "return {name = ...}"},
                 {"broken", "return return"},
                 {"failing", "error('no luck')"},
                 {"long", "return 1 --" + std::string((4 << 20) - 11, 'x')},
                 {"too long", large}}));
  // One value comes back although the script also returns "...", so DoFile passes no arguments.
  // The second call gives no result: a file that has run isn't run again.
  EXPECT_EQ(env->DoFile("MainFrame/GacMain"), std::vector<Value>{1});
  EXPECT_FALSE(env->DoFile("MainFrame/GacMain"));
  EXPECT_FALSE(env->DoFile("mobdebug"));
  EXPECT_FALSE(env->DoFile("missing"));
  log.expect("GetEntry not found path: missing");
  log.expect("Error: ========LoadAsset failed:missing ");
  EXPECT_FALSE(env->DoFile("missing"));
  EXPECT_TRUE(env->DoFile("long"));
  EXPECT_FALSE(env->DoFile("too long"));
  log.expect("Error: ========LoadAsset failed:too long has more than 4194304 bytes");
  // A script that can't be compiled or that fails throws, unlike one that can't be found.
  EXPECT_THROW(env->DoFile("broken"), ScriptError);
  EXPECT_THROW(env->DoFile("failing"), ScriptError);

  // require hands the module its name as the first argument, and loadfile returns a function that
  // takes whatever the caller passes, here 2.
  EXPECT_EQ(run("return require('cards').name, loadfile('share/cards')(2).name"),
            (std::vector<Value>{"cards", 2}));
  // The outer parentheses cut the results down to the first, nil.
  EXPECT_EQ(run("return (loadfile('none'))"), std::vector<Value>{Value()});
  log.expect("GetEntry not found path: none");
  log.expect("LoadAsset failed:none");
}

TEST_F(LuaHostTest, TheMainScriptFillsTheHub) {
  notify<&LuaNotifyHandler::NetworkStateChange>(0, 2);  // without an interpreter
  LuaHostManager::CreateLuaEnv();
  notify<&LuaNotifyHandler::NetworkStateChange>(0, 2);  // without a function
  // With no function to call, the result is the empty value of its type.
  EXPECT_EQ(notify<&LuaNotifyHandler::GameMain_GetMainPlayerId>(), "");

  // When the main script ends, its global functions are taken into the hub under the hub's own
  // names; functions set in the hub directly work as well. The last line makes reading an unknown
  // global raise an error, so the search for absent functions must go around the metatable.
  StaticLuaCallbacks::SetLuaZipArchive(archiveOf({{"MainFrame/GacMain", R"(
    hub = LuaHostManager.notifyCallback
    function OnApplicationFocus(focused) got = focused end
    function GetSpecialTextForAR(text, number) return text .. number end
    hub.CardTable_OnGetPositionRotation = function(name, index, count, position, rotation)
      return Vector3(index, count, 0), Vector3(0, 0, 90)
    end
    hub.GameMain_OnResolutionChange = function(width) got = width end
    hub.NetworkStateChange = function() error("broken") end
    -- Many games allow no questions for globals that aren't there.
    setmetatable(_G, {__index = function(_, name) error("unknown: " .. name) end}))"}}));
  LuaHostManager::RunLuaScript_DoFile();
  run("OnApplicationFocus = nil");  // a later change has no effect
  notify<&LuaNotifyHandler::GameMain_m_lfOnApplicationFocus>(true);
  // The focus function kept in the hub still runs after its global was set to nil. A function that
  // the script didn't define stays nil.
  EXPECT_EQ(run("return got, hub.GameMain_m_lfOnApplicationQuit"), (std::vector<Value>{true, {}}));
  EXPECT_EQ(notify<&LuaNotifyHandler::OnGetSpecialTextForAR>("n", 5), "n5");
  notify<&LuaNotifyHandler::GameMain_OnResolutionChange>(1080, 2400);  // set in the hub itself
  EXPECT_EQ(run("return got"), std::vector<Value>{1080});
  Vec3 position, rotation;
  // The script's two results fill the last two arguments, which are passed by reference:
  // Vector3(3, 7, 0) and Vector3(0, 0, 90).
  notify<&LuaNotifyHandler::CardTable_OnGetPositionRotation>("fan", 3, 7, position, rotation);
  EXPECT_EQ(position, Vec3(3, 7, 0));
  EXPECT_EQ(rotation, Vec3(0, 0, 90));
  // An error inside a script's function reaches the C++ caller.
  EXPECT_THROW(notify<&LuaNotifyHandler::NetworkStateChange>(0, 2), ScriptError);

  D::SetLogLevel(D::INFO);
  // Functions defined after the main script ended are reported once: in the second round
  // OnApplicationPause is still late but causes no line. OnApplicationFocus was there in time, so
  // defining it anew isn't reported.
  for (std::string late : {"OnApplicationPause", "OnResolutionChange"}) {
    run("function " + late + "() end function OnApplicationFocus() end");
    LuaHostManager::TellOfLateFunctions();
    log.expect("nobody calls " + late + ": it wasn't there when the main script ended");
    EXPECT_TRUE(log.take().empty());
  }

  LuaHostManager::OnDestroyGameMainWindow();  // there is no CleanUp
}

TEST_F(LuaHostTest, PostProcessing) {
  LuaHostManager::CreateLuaEnv();
  // Called without a camera, and next with a camera that lacks the effects, the switch must do
  // nothing.
  run("RegCoreClient.Motor_SetPostProcessState(4, true)");
  SceneObject* camera = SceneObject::create("Camera");
  camera->add<CMainCamera>();
  run("RegCoreClient.Motor_SetPostProcessState(4, true)");
  auto* colors = camera->add<ColorCorrection>();
  auto* bloom = camera->add<BloomEffect>();
  run("RegCoreClient.Motor_SetPostProcessState(4, true)");
  EXPECT_EQ(colors->saturation, 0.1f);
  // Types 1 and 3 touch neither effect. Type 4 moves the saturation between 0.1 and 1, and type 2
  // switches the bloom.
  run("for _, type in ipairs {1, 3} do RegCoreClient.Motor_SetPostProcessState(type, false) end");
  EXPECT_EQ(colors->saturation, 0.1f);
  EXPECT_TRUE(bloom->enabled());
  run("RegCoreClient.Motor_SetPostProcessState(4, false)");
  run("RegCoreClient.Motor_SetPostProcessState(2, false)");
  EXPECT_EQ(colors->saturation, 1);
  EXPECT_FALSE(bloom->enabled());
}

TEST_F(LuaHostTest, ChecksOfWhatScriptsPass) {
  SceneObject* object = SceneObject::create("Card");
  // The script gets the object while it is alive and keeps the reference after its destruction.
  // Using it must raise an error and log a traceback, not reach freed memory.
  LuaHostManager::CreateLuaEnv()->setGlobal("o", object);
  destroyNow(object);
  EXPECT_NE(error("o:setActive(true)").find("destroyed"), std::string::npos);
  log.expect(
      "Error: GameObject in LuaHostTypeValidate.CheckGameObject is null, please check trace , "
      "stack traceback:");

  // nil is a valid string and userdata a valid 64-bit number; these two calls pass by not
  // throwing.
  LuaHostTypeValidate::Valid<std::string>(ScriptKind::Nil);
  LuaHostTypeValidate::Valid<uint64_t>(ScriptKind::Userdata);
  // Takes the check as a parameter so that its different instances share one handler. An empty
  // text means that the value was accepted.
  auto failure = [](auto valid, ScriptKind kind) -> std::string {
    try {
      valid(kind);
      return "";
    } catch (const WrongValue& error) {
      return error.what();
    }
  };
  EXPECT_EQ(failure(&LuaHostTypeValidate::Valid<std::string>, ScriptKind::Number),
            "expect: LUA_TSTRING|LUA_TNIL but got: LUA_TNUMBER");
  EXPECT_EQ(failure(&LuaHostTypeValidate::Valid<DateTime>, ScriptKind::Number),
            "ValidType not supported: DateTime");
}

TEST_F(LuaHostTest, OpeningAnAddressCanBeReplaced) {
  std::vector<std::string> opened;
  Device::openWith = [&](const std::string& address) { opened.push_back(address); };
  CustomApplication::OpenURL("https://example.org/a");
  // After hotfix, calls from C++ run the Lua function in place of the original. Closing the
  // interpreter has to restore the original, otherwise the third call would enter a dead one; so
  // the first and third addresses are opened.
  run("hotfix(CustomApplication, 'OpenURL', function(url) asked = url end)");
  CustomApplication::OpenURL("https://example.org/b");
  EXPECT_EQ(opened, std::vector<std::string>{"https://example.org/a"});
  EXPECT_EQ(run("return asked"), std::vector<Value>{"https://example.org/b"});
  LuaHostManager::DisposeLuaEnv();
  CustomApplication::OpenURL("https://example.org/c");
  EXPECT_EQ(opened.size(), 2u);
}

TEST_F(LuaHostTest, ScriptsReplaceSharedOperations) {
  // One replacement covers the float and the double form. Setting it to nil brings back the
  // original, which cuts 1.239 to 1.23.
  run("hotfix(Extensions, 'Truncate', function(value, digits) return value + digits end)");
  EXPECT_EQ(Extensions::Truncate(0.5f, 2), 2.5f);
  EXPECT_EQ(Extensions::Truncate(0.25, 2), 2.25);
  run("hotfix(Extensions, 'Truncate', nil)");
  EXPECT_EQ(run("return Extensions.Truncate(1.239, 2)"), std::vector<Value>{1.23});

  // A table replaces several operations at once. An empty table can't become a hash, so the C++
  // caller gets WrongValue.
  run("hotfix(Utilities, {GetStringHash = function() return {} end, GetStringMD5 = string.len})");
  EXPECT_THROW(Utilities::GetStringHash("abc"), WrongValue);
  // Calls between the C++ operations go through replacements too. With string.len in place of the
  // digest, the result is the length of the digested text, 49.
  EXPECT_EQ(Utilities::GetSafeUUID(), std::to_string(36 + 13));  // a GUID and milliseconds
  run("hotfix(Utilities, {GetStringHash = false, GetStringMD5 = false})");
  EXPECT_EQ(Utilities::GetStringHash("abc"), -320589142);
}

// --- Packing calls to the servers ---

class RecordingConnection : public RPCConnection {
 public:
  static void describe(Class<RecordingConnection>& c) {
    c.name("Test.RecordingConnection").base<RPCConnection>();
  }
  // Keeps its own copy of the unread bytes, so a frame can be compared after the buffer is gone.
  void SendData(BufferPtr data) override { sent.push_back(data->unread().copy()); }
  std::vector<Bytes> sent;
};

TEST_F(LuaHostTest, PacksCallsToServers) {
  LuaEnv* env = LuaHostManager::CreateLuaEnv();
  LuaHostManager::RegisterCFunction();
  auto connection = make<RecordingConnection>();
  env->setGlobal("c", connection);
  // The 5 is the number of the call table that the connection must have when the packed function
  // runs.
  run("function pack(format, ...) rpc_create_pack_cclosure(300, format, c, 5)(nil, c, ...) end");
  // Numbers are written low byte first, and separators in the format are skipped. The text '2' is
  // taken as a number, and 2.9 loses its fraction. For 'b', nil gives 0 while the number 0 gives
  // 1, as in Lua's own tests of truth. An 's' has one byte of length, 'S' and 'U' two, 'A' four.
  const struct {
    const char* call;
    Bytes arguments;
  } cases[] = {
      {"'is', 7, 'ab'", {7, 0, 0, 0, 2, 'a', 'b'}},
      {"'i, i', 1, '2'", {1, 0, 0, 0, 2, 0, 0, 0}},
      {"'c', -1", {255, 255}},
      {"'C', 2.9", {2}},
      {"'I', -1", {255, 255, 255, 255}},
      {"'bb', nil, 0", {0, 1}},
      {"'A', ''", {0, 0, 0, 0}},
      {"'SU', 'x', o", {1, 0, 'x', 2, 0, 'y', 0}},
      {"'U', 5", {0, 0}},
      {"'f', 0.5", {0, 0, 0, 0x3F}},
  };
  // The data ends in a zero byte, which shows that the stored length counts and not a terminator.
  run("o = SerializedObject() o.data = 'y\\0'");
  for (auto& c : cases) {
    run("pack(" + std::string(c.call) + ")");
    // 300 is 0x012C, so the frame opens with 0x2C and 1, followed by four zero bytes before the
    // arguments.
    Bytes frame{0x2C, 1, 0, 0, 0, 0};
    frame.insert(frame.end(), c.arguments.begin(), c.arguments.end());
    EXPECT_EQ(connection->sent.back(), frame) << c.call;
  }

  // The calls that follow must fail before sending anything; the count is compared after them.
  size_t count = connection->sent.size();
  EXPECT_EQ(error("pack('ix', 1, 2)"), "[string \"test\"]:1: bad argment");
  EXPECT_NE(error("pack('i', {})").find("bad argument"), std::string::npos);
  EXPECT_NE(error("pack('i')").find("bad argument"), std::string::npos);
  EXPECT_NE(error("rpc_create_pack_cclosure(1, 'i', 5, 0)")
                .find("need a EventPipeHandler as 3rd argument\n"),
            std::string::npos);
  // With another table number on the connection the call is dropped without an error, and with 5
  // it is sent again.
  connection->m_RpcTableSNO = 6;
  run("pack('i', 1)");
  EXPECT_EQ(connection->sent.size(), count);
  connection->m_RpcTableSNO = 5;
  run("pack('i', 1)");
  EXPECT_EQ(connection->sent.size(), count + 1);
}

}  // namespace
}  // namespace kvrn
