/*
 * Expands the event list a second time, so that every field of the hub is described under its
 * event's name.
 */
#include "core/script/lua_notify_handler.h"

namespace kvrn {

static const Enumeration adTypes("InterstitialAdType", constants<InterstitialAdType::Admob>);

void LuaNotifyHandler::describe(Class<LuaNotifyHandler>& c) {
  c.name("LuaNotifyHandler");
#define LUA_NOTIFY_FIELD(name, ...) c.field<&LuaNotifyHandler::name>(#name).stored(false);
  LUA_NOTIFY_FIELDS(LUA_NOTIFY_FIELD)
#undef LUA_NOTIFY_FIELD
}

}  // namespace kvrn
