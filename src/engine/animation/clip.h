// Recorded movement: curves that drive values of objects, and events on the way.
#pragma once

#include "engine/base/curve.h"
#include "engine/object/asset.h"

namespace engine {

enum class WrapMode { Once, Loop, PingPong, ClampForever };

// Calls a method by name on the components of the object that plays the clip, with the text when
// the method takes one.
struct ClipEvent {
  static void describe(Class<ClipEvent>& c);

  float time = 0;
  std::string method;
  std::string text;
};

// One number that the clip drives.
struct ClipCurve {
  static void describe(Class<ClipCurve>& c);

  std::string path;       // from the playing object down: "Body/Arm"; "" for itself
  std::string component;  // name of the class, "SceneObject" for the object itself
  // A described field or a part of it: "localPosition.x", "activeSelf", "TextSize"; or a property
  // of the component's material: "material._Clip", "material._Color.r".
  std::string field;
  Curve curve;

  mutable bool isMissed = false;  // a warning has told that it found no target
};

// All players share one.
class Clip final : public Asset {
 public:
  static void describe(Class<Clip>& c);

  WrapMode wrapMode = WrapMode::Once;

  // Seconds.
  float length() const { return length_; }
  void setLength(float length) { length_ = length; }

  bool isEmpty() const { return curves_.empty(); }
  const std::vector<ClipCurve>& curves() const { return curves_; }
  // The clip lasts at least until its last key.
  void add(ClipCurve curve);

  // In time order.
  using Events = std::vector<ClipEvent>;
  const Events& events() const { return *events_; }
  void addEvent(ClipEvent event);
  // The list as it is now, for those who walk through it while others may add to it.
  std::shared_ptr<const Events> currentEvents() const { return events_; }

 private:
  void setCurves(std::vector<ClipCurve> curves);
  void setEvents(Events events);

  float length_ = 0;
  std::vector<ClipCurve> curves_;
  std::shared_ptr<const Events> events_ = std::make_shared<Events>();
};

}  // namespace engine
