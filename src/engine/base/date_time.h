// Dates and times in steps of 100 ns, and the device's time zone.
#pragma once

#include <chrono>
#include <compare>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace engine {

// A length of time in steps of 100 ns. Every whole std::chrono length converts to it.
using Ticks = std::chrono::duration<int64_t, std::ratio<1, 10'000'000>>;

enum class DateKind : uint8_t { None, Utc, Local };

struct DateFields {
  int year = 1, month = 1, day = 1, hour = 0, minute = 0, second = 0;
  int ticks = 0;  // within the second
};

// A date with the time of day, from year 1 to 9999. The smallest one means "unset". Comparison
// looks at the calendar time alone. What leaves the range throws std::out_of_range.
class DateTime {
 public:
  DateTime() = default;
  // Ticks since the start of year 1.
  explicit DateTime(Ticks ticks, DateKind kind = DateKind::None);
  // Throws std::out_of_range for fields that name no time (30 February, hour 24).
  explicit DateTime(const DateFields& fields, DateKind kind = DateKind::None);

  static DateTime utcNow();
  static DateTime localNow();
  // Seconds since 1970 in UTC; the result is a UTC time.
  static DateTime fromUnixSeconds(double seconds);

  Ticks ticks() const { return ticks_; }
  DateKind kind() const { return kind_; }
  bool unset() const { return ticks_.count() == 0; }
  DateFields fields() const;
  DateTime date() const;  // midnight of the same day
  int dayOfWeek() const;  // Sunday is 0

  // The instant, counted from 1970 in UTC. A local time counts with its own date's offset. Times
  // without a kind are taken as local here and in toUtc, as UTC in toLocal.
  Ticks sinceUnixEpoch() const;
  double unixSeconds() const;
  DateTime toUtc() const;
  DateTime toLocal() const;

  DateTime operator+(Ticks length) const { return DateTime(ticks_ + length, kind_); }
  DateTime operator-(Ticks length) const { return DateTime(ticks_ - length, kind_); }
  Ticks operator-(const DateTime& other) const { return ticks_ - other.ticks_; }
  bool operator==(const DateTime& other) const { return ticks_ == other.ticks_; }
  std::strong_ordering operator<=>(const DateTime& other) const {
    return ticks_.count() <=> other.ticks_.count();
  }

  // "yyyy-MM-dd HH:mm:ss.fff": y, M, d, H (24 hours), h (12 hours), m, s and f (parts of a second)
  // in the width written; everything else stands for itself.
  std::string text(std::string_view pattern = "MM/dd/yyyy HH:mm:ss") const;
  // "2024-01-31T12:34:56.5+08:00", with "Z" for UTC and no offset for times without a kind.
  std::string isoText() const;
  // Reads what isoText writes. A time with an offset becomes a local one.
  static std::optional<DateTime> parseIso(std::string_view text);

 private:
  Ticks ticks_{0};
  DateKind kind_ = DateKind::None;
  // The second of two equal local times, when the clock went back between them.
  bool repeated_ = false;
};

// Where utcNow and localNow read the clock; the answer is in UTC. Setting one answers the previous.
using WallClock = DateTime (*)();
WallClock setWallClock(WallClock clock);

// The device's time zone.
namespace time_zone {

// Takes a name such as "America/New_York"; an empty one asks the device. Without a zone of that
// name the C library converts.
void set(const std::string& name);
// The zone's name; empty when the C library converts.
std::string name();
// What to add to UTC at that time.
std::chrono::seconds offsetAt(const DateTime& utc);
// The same without daylight saving.
std::chrono::seconds standardOffset();
// The instant at which the zone's clocks show a time; none when they skip or repeat it.
std::optional<DateTime> strictUtc(const DateTime& local);

}  // namespace time_zone

}  // namespace engine
