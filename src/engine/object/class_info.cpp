#include "engine/object/class_info.h"

#include <set>

#include "engine/object/local_call.h"

namespace engine {

namespace classes {

namespace {
std::vector<ClassOf>& registered() {
  static std::vector<ClassOf> classes;
  return classes;
}
std::vector<const Enumeration*>& enumerations() {
  static std::vector<const Enumeration*> all;
  return all;
}
}  // namespace

bool add(ClassOf classOf) {
  registered().push_back(classOf);
  return true;
}

std::string_view keep(std::string text) {
  static std::set<std::string, std::less<>> texts;
  return *texts.insert(std::move(text)).first;
}

}  // namespace classes

Enumeration::Enumeration(const char* fullName, std::initializer_list<Constant> constants)
    : fullName_(fullName) {
  for (auto& constant : constants) {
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

std::string_view Enumeration::name(int64_t number) const {
  for (auto& [name, known] : values_) {
    if (known == number) return name;
  }
  return "";
}

const std::vector<const Enumeration*>& Enumeration::all() { return classes::enumerations(); }

// --- ClassInfo ---

void ClassInfo::finish() {
  if (base_) {
    ancestors_ = base_->ancestors_;
    if (!reset_) reset_ = nullptr;
  }
  depth_ = ancestors_.size();
  ancestors_.push_back(this);
  for (auto& method : methods_) methodsByName_.emplace(method.name, &method);
  for (auto& field : fields_) fieldsByName_.emplace(field.name, &field);
}

bool ClassInfo::hasInterface(const ClassInfo& kind) const {
  for (auto* level = this; level; level = level->base_) {
    for (auto* interface : level->interfaces_) {
      if (interface == &kind || interface->isA(kind)) return true;
    }
  }
  return false;
}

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
    if (!level->methodsByName_.count(name)) continue;
    for (auto& method : level->methods_) {
      if (method.name == name) found.push_back(&method);
    }
  }
  return found;
}

Ref<Object> ClassInfo::make() const {
  if (!make_) throw std::runtime_error("can't make a new " + std::string(fullName_));
  return make_();
}

const std::vector<const ClassInfo*>& ClassInfo::all() {
  static std::vector<const ClassInfo*> all;
  // Descriptions may bring further classes, so this walks by index.
  for (size_t i = all.size(); i < classes::registered().size(); ++i) {
    all.push_back(&classes::registered()[i]());
  }
  return all;
}

const ClassInfo* ClassInfo::tryFind(std::string_view name) {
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

void ClassInfo::resetAll() {
  for (const ClassInfo* info : all()) {
    if (info->reset_) info->reset_();
  }
}

// --- By name ---

std::string_view LocalCall::text(int i) { return at(i).text(); }

Object* LocalCall::object(int i, const ClassInfo& kind) {
  Object* object = at(i).object();
  if (object && !object->isA(kind)) {
    throw WrongValue("expected " + std::string(kind.name()) + ", got " + object->toText());
  }
  return object;
}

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
  path = dot == std::string_view::npos ? std::string_view() : path.substr(dot + 1);
  return name;
}

Value readField(const FieldInfo& field, void* self) {
  if (!field.isProperty()) return toValue(*field.type, field.address(self));
  LocalCall call;
  (*field.get)(self, call);
  return call.results().at(0);
}

void writeField(const FieldInfo& field, void* self, const Value& value) {
  if (!field.isProperty()) return fromValue(*field.type, field.address(self), value);
  if (!field.set) throw std::invalid_argument(std::string(field.name) + " is read-only");
  LocalCall call({value});
  (*field.set)(self, call);
}

Value read(const ClassInfo& kind, void* self, std::string_view path) {
  const FieldInfo& field = needField(kind, firstName(path));
  if (path.empty()) return readField(field, self);
  if (field.type->kind != TypeKind::Struct) needField(kind, path);
  AnyPlace whole(*field.type);
  fromValue(*field.type, whole.get(), readField(field, self));
  return read(field.type->described(), whole.get(), path);
}

void write(const ClassInfo& kind, void* self, std::string_view path, const Value& value) {
  const FieldInfo& field = needField(kind, firstName(path));
  if (path.empty()) return writeField(field, self, value);
  if (field.type->kind != TypeKind::Struct) needField(kind, path);
  if (!field.isProperty()) {
    return write(field.type->described(), field.address(self), path, value);
  }
  AnyPlace whole(*field.type);
  fromValue(*field.type, whole.get(), readField(field, self));
  write(field.type->described(), whole.get(), path, value);
  writeField(field, self, toValue(*field.type, whole.get()));
}

}  // namespace

Value getField(Object& object, std::string_view path) {
  return read(object.classInfo(), &object, path);
}

void setField(Object& object, std::string_view path, const Value& value) {
  write(object.classInfo(), &object, path, value);
}

bool callMethod(Object& object, std::string_view name, const std::vector<Value>& arguments,
                Value* result) {
  const MethodInfo* method = object.classInfo().method(name);
  if (!method) return false;
  LocalCall call(arguments);
  (*method)(&object, call);
  if (result && !call.results().empty()) *result = call.results().front();
  return true;
}

}  // namespace engine
