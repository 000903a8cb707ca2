/*
 * Takes the client's interpreter from creation to disposal and gives native code its way to script
 * functions. CreateLuaEnv comes first, since the steps of the start use m_LuaEnv without a check,
 * whereas Find and Tick put up with having none. RunLuaScript_DoFile runs the main script and then
 * copies a few of its global functions into the hub of LuaNotifyHandler, through which events
 * reach them. Disposal lets go of the hub and the traceback function before it closes the
 * interpreter.
 */
#include "core/script/lua_host_manager.h"

#include "app/reg_common.h"
#include "core/helpers/utilities.h"
#include "core/logger.h"
#include "core/script/lua_library.h"
#include "core/time/time_tracker.h"
#include "engine/base/text.h"
#include "engine/device/device.h"
#include "resources/pools/effect_pool_manager.h"
#include "ui/manager/ui_manager.h"

namespace kvrn {

namespace {

void logStep(const std::string& step) {
  D::Log("============ LuaHostManager:LuaEnv " + step + " ============");
}

// Take adds the names it looked for in vain, and TellOfLateFunctions removes each one that has
// turned up since.
std::set<std::string> missingFunctions;  // when the main script had ended

}  // namespace

void LuaHostManager::onCreated() {
  trace("LuaHostManager::Awake begin");
  // Looks at the Inst from before, so it has to run ahead of the assignment.
  Utilities::CheckMultipleInst(Inst);
  Inst = this;
}

void LuaHostManager::onDestroyed() {
  DisposeLuaEnv();
  D::Log("============ LuaHostManager was destroyed ============");
}

LuaEnv* LuaHostManager::CreateLuaEnv() {
  logStep("Create");
  if (m_LuaEnv) return m_LuaEnv;
  m_LuaEnv = make<LuaEnv>();
  // The hub holds functions of this interpreter, so a new interpreter gets a new hub with empty
  // fields.
  LuaNotifyHandler::m_notifyCallback = make<LuaNotifyHandler>();
  // A failure here is logged and doesn't stop the creation. PrintLuaStack then answers with its
  // fixed text.
  D::guarded([] {
    _tracebackFun = Callback<std::string()>(m_LuaEnv->path("debug.traceback").callable());
  });
  return m_LuaEnv;
}

void LuaHostManager::DisposeLuaEnv() {
  // The hub and the traceback function go first, so that these statics hold no script function
  // when the interpreter closes.
  LuaNotifyHandler::m_notifyCallback = nullptr;
  _tracebackFun = nullptr;
  // The static is emptied before close runs, so code that is called during closing finds no
  // interpreter, while the local reference keeps the object alive. A second call finds nothing to
  // close and only logs the step.
  if (auto env = std::exchange(m_LuaEnv, nullptr)) env->close();
  logStep("Dispose");
}

void LuaHostManager::InitSearchPath() {
  logStep("InitSearchPath");
  m_LuaEnv->setGlobal("g_bHasBinaryDesignData", false);
}

void LuaHostManager::RegisterCFunction() {
  logStep("RegisterCFunction");
  RegisterWrapDLLFun(*m_LuaEnv);
  PropertySerializer_Register(*m_LuaEnv);
  Serializable_Register(*m_LuaEnv);
  RegCommon::RegFunctions(*m_LuaEnv);
}

void LuaHostManager::RegPlatform() {
  logStep("RegPlatform");
  // Set ahead of RunLuaScript_DoFile, so that the main script can read both globals from its first
  // line.
  m_LuaEnv->setGlobal("PUB_RELEASE", true);
  m_LuaEnv->setGlobal("Platform_Android", true);
}

void LuaHostManager::ParseCommandLine() {
  logStep("ParseCommandLine");
  const std::string* found = nullptr;
  for (auto& argument : Device::commandLine) {
    // The search doesn't stop at a match, so the last argument that contains the mark wins.
    // Without one the global isn't set at all.
    if (contains(argument, "@0[t]")) found = &argument;
  }
  if (found) m_LuaEnv->setGlobal("g_sCmdLine", *found);
}

void LuaHostManager::RunLuaScript_DoFile() {
  logStep("RunLuaScript_DoFile");
  D::Log("Begin DoFile GacMain lua script");
  // Has to come before the functions are taken below, as they are globals that this script
  // defines. Once the name has been looked up in the archive, calling this step again on the same
  // interpreter doesn't run the script a second time.
  m_LuaEnv->DoFile("MainFrame/GacMain");
  D::Log("End DoFile GacMain lua script");
  UIManager::RegLuaGlobalFunctions(m_LuaEnv);

  // Without such a function, one that the scripts have set themselves stays.
  auto takeScript = [](auto& field, const char* name) {
    if (auto function = Take(*m_LuaEnv, name)) {
      // In a generic lambda the type of `field` is a reference. Stripping it gives the field's own
      // Callback type, which is built from the untyped function.
      field = std::remove_reference_t<decltype(field)>(function);
    }
  };
  // Relies on CreateLuaEnv having made the hub.
  auto& hub = *LuaNotifyHandler::m_notifyCallback;
  takeScript(hub.GameMain_m_lfOnApplicationFocus, "OnApplicationFocus");
  takeScript(hub.GameMain_m_lfOnApplicationQuit, "OnApplicationQuit");
  takeScript(hub.GameMain_m_lfOnApplicationPause, "OnApplicationPause");
  takeScript(hub.GameMain_OnResolutionChange, "OnResolutionChange");
  takeScript(hub.OnGetSpecialTextForAR, "GetSpecialTextForAR");

  EffectPoolManager::Instance()->InitializePoolData();
}

std::shared_ptr<Callable> LuaHostManager::Take(const ScriptEnv& env, const char* function) {
  const auto found = env.global(function).callable();
  if (found) {
    // A name that was missing at an earlier call and is there now is no longer to be reported.
    missingFunctions.erase(function);
  } else {
    missingFunctions.insert(function);
  }
  return found;
}

void LuaHostManager::TellOfLateFunctions() {
  // Walks through a copy, because the body erases from the set. Names that are still missing stay
  // in it for the next call.
  for (const std::string& name : std::set(missingFunctions)) {
    if (!Find(name.c_str()).callable()) continue;
    missingFunctions.erase(name);
    D::LogWarning("nobody calls " + name + ": it wasn't there when the main script ended");
  }
}

void LuaHostManager::DoLuaScript(const std::string& text) { m_LuaEnv->run(text, "chunk"); }

Value LuaHostManager::Find(const char* path) { return m_LuaEnv ? m_LuaEnv->path(path) : Value(); }

Value LuaHostManager::Ask(const char* function, const std::vector<Value>& arguments) {
  Value answer;
  // Lookup and call are both inside the guard, and the answer is assigned only after the call has
  // returned. A failure, or a function that returns nothing, therefore leaves it none.
  D::guarded([&] {
    auto results = ScriptFunction(Find(function).callable())(arguments);
    if (!results.empty()) answer = results.front();
  });
  return answer;
}

void LuaHostManager::Tick() {
  if (m_LuaEnv) m_LuaEnv->tick();
}

// The long brackets are Lua's other way of quoting, so this is collectgarbage("collect"), a full
// collection. It needs an interpreter, as DoLuaScript doesn't check for one.
void LuaHostManager::GC() { DoLuaScript("collectgarbage([==[collect]==])"); }

std::string LuaHostManager::PrintLuaStack(bool bPrintLog) {
  if (!_tracebackFun) return "No Lua traceback";
  std::string stack;
  // When the traceback itself fails, that is logged and the answer is an empty text.
  D::guarded([&] {
    stack = _tracebackFun();
    if (bPrintLog) D::Log(stack);
  });
  return stack;
}

void LuaHostManager::OnDestroyGameMainWindow() {
  logStep("OnDestroyGameMainWindow");
  // Comes before the clean-up, while the globals that the scripts have set are still in place.
  TellOfLateFunctions();
  Callback<void()> cleanUp(Find("CleanUp").callable());
  // Without a CleanUp function this does nothing. There is no guard here, so what the function
  // throws reaches the caller.
  cleanUp();
}

void LuaHostManager::describe(Class<LuaHostManager>& c) {
  c.name("LuaHostManager").base<Component>();
  c.field<&LuaHostManager::Inst>();
  // Scripts reach the hub under this name and can put their own functions into its fields.
  c.field<&LuaNotifyHandler::m_notifyCallback>("notifyCallback");
  c.methods<&LuaHostManager::CreateLuaEnv, &LuaHostManager::GetLuaEnv,
            &LuaHostManager::DisposeLuaEnv, &LuaHostManager::InitSearchPath,
            &LuaHostManager::RegisterCFunction, &LuaHostManager::RegPlatform,
            &LuaHostManager::ParseCommandLine, &LuaHostManager::RunLuaScript_DoFile,
            &LuaHostManager::DoLuaScript, &LuaHostManager::Tick, &LuaHostManager::GC>();
  c.method<&LuaHostManager::PrintLuaStack>().defaults({false});
  c.method<&LuaHostManager::OnDestroyGameMainWindow>();
}

}  // namespace kvrn
