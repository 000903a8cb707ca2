// How long things take: the steps of the start, and what the scripts want to know.
#pragma once

#include "engine/object/description.h"

namespace kvrn {

using namespace engine;

// Closed unless somebody looks for a slow start: then the marks are kept and written to a file.
class TimeTracker {
 public:
  static TimeTracker& Instance();

  void open();
  bool IsOpen() const { return _open; }
  void TraceEvent(std::string_view label);
  // Into the persistent data folder; closes the tracker.
  void DumpFile(const std::string& fileName);

  // Since the application started: "2.500".
  static std::string GetStartupSecondsString();

 private:
  std::vector<std::string> _eventList;
  int64_t start_ = 0;
  bool _open = false;
};

// Marks a step of the start.
inline void trace(std::string_view label) { TimeTracker::Instance().TraceEvent(label); }

// A stopwatch for the scripts.
class TimeWatcher : public Object {
 public:
  static void describe(Class<TimeWatcher>& c);

  static Ref<TimeWatcher> ConstructWatcher() { return make<TimeWatcher>(); }

  void Start();
  void Reset();    // stops it
  void Restart();  // from zero
  // Stops it; answers the milliseconds, with their fraction.
  std::string End();

 private:
  Ticks elapsed_{0};
  std::optional<int64_t> start_;  // while it runs
};

}  // namespace kvrn
