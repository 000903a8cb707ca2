/*
 * Holds the table of font replacements. Two route maps, a usual and a special one, lead from a
 * language and a font's name to the path of the font to use instead; a third map leads from a name
 * to its path. Adding a route also enters both of its paths into the third map, and lookups give
 * no value for what was never entered.
 */
#include "ui/text/font_route_manager.h"

#include "core/logger.h"
#include "core/singleton.h"

namespace kvrn {

namespace {

template <class Map>
FontRouteManager::Path valueIn(const Map& map, const typename Map::key_type& key) {
  auto found = map.find(key);
  return found == map.end() ? std::nullopt : std::optional(found->second);
}

}  // namespace

FontRouteManager* FontRouteManager::Instance() { return Singleton<FontRouteManager>::Instance(); }

void FontRouteManager::Initialize(const std::string& fontOrigin, const std::string& language,
                                  const std::string& fontChange) {
  add(_fontRouteDict, fontOrigin, language, fontChange);
}

void FontRouteManager::InitalizeSpecial(const std::string& fontOrigin, const std::string& language,
                                        const std::string& fontChange) {
  add(_specialFontRouteDict, fontOrigin, language, fontChange);
}

void FontRouteManager::add(Routes& routes, const std::string& origin, const std::string& language,
                           const std::string& change) {
  const Path name = GetFontName(origin);
  // Both names are checked before anything is stored, so a bad path leaves the maps as they were
  // and addPath can dereference the names.
  if (!name || !GetFontName(change)) throw WrongValue("a font's path has no name");
  if (!routes.emplace(std::pair(language, *name), change).second) {
    throw WrongValue(*name + " has a replacement in " + language + " already");
  }
  addPath(origin);
  addPath(change);
}

void FontRouteManager::addPath(const std::string& path) {
  // Here emplace yields the entry that is in the map, new or old. The same path again passes
  // quietly; after "Fonts/Main.ttf", a path "Other/Main.ttf" is logged and the first one stays.
  if (_fontPathDict.emplace(*GetFontName(path), path).first->second != path) {
    D::LogError("TryAddFontPath duplicate " + path);
  }
}

FontRouteManager::Path FontRouteManager::GetRouteFontPath(const std::string& fontNameOrigin,
                                                          const std::string& language,
                                                          bool isSpecial) {
  return valueIn(isSpecial ? _specialFontRouteDict : _fontRouteDict, {language, fontNameOrigin});
}

FontRouteManager::Path FontRouteManager::GetFontPath(const std::string& fontName) {
  return valueIn(_fontPathDict, fontName);
}

FontRouteManager::Path FontRouteManager::GetFontName(const std::string& fontPath) {
  const size_t start = fontPath.rfind('/') + 1;  // 0 without one
  const size_t end = fontPath.rfind('.');
  // For "Fonts/Main.ttf" start is 6 and end is 10, which gives "Main". A dot in a folder's name
  // doesn't count: in "a.b/Main" end is 1 and start is 4, so the path has no name.
  if (end != std::string::npos && end >= start) return fontPath.substr(start, end - start);
  D::LogError("GetFontName invalid fontPath: " + fontPath);
  return std::nullopt;
}

void FontRouteManager::describe(Class<FontRouteManager>& c) {
  c.name("FontRouteManager").base<Object>();
  c.property<&FontRouteManager::Instance>();
  c.field<&FontRouteManager::Initialized>();
  c.methods<&FontRouteManager::Initialize, &FontRouteManager::InitalizeSpecial,
            &FontRouteManager::InitializeFinish, &FontRouteManager::GetRouteFontPath,
            &FontRouteManager::GetFontPath, &FontRouteManager::GetFontName>();
}

}  // namespace kvrn
