/*
 * Reads the described fields of an object tree into a map from path to value, and compares two
 * such maps. Reader walks the tree, readFields() goes through a class and its bases, and add()
 * splits vectors, structs and lists until single values are left, calling readFields() or itself
 * for what is nested. References are written as places in the tree, so two trees that are alike
 * give equal readings though their objects are different ones.
 */
#include "support/readings.h"

#include "engine/object/local_call.h"

using namespace engine;

namespace {

// Builds "2 Row/0 Icon" for the first child of the root's third child. The index tells siblings of
// one name apart. The place must be the root or below it, since the way up follows parent() until
// it gets there.
std::string way(const Transform& place, const Transform& root) {
  if (&place == &root) return "";
  const std::string above = way(*place.parent(), root);
  return above + (above.empty() ? "" : "/") + std::to_string(place.siblingIndex()) + " " +
         place.object().name();
}

struct Reader {
  const Transform& root;
  Search search;
  Readings readings;

  void readTree(const Transform& place) {
    // This leaves out everything below an inactive object too.
    if (search == Search::ActiveOnly && !place.object().isActive()) return;
    const std::string here = &place == &root ? "" : way(place, root) + ": ";
    readFields(here + "SceneObject", place.object().classInfo(), &place.object());
    std::map<std::string_view, int> counts;
    // A copy, because a getter that is called while reading might add or remove components.
    for (const Ref<Component>& component : std::vector(place.object().components())) {
      if (!component) continue;
      const ClassInfo& kind = component->classInfo();
      // The first of a kind has no number: two of kind Image are read as "Image" and "Image1".
      const int number = counts[kind.name()]++;
      readFields(here + std::string(kind.name()) + (number ? std::to_string(number) : ""), kind,
                 component.get());
    }
    for (int i = 0; i < place.childCount(); ++i) readTree(*place.child(i));
  }

  void readFields(const std::string& name, const ClassInfo& kind, void* self) {
    // Bases come first and under the same name, so a field that a derived class describes again
    // overwrites theirs.
    if (kind.base()) readFields(name, *kind.base(), self);
    for (const FieldInfo& field : kind.fields()) {
      // Without `id`, two objects can be alike whatever theirs are.
      if (field.isStatic || field.name == "id") continue;
      const std::string path = name + "." + std::string(field.name);
      try {
        if (field.isProperty()) {
          LocalCall call;
          (*field.get)(self, call);
          add(path, call.results().at(0));
        } else {
          add(path, toValue(*field.type, field.address(self)));
        }
      } catch (const std::exception& error) {
        // An error becomes a reading of its own: the other fields are still read, and a getter
        // that throws in both trees is no difference.
        readings[path] = std::string("throws: ") + error.what();
      }
    }
  }

  void addNumbers(const std::string& path, std::initializer_list<float> numbers) {
    int part = 0;
    // Colours get these letters as well, so red is found under ".x".
    for (float number : numbers) readings[path + "." + "xyzw"[part++]] = number;
  }

  void add(const std::string& path, const Value& value) {
    if (auto* v = value.as<Vec2>()) return addNumbers(path, {v->x, v->y});
    if (auto* v = value.as<Vec3>()) return addNumbers(path, {v->x, v->y, v->z});
    if (auto* v = value.as<Vec4>()) return addNumbers(path, {v->x, v->y, v->z, v->w});
    if (auto* v = value.as<Color>()) return addNumbers(path, {v->r, v->g, v->b, v->a});
    if (auto* v = value.as<Quat>()) {
      const Quat q = v->w < 0 ? -*v : *v;  // which are the same rotation
      return addNumbers(path, {q.x, q.y, q.z, q.w});
    }
    if (auto* held = value.as<StructValue>()) {
      // Getters run on a copy, so one that changes its struct leaves the held value alone.
      AnyPlace copy(*held->type);
      held->type->assign(copy.get(), held->value.get());
      return readFields(path, held->type->described(), copy.get());
    }
    if (value.kind() == ValueKind::List) {
      // The size is a reading too; without it an empty list would leave no trace.
      readings[path + ".size"] = static_cast<int64_t>(value.list().size());
      int number = 0;
      for (const Value& item : value.list()) add(path + "." + std::to_string(number++), item);
    } else if (value.kind() == ValueKind::Dict) {
      readings[path + ".size"] = static_cast<int64_t>(value.dict().size());
      for (auto& [key, item] : value.dict()) add(path + "." + key, item);
    } else if (value.kind() == ValueKind::Callable) {
      readings[path] = "a function";
    } else {
      readings[path] = value.kind() == ValueKind::Object ? textOf(value.object()) : value;
    }
  }

  Value textOf(Object* object) const {
    const SceneObject* target = sceneObjectOf(object);
    if (!target) return object ? object->toText() : "none";
    const Transform& place = target->transform();
    const bool isInside = place.isBelow(&root);
    return (isInside ? "here: " + way(place, root) : "outside: " + target->name()) + " (" +
           std::string(object->classInfo().name()) + ")";
  }
};

}  // namespace

bool areAlike(const Value& a, const Value& b) {
  if (!a.isNumber() || !b.isNumber()) return a == b;
  const double x = a.number(), y = b.number();
  // This also settles equal infinities, for which the remainder below would be no number.
  if (x == y || (std::isnan(x) && std::isnan(y))) return true;
  // 359.999 and 0 are 0.001 apart and so alike. That holds for all numbers, not just angles: 0 and
  // 360 are alike too.
  const double apart = std::abs(std::remainder(x - y, 360));  // a whole turn is none
  // The tolerance grows with the first number: about 0.002 near 0, and 0.012 at 100.
  return apart <= 0.002 + 1e-4 * std::abs(x);
}

Readings readAll(const SceneObject& root, Search search) {
  Reader reader{root.transform(), search, {}};
  reader.readTree(root.transform());
  return std::move(reader.readings);
}

std::vector<std::string> differences(const Readings& expected, const Readings& found) {
  std::vector<std::string> lines;
  auto note = [&](const std::string& path, const std::string& was, const std::string& is) {
    lines.push_back(path + " is " + is + ", not " + was);
  };
  // This pass finds what is missing or different, the second one what is there only in `found`, so
  // no path is noted twice.
  for (auto& [path, value] : expected) {
    const auto other = found.find(path);
    if (other == found.end())
      note(path, value.toText(), "missing");
    else if (!areAlike(value, other->second))
      note(path, value.toText(), other->second.toText());
  }
  for (auto& [path, value] : found) {
    if (!expected.contains(path)) note(path, "missing", value.toText());
  }
  return lines;
}
