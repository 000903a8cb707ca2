/*
 * Checks dates and times against worked values: fields and ticks, patterns, ISO texts, Unix
 * seconds and the way between local time and UTC. The time zone and the wall clock are state
 * shared by the whole program, so a test whose result depends on a zone sets it before it converts
 * anything.
 */
#include "engine/base/date_time.h"

#include <gtest/gtest.h>
#include <stdlib.h>
#include <time.h>

using namespace engine;
using namespace std::chrono_literals;

namespace {

// The result is a local time without a zone of its own: the same arguments mean another instant
// once time_zone::set has chosen another zone.
DateTime at(int year, int month, int day, int hour = 0, int minute = 0, int second = 0) {
  return DateTime(DateFields{year, month, day, hour, minute, second}, DateKind::Local);
}

}  // namespace

TEST(DateTime, FieldsAndTicks) {
  EXPECT_TRUE(DateTime().unset());
  DateTime time(DateFields{2024, 2, 29, 23, 59, 58, 1234567}, DateKind::Utc);
  // A tick is 100 nanoseconds, counted from the start of year 1, so the last seven digits are the
  // fraction 0.1234567 s.
  EXPECT_EQ(time.ticks().count(), 638448479981234567);
  DateFields f = time.fields();
  EXPECT_EQ(std::tuple(f.year, f.month, f.day, f.hour, f.minute, f.second, f.ticks),
            std::tuple(2024, 2, 29, 23, 59, 58, 1234567));
  EXPECT_EQ(time.dayOfWeek(), 4);
  // Two seconds after 23:59:58 lies beyond midnight, here from the leap day into March.
  EXPECT_EQ((time + 2s).text("yyyy-MM-dd"), "2024-03-01");
  EXPECT_EQ(time - time.date(), 24h - 2s + Ticks(1234567));
  EXPECT_LT(time, time + Ticks(1));

  // Fields out of range are refused, not carried over into the next unit. Month 257 would pass as
  // January if it were cut down to one byte before the check.
  for (DateFields none : {DateFields{2024, 13, 1}, DateFields{2024, 2, 30}, DateFields{2023, 2, 29},
                          DateFields{0, 1, 1}, DateFields{10000, 1, 1}, DateFields{2024, 1, 1, 24},
                          DateFields{2024, 1, 1, 0, 60}, DateFields{2024, 257, 1},
                          DateFields{2024, 1, -1}, DateFields{2024, 1, 1, 0, 0, -1}}) {
    EXPECT_THROW(DateTime{none}, std::out_of_range);
  }
  // The unset time is also the earliest one, so there is nothing to go back to.
  EXPECT_THROW(DateTime() - 1s, std::out_of_range);
  EXPECT_THROW(DateTime::fromUnixSeconds(1e300), std::out_of_range);
  EXPECT_THROW(DateTime::fromUnixSeconds(NAN), std::out_of_range);
}

TEST(DateTime, UnixSeconds) {
  EXPECT_EQ(DateTime::fromUnixSeconds(0).text("yyyy-MM-dd HH:mm:ss"), "1970-01-01 00:00:00");
  EXPECT_EQ(DateTime::fromUnixSeconds(-0.5).unixSeconds(), -0.5);
  // Near 1.7e9 neighbouring doubles lie about 0.24 microseconds apart, and the one closest to .1
  // is about .0999999. Getting 1000000 ticks takes rounding to something coarser than a tick.
  EXPECT_EQ(DateTime::fromUnixSeconds(1700000000.1).text("ss.fffffff"), "20.1000000");

  // Winter and summer each count with their own offset.
  time_zone::set("America/New_York");
  // Midnight in New York is 05:00 UTC in winter and 04:00 UTC in July.
  EXPECT_EQ(at(1970, 1, 1).unixSeconds(), 5 * 3600);
  EXPECT_EQ(at(2024, 7, 1).unixSeconds(), 1719806400);
  EXPECT_EQ(DateTime::fromUnixSeconds(0).toLocal(), at(1969, 12, 31, 19));
}

TEST(DateTime, Patterns) {
  DateTime time(DateFields{2024, 3, 5, 13, 7, 9, 1230000});
  // Text in single or double quotes is copied as it is, and a quote left open reaches to the end
  // of the pattern: 'd gives d.
  struct {
    std::string_view pattern, text;
  } rows[] = {
      {"yyyy-MM-dd HH:mm:ss", "2024-03-05 13:07:09"},
      {"yyyyMMddHHmmss", "20240305130709"},
      {"yyyy/MM/dd hh:mm", "2024/03/05 01:07"},
      {"yy M d H h m s f fff", "24 3 5 13 1 7 9 1 123"},
      {"ddd, MMM d; dddd, d MMMM", "Tue, Mar 5; Tuesday, 5 March"},
      {"yyyy'y'MM\" mm \"dd'd", "2024y03 mm 05d"},
      {"", ""},
  };
  for (auto& row : rows) EXPECT_EQ(time.text(row.pattern), row.text);
  EXPECT_EQ(time.text(), "03/05/2024 13:07:09");
  // Midnight is hour 12 on the twelve-hour clock, not 00.
  EXPECT_EQ(DateTime().text("hh"), "12");
}

