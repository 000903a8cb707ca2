#include "qa/socket_log_mgr.h"

#include "core/logger.h"
#include "net/rpc.h"

namespace kvrn {

void SocketLogMgr::onConnected(RPCConnection*, const std::string&, int32_t) {
  connectState = ConnectState::Connected;
  if (pipe) pipe->DropSend(false);
  D::Log("~~~~onConnected");
}

void SocketLogMgr::onConnectFailed(RPCConnection*) {
  connectState = ConnectState::ConnectFailed;
  D::Log("~~~~onConnectFailed");
}

void SocketLogMgr::onDisconnected(RPCConnection*) {
  connectState = ConnectState::Disconnect;
  D::Log("~~~~onDisconnected");
}

using State = SocketLogMgr::ConnectState;
static const Enumeration states(
    "SocketLogMgr.ConnectState",
    constants<State::Connectting, State::Connected, State::ConnectFailed, State::Disconnect>);

void IpConfig::describe(Class<IpConfig>& c) {
  c.name("SocketLogMgr.IpConfig");
  c.fields<&IpConfig::ip, &IpConfig::port>();
}

void SocketLogMgr::describe(Class<SocketLogMgr>& c) {
  using Self = SocketLogMgr;
  c.name("SocketLogMgr").base<Component>();
  c.property<&Self::Inst>();
  c.fields<&Self::pipe, &Self::logRecord, &Self::connectState, &Self::filterList,
           &Self::ipConfig>();
  c.methods<&Self::LogStart, &Self::Log, &Self::LogCallback, &Self::TryReconnect, &Self::LogFilter,
            &Self::onConnected, &Self::onConnectFailed, &Self::onDisconnected>();
}

}  // namespace kvrn
