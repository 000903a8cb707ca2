// Writes what scripts see, a line each, sorted: list_scripts FILE FOLDER OF SOURCES
//   TabButton extends Toggle
//   Toggle.mark: Graphic
//   Kvrn.Engine.EnumFXType.Scene = 6
//   Kvrn.UI.UIManager:RegMotorAction(objEvent: UiEventText, action: function(text)): int
//   _G.OnResolutionChange: function(int, int) (taken when the main script has ended)
// What stands behind a colon is called on an object, everything else on the class. What begins with
// _G is what the client looks for in the scripts, when it needs it unless something else is said.
#include <fmt/format.h>

#include <cstdio>
#include <set>

#include "engine/base/files.h"
#include "engine/base/pattern.h"
#include "engine/base/text.h"
#include "engine/object/class_info.h"
#include "engine/object/signature.h"
#include "parameter_names.h"

using namespace engine;

namespace {

// A default value as Lua writes it: a text up becomes "up" with its quotes, and no value becomes
// nil. The other kinds go by their own toText.
std::string literal(const Value& value) {
  if (value.as<std::string>()) return '"' + value.text() + '"';
  if (value.as<bool>()) return value.boolean() ? "true" : "false";
  return value.isNone() ? "nil" : value.toText();
}

// Declared ahead because the two call each other: a parameter may be a function, whose type is
// written with a signature of its own.
std::string typeName(const TypeInfo& type);

// "(picture: Image, path: text): int, text". What a function writes into a parameter comes after
// its result.
std::string signatureOf(const ParameterInfo* parameters, int count, const TypeInfo& result,
                        const std::vector<Value>& defaults = {},
                        const std::vector<std::string>& names = {}) {
  std::vector<std::string> taken, given;
  if (result.kind != TypeKind::Void) given.push_back(typeName(result));
  for (int i = 0; i < count; ++i) {
    // The names are either left out or there is one for each parameter, as they are indexed by the
    // same i. ParameterNames::of keeps to this: it answers with nothing or with as many names as
    // it was asked for. A parameter that is both in and out appears on both sides of the colon.
    if (parameters[i].in)
      taken.push_back((names.empty() ? "" : names[i] + ": ") + typeName(parameters[i].type()));
    if (parameters[i].out) given.push_back(typeName(parameters[i].type()));
  }
  // Defaults belong to the last parameters taken: with three taken and one default, index 3 - 1 +
  // 0 = 2 gets it. There must not be more defaults than parameters taken, or the unsigned
  // subtraction wraps around.
  for (size_t i = 0; i < defaults.size(); ++i) {
    taken[taken.size() - defaults.size() + i] += " = " + literal(defaults[i]);
  }
  return fmt::format("({}){}{}", fmt::join(taken, ", "), given.empty() ? "" : ": ",
                     fmt::join(given, ", "));
}

std::string typeName(const TypeInfo& type) {
  switch (type.kind) {
    case TypeKind::Function: {
      // Without a shape only the bare word is known. With one, the parameters follow by type
      // alone, as in "function(int, int)", since no names are passed on.
      const CallShape* shape = type.function().shape;
      const char* name = type.function().takesTable ? "table" : "function";
      return shape ? name + signatureOf(shape->parameters, shape->count, shape->result.type())
                   : name;
    }
    case TypeKind::Integer:
      return "int";
    case TypeKind::Double:
      return "float";
    case TypeKind::Object:
    case TypeKind::Struct:
      return std::string(type.described().name());
    case TypeKind::Optional:
      // Wrapped types are written from the inside out, so an optional integer becomes "int or
      // nil".
      return typeName(*type.element) + " or nil";
    case TypeKind::List:
      return "list of " + typeName(*type.element);
    case TypeKind::Map:
      return fmt::format("map from {} to {}", typeName(*type.key), typeName(*type.element));
    default:
      return nameOf(type);
  }
}

std::string signatureOf(const MethodInfo& method, const std::vector<std::string>& names = {}) {
  return signatureOf(method.parameters, method.parameterCount, method.result(),
                     method.defaultValues, names);
}

// Adds the lines of one class. The set sorts them, so the order of the steps here doesn't matter,
// and forms that read the same become one line.
void list(const ClassInfo& kind, const ParameterNames& names, std::set<std::string>& lines) {
  const std::string name(kind.fullName());
  std::vector<std::string_view> above;
  // Object is left out as a base: a class directly below it that has no interfaces gets its bare
  // name as a line.
  if (kind.base() && kind.base() != &classOf<Object>()) above.push_back(kind.base()->name());
  for (const ClassInfo* interface : kind.interfaces()) above.push_back(interface->name());
  lines.insert(name + (above.empty() ? "" : fmt::format(" extends {}", fmt::join(above, ", "))));
  // Constructors are written without parameter names, just with types.
  for (auto& form : kind.constructors()) lines.insert(name + signatureOf(form));
  for (auto& method : kind.methods()) {
    // The names are looked up by the short class name, because ParameterNames knows owners as
    // single words from the sources. The line itself begins with the full name.
    lines.insert(fmt::format(
        "{}{}{}{}", name, method.isStatic ? '.' : ':', method.name,
        signatureOf(method, names.of(kind.name(), method.name, method.parameterCount))));
  }
  for (auto& field : kind.fields()) {
    // Only a property can be read only, namely when it has no setter; a plain field never gets the
    // mark.
    const bool isReadOnly = field.isProperty() && !field.set;
    lines.insert(fmt::format("{}.{}: {}{}", name, field.name, typeName(*field.type),
                             isReadOnly ? " (read only)" : ""));
  }
}

// Goes by the field's name alone, in whichever class comes first. If no class has such a field,
// the line just goes without a type.
std::string typeOfField(const std::string& name) {
  for (const ClassInfo* kind : ClassInfo::all()) {
    for (auto& field : kind->fields()) {
      if (field.name == name) return ": " + typeName(*field.type);
    }
  }
  return "";
}

// The sources write the names where they look for them: takeScript(hub.onQuit, "OnQuit").
void listGlobals(const std::string& folder, std::set<std::string>& lines) {
  // In takeScript(hub.onQuit, "OnQuit") group 1 is takeScript, group 2 the field onQuit and group
  // 3 the name OnQuit. Group 4 is a second text, as in Find("A", "B"), which gives _G.A.B. Under
  // (?x) blanks in the pattern count for nothing, so those in the sources need \s.
  const Pattern form(R"re((?x) \b (takeScript | findScript | Find | Ask | CallLuaFunction(?:Self)? |
                         GetLuaTableValue<\w+> | globals\.get<\w+>)
                         \(\s* (?: [\w.:>-]*?(\w+) ,\s+ )? "([\w.]+)" (?: ,\s+ "(\w+)" )?)re");
  for (const std::string& file : listFiles(folder, true)) {
    const std::u16string text = utf16(readText(file));
    std::vector<PatternMatch> found;
    form.findAll(text, found);
    for (const PatternMatch& match : found) {
      auto part = [&](int group) { return utf8(match.text(group)); };
      std::string line = "_G." + part(3);
      if (!part(4).empty()) line += "." + part(4);
      // Only here does group 2 name a field whose type tells what the script function takes.
      if (part(1) == "takeScript") {
        line += typeOfField(part(2)) + " (taken when the main script has ended)";
      }
      lines.insert(line);
    }
  }
}

}  // namespace

int main(int count, char** arguments) {
  if (count != 3) {
    std::fprintf(stderr, "list_scripts FILE FOLDER OF SOURCES\n");
    return 2;
  }
  const ParameterNames names(arguments[2]);
  std::set<std::string> lines;
  for (const ClassInfo* kind : ClassInfo::all()) list(*kind, names, lines);
  // Within this loop, names is the enumeration and hides the parameter names from above.
  for (const Enumeration* names : Enumeration::all()) {
    for (auto [name, number] : names->values())
      lines.insert(fmt::format("{}.{} = {}", names->fullName(), name, number));
  }
  listGlobals(arguments[2], lines);
  // Functions of no class.
  lines.insert({"hotfix(class: class, name: text, function: function)", "printerror(value, ...)",
                "printwarning(value, ...)",
                "rpc_create_pack_cclosure(number: int, format: text, connection: RPCConnection, "
                "table: int): function"});
  // The file is written last and in one go, so an exception while reading the sources leaves an
  // earlier list as it was.
  replaceFile(arguments[1], fmt::format("{}\n", fmt::join(lines, "\n")));
}
