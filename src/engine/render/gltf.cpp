/*
 * Reads a glTF file into a single Model. The constructor parses the JSON and gathers the buffers;
 * read() then walks the nodes of the scene, and each mesh on the way adds its vertices, indices,
 * shapes and bones to the shared model_. All numbers of the binary data pass through accessor() as
 * doubles, and references into lists are checked before use. Positions, turns and matrices are
 * mirrored in x on the way in, which also reverses the triangles. Damaged input throws, and read()
 * works once, as it moves the model out.
 */
#include "engine/render/gltf.h"

#include <set>

#include <glm/gtc/matrix_inverse.hpp>

#include "engine/base/files.h"
#include "engine/base/hash.h"
#include "engine/base/json.h"

namespace engine {

namespace {

constexpr std::string_view kDataStart = "data:";
constexpr int kDeepestNode = 100;
// Together with those of the shapes.
constexpr size_t kMostVertices = 1 << 22;

// Called with counts from the file before memory is taken for them. Bones and indices are held to
// the same limit as vertices.
void checkCount(size_t count) {
  if (count > kMostVertices) throw std::runtime_error("it is too large");
}

// Ours has x the other way round.
Vec3 toOurs(Vec3 v) { return {-v.x, v.y, v.z}; }

class GltfReader {
 public:
  explicit GltfReader(ByteView file) {
    // A .glb file: a head of 12 bytes, then chunks after their length and kind, JSON and data.
    if (file.text().starts_with("glTF")) {
      // With a length of 100 the JSON fills bytes 20 to 119, the head of the next chunk 120 to
      // 127, and its data begins at 128. 64 bits keep these sums from wrapping.
      uint64_t length = number<uint32_t>(file, 12);
      if (20 + length > file.size()) throw std::runtime_error("it ends too soon");
      json_ = parseJson(file.text().substr(20, length));
      if (file.size() > 28 + length) buffers_.push_back({file.begin() + 28 + length, file.end()});
    } else {
      json_ = parseJson(file.text());
    }
    // Files that don't require it hold their triangles uncompressed, too.
    for (const std::string extension : list(json_, "extensionsRequired")) {
      if (extension.ends_with("_compression"))
        throw std::runtime_error("its triangles are compressed, which can't be read");
    }
    for (auto& buffer : list(json_, "buffers")) {
      std::string address = buffer.value("uri", "");
      // The data chunk is already in buffers_, ahead of all others, so views still find their
      // buffers by number.
      if (address.empty()) continue;  // the data chunk
      if (!address.starts_with(kDataStart)) throw std::runtime_error("it needs " + address);
      buffers_.push_back(fromBase64(address.substr(address.find(',') + 1)));
    }
  }

  Model read() {
    const Json& scenes = list(json_, "scenes");
    if (scenes.empty()) return {};
    for (auto& node : list(scenes.at(json_.value("scene", 0)), "nodes")) addNode(node, Mat4(1), 0);
    // Parts without a shape stay as they are.
    for (auto& shape : model_.blendShapes) {
      shape.positions.resize(model_.triangles.vertices.size());
      shape.normals.resize(model_.triangles.vertices.size());
    }
    // addWeights only reaches as far as the last part with weights; the vertices after it need
    // entries, too.
    if (!model_.bones.empty()) model_.boneWeights.resize(model_.triangles.vertices.size());
    return std::move(model_);
  }

 private:
  static const Json& list(const Json& json, const char* name) {
    // Static, because a reference to it is returned when the name is absent.
    static const Json none = Json::array();
    auto found = json.find(name);
    return found == json.end() ? none : *found;
  }

  template <class T>
  static T number(ByteView bytes, size_t place) {
    // The first comparison keeps the subtraction from wrapping. With 10 bytes, a 4 byte number at
    // 8 fails, as only 2 are left. The copy below is needed because places may be unaligned.
    if (place > bytes.size() || bytes.size() - place < sizeof(T))
      throw std::runtime_error("it ends too soon");
    T value;
    std::memcpy(&value, bytes.data() + place, sizeof(T));
    return value;
  }

