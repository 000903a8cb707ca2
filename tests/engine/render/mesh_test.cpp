/*
 * Checks meshes from the file to the drawn item. Small glTF files are assembled from a JSON text
 * and a block of bytes, then read directly or through a packed bundle, which must mirror x, apply
 * the nodes' transforms and turn the triangles round to match. Broken or oversized variants of the
 * same files have to end in an exception. The renderer tests then cover how slots map to mesh
 * parts and how shapes and bones bend a copy of the mesh and leave the shared one alone.
 */
#include "engine/render/mesh.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

#include "engine/base/files.h"
#include "engine/base/hash.h"
#include "engine/base/text.h"
#include "engine/content/bundle.h"
#include "engine/content/packer.h"
#include "engine/render/gltf.h"
#include "engine/render/renderer.h"
#include "engine/scene/scene_object.h"
#include "support/test_data.h"

namespace engine {
namespace {

// Turning by 90 degrees with rounded numbers is not exact, hence the tolerance.
void expectNear(Vec3 a, Vec3 b) { EXPECT_LT(glm::distance(a, b), 1e-5f) << toText(a) << toText(b); }

// One triangle with a shape that moves its first corner, on a node that is moved and turned by 90
// degrees about the vertical.
std::string triangleFile(const std::string& address) {
  // The views cut up the bytes of triangleData: corners from 0, texture coordinates from 36, the
  // shape's one offset from 60 and the indices from 72. The shape is sparse: its index is the
  // first byte of the index view, 0, so only corner 0 moves, by (0, 0, 2).
  return R"({"scenes": [{"nodes": [0]}],
    "nodes": [{"translation": [10, 0, 0], "rotation": [0, 0.70710678, 0, 0.70710678], "mesh": 0}],
    "meshes": [{"extras": {"targetNames": ["bend"]}, "primitives": [{
        "attributes": {"POSITION": 0, "TEXCOORD_0": 1}, "indices": 2,
        "targets": [{"POSITION": 3}]}]}],
    "accessors": [
        {"bufferView": 0, "componentType": 5126, "count": 3, "type": "VEC3"},
        {"bufferView": 1, "componentType": 5126, "count": 3, "type": "VEC2"},
        {"bufferView": 2, "componentType": 5121, "count": 3, "type": "SCALAR"},
        {"count": 3, "componentType": 5126, "type": "VEC3", "sparse": {"count": 1,
            "indices": {"bufferView": 2, "componentType": 5121}, "values": {"bufferView": 3}}}],
    "bufferViews": [{"buffer": 0, "byteLength": 36}, {"buffer": 0, "byteOffset": 36},
                    {"buffer": 0, "byteOffset": 72}, {"buffer": 0, "byteOffset": 60}],
    "buffers": [{"uri": ")" +
         address + R"("}]})";
}

Bytes triangleData() {
  // Nine numbers for corners, six for texture coordinates and three for the shape's offset make 72
  // bytes, and the indices follow.
  std::vector<float> numbers = {1, 2, 3, 4, 5, 6, 7, 8, 9, 0.25f, 0.25f, 0, 0, 1, 1, 0, 0, 2};
  Bytes data = ByteView(numbers.data(), numbers.size() * sizeof(float)).copy();
  data.insert(data.end(), {0, 1, 2});
  return data;
}

TEST(Mesh, ComesFromModellingProgramsInOurSpace) {
  std::string folder = temporaryFolder();
  replaceFile(folder + "/card.gltf", triangleFile("card.bin"));
  replaceFile(folder + "/card.bin", triangleData());
  Bundle* bundle =
      Bundle::open(packBundles(parseJson(R"({"a": {"assets": ["card.gltf"]}})"), folder)["a"]);
  auto* mesh = bundle->load<Mesh>("card.gltf");
  ASSERT_TRUE(mesh);
  ASSERT_EQ(mesh->geometry.vertices.size(), 3);
  // In the file, the node puts the point (1, 2, 3) at (13, 2, -1).
  expectNear(mesh->geometry.vertices[0].position, {-13, 2, -1});
  // The vertical coordinate is flipped: 1 - 0.25 = 0.75.
  EXPECT_EQ(mesh->geometry.vertices[0].uv0, Vec2(0.25f, 0.75f));
  ASSERT_EQ(mesh->blendShapes.size(), 1);
  EXPECT_EQ(mesh->blendShapes[0].name, "bend");
  // An offset is turned and mirrored but not moved: (0, 0, 2) becomes (2, 0, 0) in the file's
  // space and (-2, 0, 0) here.
  expectNear(mesh->blendShapes[0].positions[0], {-2, 0, 0});
  expectNear(mesh->blendShapes[0].positions[2], {0, 0, 0});
}

