// Tables and functions of the scripts, held by C++. They stay usable after the scripts have
// forgotten them; once the interpreter is closed a table is empty and a function does nothing.
#pragma once

#include <vector>

#include "engine/object/callback.h"
#include "engine/object/value.h"
#include "engine/script/native_call.h"

namespace engine {

class ScriptTable {
 public:
  // Described fields and parameters of this type take a table.
  using IsCallback = void;
  using IsTable = void;

  ScriptTable() = default;
  // Throws WrongValue for anything but a table.
  explicit ScriptTable(std::shared_ptr<Callable> table);
  // A new table; an inert one without an interpreter.
  static ScriptTable create();

  explicit operator bool() const { return table_ != nullptr; }
  const std::shared_ptr<Callable>& callable() const { return table_; }
  friend bool operator==(const ScriptTable&, const ScriptTable&) = default;

  // As `#table` counts.
  int length() const;
  ScriptKind kind(const Value& key) const;
  // What is missing or has another kind reads as 0, false or none.
  Value get(const Value& key) const;
  template <class T>
  T get(const Value& key) const {
    T value{};
    read(key, typeOf<T>(), &value);
    return value;
  }
  void set(const Value& key, const Value& value);
  // At length + 1.
  void append(const Value& value) { set(length() + 1, value); }

  // All entries as they are now: 1..length in order, then the others in an order that differs
  // between runs.
  std::vector<std::pair<Value, Value>> entries() const;

 private:
  void read(const Value& key, const TypeInfo& type, void* place) const;

  std::shared_ptr<Callable> table_;
};

// Any function, called with any values. With known parameters a Callback does it:
//   Callback<void(int)> onClick(function.callable());
class ScriptFunction {
 public:
  using IsCallback = void;

  ScriptFunction() = default;
  // Throws WrongValue for a table.
  explicit ScriptFunction(std::shared_ptr<Callable> function);

  explicit operator bool() const { return function_ != nullptr; }
  const std::shared_ptr<Callable>& callable() const { return function_; }
  friend bool operator==(const ScriptFunction&, const ScriptFunction&) = default;

  // All results. Nothing happens without a function.
  std::vector<Value> operator()(const std::vector<Value>& arguments = {}) const;

 private:
  std::shared_ptr<Callable> function_;
};

}  // namespace engine
