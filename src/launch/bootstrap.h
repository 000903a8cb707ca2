// The way to what loads the engine's library at the start of the application.
#pragma once

#include "engine/object/description.h"

namespace kvrn {

using namespace engine;

struct Bootstrap {
  static void describe(Class<Bootstrap>& c);

  // The name that engines for this processor carry.
  static std::string get_arch_abi();
  // Where the next start finds the engine; two empty texts choose the installed one. Answers what
  // went wrong, "" for nothing. Any thread may call.
  static std::string use_data_dir(const std::string& codeFolder, const std::string& dataFolder);
  // Ends the application and starts it again a second later.
  static void reboot_app();
};

}  // namespace kvrn
