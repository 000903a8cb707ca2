/*
 * Computes a grid vector's length and registers the type, with its operators, for scripts.
 */
#include "fx/pos.h"

namespace kvrn {

float CPos::Magnitude() const {
  // Unsigned arithmetic makes an overflow wrap instead of being undefined, and squares of
  // negatives still come out right: (-3, 4) gives 25 and a length of 5.
  uint32_t sum = static_cast<uint32_t>(x) * x + static_cast<uint32_t>(y) * y;
  return std::sqrt(static_cast<float>(static_cast<int32_t>(sum)));
}

void CPos::describe(Class<CPos>& c) {
  c.name("Kvrn.Engine.CPos");
  c.constructor<>();
  c.constructor<int32_t, int32_t>();
  c.fields<&CPos::x, &CPos::y, &CPos::InValidPos, &CPos::Zero>();
  c.property<&CPos::Magnitude>();
  c.methods<&CPos::Distance, &CPos::GetHashCode, &CPos::ToString>();
  c.method<[](const CPos& a, const Value& b) { return toValue(typeOf<CPos>(), &a) == b; }>(
      "Equals");
  c.method<[](const CPos& a, const CPos& b) { return a == b; }>("__eq");
  c.method<[](const CPos& a, const CPos& b) { return a + b; }>("__add");
  c.method<[](const CPos& a, const CPos& b) { return a - b; }>("__sub");
}

}  // namespace kvrn
