#include "platform/secrets.h"

#include "engine/base/json.h"
#include "engine/base/text.h"

using namespace engine;

namespace kvrn {

namespace {

bool isSecret(const std::string& key) {
  std::string name = lowerInvariant(key);
  if (name == "transactionreceipt" || name == "signature") return true;
  for (auto part : {"token", "session", "pwd", "password", "secret", "vauth"}) {
    if (contains(name, part)) return true;
  }
  return false;
}

// Answers whether there was anything to hide.
bool hide(Json& json) {
  bool found = false;
  if (json.is_object()) {
    for (auto& [key, value] : json.items()) {
      if (isSecret(key)) {
        value = "***";
        found = true;
      } else {
        found |= hide(value);
      }
    }
  } else if (json.is_array()) {
    for (Json& item : json) found |= hide(item);
  } else if (json.is_string()) {
    auto& text = json.get_ref<std::string&>();
    std::string shown = withoutSecrets(text);
    found = shown != text;
    text = std::move(shown);
  }
  return found;
}

}  // namespace

std::string withoutSecrets(const std::string& text) {
  std::string_view begin = trim(text).substr(0, 1);
  if (begin.empty() || !contains("{[\"", begin)) return text;
  try {
    Json json = parseJson(text);
    return hide(json) ? jsonText(json) : text;
  } catch (const JsonError&) {
    return isSecret(text) ? "***" : text;  // perhaps the half of a message
  }
}

}  // namespace kvrn
