// Small operations that the scripts and the client's own code share.
#pragma once

#include "engine/object/class_info.h"

namespace kvrn {

using namespace engine;

class Utilities {
 public:
  static constexpr bool replaceable = true;
  static void describe(Class<Utilities>& c);

  // Which kind of package this is. "UseEvtq", the kind that players get, reports its use.
  static std::string GetPackageChannel();
  static bool IsEvtq();
  static bool IsDevelopment();

  // For the instance that a component is about to replace: logs one that is still there.
  static void CheckMultipleInst(Object* instance);

  // The device's language as a code of ours; "EN" for those we don't speak.
  static std::string GetSystemLanguage();
};

}  // namespace kvrn
