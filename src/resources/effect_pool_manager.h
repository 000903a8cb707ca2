// Effects that wait to be used again.
#pragma once

namespace kvrn {

class EffectPoolManager {
 public:
  // Not there yet: there is no pool to fill.
  static void InitializePoolData() {}
};

}  // namespace kvrn
