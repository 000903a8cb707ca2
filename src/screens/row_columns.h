// Where the scripts' tables hold the fields of a record.
//
//   using Mail = Columns<Column<&MailInfo::title, "MsgTitle">,
//                        Column<&MailInfo::isRead, "IsRead">>;
//   Mail::describe(c.name("MailInfo"));
//   Mail::read(mail, table);
#pragma once

#include "engine/object/description.h"
#include "engine/script/script_value.h"

namespace kvrn {

using namespace engine;

// A name or a number. None of both: the field doesn't come with the table.
struct RowKey {
  int number = 0;
  char name[32] = "";

  constexpr RowKey() = default;
  constexpr RowKey(int key) : number(key) {}
  template <size_t size>
  constexpr RowKey(const char (&key)[size]) {
    std::copy_n(key, size, name);
  }
  constexpr bool isNone() const { return number == 0 && !name[0]; }
  Value value() const { return number ? Value(number) : Value(name); }
};

// `alias` is what the scripts call the field, unless that is its own name.
template <auto field, RowKey key = {}, RowKey alias = {}>
struct Column {
  template <class Record>
  static void describe(Class<Record>& c) {
    if constexpr (alias.isNone())
      c.template field<field>();
    else
      c.template field<field>(alias.name);
  }
  template <class Record>
  static void read(Record& record, const ScriptTable& row) {
    using Type = std::remove_cvref_t<decltype(record.*field)>;
    if constexpr (!key.isNone()) record.*field = row.get<Type>(key.value());
  }
};

template <class... C>
struct Columns {
  template <class Record>
  static void describe(Class<Record>& c) {
    (C::describe(c), ...);
  }
  template <class Record>
  static void read(Record& record, const ScriptTable& row) {
    (C::read(record, row), ...);
  }
};

}  // namespace kvrn