// Seen from its front, a triangle goes counter-clockwise in the file and clockwise here.
TEST(Mesh, ModelsShowTheirOutside) {
  const std::string address = "data:application/octet-stream;base64," + base64(triangleData());
  std::string file = triangleFile(address);
  // Mirroring x reverses the winding, so the order of the corners is reversed to make up for it.
  EXPECT_EQ(readGltf(file).triangles.indices, (std::vector<uint32_t>{2, 1, 0}));
  const std::string mesh = R"("mesh": 0}])";
  // A node that mirrors as well cancels the first mirroring, and the order stays as it was in the
  // file.
  file.replace(file.find(mesh), mesh.size(), R"("scale": [-1, 1, 1], "mesh": 0}])");
  EXPECT_EQ(readGltf(file).triangles.indices, (std::vector<uint32_t>{0, 1, 2}));
}

TEST(Mesh, StripsAndFansAreTriangles) {
  Bytes data = triangleData();
  // The indices are now 0, 1, 2, 0, 1.
  data.insert(data.end(), {0, 1});
  const std::string list =
      replaceAll(triangleFile("data:application/octet-stream;base64," + base64(data)),
                 R"("componentType": 5121, "count": 3)", R"("componentType": 5121, "count": 5)");
  auto corners = [&](const std::string& mode) {
    return readGltf(replaceAll(list, R"("indices": 2)", R"("indices": 2, "mode": )" + mode))
        .triangles.indices;
  };
  EXPECT_EQ(corners("1"), std::vector<uint32_t>());  // lines
  // Separate triangles need three indices each, so the last two are dropped.
  EXPECT_EQ(corners("4"), (std::vector<uint32_t>{2, 1, 0}));
  // Every second triangle of a strip winds the other way and has to be swapped: the strip gives
  // (0, 1, 2), (2, 1, 0) and (2, 0, 1), each reversed afterwards.
  EXPECT_EQ(corners("5"), (std::vector<uint32_t>{2, 1, 0, 0, 1, 2, 1, 0, 2}));
  // All triangles of a fan start at its first index: (0, 1, 2), (0, 2, 0) and (0, 0, 1), again
  // reversed.
  EXPECT_EQ(corners("6"), (std::vector<uint32_t>{2, 1, 0, 0, 2, 0, 1, 0, 0}));
}

TEST(Mesh, DamagedModelsAreRefused) {
  Bytes data = triangleData();
  auto file = [](const Bytes& data) {
    return triangleFile("data:application/octet-stream;base64," + base64(data));
  };
  // The intact file must load, or the refusals below would prove nothing.
  EXPECT_EQ(readGltf(file(data)).parts.size(), 1);
  // Without the last byte the third index lies beyond the end of the buffer.
  EXPECT_THROW(readGltf(file(Bytes(data.begin(), data.end() - 1))), std::exception);
  data.back() = 3;  // no such corner
  EXPECT_THROW(readGltf(file(data)), std::exception);
  EXPECT_THROW(readGltf("glTF"), std::exception);
  // This node is its own child; following it without a check would never end.
  EXPECT_THROW(readGltf("{\"scenes\": [{\"nodes\": [0]}], \"nodes\": [{\"children\": [0]}]}"),
               std::exception);
}

