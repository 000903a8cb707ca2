// Content bundles: the files that all assets come from. A bundle is a zip archive of plain files;
// "bundle.json" in it tells what is there.
#pragma once

#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/bytes.h"
#include "engine/object/description.h"
#include "engine/object/operation.h"

namespace engine {

struct AssetContent;
struct AssetLink;
struct BundledAsset;
struct BundleContent;

// A bundle being opened, or an asset being loaded, over frames. Never done inside the call that
// begins it.
class Loading : public Operation {
 public:
  static void describe(Class<Loading>& c);

  // The bundle or asset; none until it is done, and when it failed.
  Object* object() const { return object_; }
  Value result() override { return object(); }

  // Only noted.
  int priority = 0;
  bool checksCompatibility = true;

 private:
  friend class Loads;
  Ref<Object> object_;
};

// Open until it is closed, whoever holds it.
class Bundle final : public Object {
 public:
  static void describe(Class<Bundle>& c);
  ~Bundle();

  // The bundle begins at the offset and reaches to the end of the file. None when the file is
  // missing, damaged or no bundle; the caller tells of it.
  static Bundle* open(const std::string& path, uint64_t offset = 0);
  static Bundle* open(Bytes content);
  static Ref<Loading> openOverFrames(const std::string& path, uint64_t offset = 0);
  // What came with the application and needs no route: the bundle "builtin" of the streaming
  // assets. It is opened at the first use; none when there is none.
  static Bundle* builtIn();

  // None when the bundle has no such asset, with an error line when it is damaged. Letter case
  // doesn't count in names. One name may stand for assets of several kinds; the kind has to be the
  // one it was packed as. While the bundle is open, it always gives the same object.
  Object* load(std::string_view name, const ClassInfo& kind);
  template <class T>
  T* load(std::string_view name) {
    return cast<T>(load(name, classOf<T>()));
  }
  Ref<Loading> loadOverFrames(std::string_view name, const ClassInfo& kind);
  // As authored, in packing order.
  std::vector<std::string> assetNames() const;

  // The bundle is gone, and its assets with it, or else they live on as long as somebody refers to
  // them. Loads that wait for it fail.
  void close(bool destroyAssets);

 private:
  friend Object* findAsset(std::string_view name, const ClassInfo& kind);
  template <class T, class... A>
  friend Ref<T> make(A&&...);
  explicit Bundle(BundleContent&& content);

  std::shared_ptr<BundledAsset> find(std::string_view name, const ClassInfo& kind) const;
  Object* load(BundledAsset& asset);
  void makePiece(BundledAsset& asset);
  void defineScene(const std::shared_ptr<BundledAsset>& asset);
  void keepLinks(const std::vector<AssetLink>& links);

  std::vector<std::shared_ptr<BundledAsset>> assets_;
  std::set<std::string> linkedNames_;  // of assets that these refer to and other bundles give
};

// Nobody needs this to free memory: an asset goes with its bundle or its last reference. It ends in
// a later frame, and is counted.
Ref<Operation> releaseUnusedAssets();
int unusedAssetReleases();

// An asset of the open bundles; of several that have it, the one opened last gives it.
Object* findAsset(std::string_view name, const ClassInfo& kind);
template <class T>
T* findAsset(std::string_view name) {
  return cast<T>(findAsset(name, classOf<T>()));
}

}  // namespace engine
