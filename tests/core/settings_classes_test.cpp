#include <gtest/gtest.h>

#include "core/client_version.h"
#include "core/defines.h"
#include "core/engine_setting.h"
#include "core/global_switch_manager.h"
#include "core/records.h"
#include "engine/device/device.h"
#include "engine/object/asset.h"
#include "support/captured_log.h"

namespace kvrn {
namespace {

TEST(ClientVersion, ComesFromTheApplicationsVersion) {
  struct {
    const char *application, *text;
  } cases[] = {{"1.1.5", "10005"}, {"2.3", "157774"}, {"1.x.5", "5"}, {"2.3.4.5", "30004"}};
  for (auto [application, text] : cases) {
    Device::applicationVersion = application;
    EXPECT_EQ(CClientVersion::VersionInfo(), text) << application;
  }
}

struct Lamp : Component {
  static void describe(Class<Lamp>& c) { c.name("Kvrn.Lamp").base<Component>(); }
  void onDisabled() override { destroyNow(next); }
  Ref<SceneObject> next;
};

TEST(GlobalSwitches, TurnAllComponentsOfAClass) {
  auto* lamp = SceneObject::create()->add<Lamp>();
  for (const char* name : {"Kvrn.Lamp", "Lamp"}) {
    GlobalSwitchManager::SetAllComponentsEnable(name, false);
    EXPECT_FALSE(lamp->enabled());
    GlobalSwitchManager::SetAllComponentsEnable(name, true);
    EXPECT_TRUE(lamp->enabled());
  }
  EXPECT_THROW(GlobalSwitchManager::SetAllComponentsEnable("Torch", false), std::invalid_argument);

  lamp->next = SceneObject::create();
  lamp->next->add<Lamp>();
  GlobalSwitchManager::SetAllComponentsEnable("Lamp", false);
  EXPECT_FALSE(lamp->next);
}

TEST(EngineSetting, DestroysWhatBelongsToScenesAndAssetsWhenAllowed) {
  CapturedLog log;
  auto asset = make<Asset>();
  EngineSetting::DestroyObject(asset, false);
  log.expect("Destroying assets is not permitted");
  EXPECT_TRUE(asset);
  EngineSetting::DestroyObject(asset, true);
  EXPECT_FALSE(asset);
  Ref<SceneObject> object = SceneObject::create();
  EngineSetting::DestroyObject(object, false);
  EXPECT_FALSE(object);
  EngineSetting::DestroyObject(nullptr, false);
  auto record = make<IPPort>();
  EngineSetting::DestroyObject(record, true);
  log.expect("can't be destroyed");
  EXPECT_TRUE(record);
}

TEST(Defines, LayersHaveTheirNumbers) {
  EXPECT_EQ(layerName(LayerDefine::UIAlways), "UIAlways");
  EXPECT_EQ(layerName(LayerDefine::IgnoreRaycast), "Ignore Raycast");
  EXPECT_EQ(layerName(LayerDefine::AppLayer10), "AppLayer10");
}

}  // namespace
}  // namespace kvrn
