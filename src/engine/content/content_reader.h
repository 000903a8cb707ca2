// Reads assets and templates from JSON. A template is
//   {"name": "Card", "active": true, "layer": "Default",
//    "transform": {"position": [0, 1, 0], "rotation": [0, 90, 0], "scale": [1, 1, 1]},
//    "components": [{"type": "Full.Name", "enabled": true, and the fields by their names}],
//    "children": [further objects]}
// An object without a layer is on that of its parent.
// A reference is {"asset": "Assets/Card/Front.png"} to another asset, and {"object": "Body/Arm"}
// inside the tree, by the path from its root or by the "id" that the object carries. The field's
// type tells which kind or component is meant; "kind" beside "asset" names another one.
// An object that belongs to one field alone stands there itself, as {"type": "Full.Name", "name":
// "Intro", and its fields}; others in the same asset refer to it as {"part": "Intro"}.
#pragma once

#include <functional>
#include <span>

#include "engine/object/described_json.h"
#include "engine/scene/scene_object.h"

namespace engine {

// A reference from one asset to another.
struct AssetLink {
  Ref<Object> owner;
  std::string path;  // of the field, as getField takes it
  std::string asset;
  const ClassInfo* kind;

  // Looks for the asset in the open bundles. For a component, the one on the template of that name.
  Object* target() const;
  // Puts it into the field that has lost it or never had it.
  void fill() const;
};

// Visits every {"asset": name} in the JSON. A field may have that name, too.
void eachReference(const Json& json, const std::function<void(const Json& reference)>& visit);

// What doesn't fit costs an error line, and the rest is read.
class ContentReader : public JsonReader {
 public:
  // `source` is what error lines name.
  ContentReader(std::string source, std::vector<AssetLink>& links)
      : source_(std::move(source)), links_(links) {}

  void readInto(Object& object, const Json& json);

  // Makes the objects and their components; their fields follow with `fillTrees`, once the caller
  // has put the tree where references to it find it.
  Ref<SceneObject> makeTree(const Json& json);
  void fillTrees();
  // The same piece by piece: the root, then one more object, or the fields of one more component;
  // false when there is none. The JSON has to stay until all objects are made.
  Ref<SceneObject> beginTree(const Json& json);
  bool makeNextObject();
  bool fillNextComponent();

 private:
  void reference(const TypeInfo& type, void* ref, const Json& json) override;
  void unknownField(const ClassInfo& kind, std::string_view name) override;
  void wrongField(const ClassInfo& kind, const FieldInfo& field, const JsonError& error) override;

  void describe(SceneObject& object, const Json& json);
  void addComponents(SceneObject& object, const Json& json);
  // A misspelt name would be passed over in silence.
  void refuseOthers(const ClassInfo& kind, std::span<const std::string_view> known,
                    const Json& json);
  SceneObject* inner(const std::string& name) const;
  void error(const std::string& text) const;

  // What belongs to single fields of an asset, and the references to it.
  struct Part {
    std::string name;
    Ref<Object> object;
  };
  struct PartLink {
    Ref<Object> owner;
    std::string path, part;
  };
  struct Parts {
    std::vector<Part> made;
    std::vector<PartLink> links;
  };
  void makePart(const TypeInfo& type, void* ref, const Json& json);
  void fillPartLinks();

  std::string source_;
  std::vector<AssetLink>& links_;
  Object* owner_ = nullptr;
  std::shared_ptr<Parts> parts_ = std::make_shared<Parts>();
  std::vector<Ref<SceneObject>> roots_;
  std::vector<std::pair<std::string, SceneObject*>> ids_;
  std::vector<std::pair<SceneObject*, const Json*>> coming_;  // parent and child, the next one last
  std::vector<std::pair<Ref<Component>, Json>> components_;
  size_t filled_ = 0;
};

}  // namespace engine
