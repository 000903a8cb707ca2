#include "engine/base/numbers.h"

#include <fmt/format.h>

#include <algorithm>
#include <charconv>
#include <cmath>
#include <type_traits>

#include "engine/base/text.h"

namespace engine {

namespace {

bool isDigit(char c) { return c >= '0' && c <= '9'; }

// A finite number in decimal: 0.DIGITS times ten to the power of `point`. Zero has no digits.
struct Decimal {
  bool negative = false;
  std::string digits;
  int point = 0;

  Decimal(std::floating_point auto value) : negative(value < 0) {
    if (value == 0) return;
    char buffer[40];
    auto end =
        std::to_chars(buffer, std::end(buffer), std::abs(value), std::chars_format::scientific).ptr;
    std::string_view text(buffer, end - buffer);
    size_t exponent = text.find('e');
    digits = text[0];
    if (exponent > 2) digits += text.substr(2, exponent - 2);
    std::from_chars(&text[exponent + (text[exponent + 1] == '+' ? 2 : 1)], end, point);
    ++point;
  }

  Decimal(std::integral auto value) : negative(value < 0) {
    if (value == 0) return;
    digits = std::to_string(value).substr(negative);
    point = static_cast<int>(digits.size());
  }

  // Rounds to that many digits behind the point, ties away from zero.
  void round(int decimals) {
    int kept = point + decimals;
    if (kept >= static_cast<int>(digits.size())) return;
    bool up = kept >= 0 && digits[kept] >= '5';
    digits.resize(std::max(kept, 0));
    if (up) {
      while (!digits.empty() && digits.back() == '9') digits.pop_back();
      if (digits.empty()) {
        digits = "1";
        ++point;
      } else {
        ++digits.back();
      }
    }
    if (digits.empty()) *this = Decimal(0);
  }

  std::string whole() const {
    if (point <= 0) return "";
    std::string text = digits.substr(0, point);
    return text.append(point - text.size(), '0');
  }

