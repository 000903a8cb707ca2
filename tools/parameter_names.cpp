/*
 * Reads C++ sources as plain text, without really parsing them, to learn what parameters are
 * called. The constructor strips line comments from each file and hands it to read, which goes
 * through it twice: first for anything that looks like a function with its parameters, then for
 * the places where functions get their script names. What it finds goes through add into
 * byFunction_, while renamed_ leads from a class and script name to C++ functions. Later, of looks
 * in renamed_ first and then in byFunction_, and answers with an empty list where the sources
 * don't agree.
 */
#include "parameter_names.h"

#include <optional>

#include "engine/base/files.h"
#include "engine/base/pattern.h"
#include "engine/base/text.h"

namespace {

// The cast matters: std::isalnum is undefined for negative values, which bytes beyond ASCII have
// where char is signed.
bool isLetter(char c) { return std::isalnum(static_cast<unsigned char>(c)) || c == '_'; }

std::string withoutComments(const std::string& text) {
  std::string kept;
  for (size_t at = 0; at < text.size();) {
    const size_t comment = std::min(text.find("//", at), text.size());
    kept.append(text, at, comment - at);
    // Goes on at the line break, not behind it, so that the words of two lines don't grow
    // together.
    at = std::min(text.find('\n', comment), text.size());
  }
  return kept;
}

// The identifier that ends there.
std::string_view wordBefore(std::string_view text, size_t end) {
  // Empty when no letter stands directly before `end`. The result points into the text, which has
  // to outlive it.
  size_t begin = end;
  while (begin > 0 && isLetter(text[begin - 1])) --begin;
  return text.substr(begin, end - begin);
}

// "const Ref<Image>& picture = {}" is called "picture". Arguments of a call are no parameters.
std::optional<std::string> parameterName(std::string_view text) {
  // "int cards = 3" gives "cards", while "cards + 1" or a lone "cards" doesn't match, as a type
  // and a blank must come before the name.
  static const engine::Pattern form(R"(^\s*(const )?[\w:]+(<.*>)?( const)?[&*]*\s+(\w+)\s*(=.*)?$)",
                                    engine::Pattern::DotMatchesNewline);
  const std::u16string units = engine::utf16(text);
  engine::PatternMatch found;
  if (form.find(units, &found) != engine::Pattern::Result::Found) return std::nullopt;
  return engine::utf8(found.text(4));
}

// Of the list that begins behind `at`. None when it is no list of parameters, or an empty one.
std::vector<std::string> namesIn(std::string_view text, size_t at) {
  std::vector<std::string> names;
  int depth = 0;
  for (size_t begin = at; at < text.size(); ++at) {
    const char c = text[at];
    if (c == ';') break;
    // Only a comma outside all brackets separates parameters: "std::map<int, int> ages, int
    // count)" gives ages and count.
    if (depth == 0 && (c == ',' || c == ')')) {
      auto name = parameterName(text.substr(begin, at - begin));
      // One piece that is no parameter discards the names before it too, since the list is then
      // taken for a call.
      if (!name) break;
      names.push_back(*name);
      if (c == ')') return names;
      begin = at + 1;
    } else if (c == '(' || c == '<' || c == '{') {
      ++depth;
    } else if (c == ')' || c == '>' || c == '}') {
      --depth;
    }
  }
  return {};
}

}  // namespace

ParameterNames::ParameterNames(const std::string& folder) {
  for (const std::string& file : engine::listFiles(folder, true)) {
    if (file.ends_with(".h") || file.ends_with(".cpp"))
      read(withoutComments(engine::readText(file)));
  }
}

