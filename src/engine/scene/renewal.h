// Second uses of copies, for pools.
#pragma once

#include <span>

#include "engine/base/event.h"
#include "engine/base/log.h"
#include "engine/scene/scene_object.h"

namespace engine {

// Makes an inactive copy that has been used as good as a new one: its parts are placed, shown and
// filled as in the source, and nothing that was going on with them goes on. Tweens don't move them
// any more, but tell their end to those who wait for it. It starts again when it is shown. What
// others have added stays, and so do those who listen, and the fellows that a part has found for
// itself where the source names none. False when a part is missing: such a copy can't be mended.
bool renew(SceneObject& used, const SceneObject& source);

// Told of its parts then, objects and all their components, added ones, too: what isn't stored in
// them begins anew. Never freed: the program may end first.
inline auto& renewed = *new Event<std::span<Object* const>>;
// The same for each component of one class.
template <class T>
ListenerId onRenewed(void (*begin)(T&)) {
  return renewed.add([begin](std::span<Object* const> parts) {
    for (Object* part : parts) {
      T* component = part->destroyed() ? nullptr : cast<T>(part);
      if (component) guarded(part, [&] { begin(*component); });
    }
  });
}

}  // namespace engine
