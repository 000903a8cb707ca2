// What a routine can wait for.
#pragma once

#include "engine/object/description.h"

namespace engine {

class Waitable : public Object {
 public:
  static void describe(Class<Waitable>& c);

  // What `co_await` gives.
  using Awaited = void;

  // A routine begins to wait for this. Answers the object to ask from now on: itself, unless every
  // use counts for itself.
  virtual Ref<Waitable> begin() { return this; }
  // Asked once in each frame after the one in which the wait began.
  virtual bool isReady() = 0;
  // Waits that are asked when the picture is finished may end in the frame in which they began.
  virtual bool endsFrame() const { return false; }
  // What the wait has brought. Throws when the thing that was waited for has failed.
  virtual Value result() { return {}; }
};

}  // namespace engine
