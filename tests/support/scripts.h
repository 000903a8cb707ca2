// Runs texts as scripts, in the client's interpreter unless a test has one of its own.
//
//   EXPECT_EQ(runScript("return #heard"), 2);
#pragma once

#include "core/script/lua_host_manager.h"

namespace kvrn {

// The first answer; none without one.
inline Value runScript(const std::string& text, ScriptEnv* env = LuaHostManager::GetLuaEnv()) {
  const std::vector<Value> answers = env->run(text, "test");
  return answers.empty() ? Value() : answers[0];
}

}  // namespace kvrn
