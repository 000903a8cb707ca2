/*
 * Converts between UTF-8 and 16-bit units and builds the text helpers on that. takeCharacter() and
 * appendCharacter() are the two ends: one decodes a character and shortens the view, the other
 * encodes it, and case changes, comparison, trimming and counting loop over them. Functions whose
 * results depend on 16-bit units, such as substring16() and textHash(), go through utf16() first.
 */
#include "engine/base/text.h"

#include <utf8proc.h>

namespace engine {

namespace {

constexpr char32_t kReplacement = 0xFFFD;

bool isHighHalf(char32_t c) { return c >= 0xD800 && c < 0xDC00; }
bool isLowHalf(char32_t c) { return c >= 0xDC00 && c < 0xE000; }

// Characters beyond U+FFFF are two units from below U+E000 and sort there.
char32_t unitOrder(char32_t c) { return c >= 0xE000 && c < 0x10000 ? c + 0x110000 : c; }

// With keepHalves a lone half is written as three bytes, which takeCharacter() reads back; without
// it, it becomes U+FFFD.
std::string toUtf8(std::u16string_view units, bool keepHalves) {
  std::string text;
  text.reserve(units.size());
  for (size_t i = 0; i < units.size(); ++i) {
    char32_t c = units[i];
    if (isHighHalf(c) && i + 1 < units.size() && isLowHalf(units[i + 1])) {
      // D83D DE00 gives 0x10000 + (0x3D << 10) + 0x200 = U+1F600; ++i skips the second unit.
      c = 0x10000 + ((c - 0xD800) << 10) + (units[++i] - 0xDC00);
    } else if (!keepHalves && (isHighHalf(c) || isLowHalf(c))) {
      c = kReplacement;
    }
    appendCharacter(text, c);
  }
  return text;
}

// Malformed bytes come out as U+FFFD, since takeCharacter() reads them so. The reserved size is a
// first guess: another case may need more bytes.
template <class Change>
std::string changeAll(std::string_view text, Change change) {
  std::string result;
  result.reserve(text.size());
  while (!text.empty()) appendCharacter(result, change(takeCharacter(text)));
  return result;
}

}  // namespace

std::u16string utf16(std::string_view text) {
  std::u16string units;
  units.reserve(text.size());
  while (!text.empty()) {
    char32_t c = takeCharacter(text);
    if (c < 0x10000) {
      units += static_cast<char16_t>(c);
    } else {
      units += static_cast<char16_t>(0xD800 + ((c - 0x10000) >> 10));
      // The low ten bits are the same with or without the 0x10000 taken off: U+1F600 gives D83D,
      // then DE00.
      units += static_cast<char16_t>(0xDC00 + (c & 0x3FF));
    }
  }
  return units;
}

std::string utf8(std::u16string_view units) { return toUtf8(units, true); }

char32_t takeCharacter(std::string_view& text) {
  auto byte = [&](size_t i) { return static_cast<uint8_t>(text[i]); };
  uint8_t lead = byte(0);
  // 0 marks bytes that can't start a character: continuation bytes, and C0 and C1, which would
  // begin needlessly long forms. As taken is at least 1, it never equals 0 and the result is
  // U+FFFD. Leads from F5 up count as 4 and fail at the second byte.
  size_t length = lead < 0x80 ? 1 : lead < 0xC2 ? 0 : lead < 0xE0 ? 2 : lead < 0xF0 ? 3 : 4;
  char32_t c = length == 1 ? lead : lead & (0xFF >> length);
  size_t taken = 1;
  for (; taken < length; ++taken) {
    if (taken == text.size() || (byte(taken) & 0xC0) != 0x80) break;
    char32_t next = c << 6 | (byte(taken) & 0x3F);
    // The second byte tells forms that are longer than they need be, and values beyond U+10FFFF.
    if (taken == 1 && length == 3 && next < 0x20) break;
    if (taken == 1 && length == 4 && (next < 0x10 || next > 0x10F)) break;
    c = next;
  }
  // The byte that broke the sequence stays and starts the next character: E2 82 41 gives U+FFFD,
  // then "A". At least one byte goes, so loops over a text come to an end.
  text.remove_prefix(taken);
  return taken == length ? c : kReplacement;
}

void appendCharacter(std::string& text, char32_t c) {
  auto add = [&](char32_t byte) { text += static_cast<char>(byte); };
  if (c < 0x80) return add(c);
  if (c < 0x800) {
    add(0xC0 | c >> 6);
  } else {
    if (c < 0x10000) {
      // U+20AC becomes E2 82 AC: the top four bits here, then six bits in each of the two bytes
      // that follow.
      add(0xE0 | c >> 12);
    } else {
      add(0xF0 | c >> 18);
      add(0x80 | (c >> 12 & 0x3F));
    }
    add(0x80 | (c >> 6 & 0x3F));
  }
  add(0x80 | (c & 0x3F));
}

std::string wellFormed(std::string_view text) {
  auto bytes = reinterpret_cast<const uint8_t*>(text.data());
  for (size_t i = 0; i < text.size();) {
    int32_t ignored;
    auto length = utf8proc_iterate(bytes + i, text.size() - i, &ignored);
    // utf8proc refuses halves of pairs. The way through 16-bit units joins two halves that stand
    // side by side into one character, before single ones become U+FFFD.
    if (length < 1) return toUtf8(utf16(text), false);
    i += length;
  }
  return std::string(text);
}

size_t length16(std::string_view text) {
  size_t length = 0;
  while (!text.empty()) length += takeCharacter(text) < 0x10000 ? 1 : 2;
  return length;
}

std::string substring16(std::string_view text, size_t start, size_t count) {
  std::u16string units = utf16(text);
  // substr() would throw for a start beyond the end. A cut within a pair leaves a half, which
  // utf8() keeps.
  if (start >= units.size()) return {};
  return utf8(std::u16string_view(units).substr(start, count));
}

char32_t lowerInvariant(char32_t c) {
  if (c < 0x80) return c >= 'A' && c <= 'Z' ? c + 32 : c;
  return utf8proc_tolower(c);
}

char32_t upperInvariant(char32_t c) {
  if (c < 0x80) return c >= 'a' && c <= 'z' ? c - 32 : c;
  if (c == U'ß') return c;  // its capital is rare, and missing in most fonts
  return utf8proc_toupper(c);
}

std::string lowerInvariant(std::string_view text) {
  return changeAll(text, [](char32_t c) { return lowerInvariant(c); });
}

std::string upperInvariant(std::string_view text) {
  return changeAll(text, [](char32_t c) { return upperInvariant(c); });
}

bool isWhiteSpace(char32_t c) {
  if (c < 0x80) return c == ' ' || (c >= '\t' && c <= '\r');
  auto category = utf8proc_category(c);
  // U+0085 is a control character by category, so it is named here.
  return c == 0x85 || category == UTF8PROC_CATEGORY_ZS || category == UTF8PROC_CATEGORY_ZL ||
         category == UTF8PROC_CATEGORY_ZP;
}

bool isDigit(char32_t c) {
  if (c < 0x80) return c >= '0' && c <= '9';
  return utf8proc_category(c) == UTF8PROC_CATEGORY_ND;
}

int compareIgnoringCase(std::string_view a, std::string_view b) {
  while (!a.empty() && !b.empty()) {
    char32_t x = upperInvariant(takeCharacter(a)), y = upperInvariant(takeCharacter(b));
    // Equality looks at the characters, order at their units: U+1F600 starts with D83D and so
    // comes before U+FF21, though its number is higher.
    if (x != y) return unitOrder(x) < unitOrder(y) ? -1 : 1;
  }
  return a.empty() ? (b.empty() ? 0 : -1) : 1;
}

bool equalIgnoringCase(std::string_view a, std::string_view b) {
  return compareIgnoringCase(a, b) == 0;
}

bool contains(std::string_view text, std::string_view part) {
  return text.find(part) != std::string_view::npos;
}

std::vector<std::string> split(std::string_view text, std::string_view separator) {
  std::vector<std::string> parts;
  for (;;) {
    // An empty separator would be found at 0 for ever, so the text stays whole. "a,,b" split at
    // "," gives "a", "" and "b".
    size_t end = separator.empty() ? std::string_view::npos : text.find(separator);
    parts.emplace_back(text.substr(0, end));
    if (end == std::string_view::npos) return parts;
    text.remove_prefix(end + separator.size());
  }
}

std::string join(const std::vector<std::string>& parts, std::string_view separator) {
  std::string text;
  for (size_t i = 0; i < parts.size(); ++i) {
    if (i) text += separator;
    text += parts[i];
  }
  return text;
}

std::string_view trim(std::string_view text) {
  // rest runs one character ahead; text follows only when that character was white space.
  for (auto rest = text; !rest.empty(); text = rest) {
    if (!isWhiteSpace(takeCharacter(rest))) break;
  }
  while (!text.empty()) {
    // Steps back over continuation bytes to where the last character starts.
    size_t start = text.size() - 1;
    while (start > 0 && (text[start] & 0xC0) == 0x80) --start;
    auto last = text.substr(start);
    if (!isWhiteSpace(takeCharacter(last))) break;
    text = text.substr(0, start);
  }
  return text;
}

std::string replaceAll(std::string_view text, std::string_view old, std::string_view replacement) {
  // What was put in is not searched again, so the replacement may contain the old text; an empty
  // old text changes nothing.
  return join(split(text, old), replacement);
}

int32_t textHash(std::string_view text, int32_t seed, bool stopAtNul) {
  uint32_t lanes[2] = {static_cast<uint32_t>(seed), static_cast<uint32_t>(seed)};
  size_t i = 0;
  for (char16_t unit : utf16(text)) {
    if (stopAtNul && unit == 0) break;
    // Units go to the two lanes in turn, and unsigned arithmetic wraps on overflow. "ab" with seed
    // 5381 gives 177573 ^ 97 = 177604 and 177573 ^ 98 = 177607.
    uint32_t& lane = lanes[i++ % 2];
    lane = lane * 33 ^ unit;
  }
  return static_cast<int32_t>(lanes[0] + lanes[1] * 1566083941u);
}

}  // namespace engine
