// The way of a playhead through the passes of something that may loop.
#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>

namespace engine {

// Times count through: the second pass of a clip of 2 s goes from 2 to 4. Every other pass of a
// ping-pong clip runs backwards.
struct Passing {
  double from = 0;
  double to = 0;
  double length = 0;  // of one pass
  bool loops = false;
  bool pingPong = false;
  bool starts = false;  // what lies at `from` counts, too

  // Where in the clip it arrives.
  double moment() const {
    if (!loops) return std::clamp(to, 0.0, length);
    if (length <= 0) return 0;
    const double pass = std::floor(to / length), rest = to - pass * length;
    return pingPong && std::fmod(pass, 2) != 0 ? length - rest : rest;
  }

  // Calls visit(event) for each event, in the order of passing and once in every pass, until it
  // answers false. The events are in time order. Of very many passes only the last ones count.
  template <class Events, class Visit>
  void visit(const Events& events, Visit visit) const {
    if (events.empty() || (from == to && !starts)) return;
    const bool forward = to >= from;
    const int64_t last = passAt(to), step = forward ? 1 : -1;
    int64_t pass = passAt(from);
    if (std::abs(last - pass) > kMostPasses) pass = last - step * kMostPasses;
    for (; forward ? pass <= last : pass >= last; pass += step) {
      const bool mirrored = pingPong && pass % 2 != 0;
      const auto count = std::ssize(events);
      for (ptrdiff_t i = 0; i < count; ++i) {
        const auto& event = events[forward != mirrored ? i : count - 1 - i];
        const double time = std::min<double>(event.time, length);
        const double moment = pass * length + (mirrored ? length - time : time);
        const bool isPassed =
            (forward ? moment > from && moment <= to : moment < from && moment >= to) ||
            (starts && moment == from);
        if (isPassed && !visit(event)) return;
      }
    }
  }

 private:
  static constexpr int64_t kMostPasses = 100;  // in one step

  // The border between two passes belongs to the one that the playhead enters there.
  int64_t passAt(double time) const {
    if (!loops || length <= 0) return 0;
    const double pass = to >= from ? std::floor(time / length) : std::ceil(time / length) - 1;
    return static_cast<int64_t>(std::clamp(pass, -1e15, 1e15));
  }
};

}  // namespace engine
