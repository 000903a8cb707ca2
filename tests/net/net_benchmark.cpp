/*
 * Times small calls that leave a script over a real connection, come back from an echo server in
 * this process and end in a script handler. Sending is measured around the script's loop,
 * receiving around network.Loop(), which has to be called again and again for anything to arrive.
 * The connection must be closed before the echo thread is joined.
 */
#include <benchmark/benchmark.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include "app/app_client.h"
#include "app/reg_common.h"
#include "core/logger.h"
#include "core/script/lua_host_manager.h"
#include "net/rpc.h"

namespace kvrn {
namespace {

// Sends back whatever comes, until the connection ends.
int startEcho(Thread& thread) {
  const int listener = socket(AF_INET, SOCK_STREAM, 0);
  // Port 0 lets the system pick a free port, which getsockname then writes into address for the
  // return below.
  sockaddr_in address{AF_INET, 0, {htonl(INADDR_LOOPBACK)}, {}};
  socklen_t length = sizeof address;
  auto* any = reinterpret_cast<sockaddr*>(&address);
  if (bind(listener, any, length) || listen(listener, 1) || getsockname(listener, any, &length)) {
    throw std::runtime_error("no server");
  }
  // The socket is already listening, so a client can connect even before the thread reaches
  // accept.
  thread = Thread([listener] {
    const int peer = accept(listener, nullptr, nullptr);
    Bytes bytes(1 << 18);
    for (ssize_t count; (count = read(peer, bytes.data(), bytes.size())) > 0;) {
      // write may take only a part of the bytes, so it goes on from where it stopped.
      for (ssize_t sent = 0; sent < count;) sent += write(peer, bytes.data() + sent, count - sent);
    }
    close(peer);
    close(listener);
  });
  return ntohs(address.sin_port);
}

// Small calls from a script to a server and back to a script: the processor time of the main
// thread for each, in both directions together, and how many there are in a second.
void callsThereAndBack(benchmark::State& state) {
  constexpr int kCalls = 5000;  // at once
  D::SetLogLevel(D::ERROR);
  CAppClient::setRunning(true);
  ScriptEnv* env = LuaHostManager::CreateLuaEnv();
  LuaHostManager::RegisterCFunction();
  NetworkMgr_NetworkThread::Inst().Start();
  Thread server;
  env->setGlobal("port", startEcho(server));
  // The format "iis" stands for i, 7 and the text. Calls go out under number 300, and since the
  // echo returns them unchanged, they reach the handler registered for the same number and format,
  // which counts them.
  env->run(R"(
    count = 0
    c = Kvrn.Engine.RPC.RPCConnection()
    c.onConnected = function() c:DropSend(false) connected = true end
    c:AddUnPackFunc(300, "T", "F", "iis", function(x, con, a, b, s) count = count + 1 end)
    c:Connect("127.0.0.1", port, 0)
    local call = rpc_create_pack_cclosure(300, "iis", c, 0)
    function send(n) for i = 1, n do call(nil, c, i, 7, "some text") end end
  )",
           "benchmark");
  auto& network = NetworkMgr_MainThread::Inst();
  while (!env->global("connected").boolean()) network.Loop();

  Callback<void(int32_t)> send(env->global("send").callable());
  auto processorTime = [] {
    timespec now;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &now);
    return double(now.tv_sec) + double(now.tv_nsec) * 1e-9;
  };
  double sending = 0, receiving = 0;
  int64_t sent = 0;
  for (auto _ : state) {
    double start = processorTime();
    send(kCalls);
    sending += processorTime() - start;
    sent += kCalls;
    // Both counts run on through the iterations: the second batch is done at 10,000.
    while (env->global("count").integer() < sent) {
      // The sleep isn't measured, and it lets answers gather instead of timing empty loops.
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
      start = processorTime();
      network.Loop();
      receiving += processorTime() - start;
    }
  }
  state.SetItemsProcessed(sent);
  state.counters["send_us"] = sending / double(sent) * 1e6;
  state.counters["receive_us"] = receiving / double(sent) * 1e6;

  // Closing the connection ends the echo's read loop; without it join() below would wait for ever.
  env->run("c:CloseRecv() c:Shutdown()", "benchmark");
  CAppClient::setRunning(false);
  NetworkMgr_NetworkThread::Inst().Stop();
  server.join();
  LuaHostManager::DisposeLuaEnv();
}
// Much of each round is spent asleep, so calls per second are reckoned by the clock on the wall
// and not by processor time.
BENCHMARK(callsThereAndBack)->UseRealTime();

}  // namespace
}  // namespace kvrn
