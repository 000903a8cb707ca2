/*
 * Reaches into the tables and functions of the scripts from C++. Reading and writing a table goes
 * through useTable, which does nothing when there is no table or its interpreter is gone, so the
 * callers set their empty answer beforehand. What may run a metamethod goes through use.call, with
 * the table at place 1 of the called function; the rest is raw access. A function is invoked
 * directly when its callable has no script side, and through an OutgoingCall otherwise.
 */
#include "engine/script/script_value.h"

#include "engine/object/local_call.h"
#include "engine/script/conversion.h"

namespace engine {

using namespace script;

namespace {

HeldValue* heldTable(const std::shared_ptr<Callable>& callable) {
  auto* held = callable ? static_cast<HeldValue*>(callable->script()) : nullptr;
  return held && held->kind() == ScriptKind::Table ? held : nullptr;
}

// Runs body(L, index of the table) while the table's interpreter is open.
template <class Body>
void useTable(const std::shared_ptr<Callable>& callable, const Body& body) {
  auto* table = heldTable(callable);
  Interpreter* in = table ? table->owner() : nullptr;
  if (!in) return;
  Use use(*in);
  table->push(use.L);
  body(use, lua_gettop(use.L));
}

// With a key on top: puts its value there.
void getEntry(Use& use, int table) {
  lua_State* L = use.L;
  // The raw look comes first, since it runs no script code. Only a missing entry of a table with a
  // metatable is asked for again in a call, where `__index` may answer; the two pops drop the
  // metatable and the nil, and leave the key.
  lua_pushvalue(L, -1);
  if (lua_rawget(L, table) == LUA_TNIL && lua_getmetatable(L, table)) {
    lua_pop(L, 2);
    lua_pushvalue(L, table);
    lua_insert(L, -2);
    use.call([](lua_State* L) { return lua_gettable(L, 1), 1; }, 2, 1);
    return;
  }
  lua_remove(L, -2);
}

}  // namespace

ScriptTable::ScriptTable(std::shared_ptr<Callable> table) : table_(std::move(table)) {
  if (table_ && !heldTable(table_)) throw WrongValue("a table was expected");
}

ScriptTable ScriptTable::create() {
  if (!interpreter) return {};
  Use use(*interpreter);
  lua_newtable(use.L);
  return ScriptTable(hold(use.L, -1));
}

int ScriptTable::length() const {
  int length = 0;
  useTable(table_, [&](Use& use, int table) {
    lua_State* L = use.L;
    if (luaL_getmetafield(L, table, "__len") == LUA_TNIL) {
      length = static_cast<int>(lua_rawlen(L, table));
      return;
    }
    // Only its presence mattered; lua_len looks `__len` up again and runs it inside the call.
    lua_pop(L, 1);
    lua_pushvalue(L, table);
    use.call([](lua_State* L) { return lua_len(L, 1), 1; }, 1, 1);
    length = static_cast<int>(lua_tointeger(L, -1));
  });
  return length;
}

ScriptKind ScriptTable::kind(const Value& key) const {
  auto kind = ScriptKind::Nil;
  useTable(table_, [&](Use& use, int table) {
    pushAny(use.L, key);
    getEntry(use, table);
    kind = static_cast<ScriptKind>(lua_type(use.L, -1));
  });
  return kind;
}

Value ScriptTable::get(const Value& key) const { return get<Value>(key); }

void ScriptTable::read(const Value& key, const TypeInfo& type, void* place) const {
  useTable(table_, [&](Use& use, int table) {
    pushAny(use.L, key);
    getEntry(use, table);
    try {
      script::read(use.L, -1, type, place);
    } catch (const WrongValue&) {
      clear(type, place);
    }
  });
}

void ScriptTable::set(const Value& key, const Value& value) {
  useTable(table_, [&](Use& use, int table) {
    pushAny(use.L, key);
    pushAny(use.L, value);
    // From key, value, table to table, key, value: the order that lua_settable needs in the call.
    lua_pushvalue(use.L, table);
    lua_insert(use.L, -3);
    use.call([](lua_State* L) { return lua_settable(L, 1), 0; }, 3, 0);
  });
}

std::vector<std::pair<Value, Value>> ScriptTable::entries() const {
  std::vector<std::pair<Value, Value>> entries;
  useTable(table_, [&](Use& use, int table) {
    lua_State* L = use.L;
    auto length = static_cast<lua_Integer>(lua_rawlen(L, table));
    for (lua_Integer i = 1; i <= length; ++i) {
      lua_rawgeti(L, table, i);
      entries.emplace_back(static_cast<int64_t>(i), readAny(L, -1));
      lua_pop(L, 1);
    }
    // With {10, 20, x = 5} the loop above has taken 1 and 2, and this one adds x alone. A key "1"
    // is a text, not an integer, and stays an entry of its own.
    lua_pushnil(L);
    while (lua_next(L, table)) {
      bool done =
          lua_isinteger(L, -2) && lua_tointeger(L, -2) >= 1 && lua_tointeger(L, -2) <= length;
      if (!done) entries.emplace_back(readAny(L, -2), readAny(L, -1));
      lua_pop(L, 1);
    }
  });
  return entries;
}

ScriptFunction::ScriptFunction(std::shared_ptr<Callable> function)
    : function_(std::move(function)) {
  // A callable without a script side passes unchecked; operator() invokes it without the
  // interpreter.
  if (function_ && function_->script() && !function_->script()->isFunction()) {
    throw WrongValue("a function was expected");
  }
}

std::vector<Value> ScriptFunction::operator()(const std::vector<Value>& arguments) const {
  if (!function_) return {};
  // The call may replace or destroy this very object; the copy keeps the function alive until it
  // returns.
  auto running = function_;
  if (!running->script()) {
    LocalCall call(arguments);
    running->invoke(call);
    return call.results();
  }
  OutgoingCall out(*running->script());
  if (!out) return {};
  for (auto& argument : arguments) (*out).write(typeOf<Value>(), &argument);
  out.run();
  std::vector<Value> results((*out).count());
  for (size_t i = 0; i < results.size(); ++i) {
    (*out).read(static_cast<int>(i), typeOf<Value>(), &results[i]);
  }
  return results;
}

}  // namespace engine
