// Models in glTF 2.0, as modelling programs write them.
#pragma once

#include "engine/base/bytes.h"
#include "engine/render/mesh.h"

namespace engine {

// All meshes of the file where its scene puts them, in our space. Takes .glb files and .gltf files
// that hold their data. Throws for damaged ones. Any thread may call it.
Model readGltf(ByteView file);

// A .gltf file with the contents of the files that it refers to.
Bytes gltfWithData(ByteView file, const std::string& folder);

}  // namespace engine
