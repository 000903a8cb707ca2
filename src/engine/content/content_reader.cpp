/*
 * Turns JSON into objects, their fields and the links between assets. Trees take two passes:
 * beginTree and makeNextObject create the objects and queue the fields of their components, then
 * fillNextComponent reads those fields, so a reference inside a tree finds its object wherever
 * that stands. References to assets are resolved at once and also put into the caller's list of
 * links, from which they can be filled again when other bundles open or close. Unknown keys and
 * component types are logged and skipped, while a reference that can't be read throws.
 */
#include "engine/content/content_reader.h"

#include <ranges>

#include "engine/base/log.h"
#include "engine/content/bundle.h"
#include "engine/object/asset.h"

namespace engine {

namespace {

void place(Transform& transform, const Json& json) {
  auto read = [&]<class T>(const char* key, auto&& set) {
    if (auto found = json.find(key); found != json.end()) set(fromJson<T>(*found));
  };
  read.operator()<Vec3>("position", [&](Vec3 v) { transform.setLocalPosition(v); });
  read.operator()<Vec3>("rotation", [&](Vec3 v) { transform.setLocalEuler(v); });
  read.operator()<Vec3>("scale", [&](Vec3 v) { transform.setLocalScale(v); });

  auto set = [&](void (RectTransform::*setter)(Vec2)) {
    // The setter is captured by value, since the parameter is gone by the time the inner function
    // runs.
    return [&, setter](Vec2 v) {
      // True only for the first of these keys that is present. The zero is set before the setter
      // runs, and "anchoredPosition" is read last, so a given value still wins over it.
      bool isNew = !transform.rect();
      RectTransform& rect = transform.makeRect();
      // It stands at its anchors unless it says otherwise.
      if (isNew && !json.contains("position")) rect.setAnchoredPosition(Vec2(0));
      (rect.*setter)(v);
    };
  };
  read.operator()<Vec2>("anchorMin", set(&RectTransform::setAnchorMin));
  read.operator()<Vec2>("anchorMax", set(&RectTransform::setAnchorMax));
  read.operator()<Vec2>("pivot", set(&RectTransform::setPivot));
  read.operator()<Vec2>("sizeDelta", set(&RectTransform::setSizeDelta));
  read.operator()<Vec2>("anchoredPosition", set(&RectTransform::setAnchoredPosition));
}

// A key that describe or place reads has to be listed here too, or refuseOthers logs it as
// unknown.
constexpr std::string_view kObjectKeys[] = {"name",      "id",         "active",  "layer",
                                            "transform", "components", "children"};
constexpr std::string_view kTransformKeys[] = {"position",  "rotation",        "scale",
                                               "anchorMin", "anchorMax",       "pivot",
                                               "sizeDelta", "anchoredPosition"};

}  // namespace

Object* AssetLink::target() const {
  // A component isn't an asset by itself: the name is that of a template, and the component is
  // taken from it.
  if (kind->isA(classOf<Component>())) {
    auto* tree = findAsset<SceneObject>(asset);
    return tree ? tree->get(*kind) : nullptr;
  }
  // Assets are packed under the general kind: a field for 2-D textures takes a texture.
  for (auto* level = kind; level; level = level->base()) {
    if (Object* found = findAsset(asset, *level)) return found;
  }
  return nullptr;
}

void AssetLink::fill() const {
  // A field that holds something is left alone, so filling the same link repeatedly does no harm.
  if (!owner || !getField(*owner, path).isNone()) return;
  if (Object* found = target()) setField(*owner, path, found);
}

void eachReference(const Json& json, const std::function<void(const Json& reference)>& visit) {
  if (!json.is_structured()) return;
  if (json.is_object()) {
    auto asset = json.find("asset");
    if (asset != json.end() && asset->is_string()) visit(json);
  }
  // Goes on below a reference as well, since its other members may hold further ones.
  for (auto& part : json) eachReference(part, visit);
}

void ContentReader::readInto(Object& object, const Json& json) {
  // Set before reading, because reference() copies the owner into each link that it keeps.
  owner_ = &object;
  readFields(object.classInfo(), &object, json);
  fillPartLinks();
}

// --- Parts ---

void ContentReader::makePart(const TypeInfo& type, void* ref, const Json& json) {
  const std::string kindName = jsonGet<std::string>(json, "type");
  const ClassInfo* kind = ClassInfo::tryFind(kindName);
  if (!kind || !kind->isA(type.described()) || !kind->canMake()) {
    throw JsonError("there is no " + std::string(type.described().name()) + " \"" + kindName +
                    "\"");
  }
  Ref<Object> part = kind->make();
  part->setName(json.value("name", ""));
  // The part is in its field and in the list before its own fields are read. Outer parts therefore
  // precede inner ones, which the reversed walk in fillPartLinks relies on.
  type.object().set(ref, part);
  parts_->made.push_back({part->name(), part});

  Json fields = json;
  fields.erase("type");
  fields.erase("name");
  // A reader of its own keeps this one's owner and path as they are, while the shared parts let
  // names be found across the whole object. It calls readFields rather than readInto, which would
  // link and clear the parts too early.
  ContentReader reader(source_, links_);
  reader.parts_ = parts_;
  reader.owner_ = part;
  reader.readFields(*kind, part, fields);
}

void ContentReader::fillPartLinks() {
  for (auto& link : parts_->links) {
    // Of several parts with the same name, the first one read is taken.
    auto found = std::ranges::find(parts_->made, link.part, &Part::name);
    if (found == parts_->made.end())
      error("there is no part \"" + link.part + "\"");
    else
      setField(*link.owner, link.path, found->object);
  }
  // The inner ones first.
  for (auto& part : std::views::reverse(parts_->made)) {
    if (auto* asset = cast<Asset>(part.object)) asset->onLoaded();
  }
  *parts_ = {};
}

// --- Trees ---

Ref<SceneObject> ContentReader::makeTree(const Json& json) {
  // The components stay unfilled until fillTrees, so a scene can make all its trees first and let
  // them refer to each other.
  auto tree = beginTree(json);
  while (makeNextObject()) {
  }
  return tree;
}

Ref<SceneObject> ContentReader::beginTree(const Json& json) {
  auto tree = SceneObject::createTemplate(json.value("name", ""));
  // Kept for inner(), which looks up paths from the roots.
  roots_.push_back(tree);
  describe(*tree, json);
  return tree;
}

bool ContentReader::makeNextObject() {
  if (coming_.empty()) return false;
  // Copied and removed first, since describe appends to the same list. The JSON is only pointed
  // to, so it has to stay alive and unchanged until this answers false.
  auto [parent, json] = coming_.back();
  coming_.pop_back();
  describe(*SceneObject::create(json->value("name", ""), &parent->transform()), *json);
  return true;
}

void ContentReader::describe(SceneObject& object, const Json& json) {
  refuseOthers(classOf<SceneObject>(), kObjectKeys, json);
  if (auto id = json.find("id"); id != json.end()) {
    ids_.emplace_back(fromJson<std::string>(*id), &object);
  }
  object.setActive(json.value("active", true));
  if (auto layer = json.find("layer"); layer != json.end()) {
    object.setLayer(layer->is_string() ? layerNumber(layer->get<std::string>())
                                       : fromJson<int>(*layer));
  }
  if (auto transform = json.find("transform"); transform != json.end()) {
    refuseOthers(classOf<Transform>(), kTransformKeys, *transform);
    place(object.transform(), *transform);
  }
  if (auto components = json.find("components"); components != json.end()) {
    addComponents(object, *components);
  }
  if (auto children = json.find("children"); children != json.end()) {
    const size_t first = coming_.size();
    for (auto& child : *children) coming_.emplace_back(&object, &child);
    // The list is taken from its end, so reversing gives document order. With children A and B,
    // where A has A1, it holds B, A; taking A leaves B, A1; then A1 comes before B.
    std::reverse(coming_.begin() + first, coming_.end());
  }
}

void ContentReader::addComponents(SceneObject& object, const Json& json) {
  // Those that came along with others are still free to be described.
  std::vector<Component*> described;
  // A copy, so that "type" and "enabled" can be erased and the rest moved into the queue without
  // touching the document.
  for (Json fields : json) {
    std::string type = jsonGet<std::string>(fields, "type");
    const ClassInfo* kind = ClassInfo::tryFind(type);
    if (!kind || !kind->isA(classOf<Component>())) {
      error("there is no component \"" + type + "\"");
      continue;
    }
    Component* component = nullptr;
    for (Component* there : object.getAll(*kind)) {
      // A second entry of the same type finds the first one's component taken and adds another.
      bool isFree = std::find(described.begin(), described.end(), there) == described.end();
      if (isFree && &there->classInfo() == kind) component = there;
    }
    if (!component) component = object.add(*kind);
    if (!component) continue;
    described.push_back(component);
    component->setEnabled(fields.value("enabled", true));
    fields.erase("type");
    fields.erase("enabled");
    components_.emplace_back(component, std::move(fields));
  }
}

void ContentReader::fillTrees() {
  while (fillNextComponent()) {
  }
}

bool ContentReader::fillNextComponent() {
  if (filled_ == components_.size()) return false;
  // Counted before reading, so an entry has its turn once even if reading it throws.
  auto& [component, fields] = components_[filled_++];
  readInto(*component, fields);
  return true;
}

SceneObject* ContentReader::inner(const std::string& name) const {
  // Ids go before paths, and the first object with a given id wins.
  for (auto& [id, object] : ids_) {
    if (id == name) return object;
  }
  for (auto& root : roots_) {
    if (Transform* found = root->transform().find(name)) return &found->object();
    if (!name.starts_with(root->name())) continue;
    // A scene has several roots: there the path begins with the name of one.
    std::string below = name.substr(root->name().size());
    if (below.empty()) return root;
    if (!below.starts_with('/')) continue;
    if (Transform* found = root->transform().find(below.substr(1))) return &found->object();
  }
  return nullptr;
}

// --- References and mistakes ---

void ContentReader::reference(const TypeInfo& type, void* ref, const Json& json) {
  // The key that is present decides: "type" describes a new part in place, "part" names one of the
  // same object, "object" one in the trees, and otherwise "asset" is required.
  if (json.contains("type")) return makePart(type, ref, json);
  if (auto part = json.find("part"); part != json.end()) {
    // The part may be read later than this.
    parts_->links.push_back({owner_, path(), fromJson<std::string>(*part)});
    return;
  }
  const ClassInfo* kind = &type.described();
  if (auto inside = json.find("object"); inside != json.end()) {
    SceneObject* object = inner(fromJson<std::string>(*inside));
    if (!object) throw JsonError("there is no object " + jsonText(*inside));
    bool isComponent = kind->isA(classOf<Component>());
    // A field for a component takes that component of the object, any other field the object
    // itself.
    return type.object().set(ref, isComponent ? object->get(*kind) : static_cast<Object*>(object));
  }
  // Replaces the field's own class in the search, for fields whose class is too general to find
  // the asset by.
  if (auto named = json.find("kind"); named != json.end()) {
    kind = ClassInfo::tryFind(fromJson<std::string>(*named));
    if (!kind) throw JsonError("there is no kind " + jsonText(*named));
  }
  AssetLink link{owner_, path(), jsonGet<std::string>(json, "asset"), kind};
  type.object().set(ref, link.target());
  // Kept even when the target was found; Bundle::keepLinks sorts out those that its own bundle
  // gives.
  links_.push_back(std::move(link));
}

void ContentReader::refuseOthers(const ClassInfo& kind, std::span<const std::string_view> known,
                                 const Json& json) {
  for (auto& [key, value] : json.items()) {
    // Only logged: the remaining keys are still read.
    if (std::ranges::find(known, key) == known.end()) unknownField(kind, key);
  }
}

void ContentReader::unknownField(const ClassInfo& kind, std::string_view name) {
  error(std::string(kind.fullName()) + " has no field \"" + std::string(name) + "\"");
}

void ContentReader::wrongField(const ClassInfo& kind, const FieldInfo& field,
                               const JsonError& error) {
  // The parameter hides the method of the same name, hence "this->".
  this->error(std::string(kind.fullName()) + "." + std::string(field.name) + ": " + error.what());
}

void ContentReader::error(const std::string& text) const { log::error(source_ + ": " + text); }

}  // namespace engine
