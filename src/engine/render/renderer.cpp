/*
 * Decides what is drawn for each renderer and with which materials, and bends skinned meshes on
 * the processor. Enabled renderers stand in one shared list. Their collect() methods pass a mesh
 * to collectParts(), which makes one draw item per part or material slot from the common values of
 * item(). For skinned meshes bentMesh() comes first: it asks pose() for the bone matrices, which
 * has findBones() look up the bones, and it bends again only when mesh, weights or pose have
 * changed.
 */
#include "engine/render/renderer.h"

#include <unordered_map>

#include "engine/base/log.h"
#include "engine/scene/renewal.h"

namespace engine {

namespace {
// Made at the first call, so it is there even for code that runs before main. It holds plain
// pointers, which is why onDisabled() has to take a renderer out before it goes.
std::vector<Renderer*>& activeRenderers() {
  static std::vector<Renderer*> all;
  return all;
}
}  // namespace

const std::vector<Renderer*>& Renderer::active() { return activeRenderers(); }
void Renderer::onEnabled() { activeRenderers().push_back(this); }
void Renderer::onDisabled() { std::erase(activeRenderers(), this); }

// Setting the same mesh again looks idle, but it drops the bent state and the found bones. The
// blend shape weights stay.
static const ListenerId renewing = onRenewed<Renderer>([](Renderer& renderer) {
  renderer.overrides.clear();
  if (auto* skin = cast<SkinnedMeshRenderer>(&renderer)) {
    skin->setSharedMesh(skin->sharedMesh());  // is to be bent anew
  }
});

// --- Materials ---

const std::vector<Ref<Material>>& Renderer::ownMaterials() {
  for (size_t slot = 0; slot < materials_.size(); ++slot) takeOver(slot);
  return materials_;
}

Material* Renderer::ownMaterial() {
  if (materials_.empty()) return nullptr;
  takeOver(0);
  return materials_[0];
}

// Leaves empty slots and own copies alone. A material that stands in two slots becomes two copies,
// one for each slot, since the second slot still holds the original's number when its turn comes.
void Renderer::takeOver(size_t slot) {
  Ref<Material>& material = materials_[slot];
  if (!material || std::count(own_.begin(), own_.end(), material.id())) return;
  material = make<Material>(material.get());
  // Copies that have left their slots are forgotten.
  std::erase_if(own_, [&](ObjectId id) {
    return std::none_of(materials_.begin(), materials_.end(),
                        [&](auto& m) { return m.id() == id; });
  });
  own_.push_back(material.id());
}

// Changes the first slot only, and makes it when there is none; further slots keep their
// materials.
void Renderer::setMaterial(Material* material) {
  if (materials_.empty()) materials_.emplace_back();
  materials_[0] = material;
}

// --- Drawing ---

void Renderer::setSortingLayerName(const std::string& name) {
  int id = sortingLayerId(name);
  if (id >= 0)
    sortingLayer = id;
  else
    log::error("there is no sorting layer \"" + name + "\"", this);
}

// The item points to the overrides instead of copying them, so it must not outlive the renderer.
DrawItem Renderer::item() const {
  DrawItem item;
  item.material = sharedMaterial();
  if (!overrides.empty()) item.overrides = &overrides;
  item.toWorld = transform().toWorld();
  item.sortingLayer = sortingLayer;
  item.sortingOrder = sortingOrder;
  return item;
}

void Renderer::collectParts(DrawItems& items, const std::vector<MeshPart>& parts,
                            Geometry& geometry) const {
  // Besides saving work, this keeps parts.size() - 1 below from wrapping around.
  if (parts.empty()) return;
  DrawItem common = item();
  common.geometry = &geometry;
  // With 2 parts and 3 materials there are 3 items, the last of which draws part 1 again. With 3
  // parts and 1 material there are also 3, the last two without a material.
  for (size_t i = 0; i < std::max(parts.size(), materials_.size()); ++i) {
    const MeshPart& part = parts[std::min(i, parts.size() - 1)];
    DrawItem& added = items.emplace_back(common);
    added.firstIndex = part.firstIndex;
    added.indexCount = part.indexCount;
    added.material = i < materials_.size() ? materials_[i].get() : nullptr;
  }
}

// --- Meshes ---

static Mesh* meshBeside(const Renderer& renderer) {
  auto* holder = renderer.object().get<MeshHolder>();
  return holder ? holder->mesh.get() : nullptr;
}

Bounds MeshRenderer::bounds() const {
  Mesh* mesh = meshBeside(*this);
  return transformed(mesh ? mesh->bounds : Bounds{}, transform().toWorld());
}

void MeshRenderer::collect(const View&, DrawItems& items) {
  if (Mesh* mesh = meshBeside(*this)) collectParts(items, mesh->parts, mesh->geometry);
}

// --- Bent meshes ---

void SkinnedMeshRenderer::setSharedMesh(Mesh* mesh) {
  // Forgetting the root makes findBones() search again. Its own check compares only root and
  // count, and would miss another mesh with equally many bones.
  mesh_ = mesh;
  isBent_ = false;
  bonesRoot_ = nullptr;
}

// The list of weights may be shorter than that of the shapes, as it grows only when written to, or
// longer, as it outlives a change of mesh.
float SkinnedMeshRenderer::blendShapeWeight(int shape) const {
  bool isKnown = shape >= 0 && shape < blendShapeCount();
  return isKnown && shape < static_cast<int>(weights_.size()) ? weights_[shape] : 0;
}

void SkinnedMeshRenderer::setBlendShapeWeight(int shape, float weight) {
  if (shape < 0 || shape >= blendShapeCount()) return;
  // Writing shape 3 into an empty list makes four weights, the first three being 0.
  if (shape >= static_cast<int>(weights_.size())) weights_.resize(shape + 1);
  if (std::exchange(weights_[shape], weight) != weight) isBent_ = false;
}

// Needs a mesh. The result is kept while root and bone count stay the same, so the tree isn't
// searched for every picture.
void SkinnedMeshRenderer::findBones() const {
  Transform* root = rootBone ? rootBone.get() : transform().parent();
  if (!root) root = &transform();
  if (root == bonesRoot_ && bones_.size() == mesh_->bones.size()) return;
  bonesRoot_ = root;
  bones_.assign(mesh_->bones.size(), nullptr);
  // The keys look into the mesh's own names. Of two bones with one name only the first is entered;
  // the other stays without an object.
  std::unordered_map<std::string_view, size_t> places;
  for (size_t i = 0; i < mesh_->bones.size(); ++i) places.emplace(mesh_->bones[i].name, i);
  for (Component* place : root->object().getAllBelow(classOf<Transform>(), Search::InactiveToo)) {
    auto found = places.find(place->object().name());
    // The first object with a bone's name wins, later ones are passed over.
    if (found == places.end() || bones_[found->second]) continue;
    bones_[found->second] = cast<Transform>(place);
  }
}

std::vector<Mat4> SkinnedMeshRenderer::pose() const {
  std::vector<Mat4> pose;
  if (mesh_->bones.empty()) return pose;
  findBones();
  const Mat4 toOwn = glm::inverse(transform().toWorld());
  for (size_t i = 0; i < bones_.size(); ++i) {
    // Read from the right: from the mesh to the bone, out to the world, and back into the
    // renderer's space, because item() applies toWorld afterwards. A missing bone gets the
    // identity, which leaves its vertices in place.
    pose.push_back(bones_[i] ? toOwn * bones_[i]->toWorld() * mesh_->bones[i].toBone : Mat4(1));
  }
  return pose;
}

const Mesh* SkinnedMeshRenderer::bentMesh() const {
  if (!mesh_) return nullptr;
  bool isFlat = std::all_of(weights_.begin(), weights_.end(), [](float w) { return w == 0; });
  // Nothing to bend, so the shared mesh itself is returned and no copy is made. Callers must not
  // change it.
  if (isFlat && mesh_->bones.empty()) return mesh_;
  std::vector<Mat4> pose = this->pose();
  // Bones move without telling the renderer, so the pose is compared each time; isBent_ only
  // covers mesh and weights.
  if (isBent_ && pose == pose_) return bent_;
  pose_ = std::move(pose);

  if (!bent_) bent_ = make<Mesh>();
  Triangles& triangles = bent_->geometry;
  // Starts from the unbent triangles each time, or the shifts of earlier calls would add up.
  triangles = mesh_->geometry;
  bent_->parts = mesh_->parts;
  for (int i = 0; i < std::min<int>(blendShapeCount(), weights_.size()); ++i) {
    // A weight of 50 moves a vertex by half the shape's shift, 150 by one and a half times.
    float share = weights_[i] / 100;
    if (share == 0) continue;
    auto& shape = mesh_->blendShapes[i];
    size_t moved = std::min(shape.positions.size(), triangles.vertices.size());
    for (size_t v = 0; v < moved; ++v) triangles.vertices[v].position += share * shape.positions[v];
    size_t turned = std::min(shape.normals.size(), triangles.normals.size());
    for (size_t v = 0; v < turned; ++v) triangles.normals[v] += share * shape.normals[v];
  }
  const size_t carried = std::min(mesh_->boneWeights.size(), triangles.vertices.size());
  for (size_t v = 0; v < carried; ++v) {
    const auto& [bones, weights] = mesh_->boneWeights[v];
    // Without this, a vertex that no bone carries would be multiplied by a zero matrix and lose
    // its place.
    if (weights == std::array<float, 4>{}) continue;
    Mat4 way(0);
    for (int k = 0; k < 4; ++k) {
      // With weights 0.75 and 0.25, and bones moved by 4 and 0, the vertex moves by 3. Bones of
      // weight 0 are not looked up.
      if (weights[k] != 0) way += weights[k] * pose_[bones[k]];
    }
    triangles.vertices[v].position = transformPoint(way, triangles.vertices[v].position);
    if (v < triangles.normals.size()) {
      // Only turning and scaling apply to a direction, so the shift is cut off. Mixing matrices
      // and adding shapes changes the length, hence the normalizing.
      triangles.normals[v] = normalized(glm::mat3(way) * triangles.normals[v]);
    }
  }
  bent_->changed();
  isBent_ = true;
  return bent_;
}

Bounds SkinnedMeshRenderer::bounds() const {
  // Bends the mesh if needed, so that the bounds fit the current pose; a collect() after it reuses
  // the result.
  const Mesh* mesh = bentMesh();
  return transformed(mesh ? mesh->bounds : Bounds{}, transform().toWorld());
}

void SkinnedMeshRenderer::collect(const View&, DrawItems& items) {
  // The cast is there because collectParts() takes a changeable geometry; the mesh may be the
  // shared one.
  if (auto* mesh = const_cast<Mesh*>(bentMesh())) {
    collectParts(items, mesh->parts, mesh->geometry);
  }
}

// --- Description ---

void Renderer::describe(Class<Renderer>& c) {
  c.name("Renderer").base<Component>();
  c.field<&Renderer::materials_>("materials");
  c.property<&Renderer::sharedMaterials, &Renderer::setMaterials>();
  c.property<&Renderer::sharedMaterial, &Renderer::setMaterial>();
  // Reading this property or the next one has an effect: it puts copies into the slots.
  c.property<&Renderer::ownMaterials, &Renderer::setMaterials>();
  c.property<&Renderer::ownMaterial, &Renderer::setMaterial>();
  c.field<&Renderer::sortingLayer>();
  c.property<[](const Renderer& self) { return sortingLayerName(self.sortingLayer); },
             &Renderer::setSortingLayerName>("sortingLayerName")
      .stored();
  c.field<&Renderer::sortingOrder>();
  c.property<&Renderer::bounds>();
}

void MeshHolder::describe(Class<MeshHolder>& c) {
  c.name("MeshHolder").base<Component>();
  c.field<&MeshHolder::mesh>();
}

void MeshRenderer::describe(Class<MeshRenderer>& c) {
  c.name("MeshRenderer").base<Renderer>().needs<MeshHolder>();
}

void SkinnedMeshRenderer::describe(Class<SkinnedMeshRenderer>& c) {
  c.name("SkinnedMeshRenderer").base<Renderer>();
  // Goes through the setter, so that a new mesh also resets bones and bent state.
  c.property<&SkinnedMeshRenderer::sharedMesh, &SkinnedMeshRenderer::setSharedMesh>().stored();
  c.field<&SkinnedMeshRenderer::weights_>("blendShapeWeights");
  c.field<&SkinnedMeshRenderer::rootBone>();
  c.property<&SkinnedMeshRenderer::blendShapeCount>();
  c.method<&SkinnedMeshRenderer::blendShapeWeight>("getBlendShapeWeight");
  c.method<&SkinnedMeshRenderer::setBlendShapeWeight>();
}

}  // namespace engine
