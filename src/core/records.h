// Small records that several rooms share.
#pragma once

#include "engine/object/callback.h"
#include "engine/object/description.h"

namespace kvrn {

using namespace engine;

// One address of a server.
class IPPort final : public Object {
 public:
  static void describe(Class<IPPort>& c);

  IPPort() = default;
  IPPort(std::string ip, int32_t port) : ip(std::move(ip)), port(port) {}

  std::string ip;
  int32_t port = 0;
};

// Who waits for a text that is loaded. Either function may be missing.
class LoadCompletedHandler final : public Object {
 public:
  static void describe(Class<LoadCompletedHandler>& c);

  Callback<void(const std::string& text, bool isNew)> OnLoadCompleted;
  Callback<void(const std::string& text)> OnLoadFail;
};

}  // namespace kvrn
