// The two sides of the game servers' connections. The sockets live on the network's thread; owners
// and scripts live on the main thread. Neither calls the other: each leaves work in the other's
// list, and names a stream by its number.
#pragma once

#include <atomic>
#include <map>

#include "engine/base/threads.h"
#include "net/buffer.h"
#include "net/command_list.h"
#include "net/lua_rpc.h"

namespace kvrn {

class NetworkStream_MainThread;
class TCPNetworkStream_NetworkThread;

// The owner of a stream hears of it here, on the main thread. Every call may end the stream.
struct INetworkStreamHandler_MainThread {
  virtual ~INetworkStreamHandler_MainThread() = default;
  virtual void OnConnected(NetworkStream_MainThread& stream, const std::string& localAddressStr,
                           int localPort) = 0;
  virtual void OnConnectFailed(NetworkStream_MainThread& stream) = 0;
  virtual void OnDisconnected(NetworkStream_MainThread& stream) = 0;
  virtual void OnDataReceived(NetworkStream_MainThread& stream, const LuaRPC& data) = 0;
};

// Cuts what has arrived into calls, on the network's thread.
struct INetworkStreamParser_NetworkThread {
  virtual ~INetworkStreamParser_NetworkThread() = default;
  // Uses up the complete ones. None when the stream can't be understood. The list is the parser's.
  virtual std::vector<LuaRPC>* KvrnParse(CBuffer& buffer) = 0;
};

// What both sides have. All but the first two is for their own thread.
template <class Stream, class Pointer>
class NetworkMgr {
 public:
  template <class F>
  void AddCommand(F command) {
    m_CommandList.AddCommand(std::move(command));
  }
  // The same with the stream, if it is still there by then.
  template <class F>
  void tell(int streamId, F command) {
    AddCommand([this, streamId, command = std::move(command)]() mutable {
      if (auto stream = GetNetworkStreamByStreamId(streamId)) command(*stream);
    });
  }

  void AddStream(const Pointer& stream) { m_Id2Stream[stream->GetStreamId()] = stream; }
  void RemoveStream(int streamId) { m_Id2Stream.erase(streamId); }
  Pointer GetNetworkStreamByStreamId(int streamId) const {
    auto found = m_Id2Stream.find(streamId);
    return found == m_Id2Stream.end() ? nullptr : found->second;
  }

 protected:
  CommandList m_CommandList;
  std::map<int, Pointer> m_Id2Stream;
};

class NetworkMgr_NetworkThread
    : public NetworkMgr<TCPNetworkStream_NetworkThread,
                        std::shared_ptr<TCPNetworkStream_NetworkThread>> {
 public:
  static NetworkMgr_NetworkThread& Inst();

  // The thread runs as long as the application client, and at most until Stop. While it runs,
  // Start does nothing.
  void Start();
  void Stop();

 private:
  void Loop();
  bool Poll();  // false when no stream had anything to do

  Thread m_Thread;
  std::atomic<bool> m_IsLooping = false, m_MustStop = false;
};

class NetworkMgr_MainThread
    : public NetworkMgr<NetworkStream_MainThread, Ref<NetworkStream_MainThread>> {
 public:
  static NetworkMgr_MainThread& Inst();

  // An address or a host's name. `usev4Socket` dials an IPv4 address as it is, else in its IPv6
  // form.
  Ref<NetworkStream_MainThread> CreateTCPClient(
      const std::string& ip, uint16_t port, bool usev4Socket,
      std::unique_ptr<INetworkStreamHandler_MainThread> handler,
      std::shared_ptr<INetworkStreamParser_NetworkThread> parser);

  // Once a frame: what the network has brought, as far as the frame's budget allows.
  void Loop() { m_CommandList.ExecuteWithPerformanceCheck(); }

 private:
  int GenerateStreamId() { return m_NextStreamId++; }

  int m_NextStreamId = 1;
};

}  // namespace kvrn
