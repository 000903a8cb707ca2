// One ordered list of what happened, whatever instrument noted it.
#pragma once

#include <mutex>
#include <string>
#include <vector>

class EventLog {
 public:
  void add(std::string text);
  // What was added since the last call.
  std::vector<std::string> take();

 private:
  std::mutex mutex_;
  std::vector<std::string> texts_;
};
