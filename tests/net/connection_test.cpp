// Game servers on this machine, written byte by byte, and scripts that talk to them.
#include <fcntl.h>
#include <gmock/gmock.h>

#include "app/app_client.h"
#include "app/reg_common.h"
#include "core/event_manager.h"
#include "core/logger.h"
#include "core/script/lua_host_manager.h"
#include "engine/base/random.h"
#include "engine/base/text.h"
#include "engine/frame/workers.h"
#include "engine/web/host_names.h"
#include "net/rpc.h"
#include "qa/socket_match_mgr.h"
#include "support/captured_log.h"
#include "support/scripted_server.h"
#include "support/silent_address.h"

namespace kvrn {
namespace {

using namespace std::string_literals;
using Peer = ScriptedServer::Peer;

// Call 300 with 7 and "ab".
const std::string kFrame = "\x2C\1\0\0\0\0\7\0\0\0\2ab"s;

struct Connections : testing::Test {
  CapturedLog log;

  Connections() {
    D::SetLogLevel(D::INFO);
    CAppClient::setRunning(true);
    LuaHostManager::CreateLuaEnv();
    LuaHostManager::RegisterCFunction();
    NetworkMgr_NetworkThread::Inst().Start();
    run(R"(
      heard = ""
      function hear(text) heard = heard .. text .. ";" end
      Connection = Kvrn.Engine.RPC.RPCConnection
      function connection(name)
        local c = Connection()
        c.onConnected = function(con) con:DropSend(false) hear(name .. "connected") end
        c.onConnectFailed = function() hear(name .. "failed") end
        c.onDisconnected = function() hear(name .. "disconnected") end
        c:AddUnPackFunc(300, "Table", "Func", "is", function(x, con, ...)
          hear(name .. table.concat({tostring(x), tostring(con == c), ...}, " "))
        end)
        c:AddUnPackFunc(5, "Table", "Empty", "", function(...) hear(name .. select("#", ...)) end)
        c:AddUnPackFunc(6, "Table", "Long", "A", function(x, con, s) hear(name .. #s) end)
        return c
      end
      function pack(id, format, ...) rpc_create_pack_cclosure(id, format, c, 0)(nil, ...) end
    )");
    EventManager::AddListener<>(EnumEventType::Disconnect, [this] { run("hear('14')"); });
    log.take();
  }
  ~Connections() override {
    EventManager::RemoveAllListener(EnumEventType::Disconnect);
    CAppClient::setRunning(false);
    NetworkMgr_NetworkThread::Inst().Stop();
    LuaHostManager::DisposeLuaEnv();
    log.take();
  }

  static std::string run(const std::string& text) {
    auto results = LuaHostManager::GetLuaEnv()->run(text, "test");
    return results.empty() ? "" : results[0].toText();
  }
  static std::string heard() { return run("return heard"); }
  static void connect(const std::string& name, int port) {
    run(name + " = " + name + " or connection('')");
    run(name + ":Connect('127.0.0.1', " + std::to_string(port) + ", 0)");
  }

  static bool await(const std::function<bool()>& condition) {
    for (int i = 0; i < 10'000 && !condition(); ++i) {
      NetworkMgr_MainThread::Inst().Loop();
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return condition();
  }
  static void expectHeard(const std::string& text) {
    await([&] { return heard().size() >= text.size(); });
    EXPECT_EQ(heard(), text);
  }
  // Enough for whatever else might come.
  static void settle() {
    const auto end = std::chrono::steady_clock::now() + std::chrono::milliseconds(100);
    await([&] { return std::chrono::steady_clock::now() > end; });
  }
};

TEST_F(Connections, CarryCallsBothWays) {
  std::string received;
  ScriptedServer server([&](Peer& peer) {
    received = peer.read(13);
    for (char byte : kFrame) peer.write({&byte, 1}), usleep(1000);
    peer.write(kFrame + "\5\0\0\0\0\0"s + kFrame.substr(0, 9));
  });
  connect("c", server.port());
  run("c.onConnected = function(con, ...) hear(table.concat({...}, ' ', 1, 1)) con2 = con end");
  run("pack(300, 'is', c, 1, 'early')");
  EXPECT_EQ(run("return c:GetLocalAddressPtr()"), "");
  EXPECT_TRUE(await([] { return !heard().empty(); }));
  EXPECT_EQ(heard(), "127.0.0.1;");
  run("pack(300, 'is', c, 1, 'still dropped')");
  run("c:Connect('127.0.0.1', 1, 0)");  // there is one
  EXPECT_NE(run("return c.m_Stream:GetStreamId()"), "0");
  EXPECT_EQ(run("return c:GetRemoteAddressPtr()"), "127.0.0.1:" + std::to_string(server.port()));
  run("con2:DropSend(false) pack(300, 'is', c, 7, 'ab')");
  expectHeard("127.0.0.1;nil true 7 ab;nil true 7 ab;2;disconnected;14;");
  EXPECT_EQ(received, kFrame);
  EXPECT_EQ(run("return c:IsAlive()"), "True");
  run("c:Shutdown()");
  EXPECT_EQ(run("return c:IsAlive() or c.m_Stream ~= nil"), "False");
  EXPECT_EQ(run("return c:GetRemoteAddressPtr()"), "");
}

// Each letter as the servers write it.
TEST_F(Connections, UnderstandEveryLetter) {
  const struct {
    const char* format;
    std::string bytes, values;
  } cases[] = {
      {"A", "\2\0\0\0\0x"s, "string:\0x"s},
      {"S", "\1\0x"s, "string:x"},
      {"U", "\0\0"s, "string:"},
      {"s", "\3a\xFF\xFE"s, "string:a\xFF\xFE"},
      {"Cc", "\xFF\xFF"s, "number:255 number:-1"},
      {"Hh", "\xFE\xFF\xFE\xFF"s, "number:65534 number:-2"},
      {"Ii", "\xFF\xFF\xFF\xFF\xFF\xFF\xFF\xFF"s, "number:4294967295 number:-1"},
      {"f", "\0\0\xC0\xBF"s, "number:-1.5"},
      {"d", "\0\0\0\0\0\0\xF8\x3F"s, "number:1.5"},
      {"bb", "\2\0"s, "boolean:true boolean:false"},
      {"b, b", "\1\1"s, "boolean:true boolean:true"},
  };
  run(R"(
    t = Connection()
    function register(format)
      t:AddUnPackFunc(9, "T", "F", format, function(x, con, ...)
        local texts = {}
        for i, value in ipairs({...}) do texts[i] = type(value) .. ":" .. tostring(value) end
        got = table.concat(texts, " ")
      end)
    end)");
  Ref<RPCConnection> connection =
      cast<RPCConnection>(LuaHostManager::GetLuaEnv()->global("t").object());
  for (auto& c : cases) {
    run("register('"s + c.format + "')");
    CBuffer buffer;
    buffer.Write(ByteView("\x9\0\0\0\0\0"s + c.bytes), int(6 + c.bytes.size()));
    LuaRPC call;
    int64_t length = 0;
    CRPC::l_unpack(buffer, 6, length, c.format, call);
    EXPECT_EQ(length, int64_t(c.bytes.size())) << c.format;
    connection->DispatchRpc(9, call.datas);
    EXPECT_EQ(LuaHostManager::GetLuaEnv()->global("got").text(), c.values) << c.format;
  }
}

class KeepingConnection : public RPCConnection {
 public:
  static void describe(Class<KeepingConnection>& c) {
    c.name("Test.KeepingConnection").base<RPCConnection>();
  }
  void SendData(BufferPtr data) override { sent = data->unread().copy(); }
  Bytes sent;
};

// Calls with random formats and values come back as they went out, wherever the stream is cut.
TEST_F(Connections, UnderstandWhatTheyPack) {
  auto keeper = make<KeepingConnection>();
  LuaHostManager::GetLuaEnv()->setGlobal("k", keeper);
  auto table = make<CLuaUnpackInfoTable>();
  RPCStreamParser_NetworkThread parser(*table);
  Random random(4);
  for (int round = 0; round < 60; ++round) {
    std::string format, arguments;
    for (int i = random.rangeInt(0, 6); i > 0; --i) {
      const char letter = "ASUsCHhIifdb, "[random.rangeInt(0, 14)];
      format += letter;
      if (letter == ',' || letter == ' ') continue;
      if (letter == 'b')
        arguments += random.rangeInt(0, 2) ? ", true" : ", false";
      else if (std::string("ASUs").find(letter) != std::string::npos)
        arguments += ", ('x'):rep(" + std::to_string(random.rangeInt(0, 200)) + ")";
      else
        arguments += ", " + std::to_string(random.rangeInt(0, 100));
    }
    run("c = k pack(1, '" + format + "', k" + arguments + ")");
    table->AddUnPackFunc(1, "", "", format, {});
    const Bytes first = keeper->sent;

    CBuffer buffer;
    for (size_t i = 0; i < first.size(); ++i) {
      ASSERT_TRUE(parser.KvrnParse(buffer)->empty()) << format << " cut at " << i;
      buffer.Write(first[i]);
    }
    std::vector<LuaRPC> calls = *parser.KvrnParse(buffer);
    ASSERT_EQ(calls.size(), 1u) << format;
    EXPECT_EQ(buffer.DataLength(), 0);
    ScriptTable values = ScriptTable::create();
    for (auto& value : calls[0].datas) values.append(value);
    LuaHostManager::GetLuaEnv()->setGlobal("v", values.callable());
    run("c = k pack(1, '" + format + "', k, table.unpack(v))");
    EXPECT_EQ(keeper->sent, first) << format;
  }
}

TEST_F(Connections, NeverSendPartOfACall) {
  auto keeper = make<KeepingConnection>();
  LuaHostManager::GetLuaEnv()->setGlobal("c", keeper);
  for (auto [format, length] : {std::pair{"s", 256}, {"S", 65536}, {"U", 65536}, {"A", 524280}}) {
    EXPECT_THROW(
        run("pack(1, 'i"s + format + "', c, 1, ('x'):rep(" + std::to_string(length) + "))"),
        ScriptError)
        << format;
    EXPECT_TRUE(keeper->sent.empty());
  }
  auto& recorder = SocketMatchMgr::Instance();
  recorder.SetLogEnable(true);
  run("pcall(pack, 104, 'ii', c, 1) pack(104, 'c', c, 1) pack(105, 'c', c, 1)");
  EXPECT_EQ(recorder._cBuffer->printdata(), " 68 0 0 0 0 0 1 0");
}

TEST_F(Connections, TellTheEndOfTheConnect) {
  run("hotfix(Utilities, 'IsEvtq', function() return false end)");  // client events are logged, too
  int freePort;
  {
    ScriptedServer server([](Peer&) {});
    freePort = server.port();
  }
  connect("c", freePort);
  expectHeard("failed;");
  log.expect(
      "client_app_connect_socket_exception {\"rawIp\":\"127.0.0.1\",\"ipUsed\":\"127.0.0.1\"");
  EXPECT_EQ(run("return c:IsAlive()"), "True");
  run("c:Shutdown()");

  // By name, and in the other form of the address.
  ScriptedServer server([](Peer& peer) { peer.hold(); });
  const std::string port = std::to_string(server.port());
  plantName("game.example", {"127.0.0.1"});
  plantName("gone.example", {});
  run("heard = '' c:Connect('game.example', " + port + ", 0)");
  expectHeard("connected;");
  run("c:Shutdown() d = connection('d ') d:Connect('gone.example', " + port + ", 1)");
  expectHeard("connected;d failed;");
  log.expect("HostNotFound");
  run("e = connection('e ') e:Connect('127.0.0.1', " + port + ", 1)");
  expectHeard("connected;d failed;e connected;");
  EXPECT_EQ(run("return e:GetRemoteAddressPtr()"), "::ffff:127.0.0.1:" + port);
  // The scripts may know a better form.
  run("hotfix(NativeUtility, 'Convert2IPV6', function(ip) return ip == 'best' and '127.0.0.1' "
      "end)");
  run("f = connection('f ') f:Connect('best', " + port + ", 1)");
  expectHeard("connected;d failed;e connected;f connected;");
}

// A server that doesn't answer keeps nobody else waiting, and neither does a dead address of a
// name.
TEST_F(Connections, ConnectSideBySide) {
  ScriptedServer server([](Peer& peer) { peer.hold(); });
  const SilentAddress silent(server.port());
  plantName("game.example", {"::1", "127.0.0.2", "127.0.0.1"});
  run("port = " + std::to_string(server.port()));
  run("c = connection('c ') c:Connect('127.0.0.2', port, 0)");
  run("d = connection('d ') d:Connect('127.0.0.1', port, 0)");
  run("e = connection('e ') e:Connect('game.example', port, 0)");
  expectHeard("d connected;");
  run("c:SetNetworkEncryptCipher(3) c:Shutdown()");
  expectHeard("d connected;e connected;c failed;");
}

// Nor does a name that nobody can look up: not even the end of the program waits for it.
TEST_F(Connections, LookUpNamesBesideAllElse) {
  plantName("lost.example", {}, 600);
  for (int i = 0; i < 8; ++i) run("connection(''):Connect('lost.example', 80, 0)");
  settle();
  std::atomic<bool> isLoaded = false;
  workers().run([&] { isLoaded = true; });
  EXPECT_TRUE(await([&] { return isLoaded.load(); }));
}

TEST_F(Connections, HaveNoAddressesOnceTheyAreLost) {
  ScriptedServer server([](Peer& peer) { peer.hold(); });  // what it doesn't read resets the link
  connect("c", server.port());
  expectHeard("connected;");
  run("pack(300, 'is', c, 7, 'ab')");
  settle();
  EXPECT_NE(run("return c:GetLocalAddressPtr()"), "");
  server.release();
  expectHeard("connected;disconnected;14;");
  EXPECT_EQ(run("return c:GetLocalAddressPtr() .. c:GetRemoteAddressPtr()"), "");
}

std::string scrambled(std::string text, uint8_t key) {
  for (char& letter : text) {
    const auto plain = static_cast<uint8_t>(letter);
    letter = static_cast<char>(plain ^ key);
    key = static_cast<uint8_t>(key + plain);
  }
  return text;
}

// A server that stops reading for a while gets everything, once, and the last words too.
TEST_F(Connections, SendAllBeforeTheyShutDown) {
  for (size_t size : {1000, 20'000}) {
    const std::string text(size - 10, 'x');
    const size_t count = 12'000'000 / size;
    std::string received;
    std::atomic<bool> ended = false;
    ScriptedServer server([&](Peer& peer) {
      peer.hold();
      received = peer.read(count * size + 1);
      peer.write(scrambled(kFrame, 77));
      ended = true;
    });
    connect("c", server.port());
    EXPECT_TRUE(await([] { return heard().ends_with("connected;"); }));
    run("heard = '' c:SetNetworkEncryptCipher(77)");
    run("local send = rpc_create_pack_cclosure(9, 'A', c, 0) local text = ('x'):rep(" +
        std::to_string(text.size()) + ") for i = 1, " + std::to_string(count) +
        " do send(nil, c, text) end c:Shutdown()");
    settle();
    server.release();
    ASSERT_TRUE(await([&] { return ended.load(); }));
    const std::string frame =
        "\x9\0\0\0\0\0"s + char(text.size() % 256) + char(text.size() / 256) + "\0\0"s + text;
    std::string all;
    for (size_t i = 0; i < count; ++i) all += frame;
    EXPECT_TRUE(received == scrambled(all, 77)) << size << " " << received.size();
    expectHeard("nil true 7 ab;disconnected;14;");
  }
}

// Many at once, with every kind of value both ways. Some servers cut the link within a call, and
// some vanish before they get their answer.
TEST_F(Connections, ServeManyServersAtOnce) {
  constexpr int kServers = 20, kCalls = 100;
  // A S U s C H h I i f d b, and c, which comes back with two bytes.
  const std::string values =
      "\2\0\0\0ab\1\0x\0\0\3xyz\xFE\xFD\xFF\xFE\xFF\xFF\xFF\xFF\xFF\xFD\xFF\xFF\xFF\0\0\x20\x40"
      "\0\0\0\0\0\0\x04\xC0\1"s;
  const std::string call = "\x90\1\0\0\0\0"s + values + "\xFB"s;
  const std::string answer = "\x90\1\0\0\0\0"s + values + "\xFB\xFF"s;
  std::atomic<int> number = 0, wrong = 0;
  ScriptedServer server([&](Peer& peer) {
    const int kind = number++ % 4;
    for (int i = 0; i < kCalls; ++i) {
      if (kind == 1 && i == kCalls / 2) return peer.write(call.substr(0, 20));
      peer.write(call);
      if (kind == 2 && i == kCalls / 2) return;
      wrong += peer.read(answer.size()) != answer;
    }
  });
  run("port, calls, ends = " + std::to_string(server.port()) + ", 0, 0");
  run(R"(
    for i = 1, 20 do
      local c = Connection()
      local reply = rpc_create_pack_cclosure(400, "ASUsCHhIifdbc", c, 0)
      c.onConnected = function() c:DropSend(false) end
      c.onDisconnected = function() ends = ends + 1 c:Shutdown() end
      c:AddUnPackFunc(400, "T", "F", "ASUsCHhIifdbc", function(x, con, ...)
        calls = calls + 1
        reply(nil, con, ...)
      end)
      c:Connect("127.0.0.1", port, i)
    end)");
  EXPECT_TRUE(await([] { return run("return ends") == std::to_string(kServers); }));
  EXPECT_EQ(wrong, 0);
  EXPECT_EQ(run("return calls"),
            std::to_string(10 * kCalls + 5 * kCalls / 2 + 5 * (kCalls / 2 + 1)));
}

TEST_F(Connections, EndWithAStreamThatMakesNoSense) {
  const std::pair<std::string, const char*> cases[] = {
      {"\x11\x27\0\0\0\0"s, "disconnected;14;"},              // 10001
      {"\7\0\0\0\0\0"s, "disconnected;14;"},                  // not registered
      {"\6\0\0\0\0\0\xFF\xFF\xFF\xFF"s, "disconnected;14;"},  // a negative length
      {"\6\0\0\0\0\0\0\0\x10\0"s + std::string(600'000, 'x'), "disconnected;14;"},  // too long
      {"\6\0\0\0\0\0\xF5\xFF\7\0"s + std::string(524'277, 'x'), "524277;"},
  };
  for (auto& [bytes, heardThen] : cases) {
    ScriptedServer server([&bytes = bytes](Peer& peer) {
      peer.write(bytes);
      peer.hold();
    });
    connect("c", server.port());
    EXPECT_TRUE(await([] { return heard().size() > 10; }));
    expectHeard("connected;"s + heardThen);
    run("c:Shutdown() c = nil heard = ''");
  }
}

// Whatever a callback does to its connection, all goes on.
TEST_F(Connections, SurviveTheirCallbacks) {
  ScriptedServer server([](Peer& peer) {
    peer.write(kFrame + kFrame);
    peer.read(1);  // to the end of the other side
  });
  const std::string port = std::to_string(server.port());
  const std::string actions[] = {"c:Shutdown()",
                                 "c:CloseRecv()",
                                 "c:CloseRecv() c:Shutdown()",
                                 "c = nil collectgarbage()",
                                 "error('oh')",
                                 "c:ResetUnPackFunc(300, nil)",
                                 "c:Shutdown() c:Connect('127.0.0.1', " + port + ", 0)"};
  for (std::string callback : {"onConnected", "func", "onDisconnected"}) {
    for (const std::string& action : actions) {
      SCOPED_TRACE(callback + ": " + action);
      run("heard = '' done = false c = connection('')");
      run("function act(x, con) if not done then done = true " + action + " end end");
      run(callback == "func" ? "c:ResetUnPackFunc(300, act)" : "c." + callback + " = act");
      run("first = c");
      connect("c", server.port());
      run("first = nil collectgarbage()");
      if (callback == "onDisconnected") {
        EXPECT_TRUE(await([] { return heard().find("ab;") != std::string::npos; }));
        run("c:CloseRecv()");
        EXPECT_NE(heard().find("14;"), std::string::npos);
      }
      EXPECT_TRUE(await([] { return run("return done") == "True"; }));
      settle();
      run("if c then c:CloseRecv() c:Shutdown() end");
    }
  }
}

TEST_F(Connections, HearTheirPresentStreamAlone) {
  ScriptedServer old([](Peer& peer) {
    peer.read(1);
    peer.write(kFrame);
  });
  ScriptedServer present([](Peer& peer) {
    peer.hold();
    peer.write(kFrame);
    peer.hold();
  });
  connect("c", old.port());
  expectHeard("connected;");
  run("c:Shutdown()");
  connect("c", present.port());
  expectHeard("connected;connected;");
  settle();
  EXPECT_EQ(heard(), "connected;connected;");
  present.release();
  expectHeard("connected;connected;nil true 7 ab;");

  run("c:SetGameConn() d = connection('') d:ClearGameConn()");
  EXPECT_TRUE(CAppClient::GasConn);
  run("c:ClearGameConn()");
  EXPECT_FALSE(CAppClient::GasConn);
}

// A call after the server has gone must not keep the socket.
TEST_F(Connections, LetGoOfTheirSockets) {
  auto openFiles = [] {
    int count = 0;
    for (int file = 0; file < 1000; ++file) count += fcntl(file, F_GETFD) != -1;
    return count;
  };
  ScriptedServer server([](Peer&) {});
  const int before = openFiles();
  for (int i = 0; i < 20; ++i) {
    run("heard = '' c = nil");
    connect("c", server.port());
    expectHeard("connected;disconnected;14;");
    if (i % 2) {
      run("pack(1, 'i', c, 1)");
      settle();
      run("pack(1, 'i', c, 1)");
    }
    run("c:Shutdown()");
  }
  EXPECT_TRUE(await([&] { return openFiles() <= before; })) << before << " " << openFiles();
  EXPECT_EQ(heard(), "connected;disconnected;14;");
}

TEST_F(Connections, ManageTheirTables) {
  run("c = connection('') c:AddUnPackFunc(10000, 'T', 'F', 'i', print)");
  log.expect("The field T:F funid than 10000");
  run("c:ResetUnPackFunc(301, print)");
  log.expect("****Cannot ResetUnPackFunc:301");
  EXPECT_EQ(run("local ok, format = c:TryGetLuaRpcFormat(300) return tostring(ok) .. format"),
            "trueis");
  EXPECT_EQ(run("return select('#', c:TryGetLuaRpcFormat(301)), (c:TryGetLuaRpcFormat(301))"), "2");
  EXPECT_EQ(run("return c:GetLuaUnPackInfo(300).m_szTableName"), "Table");
  run("c:RegisterLuaRPC(7, 'is', print) c:AddPackFunc(7, 'T', 'F', 'i')");
  EXPECT_EQ(run("return c.m_LuaPackInfoTable:GetUnPackInfo(7).m_szArgFormat"), "i");
  EXPECT_EQ(run("return c.m_LuaUnpackInfoTable.m_vUnPackInfos[300].m_szFuncName"), "Func");
  run("Connection.MAX_RPCID = 299 c:ResetUnPackFunc(300, print)");
  log.expect("****Cannot ResetUnPackFunc:300");
  run("Connection.MAX_RPCID = 10000");
}

}  // namespace
}  // namespace kvrn
