// Owns the interpreter of the client's scripts.
#pragma once

#include "core/script/lua_env.h"
#include "core/script/lua_notify_handler.h"
#include "engine/scene/component.h"

namespace kvrn {

using namespace engine;

// Everything but its own life works without the component.
class LuaHostManager : public Component {
 public:
  static void describe(Class<LuaHostManager>& c);

  static inline Ref<LuaHostManager> Inst;
  static inline Ref<LuaEnv> m_LuaEnv;  // none before it is created and after it is disposed of

  // Answers the one that exists, or makes it.
  static LuaEnv* CreateLuaEnv();
  static LuaEnv* GetLuaEnv() { return m_LuaEnv; }
  static void DisposeLuaEnv();

  // The steps of the start, in this order.
  static void InitSearchPath();
  static void RegisterCFunction();
  static void RegPlatform();
  static void ParseCommandLine();
  static void RunLuaScript_DoFile();

  // A function of the scripts that is looked for once, when their main script has ended.
  static std::shared_ptr<Callable> Take(const ScriptEnv& env, const char* function);
  // Those that weren't there then, and are now: nobody calls them. Each is told of once.
  static void TellOfLateFunctions();

  static void DoLuaScript(const std::string& text);
  // What the scripts have now, by its path from their globals. None without an interpreter. The
  // list for their authors is made of the names that are written in calls like these.
  static Value Find(const char* path);
  // The first answer of a script's global function. None without one, and when it fails, which is
  // logged.
  static Value Ask(const char* function, const std::vector<Value>& arguments = {});
  static void Tick();
  static void GC();
  // Where the scripts are. Never throws.
  static std::string PrintLuaStack(bool bPrintLog = false);
  static void OnDestroyGameMainWindow();

  void onCreated() override;
  void onDestroyed() override;

 private:
  static inline Callback<std::string()> _tracebackFun;
};

// The same for a place that keeps a function or table: looked for until it is there.
template <class Held>
void findScript(Held& place, const char* path) {
  if (!place) place = Held(LuaHostManager::Find(path).callable());
}

}  // namespace kvrn
