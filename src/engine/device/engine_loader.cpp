/*
 * Names the processor's archives at compile time and keeps the two folders to load from; a set
 * `failure` leaves both as they were.
 */
#include "engine/device/engine_loader.h"

namespace engine {

std::string EngineLoader::archAbi() {
#ifdef __aarch64__
  return "arm64-v8a";
#else
  return "x86_64";
#endif
}

std::string EngineLoader::useDataDir(const std::string& code, const std::string& data) {
  if (!failure.empty()) return failure;
  codeFolder = code;
  dataFolder = data;
  return "";
}

}  // namespace engine
