/*
 * Keeps labelled marks of elapsed time while a tracker is open, and gives the scripts a stopwatch
 * that adds up its runs. Both store a start value of the engine's stopwatch and turn the
 * difference to now into milliseconds. The tracker takes marks only between opening and a
 * successful dump.
 */
#include "core/time/time_tracker.h"

#include "core/logger.h"
#include "engine/base/files.h"
#include "engine/base/folders.h"
#include "engine/base/text.h"
#include "engine/frame/clock.h"

namespace kvrn {

namespace {

double milliseconds(Ticks ticks) {
  return std::chrono::duration<double, std::milli>(ticks).count();
}

}  // namespace

TimeTracker& TimeTracker::Instance() {
  static TimeTracker instance;
  return instance;
}

void TimeTracker::open() {
  _eventList.clear();
  start_ = engine::clock().stopwatch();
  _open = true;
}

void TimeTracker::TraceEvent(std::string_view label) {
  if (!_open) return;
  double time = milliseconds(Ticks(engine::clock().stopwatch() - start_));
  _eventList.push_back(formatText("!!! Event {0} : {1:0.000}", {label, time}));
}

void TimeTracker::DumpFile(const std::string& fileName) {
  if (!_open) return;
  D::guarded([&] {
    makeFolder(folders.persistentData);
    std::string text;
    for (auto& line : _eventList) text += line + "\n";
    replaceFile(ownPath(folders.persistentData + "/" + fileName), text);
    // Reached only once the file is written: a throw before it leaves the tracker open with its
    // marks.
    _open = false;
  });
}

std::string TimeTracker::GetStartupSecondsString() {
  return formatText("{0:0.000}", {engine::clock().unscaledTime()});
}

void TimeWatcher::Start() {
  if (!start_) start_ = engine::clock().stopwatch();
}

void TimeWatcher::Reset() {
  start_.reset();
  elapsed_ = Ticks(0);
}

void TimeWatcher::Restart() {
  Reset();
  Start();
}

std::string TimeWatcher::End() {
  // Adds this run to the earlier ones: runs of 200 ms and 300 ms without a Reset between them
  // answer 200, then 500.
  if (start_) elapsed_ += Ticks(engine::clock().stopwatch() - *start_);
  start_.reset();
  return numberText(milliseconds(elapsed_));
}

void TimeWatcher::describe(Class<TimeWatcher>& c) {
  c.name("TimeWatcher");
  c.methods<&TimeWatcher::ConstructWatcher, &TimeWatcher::Start, &TimeWatcher::Reset,
            &TimeWatcher::Restart, &TimeWatcher::End>();
}

}  // namespace kvrn
