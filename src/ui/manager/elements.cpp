/*
 * Looks up, adds and reports components for the typed templates of the header, which pass the
 * class in and cast the result back. Every function answers none when the object is missing and
 * logs that whatever the flag says. The flag governs only the lines about a path or component that
 * was not found. Most messages carry the Lua stack, because the mistake usually lies in the script
 * that called.
 */
#include "ui/manager/elements.h"

#include "core/global_switch_manager.h"
#include "core/logger.h"
#include "core/script/lua_host_manager.h"
#include "engine/base/text.h"
#include "platform/event_post_manager.h"

namespace kvrn {
namespace {

std::string nameOf(const ClassInfo& kind) { return std::string(kind.name()); }

// A component by which nothing could be found is a fault of the calling script: say where it is.
std::string trace() { return ", trace: " + LuaHostManager::PrintLuaStack(false); }

}  // namespace

// Goes from the strictest case to the mildest: no object, then the object itself, then a child by
// its path.
Component* Elements::at(SceneObject* go, const std::string& path, const ClassInfo& kind, bool log) {
  if (!go) {
    const std::string message = "GameObject in _Motor_GetQGUIElement<" + nameOf(kind) +
                                "> is null, please check!,path: " + path + trace();
    D::LogError(message);
    // The event carries at most 800 units of the message while the log gets all of it. The trace
    // stands last, so a long path shortens the trace first.
    EventPostManager::post("client_app_failed_get_element_go_null",
                           {{"trace", substring16(message, 0, 800)}});
    return nullptr;
  }
  // Returns before the logging below, so a component missing on the object itself stays silent
  // even with the flag set.
  if (path.empty()) return go->get(kind);
  Transform* child = go->transform().find(path);
  Component* found = child ? child->object().get(kind) : nullptr;
  if (found || !log) return found;
  // Two different faults get two messages: the path leads nowhere, or the child is there but lacks
  // the component.
  if (!child) {
    D::LogError(
        "go.name: " + go->name() +
        " sub transform in _Motor_GetQGUIElement is null, please check your qgui in path: " + path +
        trace());
  } else {
    D::LogErrorFormat(
        "!!! _Motor_GetQGUIElement go: {0}, path: {1}, type: {2} not found, trace: {3}",
        go->toText(), path, nameOf(kind), LuaHostManager::PrintLuaStack(false));
  }
  return nullptr;
}

Component* Elements::below(SceneObject* go, const std::string& path, const ClassInfo& kind,
                           bool log) {
  if (!go) {
    D::LogError("GameObject in _Motor_GetQGUIElementInChildren<" + nameOf(kind) +
                "> is null, please check!" + trace());
    return nullptr;
  }
  // The search starts at the child that the path names. A wrong path and a subtree without the
  // component both end as none and share one message.
  Transform* start = go->transform().find(path);
  Component* found = start ? start->object().getBelow(kind, Search::InactiveToo) : nullptr;
  if (!found && log) {
    D::LogError(go->name() +
                " sub transform in _Motor_GetQGUIElementInChildren is null, please check, " +
                nameOf(kind));
  }
  return found;
}

Component* Elements::add(SceneObject* go, const ClassInfo& kind) {
  if (go) return go->add(kind);
  D::LogErrorFormat("GameObject in _Motor_AddQGUIElement<{0}> is null, please check! trace: {1}",
                    nameOf(kind), LuaHostManager::PrintLuaStack(false));
  return nullptr;
}

// Starts at the parent, so a component on the object itself is not what is looked for. An object
// without a parent gets none, without a line in the log.
Component* Elements::above(SceneObject* go, const ClassInfo& kind) {
  if (!go) {
    D::LogError("GetComponentFromParent error!!! go is nil");
    return nullptr;
  }
  Transform* parent = go->transform().parent();
  if (!parent) return nullptr;
  // Without the switch, inactive objects further up count as well.
  if (!GlobalSwitchManager::PARENT_FIND_OPT) {
    return parent->object().getAbove(kind, Search::InactiveToo);
  }
  // With the switch, the parent is asked directly first, and the wider search runs without
  // InactiveToo.
  Component* own = parent->object().get(kind);
  return own ? own : parent->object().getAbove(kind);
}

}  // namespace kvrn
