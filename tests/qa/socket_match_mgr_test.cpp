// The copy of the login calls that scripts send to the developers.
#include "qa/socket_match_mgr.h"

#include "net/http/http_fixture.h"

namespace kvrn {
namespace {

using namespace std::string_literals;

// The test server takes the uploads. The fixed GUID makes the file names predictable, pack() sends
// a call as the game's scripts would, and login() is call 104 with a ticket and the number 7.
struct LoginCalls : HttpTest {
  LoginCalls() {
    D::SetLogLevel(D::INFO);
    LuaHostManager::RegisterCFunction();
    setKeys({{"AliyunDataUpload.EndPoint", server.address()},
             {"AliyunDataUpload.AccessKeyID", "id"},
             {"AliyunDataUpload.AccessKeySecret", "secret"}});
    run(R"(
      M = SocketMatchMgr.Instance
      hotfix(Utilities, 'GetNewGUID', function() return 'guid' end)
      local con = Kvrn.Engine.RPC.RPCConnection()
      function pack(id, format, ...) rpc_create_pack_cclosure(id, format, con, 0)(nil, nil, ...) end
      function login(ticket) pack(104, 'Si', ticket, 7) end)");
    // Drops what the setup has logged, so that the tests see their own lines.
    log.take();
  }
  static SocketMatchMgr& calls() { return SocketMatchMgr::Instance(); }
  static int length() { return calls()._cBuffer->DataLength(); }
};

TEST_F(LoginCalls, GoWithoutTheirTickets) {
  // Recording is still off, so this login leaves nothing, and a ticket alone doesn't make the
  // content valid.
  run("login('early') M:SetTicketInfo('i', 'ticket', 'a', 'c')");
  EXPECT_EQ(run("return M:IsContentValid()"), "False");
  EXPECT_EQ(calls().AssemblyUploadBytes(), std::nullopt);
  run("M:UploadByteToS3('7', note)");  // nothing happens

  run("M:SetLogEnable(true) login('ticket') pack(105, 'i', 7) login('newer!')");
  run("M:SetTicketInfo('i', 'newer!', 'a', 'c')");
  // The ticket's six letters have become zeros but keep their room: 12 bytes and 6 letters. That
  // holds for the earlier ticket as well as the current one, so both calls look the same. Call 105
  // isn't recorded.
  const std::string call = "\x68\0\0\0\0\0\6\0\0\0\0\0\0\0\7\0\0\0"s;  // 18 bytes
  // 23 bytes come before the calls: three texts with their lengths, an empty one where the ticket
  // would be, and the length of the calls, 0x24 = 2 * 18. Together that makes 59.
  const std::string expected = "\1\0\0\0i\0\0\0\0\1\0\0\0a\1\0\0\0c\x24\0\0\0"s + call + call;
  server.answer("PUT", "/rq590-kt4-appclient/logininfo/7_guid.bin", "");
  run("M:UploadByteToS3('7', note)");
  EXPECT_EQ(heard(), "true 7_guid.bin ");
  EXPECT_EQ(server.take().at(0).body, expected);
  log.expect("!!! UploadLoginInfo bytes length: 59");

  run("M:CleanupBuffer()");
  EXPECT_EQ(run("return M:IsContentValid()"), "False");
  run("login('newer!')");
  // Cleaning drops the calls but keeps the ticket's info and the recording: 23 + 18 = 41 bytes.
  EXPECT_EQ(calls().AssemblyUploadBytesInternal().size(), 41u);
  EXPECT_EQ(ByteView(calls().AssemblyUploadBytesInternal()).text().find("newer!"),
            std::string::npos);
}

TEST_F(LoginCalls, AreKeptWholeOrNotAtAll) {
  // Each call takes 60000 + 12 bytes. Eight fit, and those after them are dropped whole rather
  // than cut.
  run("M:SetLogEnable(true) for i = 1, 20 do login(('x'):rep(60000)) end");
  EXPECT_EQ(length(), 8 * 60012);
  // The format wants two numbers and gets one. The half-packed call must not leave bytes behind.
  run("pcall(pack, 104, 'ii', 1)");  // can't be packed
  EXPECT_EQ(length(), 8 * 60012);

  // Scripts may add values of their own.
  run("M:CleanupBuffer() M:WriteBuffer(104, -2) M:WriteBuffer(104, 'abc', 2) M:WriteBuffer(105, "
      "1)");
  // The text has three letters, so asking for nine fails and adds nothing. The buffer keeps -2 as
  // four bytes and the first two letters of 'abc'; the value for 105 was ignored.
  run("M:WriteBuffer(104, 'abc', 9)");
  log.expect("out_of_range");
  EXPECT_EQ(calls()._cBuffer->printdata(), " fe ff ff ff 61 62");
}

TEST_F(LoginCalls, ComeWithLogs) {
  server.answer("PUT", "/rq590-kt4-appclient/logininfo/2024/03/01/login/login_7_guid.bin", "");
  // The second argument becomes part of the file's name. The empty log is not sent and gets no
  // answer, which is why a single request arrives.
  run("M:UploadLogsToS3('login', '7', '', note) M:UploadLogsToS3('login', '7', 'é', note)");
  EXPECT_EQ(heard(), "true login_7_guid.bin ");
  auto requests = server.take();
  ASSERT_EQ(requests.size(), 1u);
  EXPECT_EQ(requests[0].body, "é");
}

}  // namespace
}  // namespace kvrn
