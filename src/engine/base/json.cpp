#include "engine/base/json.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/base/numbers.h"
#include "engine/base/text.h"

namespace engine {

namespace {

// Deeper texts come from nobody with good intentions, and would exhaust the stack of their readers.
constexpr size_t kDeepest = 500;
// Each member is compared with all before it in its object. This is a large object of 20,000.
constexpr size_t kMostComparisons = 200'000'000;

int hexUnit(std::string_view text, size_t start) {
  if (start + 6 > text.size() || text[start] != '\\' || text[start + 1] != 'u') return -1;
  auto value = parseHex(text.substr(start + 2, 4));
  return value ? static_cast<int>(*value) : -1;
}

// Makes strict JSON of what other writers leave in, without moving anything: blanks in place of
// commas before a closing bracket, U+FFFD in place of halves of surrogate pairs written as escapes.
std::string strictForm(std::string_view given, size_t mostComparisons) {
  std::string text = wellFormed(given);
  std::vector<size_t> members;  // of the brackets that are open
  size_t comparisons = 0;
  size_t comma = text.npos;  // the last one, when nothing but white space has come after it
  char before = '[';         // the last character that is neither white space nor that comma
  for (size_t i = 0; i < text.size(); ++i) {
    char c = text[i];
    if (c == ' ' || c == '\t' || c == '\r' || c == '\n') continue;
    if (c == ',' && comma == text.npos && before != '[' && before != '{') {
      comma = i;
      continue;
    }
    if ((c == ']' || c == '}') && comma != text.npos) text[comma] = ' ';
    comma = text.npos;
    before = c;
    if ((c == ']' || c == '}') && !members.empty()) members.pop_back();
    if (c == '[' || c == '{') members.push_back(0);
    if (members.size() > kDeepest) throw JsonError("nested too deeply");
    if (c == ':' && !members.empty()) comparisons += members.back()++;
    if (comparisons > mostComparisons) throw JsonError("too many members");
    if (c != '"') continue;

    // Over the text to its closing quote.
    for (++i; i < text.size() && text[i] != '"'; ++i) {
      if (text[i] != '\\') continue;
      int unit = hexUnit(text, i);
      if (unit >= 0xD800 && unit < 0xE000) {
        int low = hexUnit(text, i + 6);
        if (unit < 0xDC00 && low >= 0xDC00 && low < 0xE000) {
          i += 6;
        } else {
          text.replace(i + 2, 4, "FFFD");
        }
      }
      ++i;
    }
  }
  return text;
}

std::string quoted(const std::string& text) { return Json(wellFormed(text)).dump(); }

void writeNumber(std::string& out, double value) {
  if (!std::isfinite(value)) {
    out += "null";
  } else if (value == std::trunc(value) && std::abs(value) < 0x1p63) {
    // Whole numbers in full, so that readers of integers take them.
    out += std::to_string(static_cast<int64_t>(value));
  } else {
    out += numberText(value);
  }
}

void write(std::string& out, const Json& json, int indent, int level) {
  if (!json.is_structured()) {
    if (json.is_number_float()) return writeNumber(out, json.get<double>());
    out += json.is_string() ? quoted(json.get_ref<const std::string&>()) : json.dump();
    return;
  }
  auto newLine = [&](int level) {
    if (indent > 0 && !json.empty()) out.append("\n").append(level * indent, ' ');
  };
  out += json.is_object() ? '{' : '[';
  bool first = true;
  for (auto item = json.begin(); item != json.end(); ++item) {
    if (!first) out += ',';
    first = false;
    newLine(level + 1);
    if (json.is_object()) out += quoted(item.key()) + (indent > 0 ? ": " : ":");
    write(out, *item, indent, level + 1);
  }
  newLine(level);
  out += json.is_object() ? '}' : ']';
}

template <class T>
bool holds(const Json& json) {
  if constexpr (std::is_same_v<T, std::string>) {
    return json.is_string();
  } else if constexpr (std::is_same_v<T, bool>) {
    return json.is_boolean();
  } else if constexpr (std::is_floating_point_v<T>) {
    return json.is_number();
  } else if (json.is_number_unsigned()) {
    return std::in_range<T>(json.get<uint64_t>());
  } else {
    return json.is_number_integer() && std::in_range<T>(json.get<int64_t>());
  }
}

}  // namespace

static Json parse(std::string_view text, size_t mostComparisons) {
  std::string strict = strictForm(text, mostComparisons);
  try {
    return Json::parse(strict);
  } catch (const Json::exception& error) {
    // "[id] parse error at line 1, column 5: ...; last read: ..." The last part may hold what no
    // log should show.
    std::string_view message = error.what();
    message.remove_prefix(std::min(message.find("] ") + 2, message.size()));
    message = message.substr(0, message.find("; last read"));
    throw JsonError(std::string(message));
  }
}

Json parseJson(std::string_view text) { return parse(text, kMostComparisons); }
Json parseOwnJson(std::string_view text) { return parse(text, SIZE_MAX); }

std::string jsonText(const Json& json, int indent) {
  std::string text;
  write(text, json, indent, 0);
  return text;
}

std::string jsonPlainText(const Json& json) {
  if (json.is_string()) return json.get<std::string>();
  if (json.is_boolean()) return boolText(json.get<bool>());
  return json.is_null() ? "" : jsonText(json);
}

const Json& jsonMember(const Json& object, std::string_view key) {
  if (object.is_object()) {
    if (auto found = object.find(key); found != object.end()) return *found;
  }
  throw JsonError("no member \"" + std::string(key) + "\"");
}

template <class T>
T jsonGet(const Json& object, std::string_view key) {
  const Json& member = jsonMember(object, key);
  if (!holds<T>(member)) throw JsonError("wrong kind of value at \"" + std::string(key) + "\"");
  return member.get<T>();
}

template std::string jsonGet(const Json&, std::string_view);
template bool jsonGet(const Json&, std::string_view);
template int32_t jsonGet(const Json&, std::string_view);
template uint32_t jsonGet(const Json&, std::string_view);
template int64_t jsonGet(const Json&, std::string_view);
template uint64_t jsonGet(const Json&, std::string_view);
template float jsonGet(const Json&, std::string_view);
template double jsonGet(const Json&, std::string_view);

}  // namespace engine