  std::string fraction() const {
    if (point >= static_cast<int>(digits.size())) return "";
    return std::string(std::max(-point, 0), '0') + digits.substr(std::max(point, 0));
  }
};

// At least that many digits before the point; from `least` to `most` behind it.
std::string fixed(Decimal number, size_t before, size_t least, size_t most) {
  number.round(static_cast<int>(most));
  std::string whole = number.whole(), fraction = number.fraction();
  if (whole.size() < before) whole.insert(0, before - whole.size(), '0');
  fraction.erase(fraction.find_last_not_of('0') + 1);
  if (fraction.size() < least) fraction.resize(least, '0');
  return (number.negative ? "-" : "") + whole + (fraction.empty() ? "" : "." + fraction);
}

// A comma between each three digits before the point.
std::string grouped(std::string number) {
  const size_t first = number[0] == '-' ? 1 : 0;
  size_t place = std::min(number.find('.'), number.size());
  while (place > first + 3) number.insert(place -= 3, ",");
  return number;
}

template <class Float>
std::optional<std::string> specialText(Float value) {
  if (std::isnan(value)) return "NaN";
  if (std::isinf(value)) return value < 0 ? "-Infinity" : "Infinity";
  return std::nullopt;
}

template <class Float>
std::string shortest(Float value) {
  if (auto special = specialText(value)) return *special;
  Decimal number(value);
  int longest = std::max<int>(std::is_same_v<Float, float> ? 7 : 15, number.digits.size());
  if (number.point > -4 && number.point <= longest) {
    return fixed(number, 1, 0, number.digits.size() + 4);
  }
  std::string text = (number.negative ? "-" : "") + number.digits.substr(0, 1);
  if (number.digits.size() > 1) text += "." + number.digits.substr(1);
  int exponent = number.point - 1;
  std::string power = std::to_string(std::abs(exponent));
  return text + (exponent < 0 ? "E-" : "E+") + (power.size() < 2 ? "0" : "") + power;
}

template <class Number>
std::string formatNumber(Number value, std::string_view format) {
  if constexpr (std::floating_point<Number>) {
    if (auto special = specialText(value)) return *special;
  }
  const char kind = format[0];
  const bool hasDecimals = kind == 'F' || kind == 'N';
  if (hasDecimals || (std::integral<Number> && (kind == 'D' || kind == 'X'))) {
    auto count = format.size() == 1 ? std::optional(hasDecimals ? 2u : 1u)
                                    : parseInteger<uint32_t>(format.substr(1));
    if (!count || *count > 99) throw FormatError("no number format: " + std::string(format));
    if (kind == 'F') return fixed(value, 1, *count, *count);
    if (kind == 'N') return grouped(fixed(value, 1, *count, *count));
    if (kind == 'D') return fixed(value, std::max(*count, 1u), 0, 0);
    if constexpr (std::integral<Number>) {
      return fmt::format("{:0{}X}", static_cast<uint64_t>(value), *count);
    }
  }
  // A picture: the outermost 0 on each side of the point says how many digits are always there.
  size_t point = std::min(format.find('.'), format.size());
  std::string_view whole = format.substr(0, point);
  std::string_view fraction = format.substr(std::min(point + 1, format.size()));
  if (whole.find_first_not_of("0#") != whole.npos ||
      fraction.find_first_not_of("0#") != whole.npos) {
    throw FormatError("no number format: " + std::string(format));
  }
  size_t first = std::min(whole.find('0'), whole.size());
  return fixed(value, whole.size() - first, fraction.rfind('0') + 1, fraction.size());
}

std::string argumentText(const FormatArgument& argument, std::string_view format) {
  return std::visit(
      [&](auto value) -> std::string {
        using T = decltype(value);
        if constexpr (std::is_same_v<T, std::string_view>) {
          return std::string(value);
        } else if constexpr (std::is_same_v<T, bool>) {
          return boolText(value);
        } else if (!format.empty()) {
          return formatNumber(value, format);
        } else if constexpr (std::integral<T>) {
          return std::to_string(value);
        } else {
          return numberText(value);
        }
      },
      argument.value());
}

template <class Float>
std::optional<Float> parseAmerican(std::string_view text) {
  text = trim(text);
  bool negative = false;
  if (!text.empty() && (text[0] == '-' || text[0] == '+')) {
    negative = text[0] == '-';
    text.remove_prefix(1);
  } else if (!text.empty() && (text.back() == '-' || text.back() == '+')) {
    negative = text.back() == '-';
    text.remove_suffix(1);
    text = trim(text);
  }

  // Group commas stand between the digits before the point.
  std::string digits;
  bool point = false, any = false;
  for (char c : text) {
    if (c == ',' && any && !point) continue;
    if (c == '.' && !point) {
      point = true;
    } else if (isDigit(c)) {
      any = true;
    } else {
      return std::nullopt;
    }
    digits += c;
  }
  if (!any) return std::nullopt;

  const Float value = readNumber<Float>(digits.c_str());
  if (std::isinf(value)) return std::nullopt;
  return negative ? -value : value;
}

}  // namespace

// The phone's library has no std::from_chars for these types.
template <class Float>
Float readNumber(const char* text) {
  static const locale_t american = newlocale(LC_ALL_MASK, "C", nullptr);
  if constexpr (std::is_same_v<Float, float>)
    return strtof_l(text, nullptr, american);
  else
    return strtod_l(text, nullptr, american);
}
template float readNumber(const char*);
template double readNumber(const char*);

std::string numberText(double value) { return shortest(value); }
std::string numberText(float value) { return shortest(value); }
std::string boolText(bool value) { return value ? "True" : "False"; }

double decimalValue(float value) {
  if (!std::isfinite(value)) return value;
  char buffer[40] = "";
  std::to_chars(buffer, std::end(buffer), value);
  return readNumber<double>(buffer);
}

namespace {

// Of what stands between two braces: index[,width][:format].
std::string placeholderText(std::string_view item, std::span<const FormatArgument> arguments) {
  auto fail = [whole = item] { throw FormatError("no format: {" + std::string(whole) + "}"); };
  std::string_view numberFormat;
  if (size_t colon = item.find(':'); colon != item.npos) {
    numberFormat = item.substr(colon + 1);
    item = item.substr(0, colon);
  }
  int width = 0;
  if (size_t comma = item.find(','); comma != item.npos) {
    auto given = parseInteger(item.substr(comma + 1));
    if (!given || std::abs(int64_t{*given}) > 1000) fail();
    width = *given;
    item = item.substr(0, comma);
  }
  auto index = parseInteger<uint32_t>(item);
  if (!index || *index >= arguments.size()) fail();

  std::string value = argumentText(arguments[*index], numberFormat);
  size_t length = width ? length16(value) : 0, least = std::abs(width);
  std::string blanks(length < least ? least - length : 0, ' ');
  return width < 0 ? value + blanks : blanks + value;
}

}  // namespace

std::string formatText(std::string_view format, std::span<const FormatArgument> arguments) {
  std::string text;
  for (size_t i = 0; i < format.size(); ++i) {
    char c = format[i];
    if (c != '{' && c != '}') {
      text += c;
      continue;
    }
    if (i + 1 < format.size() && format[i + 1] == c) {
      text += format[i++];
      continue;
    }
    size_t end = format.find('}', i);
    if (c == '}' || end == format.npos) throw FormatError("no format: " + std::string(format));
    text += placeholderText(format.substr(i + 1, end - i - 1), arguments);
    i = end;
  }
  return text;
}

std::string formatText(std::string_view format, std::initializer_list<FormatArgument> arguments) {
  return formatText(format, std::span(arguments.begin(), arguments.size()));
}

std::string formatLine(std::string_view format, std::span<const FormatArgument> arguments) try {
  return formatText(format, arguments);
} catch (const FormatError&) {
  std::string text;
  for (size_t i = 0; i < format.size(); ++i) {
    const bool mayBeOne = format[i] == '{' && i + 1 < format.size() && isDigit(format[i + 1]);
    const size_t end = mayBeOne ? format.find('}', i) : format.npos;
    try {
      if (end == format.npos) {
        text += format[i];
      } else {
        text += placeholderText(format.substr(i + 1, end - i - 1), arguments);
        i = end;
      }
    } catch (const FormatError&) {
      text += format[i];
    }
  }
  return text;
}

template <class Integer>
std::optional<Integer> parseInteger(std::string_view text) {
  text = trim(text);
  if (text.size() > 1 && text[0] == '+' && text[1] != '-') text.remove_prefix(1);
  Integer value = 0;
  auto end = text.data() + text.size();
  auto result = std::from_chars(text.data(), end, value);
  if (result.ec != std::errc() || result.ptr != end) return std::nullopt;
  return value;
}

template std::optional<int32_t> parseInteger(std::string_view);
template std::optional<uint32_t> parseInteger(std::string_view);
template std::optional<int64_t> parseInteger(std::string_view);
template std::optional<uint64_t> parseInteger(std::string_view);

std::optional<uint32_t> parseHex(std::string_view text) {
  text = trim(text);
  uint32_t value = 0;
  auto end = text.data() + text.size();
  auto result = std::from_chars(text.data(), end, value, 16);
  if (result.ec != std::errc() || result.ptr != end) return std::nullopt;
  return value;
}

std::optional<double> parseDouble(std::string_view text) { return parseAmerican<double>(text); }
std::optional<float> parseFloat(std::string_view text) { return parseAmerican<float>(text); }

}  // namespace engine
