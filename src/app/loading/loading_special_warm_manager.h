// Backgrounds of loading windows that the scripts choose.
#pragma once

#include "engine/object/callback.h"
#include "engine/scene/component.h"

namespace engine {
class Material;
}

namespace kvrn {

using namespace engine;

// Loads the chosen one early, so that it is there when a window shows.
class CLoadingSpecialWarmManager final : public Component {
 public:
  static void describe(Class<CLoadingSpecialWarmManager>& c);

  // Looked for in the scenes. None without one.
  static CLoadingSpecialWarmManager* Instance();

  using Finished = Callback<void(bool loaded)>;
  void WarmLoading(const Finished& finished, bool fromBackground);
  bool IsLoading() const { return m_isLoading; }
  Material* GetDefaultBgMat() const { return m_defaultLoadingBgMat; }
  // The last one that has been loaded.
  Material* GetSpecialBgMat() const { return m_specialBgMat; }
  void WritePlayerPrefsErrorEvent() {}

  // For reports: the last paths that were asked for, and the file that couldn't be loaded.
  static inline std::string LocalSaveValue1, LocalSaveValue2;  // by a background, by the launch
  static inline std::string LoadFailedFileName;

  Ref<Material> m_defaultLoadingBgMat;  // set by the scene

 private:
  void finish(const Ref<Material>& material, const Finished& finished);

  static inline Ref<CLoadingSpecialWarmManager> instance_;
  Ref<Material> m_specialBgMat;
  bool m_isLoading = false;
};

}  // namespace kvrn