  // Reads `count` groups of `width` numbers that begin in a view of a buffer.
  std::vector<double> numbers(const Json& source, size_t count, int width, int type,
                              bool isNormalized) {
    const Json& view = json_.at("bufferViews").at(source.at("bufferView").get<size_t>());
    const Bytes& buffer = buffers_.at(view.at("buffer").get<size_t>());
    size_t start = view.value("byteOffset", size_t{0}) + source.value("byteOffset", size_t{0});
    int size = type <= 5121 ? 1 : type <= 5123 ? 2 : 4;
    // Without a stride the groups lie back to back; with one, other data may lie between them.
    size_t step = view.value("byteStride", size_t(size) * width);
    // Comes before the reserve, so that a damaged count can't ask for far more memory than the
    // file could fill.
    if (count > buffer.size()) throw std::runtime_error("it ends too soon");

    std::vector<double> values;
    values.reserve(count * width);
    for (size_t i = 0; i < count * width; ++i) {
      // With start 100, three floats a group and a step of 32, number 4 is the second of group 1:
      // 100 + 32 + 4 = 136.
      size_t place = start + i / width * step + i % width * size;
      switch (type) {
        case 5121:
          values.push_back(number<uint8_t>(buffer, place) / (isNormalized ? 255.0 : 1));
          break;
        case 5123:
          values.push_back(number<uint16_t>(buffer, place) / (isNormalized ? 65535.0 : 1));
          break;
        case 5125:
          values.push_back(number<uint32_t>(buffer, place));
          break;
        case 5126:
          values.push_back(number<float>(buffer, place));
          break;
        default:
          throw std::runtime_error("numbers of type " + std::to_string(type));
      }
    }
    return values;
  }

  // Returns all numbers in one row and sets `width` to how many belong to one element: VEC3 gives
  // 3, MAT4 16. Other matrices are refused.
  std::vector<double> accessor(const Json& index, int& width) {
    const Json& accessor = json_.at("accessors").at(index.get<size_t>());
    auto type = accessor.at("type").get<std::string>();
    width = type == "SCALAR"          ? 1
            : type == "MAT4"          ? 16
            : type.starts_with("VEC") ? type[3] - '0'
                                      : 0;
    if (width < 1 || (width > 4 && width != 16))
      throw std::runtime_error("numbers in the form " + type);
    size_t count = accessor.at("count");
    checkCount(count);
    std::vector<double> values;
    if (accessor.contains("bufferView")) {
      values = numbers(accessor, count, width, accessor.at("componentType"),
                       accessor.value("normalized", false));
    }
    // Shapes that move only a few vertices name just these.
    if (auto sparse = accessor.find("sparse"); sparse != accessor.end()) {
      // Without a bufferView the row is still empty here and starts as zeros; otherwise its size
      // stays and only the named elements change.
      values.resize(count * width);
      size_t changed = sparse->at("count");
      const Json& places = sparse->at("indices");
      auto indices = numbers(places, changed, 1, places.at("componentType"), false);
      auto replacing = numbers(sparse->at("values"), changed, width, accessor.at("componentType"),
                               accessor.value("normalized", false));
      for (size_t i = 0; i < changed; ++i) {
        for (int k = 0; k < width; ++k) {
          values[placeOf(indices[i], count) * width + k] = replacing[i * width + k];
        }
      }
    }
    return values;
  }

  static size_t placeOf(double number, size_t count) {
    // Written as a negation so that NaN fails, too. With a count of 4, 3 passes, while 4, -1 and
    // 2.5 throw.
    if (!(number >= 0 && number < static_cast<double>(count)) || number != std::trunc(number)) {
      throw std::runtime_error("it refers to something that it lacks");
    }
    return static_cast<size_t>(number);
  }

  // An absent attribute gives an empty list, which callers fill up to one entry for each vertex.
  std::vector<Vec3> vectors(const Json& attributes, const char* name) {
    std::vector<Vec3> vectors;
    if (!attributes.contains(name)) return vectors;
    int width = 0;
    auto values = accessor(attributes[name], width);
    if (width != 3) throw std::runtime_error(std::string(name) + " needs three numbers each");
    for (size_t i = 0; i < values.size(); i += 3) {
      vectors.push_back(toOurs(Vec3(values[i], values[i + 1], values[i + 2])));
    }
    return vectors;
  }

