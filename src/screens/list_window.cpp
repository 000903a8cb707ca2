#include "screens/list_window.h"

#include "core/helpers/extensions.h"
#include "core/script/lua_host_manager.h"

namespace kvrn {

template <class Held>
static void find(Held& held, const char* path) {
  if (held || !LuaHostManager::m_LuaEnv) return;
  const Value found = LuaHostManager::m_LuaEnv->path(path);
  if (!found.isNone()) held = Held(found.callable());
}

void findScript(ScriptFunction& function, const char* path) { find(function, path); }
void findScript(ScriptTable& table, const char* path) { find(table, path); }

void showRows(const Ref<LoopList>& list, size_t count, bool bNeedRefill, int32_t offset,
              bool animate) {
  list->totalCount = static_cast<int>(count);
  list->refresh();
  if (bNeedRefill && list) list->refill(offset, animate);
}

void refreshRows(const Ref<LoopList>& list) {
  if (list && list->object().isActive()) list->refresh();
}

void clearRows(const Ref<LoopList>& list) {
  if (list && list->object().isActive()) list->clearRows();
}

bool isAtBottom(const Ref<LoopList>& list, SceneObject& window) {
  return list->normalizedPosition().y >= 1 && Extensions::FilterLoopRectBottom(&window);
}

}  // namespace kvrn
