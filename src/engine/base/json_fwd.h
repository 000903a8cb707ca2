// The name `Json`, for headers that only declare with it.
#pragma once

#include <nlohmann/json_fwd.hpp>

namespace engine {

using Json = nlohmann::ordered_json;

}  // namespace engine