TEST(Mesh, AbsurdAndCompressedModelsAreRefusedAtOnce) {
  Bytes data = triangleData();
  const float negative = -1;
  // Byte 36 begins the texture coordinates, which one of the files below uses as its indices.
  std::memcpy(&data[36], &negative, sizeof(negative));
  const std::string good = triangleFile("data:application/octet-stream;base64," + base64(data));
  auto changed = [&](const std::string& from, const std::string& to) {
    // If the text were not found, the file would stay intact and the test would miss its case.
    EXPECT_NE(good.find(from), std::string::npos) << from;
    return replaceAll(good, from, to);
  };
  // Each of 40 nodes names the next one twice, so a plain walk would reach the last node 2^40
  // times, although no node is its own ancestor.
  std::string twice = R"({"scenes": [{"nodes": [0]}], "nodes": [)";
  for (int i = 1; i <= 40; ++i) twice += fmt::format("{{\"children\": [{0}, {0}]}}, ", i);
  // The file with 16000000 sparse entries has no data behind them, but would take 192 MB as three
  // floats each.
  const std::string files[] = {
      changed(R"("byteOffset": 60)", R"("byteOffset": -4)"),
      // The first corner is -1.
      changed(R"({"bufferView": 2, "componentType": 5121, "count": 3)",
              R"({"bufferView": 1, "componentType": 5126, "count": 3)"),
      changed(R"({"count": 3, "componentType": 5126, "type": "VEC3", "sparse")",
              R"({"count": 16000000, "componentType": 5126, "type": "VEC3", "sparse")"),
      twice + "{}]}",
      changed(R"({"scenes")", R"({"extensionsRequired": ["KHR_draco_mesh_compression"], "scenes")"),
  };
  for (auto& file : files) EXPECT_THROW(readGltf(file), std::exception) << file;
}

TEST(MeshRenderer, FurtherSlotsDrawTheLastPartAgain) {
  auto mesh = make<Mesh>();
  mesh->geometry.vertices.resize(4);
  mesh->addPart({0, 1, 2});
  mesh->addPart({1, 2, 3, 1, 2, 0});
  auto* renderer = SceneObject::create()->add<MeshRenderer>();
  renderer->object().get<MeshHolder>()->mesh = mesh;
  auto outline = make<Material>();
  // Three slots for two parts: the third repeats the last part, which starts at index 3, after the
  // three of the first. Slots without a material still yield items.
  renderer->setMaterials({nullptr, nullptr, outline});
  DrawItems items;
  renderer->collect(View(), items);
  ASSERT_EQ(items.size(), 3);
  EXPECT_EQ(items[0].indexCount, 3);
  EXPECT_EQ(items[1].indexCount, 6);
  EXPECT_EQ(items[2].firstIndex, 3);
  EXPECT_EQ(items[2].material, outline);
}

TEST(SkinnedMeshRenderer, KeepsItsWeightsWhenTheMeshGoes) {
  auto mesh = make<Mesh>();
  mesh->geometry.vertices = {{.position = {1, 0, 0}}, {}, {}};
  mesh->addPart({0, 1, 2});
  // Shape "a" lists an offset for one corner of three and "b" for none; corners without an offset
  // stay in place.
  mesh->blendShapes = {{"a", {{0, 4, 0}}, {}}, {"b", {}, {}}};
  mesh->changed();
  auto* renderer = SceneObject::create()->add<SkinnedMeshRenderer>();
  renderer->setSharedMesh(mesh);
  EXPECT_EQ(renderer->blendShapeCount(), 2);
  // Weights are percentages: 50 moves the corner by half of (0, 4, 0), from (1, 0, 0) to (1, 2,
  // 0).
  renderer->setBlendShapeWeight(0, 50);
  // Without a mesh there are no shapes to count, but the weight is remembered for the next mesh.
  renderer->setSharedMesh(nullptr);
  EXPECT_EQ(renderer->blendShapeCount(), 0);
  EXPECT_FALSE(renderer->bentMesh());
  renderer->setSharedMesh(mesh);
  EXPECT_EQ(renderer->blendShapeWeight(0), 50);
  EXPECT_EQ(renderer->bentMesh()->geometry.vertices[0].position, Vec3(1, 2, 0));
  EXPECT_EQ(renderer->bounds().max, Vec3(1, 2, 0));
  EXPECT_EQ(mesh->geometry.vertices[0].position, Vec3(1, 0, 0));

  // Weights above 100 are kept as given, while one for a shape that the mesh lacks is ignored and
  // reads as 0.
  renderer->setBlendShapeWeight(1, 150);
  renderer->setBlendShapeWeight(2, 50);
  EXPECT_EQ(renderer->blendShapeWeight(1), 150);
  EXPECT_EQ(renderer->blendShapeWeight(2), 0);
  EXPECT_EQ(copy(&renderer->object())->get<SkinnedMeshRenderer>()->blendShapeWeight(0), 50);
}