void ParameterNames::read(const std::string& text) {
  for (size_t open = text.find('('); open != text.npos; open = text.find('(', open + 1)) {
    const std::string_view function = wordBefore(text, open);
    if (function.empty()) continue;
    // A plain function belongs to the class that is described next.
    std::string_view owner;
    const size_t begin = open - function.size();
    size_t list = open + 1;
    // "Table::deal(int cards)" has its owner in front. std::min keeps the comparison within the
    // text when the word stands at its very beginning.
    if (text.compare(begin - std::min<size_t>(begin, 2), 2, "::") == 0) {
      owner = wordBefore(text, begin - 2);
    } else if (size_t next = text.find("(Class<", open); next != text.npos) {
      const size_t end = text.find('>', next);
      owner = wordBefore(text, end);
      // The object that it takes first stands before the colon in scripts.
      const size_t mark = text.find('&', open), comma = text.find(',', open);
      const std::string_view object = wordBefore(text, std::min(mark, comma));
      // For "dealTo(Player& player, int cards)" with a description of Player further on, the owner
      // becomes Player and the list begins at "int cards".
      if (mark < comma && comma < text.find(')', open) &&
          text.find("(Class<" + std::string(object) + ">", open) != text.npos) {
        owner = object;
        list = comma + 1;
      }
    }
    add(owner, function, namesIn(text, list));
  }
  // c.method<&Table::dealTo>("Deal"), c.method<&dealTo<Player>>("Deal") or
  // c.method<[](Table& table, int cards) {...}>("Deal") in the description of Table.
  constexpr std::string_view kName = ">(\"";
  for (size_t at = text.find(kName); at != text.npos; at = text.find(kName, at + 1)) {
    const size_t described = text.rfind("(Class<", at), begin = at + kName.size();
    if (described == text.npos) continue;
    const std::string owner(wordBefore(text, text.find('>', described)));
    const std::string name = text.substr(begin, text.find('"', begin) - begin);
    const size_t lambda = text[at - 1] == '}' ? text.rfind("<[", at) : text.npos;
    std::string function;
    if (lambda != text.npos) {
      // No C++ function can be called this, so the lambda's names don't mix with those of a
      // function that has the script name.
      function = "[]" + name;
      size_t list = text.find('(', lambda);
      // Given to "method", a lambda takes the object first, so its list begins behind the first
      // comma: "(Table& table, int cards)" gives cards. Otherwise all its parameters count.
      if (wordBefore(text, lambda) == "method") list = text.find_first_of(",)", list);
      add(owner, function, namesIn(text, list + 1));
    } else {
      // Template arguments are stepped over: both "&Table::dealTo" and "&dealTo<Player>" give
      // dealTo.
      function = wordBefore(text, text[at - 1] == '>' ? text.rfind('<', at) : at);
    }
    renamed_[{owner, name}].push_back(function);
  }
}

void ParameterNames::add(std::string_view owner, std::string_view function, const Names& names) {
  if (names.empty()) return;
  auto& byOwner = byFunction_[{std::string(function), names.size()}];
  auto [known, isNew] = byOwner.try_emplace(std::string(owner), names);
  // A declaration and its definition usually agree and change nothing. Once cleared, an entry
  // stays empty, because it differs from whatever comes later.
  if (!isNew && known->second != names) known->second.clear();  // two forms of one length
}

std::vector<std::string> ParameterNames::of(std::string_view owner, std::string_view function,
                                            size_t count) const {
  const std::string own(owner);
  // One script name may stand for several functions, so each is tried with this count and owner.
  // If none fits, the name itself is looked up below.
  if (auto renamed = renamed_.find({own, std::string(function)}); renamed != renamed_.end()) {
    for (const std::string& name : renamed->second) {
      auto found = byFunction_.find(std::pair(name, count));
      if (found != byFunction_.end() && found->second.contains(own)) return found->second.at(own);
    }
  }
  auto found = byFunction_.find(std::pair(std::string(function), count));
  if (found == byFunction_.end()) return {};
  const auto& byOwner = found->second;
  if (auto names = byOwner.find(own); names != byOwner.end()) return names->second;
  // Written within the class.
  return byOwner.size() == 1 ? byOwner.begin()->second : Names();
}
