// How often memory is taken from the heap.
#pragma once

#include <functional>

// While the function runs, by any thread. Needs the address sanitizer, with which tests run.
int allocationsDuring(const std::function<void()>& body);
