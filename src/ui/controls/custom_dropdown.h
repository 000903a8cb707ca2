// A drop-down whose options show pictures that the scripts name.
#pragma once

#include "engine/script/script_value.h"
#include "engine/widgets/drop_down.h"

namespace kvrn {

using namespace engine;

class CustomDropdown final : public DropDown {
 public:
  static void describe(Class<CustomDropdown>& c);

  static constexpr const char* CustomDropdown_OWNER = "CustomDropdown";  // of all pictures

  struct CustomOptionData : DropDownOption {
    static void describe(Class<CustomOptionData>& c);

    std::string m_ImgPath;

    const std::string& imagePath() const { return m_ImgPath; }
    void setImagePath(const std::string& nameOrPath);  // a sprite's name becomes its path
  };
  struct CustomOptionDataList {
    static void describe(Class<CustomOptionDataList>& c);

    std::vector<CustomOptionData> m_Options;

    void Add(const CustomOptionData& option) { m_Options.push_back(option); }
  };

  const std::vector<CustomOptionData>& customOptions() const { return m_CustomOptions.m_Options; }
  void setCustomOptions(std::vector<CustomOptionData> options);
  // From {{text = "…", spriteName = "…"}, …}.
  void ModifyOptionData(const ScriptTable& data);
  // Brings the pictures into the open list and fits its height.
  void AfterShow();

  void onPointerClick(PointerEvent* event) override;
  void onSubmit(PointerEvent* event) override;

 private:
  CustomOptionDataList m_CustomOptions;
};

}  // namespace kvrn
