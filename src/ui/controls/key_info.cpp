/*
 * Writes the key of the newest request onto its target object, so that an older request no longer
 * finds its own there.
 */
#include "ui/controls/key_info.h"

namespace kvrn {

LatestRequest::LatestRequest(SceneObject& target, const std::string& key)
    : info_(target.getOrAdd<KeyInfo>()), key_(key) {
  info_->m_KeyValue = key;
}

void KeyInfo::describe(Class<KeyInfo>& c) {
  c.name("KeyInfo").base<Component>();
  c.field<&KeyInfo::m_KeyValue>();
  c.field<&KeyInfo::m_KeyValue>("KeyValue").stored(false);
}

}  // namespace kvrn
