/*
 * Joins two conditions into one that answers for both or for either, and describes the conditions'
 * classes. A joined condition is a condition too, so (a * b) + c works. It stores no result: each
 * question goes down to its operands again.
 */
#include "core/time/waitables.h"

namespace kvrn {

Ref<IWaitable> operator*(const Ref<IWaitable>& a, const Ref<IWaitable>& b) {
  // While a isn't ready, b isn't asked, so a WaitForNextUpdate as b gives its first, negative
  // answer only after a is ready.
  return make<WaitableAnd>(a, b);
}

Ref<IWaitable> operator+(const Ref<IWaitable>& a, const Ref<IWaitable>& b) {
  return make<WaitableOr>(a, b);
}

void IWaitable::describe(Class<IWaitable>& c) {
  c.name("IWaitable").base<Waitable>();
  c.method<&IWaitable::IsReady>();
  // Lua looks up these two names for * and +.
  c.method<[](IWaitable& a, IWaitable* b) { return Ref(&a) * Ref(b); }>("__mul");
  c.method<[](IWaitable& a, IWaitable* b) { return Ref(&a) + Ref(b); }>("__add");
}

void CommonWait::describe(Class<CommonWait>& c) {
  c.name("CommonWait").base<IWaitable>();
  c.constructor<>();
  c.field<&CommonWait::Ready>();
}

void WaitForNextUpdate::describe(Class<WaitForNextUpdate>& c) {
  c.name("WaitForNextUpdate").base<IWaitable>();
  c.constructor<>();
  c.method<&WaitForNextUpdate::Reset>();
}

void WaitableAnd::describe(Class<WaitableAnd>& c) {
  c.name("WaitableAnd").base<IWaitable>();
  c.constructor<IWaitable*, IWaitable*>();
}

void WaitableOr::describe(Class<WaitableOr>& c) {
  c.name("WaitableOr").base<IWaitable>();
  c.constructor<IWaitable*, IWaitable*>();
}

void WaitForResourceLoad::describe(Class<WaitForResourceLoad>& c) {
  c.name("WaitForResourceLoad").base<IWaitable>();
  c.fields<&WaitForResourceLoad::Path, &WaitForResourceLoad::Resource>();
}

}  // namespace kvrn
