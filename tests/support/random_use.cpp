/*
 * Picks random operations out of the class descriptions, tries them, and keeps those that leave
 * the object's tree as it was. The constructor does the trying on objects of its own and stores
 * the number that decides each operation. on() makes an Operation from each number again, so
 * nothing about targets or arguments has to be stored. This works because the choice depends on
 * nothing but the number, the words and the parts of the object.
 */
#include "support/random_use.h"

#include "engine/base/log.h"
#include "engine/object/local_call.h"
#include "support/readings.h"

using namespace engine;

namespace {

using Parts = std::vector<Ref<Object>>;

template <class List>
auto& pick(Random& random, List& list) {
  // The upper bound is left out, so the size reaches the last item and no further. The list must
  // not be empty.
  return list[random.rangeInt(0, static_cast<int>(std::size(list)))];
}

// Objects and their components.
Parts partsOf(const SceneObject& root) {
  Parts parts;
  // The order matters: pick() goes by position, so the same number finds the matching part in
  // another object that is alike.
  for (Transform* place : root.getAllBelow<Transform>(Search::InactiveToo)) {
    parts.emplace_back(&place->object());
    for (auto& component : place->object().components()) parts.emplace_back(component.get());
  }
  return parts;
}

// Which parts it has, and where.
struct Shape {
  explicit Shape(const SceneObject& root) : parts(partsOf(root)) {
    for (auto& part : parts) {
      auto* place = cast<Transform>(part.get());
      // Parents stand in the order of the parts, so a part that only moved to another parent makes
      // two shapes differ as well.
      if (place) parents.emplace_back(place->parent());
      // A part that is about to be destroyed can still be found in the tree. It makes the shape
      // differ from the whole one of before.
      isWhole &= !isDoomed(part);
    }
  }
  bool operator==(const Shape&) const = default;
  Parts parts;
  std::vector<Ref<Transform>> parents;
  bool isWhole = true;
};

// Functions that take an object first.
const std::vector<std::pair<const ClassInfo*, const MethodInfo*>>& functions() {
  // Gathered at the first call and kept for all later ones.
  static const auto all = [] {
    std::vector<std::pair<const ClassInfo*, const MethodInfo*>> found;
    for (const ClassInfo* kind : ClassInfo::all()) {
      for (const MethodInfo& method : kind->methods()) {
        // The first parameter has to take something in, as useFunction() puts the target there.
        if (!method.isStatic || method.parameterCount == 0 || !method.parameters[0].in) continue;
        if (method.parameters[0].type().kind == TypeKind::Object) found.emplace_back(kind, &method);
      }
    }
    return found;
  }();
  return all;
}

// One operation, as its number decides.
class Operation {
 public:
  Operation(const SceneObject& root, const std::vector<std::string>& words, uint64_t number,
            int variant = 0)
      : choice_(number), random_(number + variant), words_(words), parts_(partsOf(root)) {}

  // Answers what it has done.
  std::string run() {
    const Ref<Object> target = pick(choice_, parts_);
    // 0 or 1, so members and functions get equal shares.
    return choice_.rangeInt(0, 2) ? useMember(*target) : useFunction(*target);
  }

 private:
  std::string useMember(Object& target) {
    std::vector<const FieldInfo*> fields;
    std::vector<const MethodInfo*> methods;
    // From the object's own class up through its bases, so inherited members take part.
    for (auto* level = &target.classInfo(); level; level = level->base()) {
      for (const FieldInfo& field : level->fields()) {
        // A property can be written if it has a setter, a plain field if it is stored.
        const bool isWritten = field.isProperty() ? field.set != nullptr : field.isStored;
        if (isWritten && !field.isStatic) fields.push_back(&field);
      }
      for (const MethodInfo& method : level->methods()) {
        if (!method.isStatic) methods.push_back(&method);
      }
    }
    const std::string owner = target.toText();
    // One number covers both lists: with 3 fields and 2 methods, 0 to 2 are fields and 4 is the
    // second method.
    const size_t i = choice_.rangeInt(0, static_cast<int>(fields.size() + methods.size()));
    if (i >= fields.size()) {
      const MethodInfo& method = *methods[i - fields.size()];
      return owner + ":" + call(method, &target, argumentsOf(method));
    }
    const FieldInfo& field = *fields[i];
    const bool isReference = !field.isProperty() && field.type->kind == TypeKind::Object;
    // An empty reference isn't filled. The throw makes the constructor count this try as refused.
    if (isReference && !field.type->object().get(field.address(&target))) {
      throw WrongValue("what is left open is for the part itself to find");
    }
    const Value value = random(*field.type);
    setField(target, field.name, value);
    return owner + "." + std::string(field.name) + " = " + value.toText();
  }

  std::string useFunction(Object& target) {
    std::vector<std::pair<const ClassInfo*, const MethodInfo*>> fitting;
    for (auto& function : functions()) {
      const ClassInfo& wanted = function.second->parameters[0].type().described();
      if (target.isA(wanted)) fitting.push_back(function);
    }
    auto& [kind, function] = pick(choice_, fitting);
    std::vector<Value> arguments = argumentsOf(*function);
    // The target takes the place of the random first argument. Index 0 is right because
    // functions() admits only those whose first parameter goes in.
    arguments[0] = &target;
    return std::string(kind->name()) + "." + call(*function, nullptr, arguments);
  }

  std::string call(const MethodInfo& method, Object* self, const std::vector<Value>& arguments) {
    std::string text = std::string(method.name) + "(";
    for (const Value& value : arguments) {
      text += (text.back() == '(' ? "" : ", ") + (value.isNone() ? "nil" : value.toText());
    }
    LocalCall call(arguments);
    method(self, call);
    return text + ")";
  }

