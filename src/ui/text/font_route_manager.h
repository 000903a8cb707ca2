// Which font takes the place of another in a language. The scripts say so at the start.
#pragma once

#include "engine/object/description.h"

namespace kvrn {

using namespace engine;

// Fonts are known by the names of their files: "Main" for "Fonts/Main.ttf".
class FontRouteManager final : public Object {
 public:
  static void describe(Class<FontRouteManager>& c);

  static FontRouteManager* Instance();

  // Throw for a path without a name, and for a second replacement.
  void Initialize(const std::string& fontOrigin, const std::string& language,
                  const std::string& fontChange);
  void InitalizeSpecial(const std::string& fontOrigin, const std::string& language,
                        const std::string& fontChange);
  void InitializeFinish() { Initialized = true; }
  bool Initialized = false;  // before, no text changes its font

  using Path = std::optional<std::string>;
  Path GetRouteFontPath(const std::string& fontNameOrigin, const std::string& language,
                        bool isSpecial);
  Path GetFontPath(const std::string& fontName);
  Path GetFontName(const std::string& fontPath);

 private:
  using Routes = std::map<std::pair<std::string, std::string>, std::string>;
  void add(Routes& routes, const std::string& origin, const std::string& language,
           const std::string& change);
  void addPath(const std::string& path);

  Routes _fontRouteDict, _specialFontRouteDict;  // by language and name
  std::map<std::string, std::string> _fontPathDict;
};

}  // namespace kvrn
