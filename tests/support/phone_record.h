// Notes in one list what the program asks of the phone.
#pragma once

#include "engine/device/java_stand_in.h"
#include "support/event_record.h"

// While it lives, calls to Java, opened addresses and vibrations go into the record instead of the
// device:
//   com.halcyra.Shop.buy("a", 1, 2L, 0.5f, 0.5, true, null)   a static method; "->" an instance one
//   new com.halcyra.Shop(), com.halcyra.Shop.COUNT            a constructor, a field
//   attach, detach                                            a thread
//   open https://example.com, vibrate
class PhoneRecord {
 public:
  explicit PhoneRecord(EventRecord& record);
  ~PhoneRecord();
  PhoneRecord(const PhoneRecord&) = delete;

 private:
  std::function<void(const std::string&)> openWith_;
};

std::string textOf(const engine::JavaCall& call);
