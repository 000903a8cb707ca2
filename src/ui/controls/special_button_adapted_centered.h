// A wide button whose picture, icon and texts the scripts choose; the texts shrink until they fit.
#pragma once

#include "engine/base/event.h"
#include "engine/scene/scene_object.h"

namespace engine {
class Image;
class Label;
}  // namespace engine

namespace kvrn {

using namespace engine;

class SpecialButtonAdaptedCentered final : public Component {
 public:
  static void describe(Class<SpecialButtonAdaptedCentered>& c);

  Ref<RectTransform> SelfRect;
  Ref<Image> BtnImg, Icon;
  std::vector<Ref<Label>> TextComps;  // the first two are set below
  float EdgeWidth = 20;               // free at each side
  float IntervalWidth = 20;           // between icon and texts
  float BtnWidth = 400, IconWidth = 90;

  // Sizes of 0 and empty texts hide what they belong to.
  void SetButtonSetting(const std::string& btnImgPath, const Value& owner, float btnW,
                        const std::string& fontName, int32_t fontSize, int32_t OutlineW,
                        const std::string& OutlineCol, const std::string& iconPath, float iconW,
                        float iconH, const std::string& txt1, const std::string& txt2);

  void onCreated() override;
  void onDestroyed() override;

 private:
  void fit();

  std::vector<std::pair<Ref<Label>, ListenerId>> watched_;
};

}  // namespace kvrn
