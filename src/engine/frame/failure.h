// Why something went wrong, as a value that C++ and scripts can hand on.
#pragma once

#include <exception>

#include "engine/base/log.h"
#include "engine/object/description.h"

namespace engine {

// An exception of any type. Empty where nothing failed.
class Failure {
 public:
  static void describe(Class<Failure>& c);

  Failure() = default;
  template <class E>
  requires std::is_base_of_v<std::exception, E> Failure(E error)
      : Failure(std::make_exception_ptr(std::move(error))) {}
  explicit Failure(std::exception_ptr exception);
  // The exception being handled; for `catch (...)`.
  static Failure current() { return Failure(std::current_exception()); }

  explicit operator bool() const { return exception_ != nullptr; }
  std::string message() const;

  // None when it is of another type. Valid as long as any copy of this failure.
  template <class E>
  const E* as() const {
    return dynamic_cast<const E*>(error_);
  }
  [[noreturn]] void rethrow() const;
  void log(LogSource source = {}) const;

 private:
  std::exception_ptr exception_;
  const std::exception* error_ = nullptr;  // none when it isn't a std::exception
};

}  // namespace engine
