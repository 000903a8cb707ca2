// What the client has reported of its use.
#pragma once

#include <string>
#include <vector>

// The texts of the reports among the calls that PhoneRecord has noted.
inline std::vector<std::string> reportTexts(const std::vector<std::string>& calls) {
  constexpr std::string_view kBegin = ".EVTQ(\"", kEnd = "\")";
  std::vector<std::string> texts;
  for (const std::string& call : calls) {
    const size_t at = call.find(kBegin);
    if (at == call.npos) continue;
    const size_t begin = at + kBegin.size();
    texts.push_back(call.substr(begin, call.size() - kEnd.size() - begin));
  }
  return texts;
}
