/*
 * Checks the conversions between numbers and text in both directions. Tables of inputs and exact
 * results go through numberText and the two formatting functions on the way out, and through the
 * parse functions on the way back. The two ways fail differently: formatText throws FormatError
 * for a bad format, while a parser answers nullopt for text that is no number or does not fit.
 */
#include "engine/base/numbers.h"

#include <gtest/gtest.h>

#include <limits>

using namespace engine;

// The exponent form begins below 0.0001 and at 1E+15, but only where it is shorter:
// 1234567890123456 has sixteen digits that count and stays plain. Negative zero loses its sign.
TEST(Numbers, ShortestDigitsThatReadBack) {
  struct {
    double value;
    std::string_view text;
  } doubles[] = {
      {0, "0"},
      {-0.0, "0"},
      {2, "2"},
      {-1.5, "-1.5"},
      {0.1 + 0.2, "0.30000000000000004"},
      {0.0001, "0.0001"},
      {0.00001, "1E-05"},
      {-1.25e-7, "-1.25E-07"},
      {100000000000000, "100000000000000"},
      {1e15, "1E+15"},
      {1234567890123456, "1234567890123456"},
      {std::numeric_limits<double>::max(), "1.7976931348623157E+308"},
      {std::numeric_limits<double>::infinity(), "Infinity"},
      {std::numeric_limits<double>::quiet_NaN(), "NaN"},
  };
  for (auto& row : doubles) EXPECT_EQ(numberText(row.value), row.text);

  EXPECT_EQ(numberText(0.99f), "0.99");
  EXPECT_EQ(numberText(1234567.0f), "1234567");
  EXPECT_EQ(numberText(16777216.0f), "16777216");
  EXPECT_EQ(numberText(1e7f), "1E+07");
  // Plain widening would give 0.99000000953..., so the double has to come from the shortest
  // decimal text of the float.
  EXPECT_EQ(decimalValue(0.99f), 0.99);
}

TEST(Numbers, FillsFormats) {
  struct {
    std::string_view format;
    std::vector<FormatArgument> arguments;
    std::string_view text;
  } rows[] = {
      {"{1}-{0} {{x}}", {1, "a"}, "a-1 {x}"},
      {"{0} {1} {2} {3}",
       {true, 0.5f, uint64_t{18446744073709551615u}, int8_t{-5}},
       "True 0.5 18446744073709551615 -5"},
      {"[{0,-4}][{0,4}][{0,1}]", {"中b"}, "[中b  ][  中b][中b]"},
      {"{0,8:F2}|", {3.14159}, "    3.14|"},
      {"{0:F2} {1:F2} {2:F2}", {2.675, -2.675, 0.125}, "2.68 -2.68 0.13"},
      {"{0:F2} {1:F0} {2:F1}", {9.999, 0.5, 0.05}, "10.00 1 0.1"},
      {"{0:F2} {1:F4}", {-0.001, 12}, "0.00 12.0000"},
      {"{0:F1}", {0.35f}, "0.4"},
      {"{0:D2}:{1:D2}:{2:D2}", {5, -5, 123}, "05:-05:123"},
      {"{0:0.0} {1:0.000} {2:0.0000}", {1.25, 0.0004, 1e-9}, "1.3 0.000 0.0000"},
      {"{0:0.##} {1:0.##} {2:0.##}", {4.5, 24.0, 0.005}, "4.5 24 0.01"},
      {"{0:#0.00} {1:00} {2:00}", {0.5, 7, 123.4}, "0.50 07 123"},
      {"{0:0.0}", {std::numeric_limits<double>::infinity()}, "Infinity"},
      {"{0:N0} {1:N} {2:N0} {3:N1}",
       {1234567, -1234.5, -123, 999999.96},
       "1,234,567 -1,234.50 -123 1,000,000.0"},
      {"{0:X} {1:X4}", {255, 171}, "FF 00AB"},
      {"{0:F2}", {"text"}, "text"},
      {"", {}, ""},
  };
  for (auto& row : rows) EXPECT_EQ(formatText(row.format, row.arguments), row.text) << row.format;
}

TEST(Numbers, FailsOnFormatsThatAreNone) {
  for (auto format : {"{", "}", "a}b", "{0", "{}", "{x}", "{1}", "{-1}", "{0,x}", "{0:F2", "{0:Q}",
                      "{0:0.0.0}", "{0,99999999}", "{0:F999999999}"}) {
    EXPECT_THROW(formatText(format, {1.5}), FormatError) << format;
  }
  EXPECT_THROW(formatText("{0:D2}", {1.5}), FormatError);
  // Here braces that can't be filled stay as they are, so JSON passes through. With 7 as the one
  // argument only {0} is replaced.
  EXPECT_EQ(formatLine("{\"a\":{0}}", {}), "{\"a\":{0}}");
  const FormatArgument one[] = {7};
  EXPECT_EQ(formatLine("{\"a\":{\"b\":{0}}} {0:Q} {1} {", one), "{\"a\":{\"b\":7}} {0:Q} {1} {");
}

TEST(Numbers, ParsesIntegers) {
  struct {
    std::string_view text;
    std::optional<int32_t> value;
  } rows[] = {
      {"12", 12},
      {" -7\r\n", -7},
      {"+7", 7},
      {"007", 7},
      {"2147483647", 2147483647},
      {"-2147483648", INT32_MIN},
      {"2147483648", {}},
      {"", {}},
      {" ", {}},
      {"-", {}},
      {"+-7", {}},
      {"- 7", {}},
      {"12a", {}},
      {"1,000", {}},
      {"1.0", {}},
  };
  // Space around the number is skipped, but the sign must touch the digits. One above the largest
  // int32_t gives nullopt and does not wrap around.
  for (auto& row : rows) EXPECT_EQ(parseInteger(row.text), row.value) << row.text;
  EXPECT_EQ(parseInteger<int64_t>("-9223372036854775808"), INT64_MIN);
  EXPECT_EQ(parseInteger<uint64_t>("18446744073709551615"), UINT64_MAX);
  EXPECT_EQ(parseInteger<uint32_t>("-1"), std::nullopt);
  EXPECT_EQ(parseHex("ff8800FF"), 0xFF8800FFu);
  EXPECT_EQ(parseHex("0x10"), std::nullopt);
  EXPECT_EQ(parseHex("123456789"), std::nullopt);
}

// Commas may group digits before the point, and a minus may follow the number, even after a space.
TEST(Numbers, ParsesAmericanNumbers) {
  struct {
    std::string_view text;
    std::optional<double> value;
  } rows[] = {
      {"1,234.5", 1234.5}, {" -0.5 ", -0.5}, {"5-", -5},   {"5 -", -5},   {"+.5", 0.5}, {"5.", 5},
      {"1e3", {}},         {"1.2.3", {}},    {",5", {}},   {"1.5,0", {}}, {"-5-", {}},  {"- 5", {}},
      {"$5", {}},          {"(5)", {}},      {"0x10", {}}, {"inf", {}},   {".", {}},    {"", {}},
  };
  for (auto& row : rows) EXPECT_EQ(parseDouble(row.text), row.value) << row.text;
  EXPECT_EQ(parseFloat("0.99"), 0.99f);
  // Sixty ones are about 1.1e59, beyond the largest float of about 3.4e38. Too small a value is no
  // failure and becomes 0.
  std::string digits(60, '1');
  EXPECT_EQ(parseFloat(digits), std::nullopt);
  EXPECT_EQ(parseFloat("0." + std::string(60, '0') + "1"), 0.0f);
}
