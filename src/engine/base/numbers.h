// Numbers to text and back, the same whatever the machine's locale.
#pragma once

#include <concepts>
#include <cstdint>
#include <initializer_list>
#include <optional>
#include <span>
#include <stdexcept>
#include <string>
#include <string_view>
#include <variant>

namespace engine {

// The shortest digits that read back as the same number: "2", "0.99", "1E-05".
std::string numberText(double value);
std::string numberText(float value);
// "True" or "False".
std::string boolText(bool value);
// The double with the digits that the float shows: 0.99 for 0.99f.
double decimalValue(float value);

// A number as code writes it, with digits, point and exponent; infinite when it is too large.
template <class Float>
Float readNumber(const char* text);

// What can stand in for a placeholder. Texts are only looked at: they must outlive the call.
class FormatArgument {
 public:
  FormatArgument(std::integral auto value) {
    if constexpr (std::same_as<decltype(value), bool>) {
      value_ = value;
    } else if constexpr (std::signed_integral<decltype(value)>) {
      value_ = int64_t{value};
    } else {
      value_ = uint64_t{value};
    }
  }
  FormatArgument(char) = delete;  // as text or as number?
  FormatArgument(float value) : value_(value) {}
  FormatArgument(double value) : value_(value) {}
  FormatArgument(std::string_view value) : value_(value) {}
  FormatArgument(const std::string& value) : value_(std::string_view(value)) {}
  FormatArgument(const char* value) : value_(std::string_view(value)) {}

  const auto& value() const { return value_; }

 private:
  std::variant<bool, int64_t, uint64_t, float, double, std::string_view> value_;
};

struct FormatError : std::runtime_error {
  using runtime_error::runtime_error;
};

// Fills "{0}", "{1:F2}" or "{0,-20}" with the arguments; "{{" and "}}" are braces. Number formats:
// F and a count of decimals, N for the same with group commas, for whole numbers D or X
// (hexadecimal) and a count of digits, or a picture of 0, # and one point ("0.0", "0.##", "#0.00",
// "00"). The digits that one sees are rounded, ties away from zero: 2.675 as F2 is "2.68". Throws
// FormatError on a stray brace, a format that is none, or a missing argument.
std::string formatText(std::string_view format, std::span<const FormatArgument> arguments);
std::string formatText(std::string_view format, std::initializer_list<FormatArgument> arguments);
// The same for a line of the log, which a wrong format must not lose: it fills what it can, and
// leaves the rest as it stands.
std::string formatLine(std::string_view format, std::span<const FormatArgument> arguments);

// Whole text to number, or none. White space around it and one sign are allowed.
template <class Integer = int32_t>
std::optional<Integer> parseInteger(std::string_view text);
// Hexadecimal digits without a prefix.
std::optional<uint32_t> parseHex(std::string_view text);
// As people write numbers in the United States: "1,234.5". The sign may stand at the end; there is
// no exponent.
std::optional<double> parseDouble(std::string_view text);
std::optional<float> parseFloat(std::string_view text);

}  // namespace engine
