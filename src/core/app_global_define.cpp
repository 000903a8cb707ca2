#include "core/app_global_define.h"

namespace kvrn {

void AppGlobalDefine::describe(Class<AppGlobalDefine>& c) {
  c.name("AppGlobalDefine");
  c.method<&AppGlobalDefine::APP_SAMSUNG_VER>();
  c.method<&AppGlobalDefine::APP_AMAZON_VER>();
  c.method<&AppGlobalDefine::APP_OVERSEA_VER>();
  c.method<&AppGlobalDefine::APP_CHINESE_VER>();
  c.method<&AppGlobalDefine::GetPublishVersionStr>();
  c.method<&AppGlobalDefine::GetRegionName>();
  c.method<&AppGlobalDefine::IsTempPackage>();
}

void AppChannelDefine::describe(Class<AppChannelDefine>& c) {
  c.name("AppChannelDefine");
  c.method<&AppChannelDefine::APP_FACEBOOKTEST_VER>();
}

}  // namespace kvrn
