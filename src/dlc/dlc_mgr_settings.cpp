/*
 * Adds DLCMgr's settings to its class description, among them the two limits that DLCTask reads.
 */
#include "dlc/dlc_mgr.h"

namespace kvrn {

void DLCMgr::describeSettings(Class<DLCMgr>& c) {
  c.field<&DLCMgr::USING_BREAK_POINT_TRANSFER>();
  c.field<&DLCMgr::USING_ASYNC_OPTI>();
  c.field<&DLCMgr::MAX_TASK_NUM>();
  c.field<&DLCMgr::MAX_WAIT_TASK_TIME>();
  c.field<&DLCMgr::PATCH_MIN_FREEDISK>();
}

}  // namespace kvrn
