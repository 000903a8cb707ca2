/*
 * Covers writing, lenient parsing and strict access to JSON values. The parser forgives some slips
 * of other writers but throws JsonError for real faults and for input beyond its limits. jsonGet
 * then refuses a missing member or a value that does not fit the requested type.
 */
#include "engine/base/json.h"

#include <gtest/gtest.h>

#include "engine/base/numbers.h"

using namespace engine;

TEST(Json, WritesNumbersAndKeysAsTheyAre) {
  Json json;
  json["b"] = 1;
  json["a"] = -1.0;
  // Assigning again changes the value but keeps the key's first place, so "b" stays ahead of "a".
  json["b"] = 3.5;
  json["big"] = uint64_t{18446744073709551615u};
  // Widened to double, 0.99f would print as 0.9900000095; decimalValue yields the short decimal.
  json["price"] = decimalValue(0.99f);
  json["time"] = 1.7e15;
  json["none"] = std::numeric_limits<double>::infinity();
  EXPECT_EQ(jsonText(json),
            R"({"b":3.5,"a":-1,"big":18446744073709551615,"price":0.99,"time":1700000000000000,)"
            R"("none":null})");
}

TEST(Json, Indents) {
  Json json = parseJson(R"({"a":[1,{"b":"é\"\\\n\u0001/"}],"c":{},"d":[],"e":null})");
  EXPECT_EQ(jsonText(json, 2), R"({
  "a": [
    1,
    {
      "b": "é\"\\\n\u0001/"
    }
  ],
  "c": {},
  "d": [],
  "e": null
})");
  EXPECT_EQ(parseJson(jsonText(json, 2)), json);
}

TEST(Json, ReadsWhatOtherWritersLeaveIn) {
  // Commas before a closing bracket are dropped, though not inside strings. Broken UTF-8 and
  // halves of surrogate pairs become U+FFFD, but after an escaped backslash "ud83d" is plain text.
  // The last number is 2^53 + 1, which a double cannot hold, so whole numbers must not pass
  // through one.
  struct {
    std::string_view text, expected;
  } rows[] = {
      {R"({"a":-1,"b":3.5 , })", R"({"a":-1,"b":3.5})"},
      {"\xEF\xBB\xBF[1,[2,],]", "[1,[2]]"},
      {R"([",]",",}\",]",])", R"([",]",",}\",]"])"},
      {"[\"a\xFFz\"]", "[\"a\uFFFDz\"]"},
      {R"(["\ud83d\ude00 \ud83d \ude00 \ud83dx"])", "[\"\U0001F600 \uFFFD \uFFFD \uFFFDx\"]"},
      {R"(["\\ud83d"])", R"(["\\ud83d"])"},
      {"1.0", "1"},
      {"9007199254740993", "9007199254740993"},
  };
  for (auto& row : rows) EXPECT_EQ(jsonText(parseJson(row.text)), row.expected) << row.text;
}

TEST(Json, RejectsWhatIsNone) {
  // One comma too many is forgiven at the end of a list, not two, nor one without a value before
  // it.
  for (auto text : {"", "{", "[,]", "[1,,]", "{,}", "[1 2]", "{\"a\":1,,}", "nul", "[1]]", "\"\\",
                    "\"", "\"\\u", "{'a':1}", "1e999"}) {
    EXPECT_THROW(parseJson(text), JsonError) << text;
  }
  // Deep nesting must end in an error, not in an exhausted stack.
  EXPECT_THROW(parseJson(std::string(100'000, '[')), JsonError);
  std::string members = "{";
  for (int i = 0; i < 30'000; ++i) members += "\"" + std::to_string(i) + "\":0,";
  EXPECT_THROW(parseJson(members + "}"), JsonError);
  // The same text, comma at the end included, is accepted here, so parseJson refused it for its
  // number of members.
  EXPECT_EQ(parseOwnJson(members + "}").size(), 30'000u);
  try {
    parseJson("{\n \"token\": secret}");
    FAIL();
  } catch (const JsonError& error) {
    // The message gives the position but does not quote the input, so the word found there stays
    // out of it.
    EXPECT_STREQ(
        error.what(),
        "parse error at line 2, column 11: syntax error while parsing value - invalid literal");
  }
}

TEST(Json, StrictReads) {
  Json json = parseJson(R"({"text":"x","flag":true,"whole":-5,"large":4294967296,"half":0.5})");
  EXPECT_EQ(jsonGet<std::string>(json, "text"), "x");
  EXPECT_EQ(jsonGet<bool>(json, "flag"), true);
  EXPECT_EQ(jsonGet<int32_t>(json, "whole"), -5);
  EXPECT_EQ(jsonGet<int64_t>(json, "large"), 4294967296);
  EXPECT_EQ(jsonGet<double>(json, "whole"), -5.0);
  EXPECT_EQ(jsonGet<float>(json, "half"), 0.5f);
  EXPECT_THROW(jsonGet<std::string>(json, "missing"), JsonError);
  EXPECT_THROW(jsonGet<std::string>(json, "whole"), JsonError);
  EXPECT_THROW(jsonGet<int32_t>(json, "text"), JsonError);
  // 4294967296 is 2^32: a number that does not fit throws and is not wrapped to 0.
  EXPECT_THROW(jsonGet<int32_t>(json, "large"), JsonError);
  EXPECT_THROW(jsonGet<uint32_t>(json, "whole"), JsonError);
  EXPECT_THROW(jsonGet<int32_t>(json, "half"), JsonError);
  EXPECT_THROW(jsonMember(Json("text"), "a"), JsonError);

  EXPECT_EQ(jsonPlainText(json["text"]), "x");
  EXPECT_EQ(jsonPlainText(json["flag"]), "True");
  EXPECT_EQ(jsonPlainText(json["large"]), "4294967296");
  EXPECT_EQ(jsonPlainText(Json()), "");
}
