#include "core/helpers/utility.h"

#include "engine/base/text.h"

namespace kvrn {

namespace {

float component(const Vec3& vector, int axis) {
  if (axis < 0 || axis > 2) throw std::out_of_range("a vector has no axis " + std::to_string(axis));
  return vector[axis];
}

}  // namespace

int32_t Utility::INTSTRING(const std::string& text) {
  auto units = utf16(text);
  uint32_t code = 0;
  for (int i = 0; i < 4; ++i) code = (code << 8) + units.at(i);
  return static_cast<int32_t>(code);
}

const std::string& Utility::GetLower(const std::string& text) {
  static std::unordered_map<std::string, std::string> LowerResNames;
  auto [place, isNew] = LowerResNames.try_emplace(text);
  if (isNew) place->second = lowerInvariant(text);
  return place->second;
}

bool Utility::Equals(float x1, float y1, float x2, float y2) {
  return std::abs(x1 - x2) <= Float_Epsilon && std::abs(y1 - y2) <= Float_Epsilon;
}

bool Utility::Equals(float x1, float y1, float z1, float x2, float y2, float z2) {
  return Equals(x1, y1, x2, y2) && std::abs(z1 - z2) <= Float_Epsilon;
}

bool Utility::Equals(const Bounds& a, const Bounds& b) {
  auto equal = [](Vec3 a, Vec3 b) { return Equals(a.x, a.y, a.z, b.x, b.y, b.z); };
  return equal(a.center(), b.center()) && equal(a.min, b.min) && equal(a.max, b.max) &&
         equal(a.size(), b.size()) && equal(a.extents(), b.extents());
}

float Utility::GetMinValue(const std::vector<Vec3>& vectors, int axis) {
  float result = std::numeric_limits<float>::max();
  for (const Vec3& v : vectors) result = std::min(result, component(v, axis));
  return result;
}

float Utility::GetMaxValue(const std::vector<Vec3>& vectors, int axis) {
  float result = std::numeric_limits<float>::lowest();
  for (const Vec3& v : vectors) result = std::max(result, component(v, axis));
  return result;
}

int64_t Utility::TotalSeconds(const DateTime& time) {
  return std::chrono::duration_cast<std::chrono::seconds>(time.sinceUnixEpoch()).count();
}

void Utility::describe(Class<Utility>& c) {
  c.name("Kvrn.Engine.Utility");
  c.methods<&Utility::INTSTRING, &Utility::RadianToVector2, &Utility::GetLower>();
  c.method<overload<bool(float, float, float, float)>(&Utility::Equals)>();
  c.method<overload<bool(float, float, float, float, float, float)>(&Utility::Equals)>();
  c.method<overload<bool(const Bounds&, const Bounds&)>(&Utility::Equals)>();
  c.methods<&Utility::GetMinValue, &Utility::GetMaxValue, &Utility::TotalSeconds,
            &Utility::CreateTimeWatcher, &Utility::BeginProfileSample, &Utility::EndProfileSample,
            &Utility::SetComponentEnable>();
}

void Utils::describe(Class<Utils>& c) {
  c.name("Kvrn.EditorPlugin.Utils");
  c.method<&Utils::IsOverseaVer>();
}

}  // namespace kvrn
