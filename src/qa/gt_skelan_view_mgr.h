// A window in which authors look through the skeletons of the content and play their animations. It
// works in a scene of its own, without the launcher, too.
#pragma once

#include "engine/base/color.h"
#include "engine/object/asset.h"
#include "engine/object/callback.h"
#include "engine/scene/scene_object.h"

namespace engine {
class Bundle;
class Image;
class Label;
class ToggleGroup;
}  // namespace engine

namespace kvrn {

using namespace engine;

class BetterListView;

enum class GTEnumSkType : int32_t {
  eSkeletonGraphic = 1,   // on a canvas
  eSkeletonAnimation = 2  // in the scene
};
enum class GTEnumSkPlayType : int32_t {
  eNone,        // the chosen animation, once
  eInTurnPlay,  // one after the other, over and over
  eLoopPlay     // the chosen one, over and over
};

// What there is to look at.
class GTSkelanFilesData final : public Asset {
 public:
  static void describe(Class<GTSkelanFilesData>& c);

  std::vector<std::string> dirs;         // where its author has looked for them
  std::vector<std::string> skelanPaths;  // "Assets/..."
};

// On a row of the objects.
class GTSkelanFileInfo final : public Component {
 public:
  static void describe(Class<GTSkelanFileInfo>& c);

  int32_t index = 0;
  Ref<Image> bg;
  Ref<Label> txName;
  std::string skelanName, skelanPath;
};

struct GTSkelanDetail {
  Ref<SceneObject> skelanNode;
  std::string aniName;
  GTEnumSkType type = GTEnumSkType::eSkeletonGraphic;
};

// On a row of the animations.
class GTSkelanAniInfo final : public Component {
 public:
  static void describe(Class<GTSkelanAniInfo>& c);

  int32_t index = 0;
  Ref<Image> bg;
  Ref<Label> txName;
  Ref<SceneObject> skelanNode;
  std::string aniName;
  GTEnumSkType type = GTEnumSkType::eSkeletonGraphic;
};

class GTSkelanViewMgr final : public Component {
 public:
  static void describe(Class<GTSkelanViewMgr>& c);

  // --- Set by the scene ---
  Ref<GTSkelanFilesData> skelanFilesData;
  Ref<BetterListView> loopSkelanList, loopAniList;
  Ref<SceneObject> skelanItem, aniItem;  // the templates of their rows
  Ref<Label> selectSkelanName, selectSkelanPath;
  Ref<SceneObject> skelanLoading;
  Ref<ToggleGroup> options;  // the first toggle plays in turn, the second one loops
  Ref<Transform> displayParent;
  Color leftBarColor{1, 1, 1, 200 / 255.f};
  Color rightTabColor{161 / 255.f, 168 / 255.f, 161 / 255.f, 220 / 255.f};
  Color selectTabColor{1, 0, 0, 0.3f};

  // --- What the rows call ---
  void OnSkelanItemClick(int32_t index, GTSkelanFileInfo* item);  // the index counts for nothing
  void OnSkelanAniClick(GTSkelanAniInfo* item);
  // Shows which object is the chosen one, on rows that have been reused, too.
  void OnDrag();

  int32_t selectFileIndex = -1;
  GTEnumSkPlayType optionType = GTEnumSkPlayType::eInTurnPlay;
  Ref<SceneObject> selectSkelanGo;
  int32_t selectSkelanLayer = 0;  // as the object was loaded
  std::vector<GTSkelanDetail> skelanDetails;
  int32_t totalAniLen = 0;
  // The next animation begins in the frame that finds both numbers equal.
  int32_t curPlayAniIdx = 0, nextPlayAniIdx = 0;
  bool stopTick = true;

  void onStarted() override;
  void onUpdate() override;
  void onDestroyed() override;

 private:
  void InitializeResourceManager();
  void OnToggleChanged(bool isOn, int32_t index);
  void RefreshLoopSkelanEvent(int32_t index, SceneObject& row);
  void refreshAnimation(int32_t index, SceneObject& row);
  void OnSkelanLoaded(const SceneObject* asset);
  void SG_PlayAnimation(GTEnumSkType type, SceneObject* go, const std::string& animationName,
                        int32_t trackIndex, bool bLoop, const Callback<void()>& completeCB);

  Ref<Bundle> _manifestBundle, _routeAssetBundle;
  int32_t choice_ = 0;  // counts the chosen objects
};

}  // namespace kvrn
