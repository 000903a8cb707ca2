// Looks of a widget that are chosen by name.
#pragma once

#include "engine/base/color.h"
#include "engine/base/event.h"
#include "engine/object/asset.h"
#include "engine/scene/scene_object.h"

namespace kvrn {

using namespace engine;

struct ColorCtrlItem {
  static void describe(Class<ColorCtrlItem>& c);

  std::string ColorName;
  engine::Color Color = kWhite;
};

// Colours of the graphic beside it.
class MultiColorCtrl final : public Component {
 public:
  static void describe(Class<MultiColorCtrl>& c);

  std::string ColorGroupName;
  bool AutoSetToGraphics = true;
  std::vector<ColorCtrlItem> Colors;
  // While it plays, an animation leads from one to the other.
  std::string StartColorName = "Lock", EndColorName = "NotTail";
  bool PlayAni = false;
  float AniProgress = 0;

  const std::string& ColorName() { return mColorName; }
  void setColorName(const std::string& name);
  void UpdateColor(const std::string& name);
  void UpdateAnimation();
  Color GetColorByName(const std::string& name);  // white when there is none

  void onUpdate() override { UpdateAnimation(); }

 private:
  void show(Color color);

  std::string mColorName;
  static const ListenerId renewing_;
};

struct ImageSourceCtrlItem {
  static void describe(Class<ImageSourceCtrlItem>& c);

  std::string SourceName;
  Ref<Asset> Source;  // a sprite or a material
  Vec2 Size{-1};      // what isn't above 0 stays
};

// Pictures of the image beside it.
class MultiImageSourceCtrl final : public Component {
 public:
  static void describe(Class<MultiImageSourceCtrl>& c);

  std::string SourceGroupName;
  bool AutoSetToImage = true;
  std::vector<ImageSourceCtrlItem> Sources;

  const std::string& SourceName() { return mSourceName; }
  void setSourceName(const std::string& name);
  void UpdateSource(const std::string& name);
  std::optional<ImageSourceCtrlItem> GetSourceCtrlItemByName(const std::string& name) const;

 private:
  std::string mSourceName;
  static const ListenerId renewing_;
};

}  // namespace kvrn
