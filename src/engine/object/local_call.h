// A call whose arguments and results are Values: for C++ that knows a method by name only.
#pragma once

#include <vector>

#include "engine/object/call.h"
#include "engine/object/value.h"

namespace engine {

// The arguments are fixed at construction and read by index through at(); each put or write
// appends one Value, so the results stand in the order in which they were put.
class LocalCall final : public Call {
 public:
  explicit LocalCall(std::vector<Value> arguments = {}) : arguments_(std::move(arguments)) {}
  // Refers into this call: copy what has to outlive it.
  const std::vector<Value>& results() const { return results_; }

  // Nones that were passed count too: two arguments, the second of them none, give 2.
  int count() const override { return static_cast<int>(arguments_.size()); }
  bool isNone(int i) override { return at(i).isNone(); }
  bool boolean(int i) override { return at(i).boolean(); }
  int64_t integer(int i) override { return at(i).integer(); }
  double number(int i) override { return at(i).number(); }
  std::string_view text(int i) override;
  Object* object(int i, const ClassInfo& kind) override;
  void read(int i, const TypeInfo& type, void* place) override { fromValue(type, place, at(i)); }

  // A none takes a place of its own, so the results after it keep their positions.
  void putNone() override { results_.emplace_back(); }
  void put(bool value) override { results_.emplace_back(value); }
  void put(int64_t value) override { results_.emplace_back(value); }
  void put(double value) override { results_.emplace_back(value); }
  void put(std::string_view value) override { results_.emplace_back(value); }
  void put(Object* object) override { results_.emplace_back(object); }
  void write(const TypeInfo& type, const void* place) override {
    results_.push_back(toValue(type, place));
  }

 private:
  const Value& at(int i) const;

  std::vector<Value> arguments_, results_;
};

}  // namespace engine
