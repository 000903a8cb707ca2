// What the sources call the parameters of functions: the compiled client knows their types alone.
#pragma once

#include <map>
#include <string>
#include <vector>

class ParameterNames {
 public:
  // Reads all sources below the folder.
  explicit ParameterNames(const std::string& folder);

  // Empty when the sources don't tell. The object on which scripts call a function doesn't count.
  std::vector<std::string> of(std::string_view owner, std::string_view function,
                              size_t count) const;

 private:
  using Names = std::vector<std::string>;

  void read(const std::string& text);
  void add(std::string_view owner, std::string_view function, const Names& names);

  std::map<std::pair<std::string, size_t>, std::map<std::string, Names>, std::less<>> byFunction_;
  // The functions that scripts call by another name, by class and that name.
  std::map<std::pair<std::string, std::string>, Names> renamed_;
};
