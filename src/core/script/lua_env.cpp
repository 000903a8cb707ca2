/*
 * Sets up an interpreter whose scripts come out of one zip archive, which is held statically and
 * so shared by every environment. A request goes by name through GetEntry to an entry number, then
 * Loader reads that entry under a size limit and turns it into plain form, and the caller compiles
 * it. SetLuaZipArchive has to install the archive before the first script is asked for, or Loader
 * logs an error and gives none. The names that Loader looks up are remembered for each
 * environment, and DoFile uses them to run a file no more than once.
 */
#include "core/script/lua_env.h"

#include "core/helpers/buffer_rent_manager.h"
#include "core/logger.h"
#include "core/script/lua_host_manager.h"
#include "core/script/lua_host_type_validate.h"
#include "core/script/lua_library.h"

namespace kvrn {

namespace {

// A function that logs its arguments the way the interpreter's own `print` shows them.
constexpr char kPrint[] = R"(
  local level, isPrinted, write, pack, concat = ...
  return function(...)
    if not isPrinted(level) then return end
    if not tostring then error("can not get tostring in print:") end
    local texts = pack(...)
    for i = 1, texts.n do texts[i] = tostring(texts[i]) end
    write(level, concat(texts, "\t"))
  end)";

// The scripts' debugger is there on some machines only: nobody needs to hear that it is missing.
bool isExpected(std::string_view name) { return !contains(name, "mobdebug"); }

// The stack is fetched with false, because PrintLuaStack would otherwise log it as a line of its
// own too. A level that is neither INFO nor WARN goes out as an error.
void writeScriptLine(D::LOG_LEVEL level, const std::string& text) {
  std::string line = "LUA: " + text + "\n" + LuaHostManager::PrintLuaStack(false);
  if (level == D::INFO) return D::Log(line);
  if (level == D::WARN) return D::LogWarning(line);
  D::LogError(line);
}

}  // namespace

LuaEnv::LuaEnv() {
  addLoader([this](const std::string& name) { return Loader(name); });
  setGlobal("loadfile", Callback<ScriptFunction(const std::string&)>([this](const std::string& name)
                                                                         -> ScriptFunction {
                          auto code = load(name, "LuaStatic");
                          return code ? compile(*code, name) : ScriptFunction();
                        }).callable());

  // The null is passed on purpose: it sends CheckGameObject into its logging branch, so that the
  // error line shows the scripts' stack.
  onMemberOfDestroyed([](std::string_view member) {
    if (member == "setActive") LuaHostTypeValidate::CheckGameObject(nullptr);
  });

  // The text is compiled once and called three times. Each call returns a new closure that keeps
  // its own level, so the three globals share one source.
  ScriptFunction makePrint = compile(kPrint, "=print");
  for (auto [name, level] : {std::pair("print", D::INFO), std::pair("printwarning", D::WARN),
                             std::pair("printerror", D::ERROR)}) {
    // `pack` and `concat` are captured here, so a script that replaces them in `table` later
    // doesn't change printing, while `tostring` is looked up at each call. `table.pack` stores the
    // count in `n`, so nils are printed too: print(1, nil) writes "1", a tab and "nil".
    auto print = makePrint(
        {static_cast<int32_t>(level), Callback<bool(D::LOG_LEVEL)>(&D::IsPrintLevel).callable(),
         Callback<void(D::LOG_LEVEL, const std::string&)>(&writeScriptLine).callable(),
         path("table.pack"), path("table.concat")});
    setGlobal(name, print.at(0));
  }
}

std::optional<Bytes> LuaEnv::Loader(const std::string& path) {
  ZipArchive* archive = StaticLuaCallbacks::LuaZipArchive();
  if (!archive) {
    D::LogError(" **** cant find lua assetbundle, please load it first !!!!");
    return {};
  }
  // Noted before the lookup, so a name that isn't found counts as asked for as well. Files that
  // came in through `require` or `loadfile` are noted here too, and DoFile won't run them
  // afterwards. Without an archive the function has returned already, and the name can be tried
  // again.
  loadedFiles_.insert(path);
  int entry = StaticLuaCallbacks::GetEntry(path);
  if (entry < 0) {
    if (isExpected(path)) D::LogErrorFormat("========LoadAsset failed:{0} ", path);
    return {};
  }
  Bytes code;
  try {
    // One byte more than the limit is asked for, so that an entry of exactly MAX_SIZE bytes passes
    // and a longer one shows itself in the check below.
    code = archive->read(entry, BufferRentManager::MAX_SIZE + 1);
  } catch (const ZipError& error) {
    D::LogErrorFormat("========LoadAsset failed:{0} {1}", path, error.what());
    return {};
  }
  if (code.size() > BufferRentManager::MAX_SIZE) {
    D::LogErrorFormat("========LoadAsset failed:{0} has more than {1} bytes", path,
                      BufferRentManager::MAX_SIZE);
    return {};
  }
  // Works in place on the whole text. It is an XOR, so applying it a second time would bring the
  // stored form back.
  tolua_ddfile(code, code.size());
  return code;
}

