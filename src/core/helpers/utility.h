// Small helpers for numbers, texts and components.
#pragma once

#include "core/time/time_tracker.h"
#include "engine/base/geometry.h"
#include "engine/scene/scene_object.h"

namespace kvrn {

using namespace engine;

class Utility {
 public:
  static void describe(Class<Utility>& c);

  static constexpr float Float_Epsilon = 0.000001f;

  // Four characters as one number: 0x52494646 for "RIFF". Throws for a shorter text.
  static int32_t INTSTRING(const std::string& text);
  static Vec2 RadianToVector2(float angle) { return {std::cos(angle), std::sin(angle)}; }
  // Remembers every text, so that each is lowered once.
  static const std::string& GetLower(const std::string& text);

  // Whether two points, or two boxes, are nearly the same.
  static bool Equals(float x1, float y1, float x2, float y2);
  static bool Equals(float x1, float y1, float z1, float x2, float y2, float z2);
  static bool Equals(const Bounds& a, const Bounds& b);

  // Of one component of the vectors: 0, 1 or 2. Without vectors, the largest float or its negative.
  static float GetMinValue(const std::vector<Vec3>& vectors, int axis);
  static float GetMaxValue(const std::vector<Vec3>& vectors, int axis);

  static int64_t TotalSeconds(const DateTime& time);  // since 1970 in UTC
  static Ref<TimeWatcher> CreateTimeWatcher() { return TimeWatcher::ConstructWatcher(); }

  static void BeginProfileSample(const std::string&) {}
  static void EndProfileSample() {}

  // None for a missing component.
  template <class T>
  static T* AddComponentIfNotExist(Component* component) {
    return component ? component->object().getOrAdd<T>() : nullptr;
  }
  static void SetComponentEnable(Component* component, bool enabled) {
    if (component) component->setEnabled(enabled);
  }
};

class Utils {
 public:
  static void describe(Class<Utils>& c);

  static inline std::string m_VersionStr;
  static bool IsOverseaVer() { return m_VersionStr == "Global"; }
};

}  // namespace kvrn
