/*
 * Converts between timestamps and the fields of a date, for UTC and for the device's zone. The
 * zone's name is read at construction and decides later which conversion a local date takes. UTC
 * fields become local ones by way of a timestamp. The methods that convert, like the constructor,
 * first look for a replacement and leave all the work to it when there is one.
 */
#include "core/time/zone_clock_manager.h"

#include "core/helpers/utility.h"
#include "core/logger.h"

namespace kvrn {

ZoneClockManager* ZoneClockManager::Instance() {
  if (auto& fix = hotfix<&ZoneClockManager::Instance>) return fix();
  // The Ref lives on the heap and is never deleted, so the manager isn't destroyed with the static
  // objects at exit.
  static const Ref<ZoneClockManager>& instance = *new Ref(make<ZoneClockManager>());
  return instance;
}

ZoneClockManager::ZoneClockManager() {
  if (auto& fix = constructorHotfix<ZoneClockManager>) {
    fix(this);
    // A replacement does the whole construction: the zone's name stays empty unless it sets one.
    return;
  }
  _dateTimeZone = time_zone::name();
  // Not fatal: with an empty name, IsBuiltinConvert answers true and local dates go through toUtc.
  if (_dateTimeZone.empty()) D::LogError("the device's time zone is unknown");
}

bool ZoneClockManager::IsBuiltinConvert() {
  if (auto& fix = hotfix<&ZoneClockManager::IsBuiltinConvert>) return fix(this);
  return _dateTimeZone.empty();
}

int64_t ZoneClockManager::GetTimestampUTC(int32_t year, int32_t month, int32_t day, int32_t hour,
                                          int32_t minute, int32_t second) {
  if (auto& fix = hotfix<&ZoneClockManager::GetTimestampUTC>) {
    return fix(this, year, month, day, hour, minute, second);
  }
  try {
    return Utility::TotalSeconds(DateTime({year, month, day, hour, minute, second}, DateKind::Utc));
  } catch (const std::exception& error) {
    D::LogException(error);
    // The exception alone wouldn't show which date was asked for, so the fields are logged too.
    D::LogErrorFormat("!!! GetTimestampUTC {0}-{1}-{2} {3}:{4}:{5}", year, month, day, hour, minute,
                      second);
    return Utility::TotalSeconds(DateTime::utcNow());
  }
}

void ZoneClockManager::GetLocalTimeByTimestamp(int64_t timestamp, int32_t& year, int32_t& month,
                                               int32_t& day, int32_t& hour, int32_t& minute,
                                               int32_t& second) {
  if (auto& fix = hotfix<&ZoneClockManager::GetLocalTimeByTimestamp>) {
    return fix(this, timestamp, year, month, day, hour, minute, second);
  }
  DateTime local;
  // If this fails, local keeps its default value, and the six outputs are still written from it.
  D::guarded([&] { local = DateTime::fromUnixSeconds(timestamp).toLocal(); });
  DateFields fields = local.fields();
  year = fields.year, month = fields.month, day = fields.day;
  hour = fields.hour, minute = fields.minute, second = fields.second;
}

void ZoneClockManager::GetLocalTimeByUTCTime(int32_t utcYear, int32_t utcMonth, int32_t utcDay,
                                             int32_t utcHour, int32_t utcMinute, int32_t utcSecond,
                                             int32_t& year, int32_t& month, int32_t& day,
                                             int32_t& hour, int32_t& minute, int32_t& second) {
  if (auto& fix = hotfix<&ZoneClockManager::GetLocalTimeByUTCTime>) {
    return fix(this, utcYear, utcMonth, utcDay, utcHour, utcMinute, utcSecond, year, month, day,
               hour, minute, second);
  }
  // A UTC date that doesn't exist, such as 30 February, comes out as the device's present time,
  // because the timestamp in between falls back to now.
  GetLocalTimeByTimestamp(GetTimestampUTC(utcYear, utcMonth, utcDay, utcHour, utcMinute, utcSecond),
                          year, month, day, hour, minute, second);
}

bool ZoneClockManager::GetUTCMinusTimeZoneTimestampByLocalDate(int32_t year, int32_t month,
                                                               int32_t day, int32_t hour,
                                                               int32_t minute, int32_t second,
                                                               int32_t& timestamp) {
  if (auto& fix = hotfix<&ZoneClockManager::GetUTCMinusTimeZoneTimestampByLocalDate>) {
    return fix(this, year, month, day, hour, minute, second, timestamp);
  }
  // Set before anything can fail, so that both ways of answering false leave 0.
  timestamp = 0;
  try {
    DateTime local({year, month, day, hour, minute, second}, DateKind::Local);
    auto utc = IsBuiltinConvert() ? local.toUtc() : time_zone::strictUtc(local);
    // A date without a single UTC counterpart is an expected answer and isn't logged, unlike the
    // exceptions below.
    if (!utc) return false;
    int64_t seconds = Utility::TotalSeconds(*utc);
    // The last second that fits is 2038-01-19 03:14:07 UTC, 2147483647. One second later this
    // throws, and the catch below logs it and answers false instead of letting the cast wrap
    // around.
    if (!std::in_range<int32_t>(seconds)) throw std::out_of_range("no 32-bit timestamp");
    timestamp = static_cast<int32_t>(seconds);
    return true;
  } catch (const std::exception& error) {
    D::LogException(error);
    return false;
  }
}

void ZoneClockManager::describe(Class<ZoneClockManager>& c) {
  c.name("Kvrn.Engine.ZoneClockManager");
  c.property<&ZoneClockManager::Instance>();
  c.field<&ZoneClockManager::_dateTimeZone>();
  c.methods<&ZoneClockManager::IsBuiltinConvert, &ZoneClockManager::GetTimestampUTC,
            &ZoneClockManager::GetLocalTimeByTimestamp, &ZoneClockManager::GetLocalTimeByUTCTime,
            &ZoneClockManager::GetUTCMinusTimeZoneTimestampByLocalDate>();
}

}  // namespace kvrn
