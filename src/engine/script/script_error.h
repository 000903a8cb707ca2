// What a script raised, on its way through C++.
#pragma once

#include "engine/base/log.h"
#include "engine/object/value.h"

namespace engine {

// Its text is the script's own; `stack` tells where in the scripts it came from. A call into C++
// that ends with one hands it on to the scripts unchanged.
class ScriptError : public std::runtime_error, public StackText {
 public:
  ScriptError(const std::string& text, std::string stackText) : runtime_error(text) {
    stack = std::move(stackText);
  }

  Value value;  // what was raised, when it wasn't a text
};

// Begins the text of a script error that was a C++ exception. Such an exception is in the log
// already.
inline constexpr std::string_view kHostException = "host exception: ";

}  // namespace engine
