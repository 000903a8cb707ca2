// JSON with ordered keys. Costly to compile: include it in source files only, json_fwd.h in
// headers.
#pragma once

#include <nlohmann/json.hpp>
#include <stdexcept>
#include <string>
#include <string_view>

#include "engine/base/json_fwd.h"

namespace engine {

// A text that is not JSON, or a value that is not what its reader needs.
struct JsonError : std::runtime_error {
  using runtime_error::runtime_error;
};

// Commas before a closing bracket are allowed, malformed UTF-8 becomes U+FFFD. The error names line
// and column. Texts with absurdly many members, which would take seconds, are refused.
Json parseJson(std::string_view text);
// The same for what the client or its packer has written: of any size.
Json parseOwnJson(std::string_view text);

// Compact, or with line breaks and `indent` blanks a level. Numbers are written as numberText does,
// infinite ones as null.
std::string jsonText(const Json& json, int indent = 0);

// A value as people read it: texts without quotes, "True" and "False", nothing for null.
std::string jsonPlainText(const Json& json);

// The member of an object; throws JsonError when there is none.
const Json& jsonMember(const Json& object, std::string_view key);
// The member as the type named: std::string, bool, int32_t, uint32_t, int64_t, uint64_t, float or
// double. Throws JsonError when it is missing, of another kind, or beyond the type's range.
template <class T>
T jsonGet(const Json& object, std::string_view key);

}  // namespace engine
