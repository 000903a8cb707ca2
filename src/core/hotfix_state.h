// The fields that only hot fixes need to reach: they are neither stored nor copied, and constants
// are read-only.
//
//   describeState<&PatchMgr::VERSION_FILENAME, &PatchMgr::_manifestBundle>(c);
#pragma once

#include "engine/object/description.h"

namespace kvrn {

template <auto M, class T>
void describeOneState(engine::Class<T>& c) {
  if constexpr (std::is_member_object_pointer_v<decltype(M)>) {
    using Member = std::remove_reference_t<decltype(std::declval<T&>().*M)>;
    if constexpr (std::is_const_v<Member>) {
      c.template property<[](T& self) { return std::remove_const_t<Member>(self.*M); }>(
          engine::classes::nameOf<M>());
    } else {
      c.template field<M>().stored(false);
    }
  } else {
    c.template field<M>().stored(false);
  }
}

template <auto... M, class T>
void describeState(engine::Class<T>& c) {
  (describeOneState<M>(c), ...);
}

}  // namespace kvrn
