#include "launch/patch/patch_mgr.h"

#include "core/util/singleton.h"
#include "engine/base/files.h"
#include "engine/base/folders.h"
#include "engine/content/bundle.h"
#include "engine/web/web_request.h"

namespace kvrn {

PatchMgr* PatchMgr::Inst() {
  if (auto& fix = hotfix<&PatchMgr::Inst>) return fix();
  return Singleton<PatchMgr>::Instance();
}

PatchMgr::PatchMgr()
    : LOCAL_PATCH_DIR(folders.persistentData + "/patch/"),
      m_Random(static_cast<uint64_t>(DateTime::localNow().ticks().count())),
      RUNTIME_PATCH_DIR(folders.persistentData + "/patch_engine/") {
  if (auto& fix = constructorHotfix<PatchMgr>) {
    fix(this);
    return;
  }
}

PatchMgr::~PatchMgr() = default;

void PatchMgr::describe(Class<PatchMgr>& c) {
  c.name("Kvrn.Engine.PatchMgr").base<Object>();
  c.property<&PatchMgr::Inst>();
  describeVersions(c);
  describeConfiguration(c);
  describeExtraction(c);
  describeStore(c);
}

}  // namespace kvrn
