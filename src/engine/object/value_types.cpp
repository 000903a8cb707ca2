/*
 * Fills in a Class description for each plain value type, so that scripts can build, read, compare
 * and combine such values. Each apply receives the Class object and registers a name,
 * constructors, fields, properties and functions on it; no state is kept here beyond constants.
 * The three vector types pass through one shared template first written for any V, and add what
 * fits only them. Operators are registered under names such as "__add", and small lambdas adapt
 * C++ operators and free functions that can't be registered by member pointer.
 */
#include "engine/object/value_types.h"

namespace engine {

namespace {

// What all vectors have in common for a script.
template <class V>
void describeVector(Class<V>& c) {
  // The type of c depends on V, so the calls need the template keyword before their explicit
  // arguments. Wrapping the sum in V fixes the result type to V itself, whatever type the C++
  // operator gives.
  c.template method<[](const V& a, const V& b) { return V(a + b); }>("__add");
  c.template method<[](const V& a, const V& b) { return V(a - b); }>("__sub");
  // Here the second operand is a number, so this scales; two vectors have no product under "__mul"
  // and use Dot instead.
  c.template method<[](const V& a, float k) { return V(a * k); }>("__mul");
  c.template method<[](const V& a, float k) { return V(a / k); }>("__div");
  c.template method<[](const V& a) { return V(-a); }>("__unm");
  c.template method<[](const V& a, const V& b) { return a == b; }>("__eq");
  c.template method<[](const V& v) { return toText(v); }>("ToString");
  // Worked out from the components on every read, with no setter: (3, 4) gives 5.
  c.template property<[](const V& v) { return glm::length(v); }>("magnitude");
  c.template property<[](const V& v) { return normalized(v); }>("normalized");
  // Registered with function, not method: both vectors are plain arguments and neither is the
  // instance.
  c.template function<[](V a, V b) { return glm::dot(a, b); }>("Dot");
  c.template function<[](V a, V b) { return glm::distance(a, b); }>("Distance");
  c.template function<[](V a, V b, float t) { return lerp(a, b, t); }>("Lerp");
}

}  // namespace

void Description<Vec2>::apply(Class<Vec2>& c) {
  c.name("Vector2");
  c.constructor<>();
  c.constructor<float, float>();
  c.fields<&Vec2::x, &Vec2::y>();
  describeVector(c);
}

void Description<Vec3>::apply(Class<Vec3>& c) {
  c.name("Vector3");
  c.constructor<>();
  // One default for three parameters belongs to the last, so Vector3(1, 2) gets z = 0.
  c.constructor<float, float, float>().defaults({0.f});
  c.fields<&Vec3::x, &Vec3::y, &Vec3::z>();
  describeVector(c);
  // Kept out of describeVector because glm::cross takes three components: (1, 0, 0) and (0, 1, 0)
  // give (0, 0, 1).
  c.function<[](Vec3 a, Vec3 b) { return glm::cross(a, b); }>("Cross");
}

void Description<Vec4>::apply(Class<Vec4>& c) {
  c.name("Vector4");
  c.constructor<>();
  c.constructor<float, float, float, float>();
  c.fields<&Vec4::x, &Vec4::y, &Vec4::z, &Vec4::w>();
  describeVector(c);
}

void Description<Quat>::apply(Class<Quat>& c) {
  c.name("Quaternion");
  c.constructor<>();
  c.fields<&Quat::x, &Quat::y, &Quat::z, &Quat::w>();
  c.property<[](const Quat& q) { return toEuler(q); }>("euler");
  c.method<[](const Quat& a, const Quat& b) { return a * b; }>("__mul");
  // Shares its name with the product above; the second operand decides. A quaternion composes two
  // rotations, a vector is rotated. In a * b applied to a vector, b acts first, then a.
  c.method<[](const Quat& q, Vec3 v) { return q * v; }>("__mul");
  c.method<[](const Quat& a, const Quat& b) { return a == b; }>("__eq");
  c.method<[](const Quat& q) { return toText(q); }>("ToString");
  c.function<[](float x, float y, float z) { return fromEuler({x, y, z}); }>("Euler");
  c.function<[](float degrees, Vec3 axis) { return fromAxis(degrees, axis); }>("AngleAxis");
  c.function<[](Quat a, Quat b, float t) { return slerp(a, b, t); }>("Slerp");
}

void Description<Color>::apply(Class<Color>& c) {
  c.name("Color");
  c.constructor<>();
  c.constructor<float, float, float>();
  c.constructor<float, float, float, float>();
  c.fields<&Color::r, &Color::g, &Color::b, &Color::a>();
  c.method<[](const Color& a, const Color& b) { return a + b; }>("__add");
  c.method<[](const Color& a, const Color& b) { return a - b; }>("__sub");
  // Colors list their own operators, since describeVector would also demand length, dot and
  // negation.
  c.method<[](const Color& a, float k) { return a * k; }>("__mul");
  c.method<[](const Color& a, const Color& b) { return a == b; }>("__eq");
  c.method<[](const Color& v) { return toText(v); }>("ToString");
  c.function<[](Color a, Color b, float t) { return lerp(a, b, t); }>("Lerp");
}

void Description<CurveKey>::apply(Class<CurveKey>& c) {
  c.name("CurveKey");
  c.constructor<>();
  c.fields<&CurveKey::time, &CurveKey::value, &CurveKey::inTangent, &CurveKey::outTangent,
           &CurveKey::inWeight, &CurveKey::outWeight>();
}

void Description<Curve>::apply(Class<Curve>& c) {
  c.name("Curve");
  c.constructor<>();
  // Reading goes straight to the member, but writing builds a new Curve from the whole list and
  // replaces the old one, so the keys always pass through the constructor. It is the one property
  // in these descriptions marked stored.
  c.property<&Curve::keys,
             [](Curve& curve, const std::vector<CurveKey>& keys) { curve = Curve(keys); }>("keys")
      .stored();
  c.methods<&Curve::add, &Curve::evaluate>();
  c.method<[](const Curve& a, const Curve& b) { return a == b; }>("__eq");
  // All four parameters have defaults: straight() equals straight(0, 0, 1, 1).
  c.function<&Curve::straight>("straight").defaults({0.f, 0.f, 1.f, 1.f});
}

void Description<Rect>::apply(Class<Rect>& c) {
  c.name("Rect");
  c.constructor<>();
  c.constructor<float, float, float, float>();
  c.fields<&Rect::x, &Rect::y, &Rect::width, &Rect::height>();
  c.property<&Rect::center>();
  c.method<&Rect::contains>("Contains");
  c.method<&Rect::overlaps>("Overlaps");
  c.method<[](const Rect& a, const Rect& b) { return a == b; }>("__eq");
  c.method<[](const Rect& r) { return toText(r); }>("ToString");
}

void Description<Bounds>::apply(Class<Bounds>& c) {
  c.name("Bounds");
  c.constructor<>();
  // Only the empty constructor is offered, so a script makes the bounds first and then sets min
  // and max.
  c.fields<&Bounds::min, &Bounds::max>();
  c.property<&Bounds::center>();
  c.property<&Bounds::size>();
  c.method<&Bounds::contains>("Contains");
}

void Description<Ray>::apply(Class<Ray>& c) {
  c.name("Ray");
  c.constructor<>();
  c.constructor<Vec3, Vec3>();
  c.fields<&Ray::origin, &Ray::direction>();
  c.method<&Ray::at>("GetPoint");
}

void Description<DateTime>::apply(Class<DateTime>& c) {
  using Seconds = std::chrono::duration<double>;
  // Static, because std::min and std::max take it by reference inside a lambda that captures
  // nothing. In seconds this is more than 12,000 years.
  static constexpr double longest = 4e11;
  // Longer than all dates, and no number at all, lead to a date out of range.
  static constexpr auto ticks = [](double seconds) {
    // The limits come before the cast, since a double too large for an integer count has no
    // defined conversion. The argument order matters: std::min(longest, NaN) compares false and
    // returns longest, while swapped arguments would let NaN through to the cast.
    return std::chrono::duration_cast<Ticks>(
        Seconds(std::max(-longest, std::min(longest, seconds))));
  };
  c.name("DateTime");
  c.constructor<>();
  // The three defaults are the time of day, so DateTime(2024, 3, 5) means midnight.
  c.constructor<[](int year, int month, int day, int hour, int minute, int second) {
     return DateTime(DateFields{year, month, day, hour, minute, second});
   }>()
      .defaults({0, 0, 0});
  c.function<&DateTime::utcNow>("utcNow");
  c.function<&DateTime::localNow>("localNow");
  c.property<[](const DateTime& t) { return t.fields().year; }>("Year");
  c.property<[](const DateTime& t) { return t.fields().month; }>("Month");
  c.property<[](const DateTime& t) { return t.fields().day; }>("Day");
  c.property<[](const DateTime& t) { return t.fields().hour; }>("Hour");
  c.property<[](const DateTime& t) { return t.fields().minute; }>("Minute");
  c.property<[](const DateTime& t) { return t.fields().second; }>("Second");
  c.property<&DateTime::dayOfWeek>("DayOfWeek");
  c.method<[](const DateTime& t, const std::string& pattern) { return t.text(pattern); }>(
       "ToString")
      .defaults({"MM/dd/yyyy HH:mm:ss"});
  // Lengths of time are seconds.
  c.method<[](const DateTime& t, double seconds) { return t + ticks(seconds); }>("__add");
  c.method<[](const DateTime& t, double seconds) { return t - ticks(seconds); }>("__sub");
  // Two dates give a plain number of seconds, fractions included: 90 minutes apart is 5400, and
  // negative when the first is the earlier. The overload above takes a number and gives a date.
  c.method<[](const DateTime& a, const DateTime& b) { return Seconds(a - b).count(); }>("__sub");
  c.method<[](const DateTime& a, const DateTime& b) { return a == b; }>("__eq");
  c.method<[](const DateTime& a, const DateTime& b) { return a < b; }>("__lt");
  c.method<[](const DateTime& a, const DateTime& b) { return a <= b; }>("__le");
}

}  // namespace engine
