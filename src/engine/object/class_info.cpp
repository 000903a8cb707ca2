/*
 * Builds the descriptions of classes and keeps them, with the enumerations, as long as the program
 * runs. A class is registered as a function; all() runs those that it has not run yet, and
 * describe() lets the class fill its entry through ClassBuilder, checks it, then derives ancestors
 * and name tables. Lookups start at a class and go up its bases. getField and setField reach into
 * a live object: follow() walks a dotted path and hands the place at its end to a visitor.
 */
#include "engine/object/description.h"

#include <set>

#include "engine/base/numbers.h"
#include "engine/object/local_call.h"

namespace engine {

namespace classes {

namespace {
// A static inside a function exists from its first use, so static initializers of other files can
// register in whatever order they run.
std::vector<ClassOf>& registered() {
  static std::vector<ClassOf> classes;
  return classes;
}
std::vector<const Enumeration*>& enumerations() {
  static std::vector<const Enumeration*> all;
  return all;
}
}  // namespace

// The result gives the initializer of a static variable something to hold while it registers a
// class.
bool add(ClassOf classOf) {
  registered().push_back(classOf);
  return true;
}

// Set nodes don't move, so the view stays valid while more texts come in. Equal texts share one
// entry.
std::string_view keep(std::string text) {
  static std::set<std::string, std::less<>> texts;
  return *texts.insert(std::move(text)).first;
}

}  // namespace classes

// The type and the global list keep this object's address, and the names are kept as views: both
// the object and its texts must stay where they are.
Enumeration::Enumeration(const char* fullName, std::span<const Constant> constants)
    : fullName_(fullName) {
  for (auto& constant : constants) {
    if (constant.type->names && constant.type->names != this) {
      throw std::logic_error("two enumerations are called \"" + std::string(fullName) + "\"");
    }
    values_.emplace_back(constant.name, constant.number);
    constant.type->names = this;
  }
  classes::enumerations().push_back(this);
}

std::optional<int64_t> Enumeration::number(std::string_view name) const {
  for (auto& [known, number] : values_) {
    if (known == name) return number;
  }
  return std::nullopt;
}

// When two constants share a number, the one listed first gives the name.
std::string_view Enumeration::name(int64_t number) const {
  for (auto& [name, known] : values_) {
    if (known == number) return name;
  }
  return "";
}

const std::vector<const Enumeration*>& Enumeration::all() { return classes::enumerations(); }

// --- ClassInfo ---

namespace {

// What the compiler can't see.
void checkDescription(const ClassInfo& info) {
  const std::string name(info.fullName());
  for (auto* methods : {&info.methods(), &info.constructors()}) {
    for (const MethodInfo& method : *methods) {
      auto* parameters = method.parameters;
      // Only parameters that take a value in can have a default: with three parameters, one of
      // them purely outgoing, two defaults pass and three throw.
      const auto taken = std::count_if(parameters, parameters + method.parameterCount,
                                       [](const ParameterInfo& parameter) { return parameter.in; });
      if (std::ssize(method.defaultValues) > taken) {
        throw std::logic_error(name + "." + std::string(method.name) + " has too many defaults");
      }
    }
  }
  static std::set<std::string_view> names;
  if (!names.insert(info.fullName()).second) {
    throw std::logic_error("two classes are called \"" + name + "\"");
  }
}

}  // namespace

const ClassInfo& ClassInfo::describe(const ClassFacts& facts) {
  // Owned here until the end, so a description that throws leaves nothing behind.
  std::unique_ptr<ClassInfo> made(new ClassInfo(facts));
  ClassInfo& info = *made;
  facts.describe(info);
  checkDescription(info);
  // A class of objects that names no base gets Object. Object itself, recognised by its describe
  // function, must not become its own base.
  if (!info.base_ && facts.isObject && facts.describe != classes::factsOf<Object>().describe) {
    info.base_ = &classOf<Object>();
  }
  // The base's chain plus the class itself: a root has depth 0, its child depth 1. isA() then
  // needs one comparison, at the depth of the class asked for.
  if (info.base_) info.ancestors_ = info.base_->ancestors_;
  info.depth_ = info.ancestors_.size();
  info.ancestors_.push_back(&info);
  // The tables point into deques that are complete by now. Of two fields with one name, the first
  // declared is found.
  for (auto& method : info.methods_) info.methodsByName_.emplace(method.name, &method);
  for (auto& field : info.fields_) info.fieldsByName_.emplace(field.name, &field);
  return *made.release();
}

// Looks through the interfaces of the class and those above it; isA() on each also finds the ones
// an interface extends.
bool ClassInfo::hasInterface(const ClassInfo& kind) const {
  for (auto* level = this; level; level = level->base_) {
    for (auto* interface : level->interfaces_) {
      if (interface == &kind || interface->isA(kind)) return true;
    }
  }
  return false;
}

// The nearest class wins, so a field hides one of the same name further up.
const FieldInfo* ClassInfo::field(std::string_view name) const {
  for (auto* level = this; level; level = level->base_) {
    auto found = level->fieldsByName_.find(name);
    if (found != level->fieldsByName_.end()) return found->second;
  }
  return nullptr;
}

const MethodInfo* ClassInfo::method(std::string_view name) const {
  auto found = overloads(name);
  return found.empty() ? nullptr : found.front();
}

std::vector<const MethodInfo*> ClassInfo::overloads(std::string_view name) const {
  std::vector<const MethodInfo*> found;
  for (auto* level = this; level; level = level->base_) {
    // The table only tells whether the name occurs. The walk over the deque below keeps the
    // overloads as declared, an order that the multimap doesn't promise.
    if (!level->methodsByName_.count(name)) continue;
    for (auto& method : level->methods_) {
      if (method.name == name) found.push_back(&method);
    }
  }
  return found;
}

Ref<Object> ClassInfo::make() const {
  if (!facts_.make) throw std::runtime_error("can't make a new " + std::string(fullName_));
  return facts_.make();
}

const std::vector<const ClassInfo*>& ClassInfo::all() {
  static std::vector<const ClassInfo*> all;
  // Descriptions may bring further classes, so this walks by index.
  for (size_t i = all.size(); i < classes::registered().size(); ++i) {
    // Entry i belongs to registration i, so a later call describes only what was registered since.
    all.push_back(&classes::registered()[i]());
  }
  return all;
}

const ClassInfo* ClassInfo::tryFind(std::string_view name) {
  // The keys are views into descriptions that are never freed. The maps grow with all(), and
  // emplace keeps what is there: of two classes with the same plain name, the first registered is
  // found.
  static std::unordered_map<std::string_view, const ClassInfo*> byFullName, byName;
  static size_t known = 0;
  auto& all = ClassInfo::all();
  for (; known < all.size(); ++known) {
    byFullName.emplace(all[known]->fullName(), all[known]);
    byName.emplace(all[known]->name(), all[known]);
  }
  if (auto found = byFullName.find(name); found != byFullName.end()) return found->second;
  if (auto found = byName.find(name); found != byName.end()) return found->second;
  return nullptr;
}

const ClassInfo& ClassInfo::find(std::string_view name) {
  if (const ClassInfo* found = tryFind(name)) return *found;
  throw std::invalid_argument("there is no class \"" + std::string(name) + "\"");
}

// --- ClassBuilder ---

void ClassBuilder::setName(const char* fullName) {
  info_.fullName_ = fullName;
  // "Game.CardTable" has its last dot at 4, so the plain name starts at 5. Without a dot, npos + 1
  // wraps to 0 and the whole name is taken.
  info_.name_ = info_.fullName_.substr(info_.fullName_.rfind('.') + 1);
}
void ClassBuilder::setBase(const ClassInfo& base) { info_.base_ = &base; }
void ClassBuilder::addInterface(const ClassInfo& interface) {
  info_.interfaces_.push_back(&interface);
}
void ClassBuilder::addNeed(const ClassInfo& component) { info_.required_.push_back(&component); }

// The reference stays valid while further fields are added, because a deque doesn't move its
// elements at the end. A plain field is stored unless the description changes that.
FieldInfo& ClassBuilder::addField(std::string_view name, const TypeInfo& type, ptrdiff_t offset) {
  FieldInfo& field = info_.fields_.emplace_back();
  field.name = name;
  field.type = &type;
  field.offset = offset;
  field.isStored = true;
  return field;
}

FieldInfo& ClassBuilder::addStatic(std::string_view name, const TypeInfo& type, void* place) {
  FieldInfo& field = info_.fields_.emplace_back();
  field.name = name;
  field.type = &type;
  field.place = place;
  field.isStatic = true;
  return field;
}

// The getter decides the type and whether the property is static. Unlike a plain field it isn't
// stored by default.
FieldInfo& ClassBuilder::addProperty(std::string_view name, const Accessor& get,
                                     const Accessor* set) {
  FieldInfo& field = info_.fields_.emplace_back();
  field.name = name;
  field.get = addAccessor("get_", name, get);
  field.type = &field.get->result();
  field.isStatic = field.get->isStatic;
  if (set) field.set = addAccessor("set_", name, *set);
  return field;
}

const MethodInfo* ClassBuilder::addAccessor(const char* prefix, std::string_view name,
                                            const Accessor& accessor) {
  // The composed name, "get_size" for "size", is a temporary that MethodInfo would only view,
  // hence keep(). Accessors have a deque of their own, so method() doesn't find them.
  return &info_.accessors_.emplace_back(MethodInfo{accessor.method.code,
                                                   classes::keep(std::string(prefix).append(name)),
                                                   accessor.method.member,
                                                   accessor.hook,
                                                   {}});
}

MethodInfo& ClassBuilder::addMethod(std::string_view name, const classes::Method& method,
                                    HookSlot* hook) {
  return info_.methods_.emplace_back(MethodInfo{method.code, name, method.member, hook, {}});
}

MethodInfo& ClassBuilder::addConstructor(const classes::Method& method) {
  // No hook here: the one for constructors belongs to the class facts.
  return info_.constructors_.emplace_back(
      MethodInfo{method.code, "new", method.member, nullptr, {}});
}

// --- By name ---

std::string_view LocalCall::text(int i) { return at(i).text(); }

// Null passes for every kind; an object of another kind throws.
Object* LocalCall::object(int i, const ClassInfo& kind) {
  Object* object = at(i).object();
  if (object && !object->isA(kind)) {
    throw WrongValue("expected " + std::string(kind.name()) + ", got " + object->toText());
  }
  return object;
}

// Arguments past the end read as one shared none. The index counts from 0 and must not be
// negative.
const Value& LocalCall::at(int i) const {
  static const Value none;
  return i < static_cast<int>(arguments_.size()) ? arguments_[i] : none;
}

namespace {

const FieldInfo& needField(const ClassInfo& kind, std::string_view name) {
  if (const FieldInfo* field = kind.field(name)) return *field;
  throw std::invalid_argument(std::string(kind.fullName()) + " has no field \"" +
                              std::string(name) + "\"");
}

// The first name of "position.x"; `path` keeps the rest.
std::string_view firstName(std::string_view& path) {
  size_t dot = path.find('.');
  std::string_view name = path.substr(0, dot);
  // "materials.2.color" gives "materials" and leaves "2.color". After the last name the path is
  // empty, which ends the walk in follow().
  path = dot == std::string_view::npos ? std::string_view() : path.substr(dot + 1);
  return name;
}

size_t listIndex(const TypeInfo& type, void* list, std::string_view name) {
  auto index = parseInteger<uint32_t>(name);
  if (index && *index < type.list().size(list)) return *index;
  throw std::invalid_argument("there is no element \"" + std::string(name) + "\"");
}

// The name is converted to the map's key type first. Nothing is inserted, so a path can change an
// entry but not create one.
void* mapEntry(const TypeInfo& type, void* map, std::string_view name) {
  AnyPlace key(*type.key);
  fromValue(*type.key, key.get(), name);
  if (void* found = type.map().find(map, key.get())) return found;
  throw std::invalid_argument("there is no entry \"" + std::string(name) + "\"");
}

using Visit = std::function<void(const TypeInfo& type, void* place)>;

// Visits the place that a path leads to. Properties are visited as copies, which go back when
// `changes` is set.
void follow(const ClassInfo& kind, void* self, std::string_view path, bool changes,
            const Visit& visit);

void follow(const TypeInfo& type, void* place, std::string_view path, bool changes,
            const Visit& visit) {
  if (path.empty()) return visit(type, place);
  // A struct uses up no name here: the overload for classes takes the next one as its field.
  if (type.kind == TypeKind::Struct) return follow(type.described(), place, path, changes, visit);
  std::string_view name = firstName(path);
  if (type.kind == TypeKind::List) {
    void* element = type.list().at(place, listIndex(type, place, name));
    follow(*type.element, element, path, changes, visit);
  } else if (type.kind == TypeKind::Map) {
    follow(*type.element, mapEntry(type, place, name), path, changes, visit);
  } else {
    throw std::invalid_argument("there is no part \"" + std::string(name) + "\"");
  }
}

void follow(const ClassInfo& kind, void* self, std::string_view path, bool changes,
            const Visit& visit) {
  const FieldInfo& field = needField(kind, firstName(path));
  if (!field.isProperty()) {
    return follow(*field.type, field.address(self), path, changes, visit);
  }
  // Refused before the getter runs, also when only a part such as "position.x" is to change.
  if (changes && !field.set) throw std::invalid_argument(std::string(field.name) + " is read-only");
  AnyPlace whole(*field.type);
  // Changing "position.x" must read the whole position first, or the setter would get the other
  // parts wrong. Replacing all of it needs no getter.
  if (!changes || !path.empty()) {
    LocalCall call;
    (*field.get)(self, call);
    fromValue(*field.type, whole.get(), call.results().at(0));
  }
  follow(*field.type, whole.get(), path, changes, visit);
  // Runs after the visit, so if that throws, the setter isn't called. Nested properties are set
  // from the inside out.
  if (changes) {
    LocalCall call({toValue(*field.type, whole.get())});
    (*field.set)(self, call);
  }
}

}  // namespace

Value getField(Object& object, std::string_view path) {
  Value value;
  // The value is taken inside the visit, since the place may be a property's temporary copy that
  // ends with follow().
  follow(object.classInfo(), &object, path, false,
         [&](const TypeInfo& type, void* place) { value = toValue(type, place); });
  return value;
}

void setField(Object& object, std::string_view path, const Value& value) {
  follow(object.classInfo(), &object, path, true,
         [&](const TypeInfo& type, void* place) { fromValue(type, place, value); });
}

bool callMethod(Object& object, std::string_view name, const std::vector<Value>& arguments,
                Value* result) {
  // This is the first overload, own class first; the arguments have no say in the choice.
  const MethodInfo* method = object.classInfo().method(name);
  if (!method) return false;
  LocalCall call(arguments);
  (*method)(&object, call);
  // A method without results leaves `result` as it was.
  if (result && !call.results().empty()) *result = call.results().front();
  return true;
}

}  // namespace engine
