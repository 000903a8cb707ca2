/*
 * Computes calendar dates, zone conversions and date texts from one count of ticks since the start
 * of year 1. Conversions go through the count since 1970, which both std::chrono and the zone
 * library use, and ask the current zone for its offset; when there is no zone object, the C
 * library answers instead. The clock and the zone are shared by the whole process and held in
 * atomics, so they can be exchanged while other threads read them. Constructors check the range,
 * so results built through them lie within years 1 to 9999 or throw.
 */
#include "engine/base/date_time.h"

#include <date/tz.h>
#include <time.h>

#include <algorithm>
#include <atomic>
#include <cmath>
#include <cstdlib>
#include <stdexcept>

namespace engine {

namespace {

using std::chrono::days;
using std::chrono::seconds;

constexpr Ticks kSecond = seconds(1);
constexpr Ticks kUnixEpoch = days(719'162);
constexpr Ticks kEnd = days(3'652'059);  // the start of year 10000

constexpr std::string_view kMonths[] = {"January",   "February", "March",    "April",
                                        "May",       "June",     "July",     "August",
                                        "September", "October",  "November", "December"};
constexpr std::string_view kWeekdays[] = {"Sunday",   "Monday", "Tuesday", "Wednesday",
                                          "Thursday", "Friday", "Saturday"};

// The end itself is already outside: the last valid count is one tick before it.
Ticks inRange(Ticks ticks) {
  if (ticks < Ticks(0) || ticks >= kEnd) throw std::out_of_range("no date from year 1 to 9999");
  return ticks;
}

// A change of zone near the ends of the calendar stays within it.
Ticks shifted(Ticks ticks, seconds offset) {
  return std::clamp<Ticks>(ticks + offset, Ticks(0), kEnd - Ticks(1));
}

DateTime deviceClock() {
  return DateTime(kUnixEpoch + std::chrono::duration_cast<Ticks>(
                                   std::chrono::system_clock::now().time_since_epoch()),
                  DateKind::Utc);
}

std::atomic<WallClock> wallClock = deviceClock;

// The zone library throws for a name it doesn't know. That becomes null here, which the functions
// below take as the sign to ask the C library.
const date::time_zone* findZone(const std::string& name) try {
  if (!name.empty()) return date::locate_zone(name);
  const char* chosen = getenv("TZ");
  // A TZ variable that is set and not empty goes before the system's own setting.
  return chosen && *chosen ? date::locate_zone(chosen) : date::current_zone();
} catch (const std::exception&) {
  return nullptr;
}

// Being local to the function, the zone is looked up at first use, so other static objects may
// already ask for it while they are being built.
std::atomic<const date::time_zone*>& zone() {
  static std::atomic<const date::time_zone*> zone = findZone("");
  return zone;
}

// Rounds down, also before 1970: half a second before the epoch gives -1, where a plain cast would
// give 0.
seconds sinceEpoch(Ticks ticks) { return std::chrono::floor<seconds>(ticks - kUnixEpoch); }
date::sys_seconds systemTime(Ticks utc) { return date::sys_seconds(sinceEpoch(utc)); }
date::local_seconds zoneTime(Ticks local) { return date::local_seconds(sinceEpoch(local)); }

// What was added to UTC to get a local time. When the clock skipped it, the offset before the gap.
seconds offsetOfLocal(Ticks local, bool repeated) {
  if (auto here = zone().load()) {
    // For a time shown twice, `first` is the offset before the clock went back and `second` the
    // one after. For a unique time only `first` is filled.
    auto info = here->get_info(zoneTime(local));
    bool second = repeated && info.result == date::local_info::ambiguous;
    return second ? info.second.offset : info.first.offset;
  }
  // The fields are split as if the local time were UTC, then read by mktime as local; the
  // difference is the offset. In a zone one hour ahead, 12:00 on the first day of 1970 is 43200
  // and mktime answers 39600, which leaves 3600.
  time_t shown = sinceEpoch(local).count();
  tm fields;
  gmtime_r(&shown, &fields);
  // A negative value lets mktime find out by itself whether daylight saving applies.
  fields.tm_isdst = -1;
  return seconds(shown - mktime(&fields));
}

// Reads the parts of an ISO text one after the other.
struct IsoReader {
  std::string_view rest;
  bool failed = false;

  // Leaves the text as it was when the character isn't there, so it also serves to test for
  // optional parts.
  bool take(char c) {
    if (rest.empty() || rest[0] != c) return false;
    rest.remove_prefix(1);
    return true;
  }
  // A failure stays set, so the parser can read on and look at it once at the end.
  void expect(char c) { failed |= !take(c); }
  // Reads exactly that many digits. A text that ends too early fails like a wrong character, and
  // then nothing is consumed.
  int number(size_t digits) {
    int value = 0;
    for (size_t i = 0; i < digits; ++i) {
      char c = i < rest.size() ? rest[i] : 'x';
      if (c < '0' || c > '9') {
        failed = true;
        return 0;
      }
      value = value * 10 + c - '0';
    }
    rest.remove_prefix(digits);
    return value;
  }
};

}  // namespace

DateTime::DateTime(Ticks ticks, DateKind kind) : ticks_(inRange(ticks)), kind_(kind) {}

DateTime::DateTime(const DateFields& f, DateKind kind) : kind_(kind) {
  std::chrono::year_month_day date(std::chrono::year(f.year),
                                   std::chrono::month(static_cast<unsigned>(f.month)),
                                   std::chrono::day(static_cast<unsigned>(f.day)));
  auto within = [](int value, int64_t end) { return value >= 0 && value < end; };
  // The upper bounds are tested on the ints because std::chrono keeps a month or day in a byte,
  // where 257 could come out as 1. `ok` then refuses month 0, day 0 and days that the month lacks.
  if (f.year < 1 || f.year > 9999 || f.month > 12 || f.day > 31 || !date.ok() ||
      !within(f.hour, 24) || !within(f.minute, 60) || !within(f.second, 60) ||
      !within(f.ticks, kSecond.count())) {
    throw std::out_of_range("no such date or time of day");
  }
  // The calendar counts days from 1970, negative before it: the first day of year 1 is -719162,
  // which the epoch brings to 0.
  ticks_ = kUnixEpoch + std::chrono::sys_days(date).time_since_epoch() +
           std::chrono::hours(f.hour) + std::chrono::minutes(f.minute) + seconds(f.second) +
           Ticks(f.ticks);
}

DateTime DateTime::utcNow() { return wallClock.load()(); }
DateTime DateTime::localNow() { return utcNow().toLocal(); }

DateTime DateTime::fromUnixSeconds(double value) {
  // A double of today's size is exact to the microsecond.
  double microseconds = std::round(value * 1e6);
  // Written as a negation so that NaN, which fails every comparison, is refused along with values
  // too large for the cast.
  if (!(std::abs(microseconds) < 1e18)) throw std::out_of_range("no date from year 1 to 9999");
  return DateTime(kUnixEpoch + std::chrono::microseconds(static_cast<int64_t>(microseconds)),
                  DateKind::Utc);
}

DateFields DateTime::fields() const {
  // Rounding down keeps the time of day positive before 1970: one tick before the epoch is day -1
  // at 23:59:59.9999999.
  auto day = std::chrono::floor<days>(ticks_ - kUnixEpoch);
  std::chrono::year_month_day date{std::chrono::sys_days(day)};
  std::chrono::hh_mm_ss time(ticks_ - kUnixEpoch - day);
  return {static_cast<int>(date.year()),
          static_cast<int>(static_cast<unsigned>(date.month())),
          static_cast<int>(static_cast<unsigned>(date.day())),
          static_cast<int>(time.hours().count()),
          static_cast<int>(time.minutes().count()),
          static_cast<int>(time.seconds().count()),
          static_cast<int>(time.subseconds().count())};
}

DateTime DateTime::date() const { return DateTime(std::chrono::floor<days>(ticks_), kind_); }

int DateTime::dayOfWeek() const {
  // The first day of year 1 was a Monday.
  return static_cast<int>((std::chrono::floor<days>(ticks_).count() + 1) % 7);
}

// The stored count is the time that the clocks show, so the offset has to come off unless it is
// UTC already.
Ticks DateTime::sinceUnixEpoch() const {
  Ticks local = ticks_ - kUnixEpoch;
  return kind_ == DateKind::Utc ? local : Ticks(local - offsetOfLocal(ticks_, repeated_));
}

double DateTime::unixSeconds() const {
  return std::chrono::duration<double>(sinceUnixEpoch()).count();
}

DateTime DateTime::toUtc() const {
  if (kind_ == DateKind::Utc) return *this;
  return DateTime(shifted(ticks_, -offsetOfLocal(ticks_, repeated_)), DateKind::Utc);
}

DateTime DateTime::toLocal() const {
  if (kind_ == DateKind::Local) return *this;
  seconds offset = time_zone::offsetAt(*this);
  DateTime local(shifted(ticks_, offset), DateKind::Local);
  // Marks the second pass of an hour that the clock repeats. In New York in autumn, 05:30 and
  // 06:30 UTC both show 01:30; the first offset is -4 hours, the second instant has -5, so it is
  // marked. Without the mark, toUtc would answer the earlier instant. Adding or subtracting a
  // length builds a new time and drops it.
  local.repeated_ = offsetOfLocal(local.ticks_, false) != offset;
  return local;
}

std::string DateTime::text(std::string_view pattern) const {
  DateFields f = fields();
  std::string text;
  for (size_t i = 0; i < pattern.size();) {
    char letter = pattern[i];
    size_t width = 1;
    while (i + width < pattern.size() && pattern[i + width] == letter) ++width;
    // Quoted text is copied without its quotes. A quote that is never closed takes all the rest of
    // the pattern.
    if (letter == '\'' || letter == '"') {
      const size_t end = std::min(pattern.find(letter, i + 1), pattern.size());
      text += pattern.substr(i + 1, end - i - 1);
      i = end + 1;
      continue;
    }
    i += width;

    // Three letters give the short name, "Jan", and four or more the full one.
    if (width > 2 && (letter == 'M' || letter == 'd')) {
      std::string_view name = letter == 'M' ? kMonths[f.month - 1] : kWeekdays[dayOfWeek()];
      text += name.substr(0, width == 3 ? 3 : name.size());
      continue;
    }
    int value;
    switch (letter) {
      case 'y':
        value = width < 3 ? f.year % 100 : f.year;
        break;
      case 'M':
        value = f.month;
        break;
      case 'd':
        value = f.day;
        break;
      case 'H':
        value = f.hour;
        break;
      case 'h':
        // Midnight and noon must show as 12: 0 gives 11 % 12 + 1 = 12, and 13 gives 24 % 12 + 1 =
        // 1.
        value = (f.hour + 11) % 12 + 1;
        break;
      case 'm':
        value = f.minute;
        break;
      case 's':
        value = f.second;
        break;
      case 'f':
        // Adding a whole second puts a 1 before seven digits and so keeps the leading zeros: 5000
        // ticks become "10005000", of which "fff" takes "000". The fraction is cut, not rounded,
        // and has seven digits at most.
        text += std::to_string(kSecond.count() + f.ticks).substr(1, width);
        continue;
      default:
        text.append(width, letter);
        continue;
    }
    std::string digits = std::to_string(value);
    // Pads up to the width but never shortens: "H" writes 12 in full.
    if (digits.size() < width) text.append(width - digits.size(), '0');
    text += digits;
  }
  return text;
}

std::string DateTime::isoText() const {
  std::string result = text("yyyy-MM-ddTHH:mm:ss");
  // An unset time gets no zone mark, whatever its kind.
  if (unset()) return result;
  if (std::string fraction = text(".fffffff"); fraction != ".0000000") {
    // Drops trailing zeros: ".5000000" becomes ".5". The test above keeps a bare point from being
    // left.
    result += fraction.substr(0, fraction.find_last_not_of('0') + 1);
  }
  if (kind_ == DateKind::Utc) result += 'Z';
  if (kind_ == DateKind::Local) {
    seconds offset = offsetOfLocal(ticks_, repeated_);
    result += offset < seconds(0) ? '-' : '+';
    // The offset is written as a time of day: 19800 seconds read as 05:30. Its sign is already
    // out, since a negative count would throw.
    result += DateTime(Ticks(std::chrono::abs(offset))).text("HH:mm");
  }
  return result;
}

std::optional<DateTime> DateTime::parseIso(std::string_view text) {
  IsoReader reader{text};
  DateFields f;
  f.year = reader.number(4);
  reader.expect('-');
  f.month = reader.number(2);
  reader.expect('-');
  f.day = reader.number(2);
  reader.expect('T');
  f.hour = reader.number(2);
  reader.expect(':');
  f.minute = reader.number(2);
  reader.expect(':');
  f.second = reader.number(2);
  if (reader.take('.')) {
    int64_t unit = kSecond.count();
    do {
      // Each digit weighs a tenth of the one before: ".25" gives 2000000 + 500000 ticks. After
      // seven digits the unit is 0, so further ones are read but add nothing.
      unit /= 10;
      f.ticks += static_cast<int>(reader.number(1) * unit);
    } while (!reader.rest.empty() && reader.rest[0] >= '0' && reader.rest[0] <= '9');
  }

  DateKind kind = DateKind::None;
  seconds offset(0);
  if (reader.take('Z')) {
    kind = DateKind::Utc;
  } else if (!reader.rest.empty()) {
    kind = DateKind::Local;
    // The sign is turned round because the offset is used to get back to UTC: 12:00+08:00 is 04:00
    // UTC.
    int sign = reader.take('-') ? 1 : -1;
    if (sign < 0) reader.expect('+');
    offset = sign * std::chrono::hours(reader.number(2));
    reader.expect(':');
    offset += sign * std::chrono::minutes(reader.number(2));
  }
  if (reader.failed || !reader.rest.empty()) return std::nullopt;
  try {
    DateTime time(f, kind);
    if (kind != DateKind::Local) return time;
    // Going through UTC gives the time in the device's zone, so its hours may differ from the
    // text; the offset that was written isn't kept.
    return DateTime(shifted(time.ticks_, offset), DateKind::Utc).toLocal();
  } catch (const std::out_of_range&) {
    return std::nullopt;
  }
}

// Null brings the device's clock back.
WallClock setWallClock(WallClock clock) { return wallClock.exchange(clock ? clock : deviceClock); }

namespace time_zone {

void set(const std::string& name) { zone() = findZone(name); }

std::string name() {
  auto here = zone().load();
  return here ? here->name() : "";
}

seconds offsetAt(const DateTime& utc) {
  if (auto here = zone().load()) return here->get_info(systemTime(utc.ticks())).offset;
  time_t time = sinceEpoch(utc.ticks()).count();
  tm fields;
  localtime_r(&time, &fields);
  return seconds(fields.tm_gmtoff);
}

seconds standardOffset() {
  auto here = zone().load();
  if (!here) {
    tzset();
    // The C library counts seconds west of UTC, hence the minus; tzset fills the variable.
    return seconds(-timezone);
  }
  auto info = here->get_info(systemTime(DateTime::utcNow().ticks()));
  // During daylight saving, the second before it began belongs to the previous period, whose
  // offset is taken: for New York in July that is -5 hours.
  if (info.save != std::chrono::minutes(0)) info = here->get_info(info.begin - seconds(1));
  return info.offset;
}

std::optional<DateTime> strictUtc(const DateTime& local) {
  if (auto here = zone().load()) {
    // Refuses times that the clocks skip as well as those they show twice, since neither names one
    // instant.
    if (here->get_info(zoneTime(local.ticks())).result != date::local_info::unique) {
      return std::nullopt;
    }
  }
  return DateTime(local.ticks(), DateKind::Local).toUtc();
}

}  // namespace time_zone

}  // namespace engine
