// What each player has agreed to on the game's own page about permissions.
#pragma once

#include "platform/permissions.h"

namespace kvrn {

using namespace engine;

// Kept in the settings store: a bit for each permission, at its number modulo 32.
class PermissionConsentMgr : public Object {
 public:
  static constexpr bool replaceable = true;
  static void describe(Class<PermissionConsentMgr>& c);

  static PermissionConsentMgr* Inst();
  PermissionConsentMgr();

  bool IsConsentOpen(const std::string& roleId, PermissionRequestCodeEnum permission);
  int32_t GetConsentStatusRaw(const std::string& roleId);
  void SetConsentStatus(const std::string& roleId, PermissionRequestCodeEnum permission, bool open);
  void SetConsentStatusRaw(const std::string& roleId, int32_t number);
  // Of the text that was agreed to.
  std::string GetConsentVersion(const std::string& roleId);
  void SetConsentVersion(const std::string& roleId, const std::string& version);

  bool IsBitSet(int32_t number, int32_t offset);
  void SetBit(InOut<int32_t> number, int32_t offset);
  void ClearBit(InOut<int32_t> number, int32_t offset);

  static inline const std::string VERSION_CONSENT = "1.0.0";
  static inline const std::string KEY_VERSION = "PermissionConsentMgr_VERSION_";
  static inline const std::string KEY_STATUS = "PermissionConsentMgr_STATUS_";
};

}  // namespace kvrn