TEST(DateTime, IsoTextReadsBack) {
  time_zone::set("Asia/Kolkata");
  // The ending tells the kind: an offset for Local, Z for Utc, nothing for None. The unset time
  // gets no ending even when it is Local, and so reads back as None. Zeros at the end of the
  // fraction are dropped: 500 ms become .5.
  struct {
    DateTime time;
    std::string_view text;
  } rows[] = {
      {DateTime(), "0001-01-01T00:00:00"},
      {DateTime(Ticks(0), DateKind::Local), "0001-01-01T00:00:00"},
      {at(2024, 1, 31, 12, 34, 56) + 500ms, "2024-01-31T12:34:56.5+05:30"},
      {at(2024, 1, 31) + Ticks(1), "2024-01-31T00:00:00.0000001+05:30"},
      {DateTime(at(2024, 1, 31).ticks(), DateKind::Utc), "2024-01-31T00:00:00Z"},
      {DateTime(at(9999, 12, 31).ticks()), "9999-12-31T00:00:00"},
  };
  for (auto& row : rows) {
    EXPECT_EQ(row.time.isoText(), row.text);
    auto read = DateTime::parseIso(row.text);
    ASSERT_TRUE(read) << row.text;
    EXPECT_EQ(*read, row.time);
    EXPECT_EQ(read->kind(), row.time.unset() ? DateKind::None : row.time.kind());
  }
  // A foreign offset is converted to the zone that is set: 00:00 at -01:00 is 01:00 UTC, which is
  // 06:30 in Kolkata.
  EXPECT_EQ(DateTime::parseIso("2024-01-31T00:00:00-01:00"), at(2024, 1, 31, 6, 30));
  for (auto text : {"", "2024-01-31", "2024-02-30T00:00:00", "2024-01-31T00:00:00x",
                    "2024-01-31T00:00:00.", "2024-01-31T00:00:00+5", "2024-1-31T00:00:00"}) {
    EXPECT_FALSE(DateTime::parseIso(text)) << text;
  }
}

TEST(DateTime, SkippedAndRepeatedTimes) {
  time_zone::set("America/New_York");
  EXPECT_EQ(time_zone::name(), "America/New_York");
  // Clocks jump from 2:00 to 3:00 on this day, so 2:30 does not exist; in November 1:30 comes
  // twice. The strict conversion answers neither.
  EXPECT_FALSE(time_zone::strictUtc(at(2024, 3, 10, 2, 30)));
  EXPECT_FALSE(time_zone::strictUtc(at(2024, 11, 3, 1, 30)));
  EXPECT_EQ(time_zone::strictUtc(at(2024, 3, 10, 3))->text("HH"), "07");

  // Both passes through the repeated hour find their way back.
  for (double instant : {1730611800.0, 1730615400.0, 1730619000.0}) {
    // The first two instants both show 01:30, once in summer time and once in winter time. The
    // local value therefore has to remember which pass it came from, and its ISO text tells them
    // apart by the offset.
    DateTime local = DateTime::fromUnixSeconds(instant).toLocal();
    EXPECT_EQ(local.unixSeconds(), instant) << local.isoText();
    EXPECT_EQ(DateTime::parseIso(local.isoText())->unixSeconds(), instant);
  }
}

TEST(DateTime, WithoutAZoneTheLibraryConverts) {
  // POSIX counts offsets west of Greenwich as positive, so -3:30 means three and a half hours
  // ahead of UTC. The C library takes up the new value at tzset.
  setenv("TZ", "XYZ-3:30", 1);
  tzset();
  time_zone::set("");
  EXPECT_EQ(time_zone::name(), "");
  EXPECT_EQ(DateTime::fromUnixSeconds(0).toLocal(), at(1970, 1, 1, 3, 30));
  EXPECT_EQ(at(1970, 1, 1, 3, 30).unixSeconds(), 0);
  EXPECT_EQ(time_zone::strictUtc(at(1970, 1, 1, 3, 30))->unixSeconds(), 0);
  EXPECT_EQ(time_zone::standardOffset(), 210min);
}

TEST(DateTime, NowFollowsTheClockThatIsSet) {
  time_zone::set("America/New_York");
  // This must come before setWallClock, as it reads the real clock.
  EXPECT_GT(DateTime::utcNow().fields().year, 2023);
  // The instant is midnight UTC on 1 July, which is 20:00 on the day before in New York. The
  // standard offset stays at -5 hours although summer time makes it -4 on that date.
  setWallClock([] { return DateTime::fromUnixSeconds(1719792000); });
  EXPECT_EQ(DateTime::localNow(), at(2024, 6, 30, 20));
  EXPECT_EQ(DateTime::localNow().kind(), DateKind::Local);
  EXPECT_EQ(time_zone::standardOffset(), -5h);
  EXPECT_EQ(time_zone::offsetAt(DateTime::utcNow()), -4h);
}