// A triangle whose corners hang on "Hip", on "Hand" 2 to the right of it, and half on each.
Bytes puppet() {
  std::vector<float> numbers = {0, 0, 0, 2, 0, 0, 1, 0, 0};             // corners
  // The second corner weighs 3 and the third 1 + 1, so weights have to be divided by their sum
  // before use.
  numbers.insert(numbers.end(), {1, 0, 0, 0, 3, 0, 0, 0, 1, 1, 0, 0});  // weights
  numbers.insert(numbers.end(), {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1});
  // The matrices are stored by columns. This one undoes the place of "Hand", 2 to the right, so
  // that a bone at rest leaves its corners alone.
  numbers.insert(numbers.end(), {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, -2, 0, 0, 1});
  Bytes data = ByteView(numbers.data(), numbers.size() * sizeof(float)).copy();
  data.insert(data.end(), {0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0});  // bones
  // The node's translation of 50 must have no effect, as glTF places a skinned mesh by its joints
  // alone.
  return ByteView(R"({"scenes": [{"nodes": [0]}],
    "nodes": [{"translation": [50, 0, 0], "mesh": 0, "skin": 0}, {"name": "Hip"}, {"name": "Hand"}],
    "skins": [{"joints": [1, 2], "inverseBindMatrices": 2}],
    "meshes": [{"primitives": [{"attributes": {"POSITION": 0, "WEIGHTS_0": 1, "JOINTS_0": 3}}]}],
    "accessors": [{"bufferView": 0, "componentType": 5126, "count": 3, "type": "VEC3"},
                  {"bufferView": 1, "componentType": 5126, "count": 3, "type": "VEC4"},
                  {"bufferView": 2, "componentType": 5126, "count": 2, "type": "MAT4"},
                  {"bufferView": 3, "componentType": 5121, "count": 3, "type": "VEC4"}],
    "bufferViews": [{"buffer": 0}, {"buffer": 0, "byteOffset": 36}, {"buffer": 0, "byteOffset": 84},
                    {"buffer": 0, "byteOffset": 212}],
    "buffers": [{"uri": "data:application/octet-stream;base64,)" +
                  base64(data) + R"("}]})")
      .copy();
}

TEST(SkinnedMeshRenderer, ItsBonesCarryTheMeshAlong) {
  Ref<SceneObject> figure = SceneObject::create("Figure");
  figure->transform().setPosition({100, 0, 0});
  Transform& hip = SceneObject::create("Hip", &figure->transform())->transform();
  Transform& hand = SceneObject::create("Hand", &hip)->transform();
  hand.setLocalPosition({-2, 0, 0});  // files have x the other way round
  auto* renderer = SceneObject::create("Body", &figure->transform())->add<SkinnedMeshRenderer>();
  // Nothing here hands the bones to the renderer, so they are found by the names that the mesh
  // brings along.
  renderer->setSharedMesh(make<Mesh>(readGltf(puppet())));
  auto corner = [](SkinnedMeshRenderer& renderer, int i) {
    return renderer.bentMesh()->geometry.vertices[i].position;
  };
  for (int i : {0, 1, 2})
    expectNear(corner(*renderer, i), Vec3(i == 1 ? -2 : i == 2 ? -1 : 0, 0, 0));

  // The corner on "Hand" rises by the full 4 and the one that hangs half on it by 2.
  hand.setLocalPosition({-2, 4, 0});
  expectNear(corner(*renderer, 0), {0, 0, 0});
  expectNear(corner(*renderer, 1), {-2, 4, 0});
  expectNear(corner(*renderer, 2), {-1, 2, 0});
  // Bounds are in the world and include the figure's 100, while the bent corners are relative to
  // the renderer.
  expectNear(renderer->bounds().max, {100, 4, 0});

  // A copy has bones of its own.
  auto* second = copy(figure)->getBelow<SkinnedMeshRenderer>();
  // Moves the original's hand only; the copy was made with its hand raised and must keep it so.
  hand.setLocalPosition({-2, 0, 0});
  expectNear(corner(*renderer, 1), {-2, 0, 0});
  expectNear(corner(*second, 1), {-2, 4, 0});
  // The reference hand is dead from here on and must not be used again.
  destroyNow(&hand.object());
  expectNear(corner(*renderer, 1), {-2, 0, 0});  // rests where it was made
}

}  // namespace
}  // namespace engine
