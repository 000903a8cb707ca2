/*
 * Publishes the edition and channel checks by name through the engine's class descriptions.
 * regionName itself isn't listed, only its getter, so described access can read it but not set it.
 */
#include "core/app_global_define.h"

namespace kvrn {

void AppGlobalDefine::describe(Class<AppGlobalDefine>& c) {
  c.name("AppGlobalDefine");
  c.methods<&AppGlobalDefine::APP_SAMSUNG_VER, &AppGlobalDefine::APP_AMAZON_VER,
            &AppGlobalDefine::APP_OVERSEA_VER, &AppGlobalDefine::APP_CHINESE_VER,
            &AppGlobalDefine::GetPublishVersionStr, &AppGlobalDefine::GetRegionName,
            &AppGlobalDefine::IsTempPackage>();
}

void AppChannelDefine::describe(Class<AppChannelDefine>& c) {
  c.name("AppChannelDefine");
  c.method<&AppChannelDefine::APP_FACEBOOKTEST_VER>();
}

}  // namespace kvrn
