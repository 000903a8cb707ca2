#include "engine/base/secrets.h"

#include "engine/base/hash.h"
#include "engine/base/json.h"
#include "engine/base/text.h"

namespace engine {

bool isSecret(const std::string& key) {
  std::string name = lowerInvariant(key);
  if (name == "transactionreceipt" || name == "signature") return true;
  for (auto part : {"token", "ticket", "session", "pwd", "password", "passwd", "secret", "vauth"}) {
    if (contains(name, part)) return true;
  }
  return false;
}

namespace {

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
    // Java writes "https:\/\/", where the log sees no address.
    std::string shown = withSafeAddresses(withoutSecrets(text));
    found = shown != text;
    text = std::move(shown);
  }
  return found;
}

// "?token=1", or "?next=https%3A%2F%2Fa.com%3Ftoken%3D1", an address in the value of another.
bool holdsSecret(std::string part) {
  // Pages stand two or three deep in one another. A stranger can write "%252525..." without end.
  constexpr int kDeepest = 5;
  for (int depth = 0; depth <= kDeepest; ++depth) {
    for (size_t equals = part.find('='); equals != part.npos; equals = part.find('=', equals + 1)) {
      const size_t name = part.find_last_of("?&;#=", equals - 1) + 1;
      if (isSecret(part.substr(name, equals - name))) return true;
    }
    std::string inner = urlUnescape(part);
    if (inner == part) return false;
    part = std::move(inner);
  }
  return true;  // perhaps further down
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

std::string withSafeAddresses(std::string text) {
  std::string shown;
  size_t copied = 0;  // how much of the text
  auto mask = [&](size_t from, size_t to) {
    shown.append(text, copied, from - copied) += "***";
    copied = to;
  };
  auto findEnd = [&](size_t from) {
    return std::min(text.find_first_of("?&;# \t\r\n\"'<>\\", from), text.size());
  };
  for (size_t at = 0; (at = text.find("://", at)) != text.npos;) {
    at += 3;
    // "user:password@" stands before the host.
    const size_t hostEnd = std::min(text.find_first_of("/?# \t\r\n\"<>\\", at), text.size());
    const size_t sign = std::string_view(text).substr(at, hostEnd - at).rfind('@');
    if (sign != text.npos) {
      mask(at, at + sign);
      at += sign;
    }
    at = findEnd(at);
    // One "?name=value" after the other.
    while (at < text.size() && contains("?&;#", text.substr(at, 1))) {
      const size_t end = findEnd(at + 1);
      const std::string part = text.substr(at, end - at);
      const size_t equals = part.find('=');
      if (equals != part.npos && holdsSecret(part)) mask(at + equals + 1, end);
      at = end;
    }
  }
  if (copied == 0) return text;  // as nearly always
  shown.append(text, copied);
  return shown;
}

}  // namespace engine
