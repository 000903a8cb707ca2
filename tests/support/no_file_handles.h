// The state in which a process has too many files open.
#pragma once

#include <sys/resource.h>

// While one lives, no further file can be opened.
class NoFileHandles {
 public:
  NoFileHandles() {
    getrlimit(RLIMIT_NOFILE, &usual_);
    rlimit none{0, usual_.rlim_max};
    setrlimit(RLIMIT_NOFILE, &none);
  }
  ~NoFileHandles() { setrlimit(RLIMIT_NOFILE, &usual_); }
  NoFileHandles(const NoFileHandles&) = delete;

 private:
  rlimit usual_;
};
