// Decides which engine library the next start of the application loads. A stand-in: it remembers
// what it was told.
#pragma once

#include <string>

namespace engine {

class EngineLoader {
 public:
  // The name that archives of this processor carry: "arm64-v8a".
  static std::string archAbi();
  // The folders to load from; two empty texts choose the installed engine. Answers what went wrong,
  // "" for nothing.
  static std::string useDataDir(const std::string& codeFolder, const std::string& dataFolder);

  static inline std::string codeFolder, dataFolder;
  static inline std::string failure;  // what the next calls answer, with no effect
};

}  // namespace engine
