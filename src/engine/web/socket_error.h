// What went wrong with a socket or a host name.
#pragma once

#include <stdexcept>
#include <string>

namespace engine {

// `code` and `name` are the same on every system; reports carry them.
class SocketError : public std::runtime_error {
 public:
  static constexpr int wouldBlock = 10035;
  static constexpr int hostNotFound = 11001;

  SocketError(int code, std::string name, const std::string& message)
      : std::runtime_error(message), code(code), name(std::move(name)) {}
  // From an error number of the system.
  static SocketError fromSystem(int error);

  int code;
  std::string name;
};

}  // namespace engine
