// Turns points in time, in whole seconds since 1970, into the clock times of UTC and of the device,
// and back. Nothing here throws: failures are logged.
#pragma once

#include "engine/object/description.h"

namespace kvrn {

using namespace engine;

class ZoneClockManager : public Object {
 public:
  static constexpr bool replaceable = true;
  static void describe(Class<ZoneClockManager>& c);

  static ZoneClockManager* Instance();
  ZoneClockManager();

  // Whether the device's zone has no name that we know, so that the platform converts.
  bool IsBuiltinConvert();
  // Now, for a time that doesn't exist.
  int64_t GetTimestampUTC(int32_t year, int32_t month, int32_t day, int32_t hour, int32_t minute,
                          int32_t second);
  void GetLocalTimeByTimestamp(int64_t timestamp, int32_t& year, int32_t& month, int32_t& day,
                               int32_t& hour, int32_t& minute, int32_t& second);
  void GetLocalTimeByUTCTime(int32_t utcYear, int32_t utcMonth, int32_t utcDay, int32_t utcHour,
                             int32_t utcMinute, int32_t utcSecond, int32_t& year, int32_t& month,
                             int32_t& day, int32_t& hour, int32_t& minute, int32_t& second);
  // False and 0 for a time that the device's clocks skip, show twice or never show.
  bool GetUTCMinusTimeZoneTimestampByLocalDate(int32_t year, int32_t month, int32_t day,
                                               int32_t hour, int32_t minute, int32_t second,
                                               int32_t& timestamp);

 private:
  std::string _dateTimeZone;
};

}  // namespace kvrn
