// What windows share whose long lists the scripts fill. The scripts hand over a table of rows; the
// window keeps a record of each, and the list has those filled that come into view.
#pragma once

#include "core/helpers/utilities.h"
#include "engine/script/script_value.h"
#include "engine/widgets/loop_list.h"

namespace kvrn {

using namespace engine;

// The newest window of a class takes over; one that is still there is reported.
template <class Window>
void takeOver(Ref<Window>& instance, Window* window) {
  Utilities::CheckMultipleInst(instance);
  instance = window;
}

// One record for each row of the table. Throws at one that is no table.
template <class Record, class SetUp>
std::vector<Record> readRecords(const ScriptTable& info, SetUp&& setUp) {
  const int count = info.length();
  std::vector<Record> records;
  records.reserve(count);
  for (int i = 1; i <= count; ++i) {
    const auto row = info.get<ScriptTable>(i);
    if (!row) throw MissingObject("row " + std::to_string(i) + " is no table");
    setUp(records.emplace_back());
    records.back().read(row);
  }
  return records;
}
template <class Record>
std::vector<Record> readRecords(const ScriptTable& info) {
  return readRecords<Record>(info, [](Record&) {});
}

// The record of a row, none outside of the list. It is a copy: while a row is being filled, scripts
// may hand over other records.
template <class Record>
std::optional<Record> recordAt(const std::vector<Record>& records, int32_t index) {
  if (index < 0 || index >= std::ssize(records)) return {};
  return records[index];
}

// Fills the rows in view, or lays them all out anew, beginning with that one.
void showRows(const Ref<LoopList>& list, size_t count, bool bNeedRefill, int32_t offset,
              bool animate);
// Both only while the list is seen.
void refreshRows(const Ref<LoopList>& list);
void clearRows(const Ref<LoopList>& list);

// Whether to tell the scripts that the end of the list has come into view: once in a while.
bool isAtBottom(const Ref<LoopList>& list, SceneObject& window);

}  // namespace kvrn
