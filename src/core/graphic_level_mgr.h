// One graphics level for all, and the modules that draw by it.
#pragma once

#include "core/singleton.h"

namespace kvrn {

using namespace engine;

class IGraphicLevelModule {
 public:
  static void describe(Class<IGraphicLevelModule>& c);
  virtual ~IGraphicLevelModule() = default;
  virtual void RefreshModule() = 0;
};

class GraphicLevelMgr : public Object, public Singleton<GraphicLevelMgr> {
 public:
  static void describe(Class<GraphicLevelMgr>& c);

  static inline int32_t Level = 1;

  void SetLevel(int32_t level);
  // Refreshes the module at once, and with every change of the level.
  void RegisterMoudle(IGraphicLevelModule* module);
  void UnRegisterMoudle(IGraphicLevelModule* module);

 private:
  std::vector<Ref<IGraphicLevelModule>> modules_;
};

}  // namespace kvrn
