// The interpreter that runs the game's scripts.
#pragma once

#include <functional>
#include <optional>

#include "engine/base/bytes.h"
#include "engine/script/script_error.h"
#include "engine/script/script_value.h"

namespace engine {

namespace script {
struct Interpreter;
}

// Used on the main thread only; calls from others throw. What a script raises becomes a
// ScriptError.
class ScriptEnv : public Object {
 public:
  static void describe(Class<ScriptEnv>& c);

  // At most one lives; a second one is refused.
  ScriptEnv();
  ~ScriptEnv() override;
  // From now on everything that C++ holds of the scripts is inert. Asked for in a call from a
  // script, the interpreter ends when the outermost call has returned.
  void close();

  // A missing entry at any step reads as none, even where scripts make that an error. "_G." may
  // stand in front.
  Value path(std::string_view path) const;
  Value global(std::string_view name) const;
  void setGlobal(std::string_view name, const Value& value);
  // A function for the scripts of the open interpreter that takes its arguments raw, with values of
  // its own.
  static ScriptFunction closure(NativeFunction function, const std::vector<Value>& upvalues = {});

  // Text only, no precompiled code. `environment` takes the place of the global table.
  ScriptFunction compile(ByteView code, const std::string& chunkName,
                         const ScriptTable& environment = {});
  std::vector<Value> run(std::string_view text, const std::string& chunkName);

  // Where `require` finds modules: asked in order, after the preloaded modules and before the
  // interpreter's own search of files.
  using Loader = std::function<std::optional<Bytes>(const std::string& name)>;
  void addLoader(Loader loader) { loaders_.push_back(std::move(loader)); }

  // Hears of every script that reaches for a member of a destroyed object, before the error comes.
  void onMemberOfDestroyed(std::function<void(std::string_view member)> listener);

  // Once a frame: frees what finalisers and other threads have dropped, and collects a little.
  void tick();
  void collect();  // everything

 private:
  static int search(lua_State* L);
  script::Interpreter& open() const;  // throws MissingObject once closed

  std::vector<Loader> loaders_;
  script::Interpreter* interpreter_;
  // Of collecting in whole rounds: when the present one began, or the next one may begin.
  std::optional<float> roundBegan_;
  float pausesUntil_ = 0;
  int64_t restingMemory_ = INT64_MAX;  // the least that objects have held since the last round
};

}  // namespace engine
