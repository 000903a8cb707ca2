/*
 * Copies the fields of one object to another of the same class, following a plan that is made once
 * per class. The plan sorts the fields by what they need: joined runs of plain bytes, simple
 * assignment, assignment with references redirected, or a getter and setter. References go through
 * the caller's Fellow function, which names the counterpart of each object. copy() carries
 * everything over, while restore() serves a target already in use and leaves alone what needn't
 * change.
 */
#include "engine/scene/copy_plan.h"

#include "engine/object/asset.h"
#include "engine/object/local_call.h"

namespace engine {

namespace {

// Whether a value can refer to parts of a scene object. `outer` holds the types around it: a struct
// may contain lists of itself.
bool hasLinks(const TypeInfo& type, std::vector<const TypeInfo*>& outer) {
  switch (type.kind) {
    // These can hold anything, so they count as having links without a look at the content.
    case TypeKind::Value:
    case TypeKind::Dict:
      return true;
    case TypeKind::Object:
      // References to assets are assigned as they are and never passed to the fellow function.
      return !type.described().isA(classOf<Asset>());
    case TypeKind::Optional:
    case TypeKind::List:
    case TypeKind::Map:
      return hasLinks(*type.element, outer);
    case TypeKind::Struct: {
      // The type is already being searched further out, so this level can add nothing; without the
      // test, a struct with a list of itself would recurse for ever.
      if (std::find(outer.begin(), outer.end(), &type) != outer.end()) return false;
      outer.push_back(&type);
      bool found = false;
      for (auto* level = &type.described(); level && !found; level = level->base()) {
        for (auto& field : level->fields()) {
          if (!field.isStatic && !field.isProperty()) found |= hasLinks(*field.type, outer);
        }
      }
      outer.pop_back();
      return found;
    }
    default:
      return false;
  }
}

// Makes the references inside a copied value point to the fellows.
void relink(const TypeInfo& type, void* place, const CopyPlan::Fellow& fellow);

void relink(Value& value, const CopyPlan::Fellow& fellow) {
  if (value.object()) {
    value = fellow(value.object());
  } else if (auto* list = value.as<Value::List>()) {
    for (Value& item : *list) relink(item, fellow);
  } else if (auto* dict = value.as<Dict>()) {
    relink(typeOf<Dict>(), dict, fellow);
  } else if (auto* held = value.as<StructValue>()) {
    // The held struct is only read: a copy is relinked and then wrapped as a new value.
    AnyPlace copy(*held->type);
    held->type->assign(copy.get(), held->value.get());
    relink(*held->type, copy.get(), fellow);
    value = toValue(*held->type, copy.get());
  }
}

void relink(const TypeInfo& type, void* place, const CopyPlan::Fellow& fellow) {
  switch (type.kind) {
    case TypeKind::Value:
      return relink(*static_cast<Value*>(place), fellow);
    case TypeKind::Dict: {
      auto& dict = *static_cast<Dict*>(place);
      // Only the values are relinked. Changing them in place doesn't disturb the dict's keys.
      for (auto& [key, value] : dict) relink(const_cast<Value&>(value), fellow);
      return;
    }
    case TypeKind::Object: {
      Object* object = type.object().get(place);
      // No reference stays none, and the fellow function is never asked about null.
      if (object) type.object().set(place, fellow(object));
      return;
    }
    case TypeKind::Optional:
      if (void* held = type.optional().get(place)) relink(*type.element, held, fellow);
      return;
    case TypeKind::List:
      for (size_t i = 0, n = type.list().size(place); i < n; ++i) {
        relink(*type.element, type.list().at(place, i), fellow);
      }
      return;
    case TypeKind::Map: {
      // each() takes a plain function, which can't capture, so what it needs travels through the
      // context pointer.
      struct Walk {
        const TypeInfo& element;
        const CopyPlan::Fellow& fellow;
      } walk{*type.element, fellow};
      type.map().each(place, &walk, [](void* context, const void*, void* value) {
        auto& walk = *static_cast<Walk*>(context);
        relink(walk.element, value, walk.fellow);
      });
      return;
    }
    case TypeKind::Struct:
      for (auto* level = &type.described(); level; level = level->base()) {
        for (auto& field : level->fields()) {
          // Properties have no place in memory that could be relinked; the plan handles them
          // through their setters.
          if (!field.isStatic && !field.isProperty()) {
            relink(*field.type, field.address(place), fellow);
          }
        }
      }
      return;
    default:
      return;
  }
}

}  // namespace

const CopyPlan& CopyPlan::of(const ClassInfo& kind) {
  static std::unordered_map<const ClassInfo*, std::unique_ptr<const CopyPlan>> plans;
  // The map may move its entries as it grows, but each plan lies in memory of its own, so
  // references handed out stay valid.
  auto& plan = plans[&kind];
  if (!plan) plan.reset(new CopyPlan(kind));
  return *plan;
}

CopyPlan::CopyPlan(const ClassInfo& kind) {
  for (auto* level = &kind; level; level = level->base()) {
    for (auto& field : level->fields()) {
      std::vector<const TypeInfo*> outer;
      // A property without a setter can't be written. Properties are sorted out before plain
      // types, as a plain value behind a setter must still go through it.
      const bool isFixed = field.isStatic || (field.isProperty() && !field.set);
      if (isFixed || !field.isStored || field.type->kind == TypeKind::Function)
        continue;
      else if (field.isProperty())
        properties_.push_back(&field);
      else if (field.type->isPlain)
        bytes_.push_back({field.offset, field.type->size});
      else if (hasLinks(*field.type, outer))
        linked_.push_back(&field);
      else
        assigned_.push_back(&field);
    }
  }
  // Fields were gathered from the class up to its bases, so they are sorted before neighbours can
  // be joined.
  std::sort(bytes_.begin(), bytes_.end(),
            [](const Bytes& a, const Bytes& b) { return a.offset < b.offset; });
  std::vector<Bytes> joined;
  for (const Bytes& piece : bytes_) {
    // Only pieces that touch are joined: 4 bytes at 16, 4 at 20 and 8 at 24 become 16 at 16. A gap
    // ends the run, since it may hold a field that needs more than its bytes copied.
    if (!joined.empty() && joined.back().offset + ptrdiff_t(joined.back().size) == piece.offset)
      joined.back().size += piece.size;
    else
      joined.push_back(piece);
  }
  bytes_ = std::move(joined);
}

void CopyPlan::copyFields(void* to, const void* from, const Fellow& fellow, bool isUsed) const {
  // Addresses are only given for pointers that aren't const; the source is just read.
  void* source = const_cast<void*>(from);
  for (const Bytes& piece : bytes_) {
    std::memcpy(static_cast<std::byte*>(to) + piece.offset,
                static_cast<const std::byte*>(from) + piece.offset, piece.size);
  }
  for (const FieldInfo* field : assigned_) {
    field->type->assign(field->address(to), field->address(source));
  }
  for (const FieldInfo* field : linked_) {
    // What the source leaves open, the copy has found for itself when it was created.
    const bool isObject = field->type->kind == TypeKind::Object;
    // Holds for restore() alone and for single references: copy() takes over the none, and an
    // empty list is still assigned.
    if (isUsed && isObject && !field->type->object().get(field->address(source))) continue;
    void* place = field->address(to);
    // Right after this the target refers to the source's parts; relinking then corrects it in
    // place, without touching the source.
    field->type->assign(place, field->address(source));
    relink(*field->type, place, fellow);
  }
}

namespace {

Value read(const FieldInfo& property, void* self) {
  LocalCall call;
  (*property.get)(self, call);
  return call.results().at(0);
}

void write(const FieldInfo& property, void* self, const Value& value) {
  LocalCall call({value});
  (*property.set)(self, call);
}

}  // namespace

// The fields go first, so that a setter finds them filled in.
void CopyPlan::copy(void* to, const void* from, const Fellow& fellow) const {
  copyFields(to, from, fellow, false);
  for (const FieldInfo* property : properties_) {
    Value value = read(*property, const_cast<void*>(from));
    relink(value, fellow);
    write(*property, to, value);
  }
}

void CopyPlan::restore(void* to, const void* from, const Fellow& fellow) const {
  copyFields(to, from, fellow, true);
  for (const FieldInfo* property : properties_) {
    Value value = read(*property, const_cast<void*>(from));
    relink(value, fellow);
    // Setters can have effects beyond the value, as Component::setEnabled does, so equal values
    // aren't written. Comparing comes after relinking, or a reference to the source's own part
    // would look different from its counterpart.
    if (!(read(*property, to) == value)) write(*property, to, value);
  }
}

}  // namespace engine
