// The place of a log that goes to a developer's machine. Nothing is sent yet.
#pragma once

#include "engine/base/log.h"
#include "engine/scene/component.h"

namespace kvrn {

using namespace engine;

class RPCConnection;

struct IpConfig {
  static void describe(Class<IpConfig>& c);

  std::string ip;
  uint32_t port = 0;
};

class SocketLogMgr final : public Component {
 public:
  static void describe(Class<SocketLogMgr>& c);

  enum class ConnectState : int32_t { Connectting, Connected, ConnectFailed, Disconnect };

  static SocketLogMgr* Inst() { return _inst; }  // the last one that started

  Ref<RPCConnection> pipe;
  std::vector<std::string> logRecord;
  ConnectState connectState = ConnectState::Connectting;
  std::vector<LogKind> filterList;
  IpConfig ipConfig;

  void LogStart(const std::string&, uint32_t) {}
  void Log(const std::string&) {}
  void LogCallback(const std::string&, const std::string&, LogKind) {}
  void TryReconnect() {}
  void LogFilter(LogKind type) { filterList.push_back(type); }

  void onConnected(RPCConnection* connection, const std::string& localAddressStr,
                   int32_t localPort);
  void onConnectFailed(RPCConnection* connection);
  void onDisconnected(RPCConnection* connection);

  void onStarted() override { _inst = this; }

 private:
  static inline Ref<SocketLogMgr> _inst;
};

}  // namespace kvrn
