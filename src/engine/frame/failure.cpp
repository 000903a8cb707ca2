/*
 * Wraps an exception pointer as a value. The constructor throws and catches it once to find the
 * std::exception inside, if there is one; the text comes from there, and logging throws it again
 * under guard.
 */
#include "engine/frame/failure.h"

namespace engine {

Failure::Failure(std::exception_ptr exception) : exception_(std::move(exception)) {
  if (!exception_) return;
  try {
    std::rethrow_exception(exception_);
  } catch (const std::exception& error) {
    error_ = &error;  // lives as long as exception_
  } catch (...) {
  }
}

std::string Failure::message() const {
  if (error_) return error_->what();
  return exception_ ? "unknown exception" : "";
}

// Needs a failure that isn't empty: rethrowing a null pointer is undefined, which is why log()
// asks first.
void Failure::rethrow() const { std::rethrow_exception(exception_); }

void Failure::log(LogSource source) const {
  if (exception_) guarded(source, [this] { rethrow(); });
}

void Failure::describe(Class<Failure>& c) {
  c.name("Failure");
  c.property<&Failure::message>();
  c.method<&Failure::message>("ToString");
}

}  // namespace engine
