// What is taken from the heap while a function runs: by any thread, and by the libraries too. Needs
// the address sanitizer, with which tests run.
#pragma once

#include <cstdint>
#include <functional>

// How often.
int allocationsDuring(const std::function<void()>& body);
// The most bytes that were held at one time, beside those of before.
int64_t mostBytesDuring(const std::function<void()>& body);