  void addNode(const Json& index, const Mat4& parent, int depth) {
    // Bounds the recursion, so that a long chain of nodes can't use up the stack.
    if (depth > kDeepestNode) throw std::runtime_error("its nodes go too deep");
    const auto number = index.get<size_t>();
    const Json& node = json_.at("nodes").at(number);
    // Stops circles, and also nodes with two parents, which could multiply the work without end.
    if (!nodes_.insert(number).second) throw std::runtime_error("a node comes twice");
    Mat4 place = parent * placement(node);
    if (node.contains("mesh")) {
      const Json& mesh = json_.at("meshes").at(node["mesh"].get<size_t>());
      // The bones alone decide where a mesh on bones is.
      const bool hasBones = node.contains("skin");
      // The file numbers joints within their skin, while model_.bones holds those of all skins, so
      // addWeights shifts by this. Two nodes with one skin add its bones twice.
      const size_t firstBone = model_.bones.size();
      if (hasBones) addBones(json_.at("skins").at(node["skin"].get<size_t>()));
      for (auto& primitive : mesh.at("primitives")) {
        const size_t firstVertex = model_.triangles.vertices.size();
        addPart(primitive, mesh, hasBones ? Mat4(1) : place);
        if (hasBones) addWeights(primitive.at("attributes"), firstVertex, firstBone);
      }
    }
    for (auto& child : list(node, "children")) addNode(child, place, depth + 1);
  }

  void addBones(const Json& skin) {
    const Json& joints = skin.at("joints");
    checkCount(model_.bones.size() + joints.size());
    // Stays 16 when no matrices are given. Bones without a full matrix keep the identity.
    int width = 16;
    std::vector<double> matrices;
    if (auto given = skin.find("inverseBindMatrices"); given != skin.end()) {
      matrices = accessor(*given, width);
    }
    for (size_t i = 0; i < joints.size(); ++i) {
      Mat4 toBone(1);
      if (width == 16 && matrices.size() >= 16 * (i + 1)) toBone = matrix(&matrices[16 * i]);
      const Json& node = json_.at("nodes").at(joints[i].get<size_t>());
      model_.bones.push_back({node.value("name", ""), toBone});
    }
    // Weights store bone numbers in 16 bits.
    if (model_.bones.size() > UINT16_MAX) throw std::runtime_error("it has too many bones");
  }

  // Has to follow addPart at once: the vertices from firstVertex to the end are taken to be those
  // of this primitive.
  void addWeights(const Json& attributes, size_t firstVertex, size_t firstBone) {
    if (!attributes.contains("JOINTS_0") || !attributes.contains("WEIGHTS_0")) return;
    int width = 0, weightWidth = 0;
    const auto bones = accessor(attributes["JOINTS_0"], width);
    const auto weights = accessor(attributes["WEIGHTS_0"], weightWidth);
    if (width != 4 || weightWidth != 4) throw std::runtime_error("a vertex needs four bones");
    const size_t count = model_.triangles.vertices.size() - firstVertex;
    // Also gives entries to the vertices of earlier parts that have no bones.
    model_.boneWeights.resize(firstVertex + count);
    for (size_t i = 0; i < count; ++i) {
      auto& [boneNumbers, shares] = model_.boneWeights[firstVertex + i];
      double sum = 0;
      for (int k = 0; k < 4; ++k) sum += weights.at(i * 4 + k);
      // Nothing to share out; dividing by the sum would give NaN.
      if (!(sum > 0)) continue;
      for (int k = 0; k < 4; ++k) {
        // With firstBone 10, joint 3 becomes bone 13. Weights 1, 1, 2, 0 become 0.25, 0.25, 0.5,
        // 0, so that they add up to 1.
        const size_t bone = placeOf(bones.at(i * 4 + k), model_.bones.size() - firstBone);
        boneNumbers[k] = static_cast<uint16_t>(firstBone + bone);
        shares[k] = static_cast<float>(weights[i * 4 + k] / sum);
      }
    }
  }

