#include "qa/auto_qa_test_info.h"

#include "core/client_version.h"
#include "core/helpers/utilities.h"
#include "core/logger.h"
#include "core/script/lua_host_manager.h"
#include "engine/device/device.h"
#include "engine/device/java.h"
#include "engine/frame/clock.h"
#include "platform/pages/web_pane_manager.h"

namespace kvrn {

void AutoQATestInfo::onStarted() {
  Utilities::CheckMultipleInst(QA_Inst);
  QA_Inst = this;
  TestWndInit();
  clientversion = CClientVersion::VersionInfo();
  _filePath = "chirp.png";
}

// --- Figures ---

std::string AutoQATestInfo::GetFps() const {
  const float rate = deltaTime > 0 ? 1 / deltaTime * engine::clock().timeScale() : 0;
  return formatText("{0:#0.00}", {rate});
}

static JavaClass debugTools() { return JavaClass("com.halcyra.kvrn.qa.DebugTools"); }

std::string AutoQATestInfo::GetUsedRAM() const {
  return debugTools().callStatic<std::string>("GetUsedMemory");
}
std::string AutoQATestInfo::GetUsedCPU() const {
  return std::to_string(debugTools().callStatic<int32_t>("GetUsedCPU")) + "%";
}

std::string AutoQATestInfo::LoginStr() {
  if (_loginStr.empty()) {
    const std::string ip = GetLuaTableValue<Value>("g_Login", "m_LoginServerIp").toText();
    const std::string port = GetLuaTableValue<Value>("g_Login", "m_LoginServerPort").toText();
    // Before the scripts have chosen a server there is nothing to keep.
    if (!ip.empty() || !port.empty()) _loginStr = ip + ":" + port;
  }
  return _loginStr;
}

std::string AutoQATestInfo::OtherInfo() {
  if (_otherInfo.empty()) {
    const ScriptTable globals = GetLuaTable("_G");
    const auto answers = globals.get<ScriptFunction>("GetIsOver16")({globals.callable()});
    if (answers.empty()) throw std::runtime_error("GetIsOver16 has no answer");
    _otherInfo =
        formatText("useWeb: {0}, g_EnableOrvoPlatform: {1}, g_UseOfficaial: {2}, isOver16: {3}",
                   {WebPaneManager::UseLocalWeb, globals.get<bool>("g_EnableOrvoPlatformLogin"),
                    globals.get<bool>("g_UseOfficaialOrvoPlatform"), answers[0].boolean()});
  }
  return _otherInfo;
}

// --- Functions of the scripts ---

ScriptTable AutoQATestInfo::GetLuaTable(Text tableName) {
  ScriptTable table;
  D::guarded([&] {
    const ScriptTable globals(Ref(LuaHostManager::GetLuaEnv())->global("_G").callable());
    const bool isWhole = tableName.starts_with("_G");
    const std::string path = tableName.empty() ? "_G" : isWhole ? tableName : "_G." + tableName;
    ScriptTable reached;
    for (const std::string& name : split(path, ".")) {
      if (name != "_G" && !reached) throw std::runtime_error("there is no table " + tableName);
      reached = name == "_G" ? globals : reached.get<ScriptTable>(name);
    }
    table = reached;
  });
  return table;
}

template <class T>
T AutoQATestInfo::GetLuaTableValue(Text tableName, Text paramName) {
  T value{};
  D::guarded([&] {
    if (const ScriptTable table = GetLuaTable(tableName)) value = table.get<T>(paramName);
  });
  return value;
}

AutoQATestInfo::Results AutoQATestInfo::CallLuaFunction(Text tableName, Text functionName,
                                                        bool addSelf,
                                                        const std::vector<Value>& args) {
  Results results;
  D::guarded([&] {
    const ScriptTable table = GetLuaTable(tableName);
    if (!table) return;
    const auto function = table.get<ScriptFunction>(functionName);
    if (!function) {
      return D::LogErrorFormat("!!! fail to get fun: {0}.{1}", tableName, functionName);
    }
    std::vector<Value> all;
    if (addSelf) all.emplace_back(table.callable());
    all.insert(all.end(), args.begin(), args.end());
    results = function(all);
  });
  return results;
}

AutoQATestInfo::Results AutoQATestInfo::CallLuaFunctionSelf(Text tableName, Text functionName,
                                                            const std::vector<Value>& args) {
  return CallLuaFunction(tableName, functionName, true, args);
}
AutoQATestInfo::Results AutoQATestInfo::CallLuaFunctionNoSelf(Text tableName, Text functionName,
                                                              const std::vector<Value>& args) {
  return CallLuaFunction(tableName, functionName, false, args);
}

void AutoQATestInfo::describe(Class<AutoQATestInfo>& c) {
  using A = AutoQATestInfo;
  c.name("Kvrn.Test.AutoQATestInfo").base<Component>();
  c.property<&A::Inst>();
  c.methods<&A::SendChirp, &A::SendChirpWithWords, &A::SendHttpPost, &A::TakePictureAndHttpPost,
            &A::SendHttpWithMethodAndHeader, &A::CaptureScreen, &A::GetFps, &A::GetUsedRAM,
            &A::GetUsedCPU>();
  c.property<&A::LoginStr, &A::setLoginStr>();
  c.property<&A::OtherInfo, &A::setOtherInfo>();
  c.methods<&A::CallLuaFunctionSelf, &A::CallLuaFunctionNoSelf>();
  c.fields<&A::playerid, &A::playerName, &A::debugInfo, &A::reporter, &A::report_type>();
  c.method<&A::OpenWnd>();
}

}  // namespace kvrn
