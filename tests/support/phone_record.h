// Notes in one list what the program asks of the phone.
#pragma once

#include "engine/device/java_stand_in.h"
#include "support/event_log.h"

// While it lives, the record gets, and the device doesn't:
//   com.halcyra.Shop.buy("a", 1, 2L, 0.5f, 0.5, true, null)   a static method; "->" an instance one
//   new com.halcyra.Shop(), com.halcyra.Shop.COUNT            a constructor, a field
//   attach, detach                                            a thread
//   open https://example.com, vibrate, quit
class PhoneRecord {
 public:
  explicit PhoneRecord(EventLog& record);
  ~PhoneRecord();
  PhoneRecord(const PhoneRecord&) = delete;

 private:
  std::function<void(const std::string&)> openWith_;
};

std::string textOf(const engine::JavaCall& call);