  std::vector<Value> argumentsOf(const MethodInfo& method) {
    std::vector<Value> arguments;
    for (int i = 0; i < method.parameterCount; ++i) {
      // Parameters that only carry results out get no argument, so there may be fewer arguments
      // than parameters.
      if (method.parameters[i].in) arguments.push_back(random(method.parameters[i].type()));
    }
    return arguments;
  }

  // Throws for what can't be made.
  Value random(const TypeInfo& type) {
    // 1 is there twice, so it comes up in two of eight cases.
    static const float numbers[] = {0, 0.25f, 0.5f, 1, 1, 2, 45, -3};
    switch (type.kind) {
      case TypeKind::Bool:
        return random_.rangeInt(0, 2) == 1;
      case TypeKind::Integer:
        return random_.rangeInt(0, 4);
      case TypeKind::Float:
      case TypeKind::Double:
        return pick(random_, numbers);
      case TypeKind::Text:
        return pick(random_, words_);
      case TypeKind::Value:
        return random_.rangeInt(0, 2) ? Value(pick(random_, words_)) : random_.rangeInt(0, 4);
      case TypeKind::Enum:
        return type.names ? pick(random_, type.names->values()).second : int64_t{0};
      case TypeKind::Optional:
        // 0 comes up once in four times, and then the optional stays empty.
        return random_.rangeInt(0, 4) ? random(*type.element) : Value();
      case TypeKind::List: {
        Value::List list;
        for (int i = random_.rangeInt(0, 3); i > 0; --i) list.push_back(random(*type.element));
        return list;
      }
      case TypeKind::Object: {
        Parts fitting;
        // Objects come from the tree itself; if no part fits, the argument is empty.
        for (auto& part : parts_) {
          if (part->isA(type.described())) fitting.push_back(part);
        }
        return fitting.empty() ? Value() : Value(pick(random_, fitting));
      }
      case TypeKind::Struct: {
        // Four random numbers would hardly make a rotation, so it is built from angles.
        if (&type == &typeOf<Quat>()) return fromEuler({pick(random_, numbers), 0, 45});
        AnyPlace place(type);
        for (auto* level = &type.described(); level; level = level->base()) {
          for (const FieldInfo& field : level->fields()) {
            // Only stored fields of the value have a place in it that can be filled.
            if (field.isStatic || field.isProperty()) continue;
            fromValue(*field.type, field.address(place.get()), random(*field.type));
          }
        }
        return toValue(type, place.get());
      }
      case TypeKind::Function:
      case TypeKind::Dict:
      case TypeKind::Map:
        return {};
      default:
        throw WrongValue("nobody knows an ordinary " + nameOf(type));
    }
  }

  Random choice_, random_;  // of what is done, and with which arguments
  const std::vector<std::string>& words_;
  const Parts parts_;
};

// Hears of what is refused.
class Refusals : public LogHandler {
 public:
  ~Refusals() override { log::setHandler(next_); }
  // Nothing is handed on to next_, so errors from the tries don't reach a CapturedLog and fail the
  // test.
  void line(const LogLine& line) override {
    any |= line.kind != LogKind::Log && line.kind != LogKind::Warning;
  }
  bool any = false;

 private:
  LogHandler* next_ = log::setHandler(this);
};

}  // namespace

RandomUse::RandomUse(uint64_t seed, int count, Maker make, Step step)
    : step_(std::move(step)), text_("Seed " + std::to_string(seed) + ":") {
  Random random(seed);
  Refusals refusals;
  Ref<SceneObject> tried = make();
  for (auto& [path, value] : readAll(*tried)) {
    // A reading that begins with "here: " names a part of this very tree. From others the kind is
    // cut off: "Gold (Material)" leaves "Gold".
    const std::string& text = value.text();
    if (!text.starts_with("here: ")) words_.push_back(text.substr(0, text.find(" (")));
  }
  // std::ranges::unique drops only neighbours that are equal, so sorting comes first.
  std::ranges::sort(words_);
  words_.erase(std::ranges::unique(words_).begin(), words_.end());

  // At most 100 tries for each operation wanted: 500 for 5. After that there may be fewer
  // operations than asked for.
  for (int tries = 0; std::ssize(operations_) < count && tries < 100 * count; ++tries) {
    const uint64_t number = random.next();
    const Shape before(*tried);
    refusals.any = false;
    std::string done;
    try {
      done = Operation(*tried, words_, number).run();
      step_();
    } catch (const std::exception&) {
      refusals.any = true;
    }
    // The operation may have destroyed the object, so `tried` is checked before its shape is
    // taken.
    if (!refusals.any && tried && Shape(*tried) == before) {
      operations_.push_back(number);
      text_ += "\n  " + done;
      continue;
    }
    // A refused try may have changed something before it failed. A new object goes through the
    // operations kept so far, so the next try meets the state that it will meet in on().
    destroy(tried);
    tried = make();
    on(*tried);
  }
  destroy(tried);
}

void RandomUse::on(SceneObject& object, int variant) const {
  const Ref<SceneObject> used = &object;
  for (uint64_t number : operations_) {
    // Checked each time, as an operation or a step may have destroyed the object.
    if (!used) return;
    try {
      Operation(*used, words_, number, variant).run();
    } catch (const std::exception&) {  // other arguments may be wrong ones
    }
    // It runs after an operation that threw too, so objects that are alike get the same number of
    // steps.
    step_();
  }
}