  // In our space, from 16 numbers column by column.
  template <class Numbers>
  static Mat4 matrix(const Numbers& numbers) {
    Mat4 matrix;
    for (int i = 0; i < 16; ++i) matrix[i / 4][i % 4] = static_cast<float>(numbers[i]);
    // Mirrored on both sides: our point goes to the file's space, through the matrix and back. A
    // move by (2, 0, 0) becomes (-2, 0, 0), while a pure scale stays the same.
    const Mat4 mirror = transformMatrix(Vec3(0), Quat(1, 0, 0, 0), {-1, 1, 1});
    return mirror * matrix * mirror;
  }

  static Mat4 placement(const Json& node) {
    if (auto given = node.find("matrix"); given != node.end()) {
      if (given->size() != 16) throw std::runtime_error("wrong matrix");
      return matrix(given->get<std::vector<float>>());
    }
    // The default also tells how many numbers there have to be.
    auto numbers = [&](const char* name, std::vector<float> otherwise) {
      auto given = node.find(name);
      if (given == node.end()) return otherwise;
      auto values = given->get<std::vector<float>>();
      if (values.size() != otherwise.size()) throw std::runtime_error(std::string("wrong ") + name);
      return values;
    };
    auto move = numbers("translation", {0, 0, 0});
    auto turn = numbers("rotation", {0, 0, 0, 1});
    auto scale = numbers("scale", {1, 1, 1});
    // The same mirroring as in matrix(), done on the parts: x of the move changes sign, as do y
    // and z of the rotation. The file puts w last, Quat takes it first.
    return transformMatrix({-move[0], move[1], move[2]}, Quat(turn[3], turn[0], -turn[1], -turn[2]),
                           {scale[0], scale[1], scale[2]});
  }

  void addPart(const Json& primitive, const Json& mesh, const Mat4& place) {
    constexpr int triangles = 4, strip = 5, fan = 6;
    const int mode = primitive.value("mode", triangles);
    if (mode < triangles) return;  // points and lines
    // Under uneven scale the plain matrix would tilt normals; the inverse transpose keeps them
    // square to the surface.
    const glm::mat3 turn(place), turnNormals = glm::inverseTranspose(turn);
    auto& [vertices, normals, furtherUvs, indices] = model_.triangles;
    const uint32_t first = vertices.size();
    const Json& attributes = primitive.at("attributes");

    auto positions = vectors(attributes, "POSITION");
    // Each shape holds an entry for every vertex, so they count as well: a million vertices with 4
    // shapes make 5 million, above the limit of 4194304.
    checkCount((first + positions.size()) * (1 + list(primitive, "targets").size()));
    for (Vec3 position : positions) vertices.push_back({transformPoint(place, position)});
    auto ownNormals = vectors(attributes, "NORMAL");
    // Parts without normals still add entries, since the list needs one for each vertex of the
    // whole model.
    ownNormals.resize(positions.size());
    for (Vec3 normal : ownNormals) normals.push_back(normalized(turnNormals * normal));
    int width = 0;
    if (attributes.contains("TEXCOORD_0")) {
      auto uvs = accessor(attributes["TEXCOORD_0"], width);
      for (size_t i = 0; i < positions.size(); ++i) {
        // The file counts v from the top, ours runs the other way: 0.25 becomes 0.75.
        vertices[first + i].uv0 = Vec2(uvs.at(i * width), 1 - uvs.at(i * width + 1));
      }
    }
    if (attributes.contains("COLOR_0")) {
      auto colors = accessor(attributes["COLOR_0"], width);
      for (size_t i = 0; i < positions.size(); ++i) {
        auto channel = [&](int k) {
          // Colours of three numbers get an alpha of 1.
          return k < width ? static_cast<float>(colors.at(i * width + k)) : 1.f;
        };
        vertices[first + i].color = toColor32({channel(0), channel(1), channel(2), channel(3)});
      }
    }
    addShapes(primitive, mesh, first, positions.size(), turn, turnNormals);

    std::vector<double> corners;
    if (primitive.contains("indices")) {
      corners = accessor(primitive["indices"], width);
    } else {
      for (size_t i = 0; i < positions.size(); ++i) corners.push_back(i);
    }
    if (mode == strip || mode == fan) {
      std::vector<double> all;
      for (size_t i = 2; i < corners.size(); ++i) {
        // Corners 0 to 4 as a strip give (0, 1, 2), (2, 1, 3), (2, 3, 4): every second triangle
        // swaps two corners to keep the winding. As a fan they give (0, 1, 2), (0, 2, 3), (0, 3,
        // 4).
        const size_t first = mode == fan ? 0 : i - 2 + i % 2,
                     second = mode == fan ? i - 1 : i - 1 - i % 2;
        all.insert(all.end(), {corners[first], corners[second], corners[i]});
      }
      corners = std::move(all);
    }
    // Drops corners that don't fill a triangle: 8 become 6.
    corners.resize(corners.size() / 3 * 3);
    checkCount(indices.size() + corners.size());
    // Comes before the indices are added, as their present count is where this part begins.
    model_.parts.push_back(
        {static_cast<uint32_t>(indices.size()), static_cast<uint32_t>(corners.size())});
    // Our x turns all triangles round, and a mirrored node does it once more.
    const bool isTurned = glm::determinant(turn) > 0;
    for (size_t i = 0; i < corners.size(); ++i) {
      // Reverses each three: places 0, 1, 2 read 2, 1, 0, and 3, 4, 5 read 5, 4, 3.
      size_t place = isTurned ? i / 3 * 3 + 2 - i % 3 : i;
      // Checked against this primitive's own vertices, then shifted to where they begin in the
      // model.
      indices.push_back(first + static_cast<uint32_t>(placeOf(corners[place], positions.size())));
    }
  }

