/*
 * Runs the loop that polls the sockets on a thread of its own, and opens connections from the main
 * thread. CreateTCPClient makes a stream's main-thread half at once, while its socket half is made
 * later, by a command that the network's thread executes. The two halves find each other by the
 * stream's number, and a command for a number that is no longer known falls away in tell.
 */
#include "net/network_mgr.h"

#include "app/app_client.h"
#include "core/logger.h"
#include "engine/frame/frame.h"
#include "engine/web/socket_error.h"
#include "net/network_stream.h"
#include "net/tcp_network_stream.h"
#include "platform/native_utility.h"

namespace kvrn {

namespace {

constexpr std::chrono::milliseconds kIdlePause{20};

const FrameStep stop(
    Phase::ShutDown, [] { NetworkMgr_NetworkThread::Inst().Stop(); },
    shut_down_order::SocketWaits - 1);

}  // namespace

// Both stay until the process ends: the other thread may still post to them.
NetworkMgr_NetworkThread& NetworkMgr_NetworkThread::Inst() {
  static NetworkMgr_NetworkThread& m_Inst = *new NetworkMgr_NetworkThread;
  return m_Inst;
}
NetworkMgr_MainThread& NetworkMgr_MainThread::Inst() {
  static NetworkMgr_MainThread& m_Inst = *new NetworkMgr_MainThread;
  return m_Inst;
}

void NetworkMgr_NetworkThread::Start() {
  if (m_IsLooping) return;
  // The loop also ends by itself when the client stops running. m_IsLooping turns false before its
  // last commands are executed, so this join keeps the old thread and the new one from working on
  // the streams together.
  m_Thread.join();
  m_MustStop = false;
  // Set here and not in Loop, so that a second Start does nothing even before the new thread has
  // begun to run.
  m_IsLooping = true;
  m_Thread = Thread([this] { Loop(); });
}

void NetworkMgr_NetworkThread::Stop() {
  // The flag is looked at between rounds, so the join waits for the current round and for the last
  // commands. The network's thread must not call this, as it would wait for itself.
  m_MustStop = true;
  m_Thread.join();
}

void NetworkMgr_NetworkThread::Loop() {
  while (CAppClient::IsRunning() && !m_MustStop) {
    // Caught inside the loop, so that one failure doesn't end the thread. The rest of that round
    // is skipped, and streams later in the map wait for the next one.
    try {
      m_CommandList.Execute();
      if (!Poll()) std::this_thread::sleep_for(kIdlePause);
    } catch (const SocketError& error) {
      D::LogError("Network socket Exception errorCode: " + std::to_string(error.code) +
                  ", e: " + error.what());
    } catch (const std::exception& error) {
      D::LogError(std::string("Network Thread Exception !!!\n") + error.what());
    }
  }
  m_IsLooping = false;

  // The last words of the main thread, such as a logout, still go out.
  m_CommandList.Execute();
  // The map is emptied before the walk, so a stream that takes itself out while it is polled can't
  // disturb the iteration.
  for (auto& [id, stream] : std::exchange(m_Id2Stream, {})) {
    stream->Shutdown();
    stream->Poll();
  }
}

bool NetworkMgr_NetworkThread::Poll() {
  bool worked = false;
  // The copy also keeps each stream alive until its own Poll has returned.
  const auto streams = m_Id2Stream;  // they take themselves out
  for (auto& [id, stream] : streams) worked |= stream->Poll();
  return worked;
}

Ref<NetworkStream_MainThread> NetworkMgr_MainThread::CreateTCPClient(
    const std::string& ip, uint16_t port, bool usev4Socket,
    std::unique_ptr<INetworkStreamHandler_MainThread> handler,
    std::shared_ptr<INetworkStreamParser_NetworkThread> parser) {
  // Scripts may have replaced the conversion, and are asked on this thread alone.
  const std::string ipUsed = usev4Socket ? ip : NativeUtility::Convert2IPV6(ip);
  const int id = GenerateStreamId();
  const auto stream = make<NetworkStream_MainThread>(id, std::move(handler));
  AddStream(stream);
  auto& network = NetworkMgr_NetworkThread::Inst();
  // The strings are captured as copies, because the caller's may be gone when the network's thread
  // gets to this.
  network.AddCommand([=, &network, parser = std::move(parser)] {
    auto dialling = std::make_shared<TCPNetworkStream_NetworkThread>(id, parser);
    network.AddStream(dialling);
    dialling->Connect({ip, ipUsed, port});
  });
  return stream;
}

}  // namespace kvrn
