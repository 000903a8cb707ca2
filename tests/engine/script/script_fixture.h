#pragma once

#include <gtest/gtest.h>

#include "engine/object/description.h"
#include "engine/script/script_env.h"
#include "support/captured_log.h"

namespace engine {

struct ScriptTest : testing::Test {
  CapturedLog log;
  Ref<ScriptEnv> env = make<ScriptEnv>();

  std::vector<Value> run(std::string_view text) { return env->run(text, "test"); }
  // The results as a script shows them.
  std::string text(std::string_view expressions) {
    return run("local t = table.pack(" + std::string(expressions) +
               ") for i = 1, t.n do t[i] = tostring(t[i]) end return table.concat(t, ' ')")
        .at(0)
        .text();
  }
  // The error that the text ends with.
  std::string error(std::string_view text) {
    try {
      run(text);
      return "no error";
    } catch (const ScriptError& error) {
      return error.what();
    }
  }
};

}  // namespace engine
