// Descriptions of the value types that have no room for their own.
#pragma once

#include "engine/base/color.h"
#include "engine/base/curve.h"
#include "engine/base/date_time.h"
#include "engine/base/geometry.h"
#include "engine/base/vectors.h"
#include "engine/object/description.h"

namespace engine {

#define ENGINE_DESCRIBED(T)         \
  template <>                       \
  struct Description<T> {           \
    static void apply(Class<T>& c); \
  };
ENGINE_DESCRIBED(Vec2)
ENGINE_DESCRIBED(Vec3)
ENGINE_DESCRIBED(Vec4)
ENGINE_DESCRIBED(Quat)
ENGINE_DESCRIBED(Color)
ENGINE_DESCRIBED(CurveKey)
ENGINE_DESCRIBED(Curve)
ENGINE_DESCRIBED(Rect)
ENGINE_DESCRIBED(Bounds)
ENGINE_DESCRIBED(Ray)
ENGINE_DESCRIBED(DateTime)
#undef ENGINE_DESCRIBED

}  // namespace engine
