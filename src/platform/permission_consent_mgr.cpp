/*
 * Remembers for each role which permissions were agreed to, and for which version of the text. The
 * permissions of a role share one number in the settings store, under a key that ends in the
 * role's id, and the version has a key of its own. A change reads that number, alters one bit and
 * writes it back. Methods first look for a hotfix and, if there is one, leave the whole call to
 * it; as they call one another, a replaced step also takes effect in the methods built on it.
 */
#include "platform/permission_consent_mgr.h"

#include "engine/base/settings.h"

namespace kvrn {

// Only the low five bits of the offset count: 33 & 31 is 1, which gives 2, the same bit as offset
// 1. Permissions whose numbers differ by 32 would therefore share their consent. The unsigned 1
// keeps the shift to bit 31 well defined.
static uint32_t bitAt(int32_t offset) { return 1u << (offset & 31); }

PermissionConsentMgr* PermissionConsentMgr::Inst() {
  if (auto& fix = hotfix<&PermissionConsentMgr::Inst>) return fix();
  return Singleton<PermissionConsentMgr>::Instance();
}

PermissionConsentMgr::PermissionConsentMgr() {
  if (auto& fix = constructorHotfix<PermissionConsentMgr>) fix(this);
}

bool PermissionConsentMgr::IsConsentOpen(const std::string& roleId,
                                         PermissionRequestCodeEnum permission) {
  if (auto& fix = hotfix<&PermissionConsentMgr::IsConsentOpen>)
    return fix(this, roleId, permission);
  return IsBitSet(GetConsentStatusRaw(roleId), static_cast<int32_t>(permission));
}

int32_t PermissionConsentMgr::GetConsentStatusRaw(const std::string& roleId) {
  if (auto& fix = hotfix<&PermissionConsentMgr::GetConsentStatusRaw>) return fix(this, roleId);
  return settings().getInt(KEY_STATUS + roleId);
}

void PermissionConsentMgr::SetConsentStatus(const std::string& roleId,
                                            PermissionRequestCodeEnum permission, bool open) {
  if (auto& fix = hotfix<&PermissionConsentMgr::SetConsentStatus>) {
    return fix(this, roleId, permission, open);
  }
  // The other permissions live in the same number, so it is read first and only one bit of it is
  // changed. SetBit and ClearBit alter the local copy, and nothing is kept until it is written
  // back below.
  int32_t status = GetConsentStatusRaw(roleId);
  int32_t offset = static_cast<int32_t>(permission);
  if (open)
    SetBit(status, offset);
  else
    ClearBit(status, offset);
  SetConsentStatusRaw(roleId, status);
}

// Replaces the consent to all permissions of the role at once.
void PermissionConsentMgr::SetConsentStatusRaw(const std::string& roleId, int32_t number) {
  if (auto& fix = hotfix<&PermissionConsentMgr::SetConsentStatusRaw>) {
    return fix(this, roleId, number);
  }
  settings().set(KEY_STATUS + roleId, number);
}

std::string PermissionConsentMgr::GetConsentVersion(const std::string& roleId) {
  if (auto& fix = hotfix<&PermissionConsentMgr::GetConsentVersion>) return fix(this, roleId);
  // A role with no stored version gets VERSION_CONSENT, so the result alone does not tell whether
  // one was ever stored.
  return settings().getText(KEY_VERSION + roleId, VERSION_CONSENT);
}

void PermissionConsentMgr::SetConsentVersion(const std::string& roleId,
                                             const std::string& version) {
  if (auto& fix = hotfix<&PermissionConsentMgr::SetConsentVersion>) {
    return fix(this, roleId, version);
  }
  settings().set(KEY_VERSION + roleId, version);
}

bool PermissionConsentMgr::IsBitSet(int32_t number, int32_t offset) {
  if (auto& fix = hotfix<&PermissionConsentMgr::IsBitSet>) return fix(this, number, offset);
  // Any bit that is left converts to true, bit 31 included, where number itself is negative.
  return number & bitAt(offset);
}

void PermissionConsentMgr::SetBit(InOut<int32_t> number, int32_t offset) {
  if (auto& fix = hotfix<&PermissionConsentMgr::SetBit>) return fix(this, number, offset);
  // With 5 and offset 1 this is 5 | 2, which is 7. A bit that is already set stays set.
  number.value |= bitAt(offset);
}

void PermissionConsentMgr::ClearBit(InOut<int32_t> number, int32_t offset) {
  if (auto& fix = hotfix<&PermissionConsentMgr::ClearBit>) return fix(this, number, offset);
  // With 7 and offset 1 the mask clears the 2 and leaves 5. A bit that is already clear stays
  // clear.
  number.value &= ~bitAt(offset);
}

void PermissionConsentMgr::describe(Class<PermissionConsentMgr>& c) {
  c.name("PermissionConsentMgr");
  c.property<&PermissionConsentMgr::Inst>();
  c.methods<&PermissionConsentMgr::IsConsentOpen, &PermissionConsentMgr::GetConsentStatusRaw,
            &PermissionConsentMgr::SetConsentStatus, &PermissionConsentMgr::SetConsentStatusRaw,
            &PermissionConsentMgr::GetConsentVersion, &PermissionConsentMgr::SetConsentVersion,
            &PermissionConsentMgr::IsBitSet, &PermissionConsentMgr::SetBit,
            &PermissionConsentMgr::ClearBit>();
  c.fields<&PermissionConsentMgr::VERSION_CONSENT, &PermissionConsentMgr::KEY_VERSION,
           &PermissionConsentMgr::KEY_STATUS>();
}

}  // namespace kvrn
