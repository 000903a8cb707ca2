// Promises that are used again and again, so that asking for an asset allocates none.
//
// Who settles a promise gives it back at once. So attach your handlers when you receive it, and
// don't keep it: by the next frame it may be somebody else's.
#pragma once

#include "engine/frame/promise.h"

namespace kvrn {

using namespace engine;

// One pool for each kind of asset. The kinds stand in a table in the source file. A kind counts
// exactly: Texture has a pool, Texture2D has none. Others throw.
class PromiseCacheManager {
 public:
  static PromiseCacheManager& Instance();

  template <class T>
  Ref<PromiseOf<T>> Get() {
    return Get(classOf<T>()).template as<PromiseOf<T>>();
  }
  Ref<Promise> Get(const ClassInfo& kind);
  // One of no kind.
  Ref<Promise> Get();

  // Resets the promise and keeps it; throws for one that is pending.
  template <class T>
  void Return(const Ref<PromiseOf<T>>& promise) {
    TryReturnPromise(promise);
  }
  void Return(const Ref<Promise>& promise);            // one of no kind
  void TryReturnPromise(const Ref<Promise>& promise);  // one of a kind

 private:
  struct Pool;
};

class PromiseUtilities {
 public:
  // Resolved when all have settled, whichever way.
  template <class P>
  static Ref<Promise> WaitAll(const std::vector<Ref<P>>& promises) {
    return Promise::WaitAll(promises);
  }
};

}  // namespace kvrn
