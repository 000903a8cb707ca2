/*
 * Turns a list of bundles into zip archives. Every asset is first gathered into a Packed, with its
 * lines for the index, its file and its references. References can be resolved only when all
 * bundles are gathered, since they may lead to a later one; that gives the dependencies. The
 * manifest comes last because it holds the digests of the finished archives.
 */
#include "engine/content/packer.h"

#include <filesystem>

#include "engine/base/files.h"
#include "engine/base/hash.h"
#include "engine/base/text.h"
#include "engine/base/zip.h"
#include "engine/content/asset_kind.h"
#include "engine/content/content_reader.h"
#include "engine/content/plain_assets.h"

namespace engine {

namespace {

struct Reference {
  std::string asset, kind;  // any kind when none is said
  // The asset that holds the reference, for the error line in `target`.
  std::string from;
};

// An asset as one kind.
struct Line {
  std::string name, title, kind;
  bool hasFile = false;
  Json fields;
};

struct Packed {
  std::string name;
  std::vector<Line> lines;
  // One content for each packed asset, however many lines name it.
  std::vector<std::pair<std::string, Bytes>> files;
  std::vector<Reference> references;
  std::optional<std::vector<std::string>> dependencies;  // when the list says them
};

void collectReferences(const Json& json, const std::string& from, std::vector<Reference>& found) {
  eachReference(json, [&](const Json& reference) {
    found.push_back({jsonGet<std::string>(reference, "asset"), reference.value("kind", ""), from});
  });
}

// What a file holds when the list doesn't say it.
Json usualKinds(const std::string& name, const Bytes& content) {
  Json kinds = Json::object();
  // "Assets/Card/Front.PNG" gives "png". Without a dot, rfind gives npos, and npos + 1 is 0, so
  // the whole name is compared.
  std::string extension = lowerInvariant(name.substr(name.rfind('.') + 1));
  for (auto& kind : AssetKind::all()) {
    if (std::count(kind.extensions.begin(), kind.extensions.end(), extension)) {
      kinds[std::string(kind.kind().name())] = Json::object();
    }
  }
  // The remaining ones are stored fields and say their class.
  if (kinds.empty()) {
    const std::string_view text = withoutMark(ByteView(content).text());
    // What doesn't begin like a JSON object is refused here, before the parser is tried on it.
    if (!trim(text).starts_with('{')) {
      throw std::runtime_error("files of this kind can't be packed");
    }
    kinds[jsonGet<std::string>(parseOwnJson(text), "type")] = Json::object();
  }
  return kinds;
}

// Declared early because packFolder hands each file back to packAsset, which may have called it.
void packAsset(Json asset, const std::string& folder, Packed& bundle);

// What is said of a folder holds for each file in it.
void packFolder(const Json& asset, const std::string& folder, Packed& bundle) {
  std::string name = jsonGet<std::string>(asset, "name"), from = asset.value("file", name);
  std::vector<std::string> files = listFiles(std::filesystem::path(folder) / from);
  // The order of a directory listing isn't fixed, and the same input has to give the same bytes.
  std::sort(files.begin(), files.end());
  const bool hasModels =
      std::ranges::any_of(files, [](auto& path) { return path.ends_with(".gltf"); });
  for (auto& path : files) {
    // A copy of the whole entry, so that its kinds and their fields hold for this file, too. Only
    // name and file are replaced below.
    Json file = asset;
    // Keeps its leading slash, which the test for hidden files and the joining below count on.
    std::string fileName = path.substr(path.rfind('/'));
    // What desktops leave behind, and the data that .gltf files bring along.
    if (fileName.starts_with("/.") || (hasModels && fileName.ends_with(".bin"))) continue;
    // With the name "Assets/Cards" and the file "cards", "a.png" is loaded as "Assets/Cards/a.png"
    // and read from "cards/a.png".
    file["name"] = name + fileName;
    file["file"] = from + fileName;
    packAsset(std::move(file), folder, bundle);
  }
}

void packFile(const Json& asset, const std::string& name, const std::string& path, Packed& bundle);

void packAsset(Json asset, const std::string& folder, Packed& bundle) {
  if (asset.is_string()) asset = {{"name", asset}};
  std::string name = jsonGet<std::string>(asset, "name");
  // An absolute "file" takes the place of the folder, as the path operator has it.
  std::string path = std::filesystem::path(folder) / asset.value("file", name);
  // Given content goes before a folder of the same name. The folder is handled outside the try, so
  // a message gets the name of its file in front, and not that of the folder as well.
  if (!asset.contains("content") && folderExists(path)) return packFolder(asset, folder, bundle);
  try {
    packFile(asset, name, path, bundle);
  } catch (const FileError&) {
    throw;  // it names the file
  } catch (const std::exception& error) {
    throw std::runtime_error(name + ": " + error.what());
  }
}

void packFile(const Json& asset, const std::string& name, const std::string& path, Packed& bundle) {
  std::string fileFolder = path.substr(0, path.rfind('/'));
  Bytes content;
  if (auto given = asset.find("content"); given != asset.end()) {
    // A string is taken as it stands; other JSON is written out as text.
    content = ByteView(given->is_string() ? given->get<std::string>() : jsonText(*given)).copy();
  } else {
    content = readBytes(path);
  }

  Json kinds = asset.contains("kinds") ? asset["kinds"] : usualKinds(name, content);
  for (auto& [kindName, fields] : kinds.items()) {
    Line line{name, "", kindName, true, fields};
    const ClassInfo* kind = ClassInfo::tryFind(kindName);
    // A kind that the list names must exist. One that came from the file's own "type" may be
    // unknown here; its file is then handled as stored fields.
    if (!kind && asset.contains("kinds")) {
      throw std::runtime_error("there is no kind \"" + kindName + "\"");
    }
    const AssetKind* known = kind ? AssetKind::find(*kind) : nullptr;
    // The title comes from the content as it is before this kind's `pack` replaces it.
    if (known && known->title) line.title = known->title({name, content});
    // All kinds of an asset share one content: what this kind makes of it is what the following
    // kinds get and what is stored in the end.
    if (known && known->pack) content = known->pack(content, fileFolder);
    if (kindName == "Sprite" && kinds.contains("Texture")) {
      // The sprite is a part of the picture, whose file belongs to the texture.
      line.hasFile = false;
      // A texture that the list gives stays. Otherwise the sprite refers to the asset of its own
      // name.
      if (!line.fields.contains("texture")) line.fields["texture"] = {{"asset", name}};
    }
    // Without a `read` of its own, a kind is stored as JSON fields, and the references in them
    // count like those in the list. Files of other kinds aren't searched.
    if (line.hasFile && !(known && known->read)) {
      const Json stored = parseOwnJson(ByteView(content).text());
      if (!stored.is_object()) throw std::runtime_error("it is no JSON object");
      collectReferences(stored, name, bundle.references);
    }
    collectReferences(line.fields, name, bundle.references);
    bundle.lines.push_back(std::move(line));
  }
  bundle.files.emplace_back(name, std::move(content));
}

// By name and title, in lower case.
using Index = std::unordered_multimap<std::string, std::pair<const Packed*, const Line*>>;

// The index points into `bundles` and their lines, so neither may grow or move while it is in use.
// One name can have several entries, such as a texture and the sprite that is part of it.
Index indexOf(const std::vector<Packed>& bundles) {
  Index index;
  for (auto& bundle : bundles) {
    for (auto& line : bundle.lines) {
      index.emplace(lowerInvariant(line.name), std::pair(&bundle, &line));
      if (!line.title.empty()) {
        index.emplace(lowerInvariant(line.title), std::pair(&bundle, &line));
      }
    }
  }
  return index;
}

// The bundle that a reference leads to; none for what the engine brings along.
const Packed* target(const Reference& reference, const Index& index) {
  // A title is found like a name. When a kind is said, an entry of the right name but another kind
  // is passed over.
  auto [first, last] = index.equal_range(lowerInvariant(reference.asset));
  for (; first != last; ++first) {
    auto& [bundle, line] = first->second;
    if (reference.kind.empty() || reference.kind == line->kind) return bundle;
  }
  // The engine is asked only after the bundles, so a packed asset goes before a built-in one of
  // the same name.
  for (auto& kind : AssetKind::all()) {
    bool isWanted = reference.kind.empty() || reference.kind == kind.kind().name();
    if (isWanted && kind.builtIn && kind.builtIn(reference.asset)) return nullptr;
  }
  throw std::runtime_error(reference.from + " refers to \"" + reference.asset +
                           "\", which is in no bundle");
}

Bytes archive(const Packed& bundle) {
  Json index = {{"name", bundle.name}, {"assets", Json::array()}};
  for (auto& line : bundle.lines) {
    Json& entry = index["assets"].emplace_back(Json{{"name", line.name}, {"kind", line.kind}});
    if (!line.title.empty()) entry["title"] = line.title;
    if (line.hasFile) entry["file"] = line.name;
    if (!line.fields.empty()) entry["fields"] = line.fields;
  }
  ZipWriter zip;
  zip.add("bundle.json", jsonText(index, 1));
  for (auto& [name, content] : bundle.files) {
    std::string extension = lowerInvariant(name.substr(name.rfind('.') + 1));
    // These formats are compressed already; a second pass would cost time and gain next to
    // nothing.
    bool isPacked = extension == "png" || extension == "jpg" || extension == "ogg";
    zip.add(name, content, isPacked ? 0 : 6);
  }
  return zip.finish();
}

}  // namespace

std::map<std::string, Bytes> packBundles(const Json& list, const std::string& folder) {
  std::vector<Packed> bundles;
  for (auto& [name, content] : list.items()) {
    // The reference holds only until the next bundle is added, which can move them all.
    Packed& bundle = bundles.emplace_back();
    bundle.name = name;
    for (auto& asset : jsonMember(content, "assets")) packAsset(asset, folder, bundle);
    if (content.contains("dependencies")) bundle.dependencies = content["dependencies"];
  }

  // Which bundles each one refers to, in the order of the references.
  std::map<std::string, std::vector<std::string>> direct;
  // Keeps the first place of a name and drops repeats, so the order follows the references.
  auto add = [](std::vector<std::string>& names, const std::string& name) {
    if (std::find(names.begin(), names.end(), name) == names.end()) names.push_back(name);
  };
  // From here on `bundles` must not change, for the index points into it.
  Index index = indexOf(bundles);
  for (auto& bundle : bundles) {
    for (auto& reference : bundle.references) {
      const Packed* other = target(reference, index);
      // Built-in assets and those of the same bundle need no other bundle.
      if (other && other != &bundle) add(direct[bundle.name], other->name);
    }
  }

  // The manifest tells all that a bundle needs: first what it refers to, then what those need.
  Json dependencies = Json::object();
  for (auto& bundle : bundles) {
    std::vector<std::string> all = direct[bundle.name];
    // The list grows while it is walked, hence the index in place of an iterator. If A refers to
    // B, B to C and C to A, then A starts with [B], gets C from B and skips itself at C: [B, C].
    // Circles end because no name is added twice.
    for (size_t i = 0; i < all.size(); ++i) {
      for (auto& further : direct[all[i]]) {
        if (further != bundle.name) add(all, further);
      }
    }
    // A stated list replaces the whole result, but the references were still looked up above and
    // had to lead somewhere.
    dependencies[bundle.name] = bundle.dependencies.value_or(all);
  }

  std::map<std::string, Bytes> archives;
  Json digests = Json::object();
  for (auto& bundle : bundles) {
    const Bytes& packed = archives[bundle.name] = archive(bundle);
    digests[bundle.name] = md5Text(packed);
  }
  Packed manifest{"assetbundles"};
  // The manifest takes the same way as any asset. Its content is given, so no file is read from
  // `folder`.
  packAsset({{"name", "AssetBundleManifest"},
             {"content", {{"dependencies", dependencies}, {"digests", digests}}},
             {"kinds", {{classOf<BundleManifest>().name(), Json::object()}}}},
            folder, manifest);
  archives[manifest.name] = archive(manifest);
  return archives;
}

void packBundles(const Json& list, const std::string& folder, const std::string& target) {
  // All bundles are packed before the first is written, so a failure in packing leaves the target
  // as it was.
  for (auto& [name, content] : packBundles(list, folder)) {
    std::string path = target + "/" + name;
    // A name may hold folders: "assets/card.assetbundle" needs "assets" below the target.
    makeFolder(path.substr(0, path.rfind('/')));
    replaceFile(path, content);
  }
}

}  // namespace engine
