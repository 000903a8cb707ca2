// Work that spans frames: a load, a request, a change of scene.
#pragma once

#include "engine/object/waitable.h"

namespace engine {

// Always ends, well or not. Routines can wait for it. Whoever does the work reports on the main
// thread.
class Operation : public Waitable {
 public:
  static void describe(Class<Operation>& c);

  bool isDone() const { return done_; }
  bool failed() const { return failed_; }
  // 0..1, and 1 only once it is done.
  float progress() const { return progress_; }

  void setProgress(float progress);
  // A second call does nothing.
  void finish(bool success = true);

  bool isReady() override { return done_; }

 private:
  bool done_ = false;
  bool failed_ = false;
  float progress_ = 0;
};

}  // namespace engine
