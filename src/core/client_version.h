// The version texts that the build stamps into the client.
#pragma once

#include "engine/object/description.h"

namespace kvrn {

using namespace engine;

struct CClientVersion {
  static void describe(Class<CClientVersion>& c);

  static inline std::string g_VersionInfo = "157774";
  static inline std::string g_ChannelInfo = "branch_cn_publish";
  // The MD5 of the list of remote procedures; here that of an empty one.
  static inline std::string g_RPCProListVersionInfo = "d41d8cd98f00b204e9800998ecf8427e";
  static inline std::string g_CodeVersionInfo = "157774";
  static inline std::string g_ServerGroupId = "Development ServerGroupId";

  // A number made of the application's version: "10005" for 1.1.5.
  static std::string VersionInfo();
  static constexpr const char* kDevelopmentBuild = "Development Build";
  static bool isForDevelopment() { return VersionInfo() == kDevelopmentBuild; }
};

}  // namespace kvrn