  // Shapes are matched by number across the whole model: target 1 of every primitive goes into
  // blendShapes[1], and the last mesh that names it wins.
  void addShapes(const Json& primitive, const Json& mesh, size_t first, size_t count,
                 const glm::mat3& turn, const glm::mat3& turnNormals) {
    const Json& shapes = list(primitive, "targets");
    // A copy that has to outlive `names`, which refers into it.
    const Json extras = mesh.value("extras", Json::object());
    const Json& names = list(extras, "targetNames");
    for (size_t i = 0; i < shapes.size(); ++i) {
      if (i == model_.blendShapes.size()) model_.blendShapes.emplace_back();
      auto& [name, positions, normals] = model_.blendShapes[i];
      if (i < names.size()) name = names[i];
      auto add = [&](std::vector<Vec3>& to, const char* attribute, const glm::mat3& matrix) {
        auto moves = vectors(shapes[i], attribute);
        moves.resize(count);
        // Fills the gap left by earlier parts that lack this shape, so that moves line up with
        // vertices.
        to.resize(first);
        for (Vec3 move : moves) to.push_back(matrix * move);
      };
      // Moves are differences, so they take the turn and scale of the node but not its position.
      add(positions, "POSITION", turn);
      add(normals, "NORMAL", turnNormals);
    }
  }

  Json json_;
  std::set<size_t> nodes_;  // that have been read
  std::vector<Bytes> buffers_;
  Model model_;
};

}  // namespace

// Every call has a reader of its own, so calls on several threads share no model or buffers.
Model readGltf(ByteView file) { return GltfReader(file).read(); }

Bytes gltfWithData(ByteView file, const std::string& folder) {
  if (file.text().starts_with("glTF")) return file.copy();
  Json json = parseJson(file.text());
  if (!json.contains("buffers")) return file.copy();
  for (auto& buffer : json["buffers"]) {
    std::string address = buffer.value("uri", "");
    if (address.empty() || address.starts_with(kDataStart)) continue;
    // Addresses are escaped as in links, so "a%20b.bin" has to become "a b.bin" before the file is
    // found.
    buffer["uri"] = std::string(kDataStart) + "application/octet-stream;base64," +
                    base64(readBytes(folder + "/" + urlUnescape(address)));
  }
  return ByteView(jsonText(json)).copy();
}

}  // namespace engine