std::optional<Bytes> LuaEnv::load(const std::string& name, const char* failure) {
  auto code = Loader(name);
  if (!code && isExpected(name)) {
    D::LogFormat("Loader lua file failed in {0} loader: {1}", failure, name);
  }
  return code;
}

std::optional<std::vector<Value>> LuaEnv::DoFile(const std::string& fileName, const std::string&,
                                                 const ScriptTable& environment) {
  D::LogFormat("Begin DoFile {0}  in LuaEnv", fileName);
  // This has to come before load, because Loader itself adds the name: checked afterwards, even
  // the first run would be refused.
  if (loadedFiles_.count(fileName)) return {};
  auto code = load(fileName, "StaticLuaCallbacks");
  if (!code) return {};
  return compile(*code, fileName, environment)();
}

void LuaEnv::describe(Class<LuaEnv>& c) {
  c.name("LuaEnv").base<ScriptEnv>();
  c.method<&LuaEnv::DoFile>().defaults({"chunk", nullptr});
}

// --- The archive ---

void StaticLuaCallbacks::SetLuaZipArchive(std::unique_ptr<ZipArchive> archive) {
  // The keys of entries_ are views into the strings of index_, so they are dropped before those
  // strings are.
  entries_.clear();
  index_.clear();
  archive_ = nullptr;
  if (!archive) return;

  std::vector<IndexEntry> index;
  auto& files = archive->entries();
  for (int i = 0; i < static_cast<int>(files.size()); ++i) {
    if (files[i].name.ends_with('/')) continue;  // a folder
    // An entry in a known folder is listed twice under one number: "share/a/b.lua" as entry 7
    // gives both "share/a/b.lua" and "a/b.lua" with 7. The short form can therefore collide with
    // another entry's name, which counts as a duplicate below.
    index.push_back({files[i].name, i});
    for (std::string_view folder : {"DesignData/Client/", "share/"}) {
      if (!files[i].name.starts_with(folder)) continue;
      index.push_back({files[i].name.substr(folder.size()), i});
      break;
    }
  }
  // Filled only when the list is complete, because a growing vector moves its strings and would
  // leave the views pointing at old memory.
  std::unordered_map<std::string_view, int> entries;
  for (auto& [name, entry, lowered] : index) {
    if (!entries.emplace(name, entry).second) {
      throw std::invalid_argument("the script archive has two entries with the name " + name);
    }
  }
  // Nothing is installed until the names have proved unique. If the loop above throws, the statics
  // stay empty, as they were cleared at the start.
  archive_ = std::move(archive);
  // Moving a vector hands over its buffer, so the strings stay where they are and the views remain
  // valid.
  index_ = std::move(index);
  entries_ = std::move(entries);
}

int StaticLuaCallbacks::GetEntry(const std::string& path) {
  if (!archive_) return -1;
  if (auto found = entries_.find(path); found != entries_.end()) return found->second;
  if (isExpected(path)) D::LogError("!!! GetEntry not found path: " + path);
  // The exact lookup minds letter case, this one doesn't. With "MainFrame/GacMain.lua" in the
  // archive, "mainframe/gacmain" fails above and is found here. The search runs through the whole
  // list in archive order, so a short name may hit an earlier entry than the one that was meant.
  std::string wanted = lowerInvariant(path);
  for (auto& [name, entry, lowered] : index_) {
    if (contains(lowered, wanted)) return entry;
  }
  return -1;
}

void StaticLuaCallbacks::describe(Class<StaticLuaCallbacks>& c) { c.name("StaticLuaCallbacks"); }

}  // namespace kvrn
