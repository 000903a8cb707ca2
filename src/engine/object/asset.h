// What components share: pictures, materials, sounds, tables.
#pragma once

#include "engine/object/description.h"

namespace engine {

// Owned by the bundle it came from or, made at run time, by its last reference.
class Asset : public Object {
 public:
  static void describe(Class<Asset>& c);

  // Its stored fields are set: it was read from a bundle, or copied.
  virtual void onLoaded() {}
  // Does what its first picture would wait for. Loads that span frames spread it over them.
  virtual void prepareToShow() {}

 private:
  friend Ref<Object> copyObject(const Object* source);
  // For kinds that hold more than their stored fields, which are copied already.
  virtual void copyFrom(const Asset&) {}
};

}  // namespace engine
