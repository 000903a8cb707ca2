// Texts are UTF-8. Rules that count characters count 16-bit units: the helpers here convert and
// count. Half of a surrogate pair is kept in a form of its own (three bytes) and survives a round
// trip; other malformed bytes become U+FFFD. Ordinal equality is `==`.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

std::u16string utf16(std::string_view text);
std::string utf8(std::u16string_view units);
// Takes the first character off a text that is not empty.
char32_t takeCharacter(std::string_view& text);
void appendCharacter(std::string& text, char32_t character);
// The text with U+FFFD in place of what is not UTF-8, halves of surrogate pairs included: for
// receivers that insist on well-formed texts.
std::string wellFormed(std::string_view text);

// Length and part of a text in 16-bit units. A part that reaches beyond the end is cut.
size_t length16(std::string_view text);
std::string substring16(std::string_view text, size_t start, size_t count = std::string::npos);

// Letter case, white space and digits of all scripts; the same on every machine.
char32_t lowerInvariant(char32_t character);
char32_t upperInvariant(char32_t character);
std::string lowerInvariant(std::string_view text);
std::string upperInvariant(std::string_view text);
bool isWhiteSpace(char32_t character);
bool isDigit(char32_t character);

// Ordinal comparison of the upper-case forms: below 0, 0 or above 0.
int compareIgnoringCase(std::string_view a, std::string_view b);
bool equalIgnoringCase(std::string_view a, std::string_view b);

bool contains(std::string_view text, std::string_view part);
// An empty text has one part, the empty one.
std::vector<std::string> split(std::string_view text, std::string_view separator);
std::string join(const std::vector<std::string>& parts, std::string_view separator);
// The text without white space at both ends.
std::string_view trim(std::string_view text);
std::string replaceAll(std::string_view text, std::string_view old, std::string_view replacement);

// A hash that stays the same for good: stored files and tables are found by it. Resource names use
// the seed 352654597 and all units; names of cache files use 5381 and end at a NUL.
int32_t textHash(std::string_view text, int32_t seed, bool stopAtNul);

}  // namespace engine
