// What the device remembers of its player.
#pragma once

#include "engine/object/description.h"

namespace kvrn {

using namespace engine;

// One record for the whole run, kept in the settings store. Scripts also write fields directly;
// such a change is stored with the next one that is made through `set`.
class LocalData : public Object {
 public:
  static void describe(Class<LocalData>& c);

  // The stored record. What is missing has its default; without a readable text, all have.
  static Ref<LocalData> load();

  // data->set(&LocalData::m_SoundOn, false): a value that differs is stored at the next `Update`.
  template <class T>
  void set(T LocalData::*field, const std::type_identity_t<T>& value) {
    if (this->*field == value) return;
    this->*field = value;
    m_bDirtyFlag = true;
  }

  void Save();
  // Once a frame: saves what has changed.
  void Update();
  // Fills in what a new record needs: the language of the device.
  void LoadDefaultValue();
  void LoadDefaultLanguage();
  void Destroy() {}

  // The digest of the last bulletin of a type that was seen; "" for none.
  std::string GetBulletinMD5(int32_t type) const;
  void SetBulletinMD5(int32_t type, const std::string& md5);

  bool m_BGMusicOn = true;
  bool m_SoundOn = true;
  bool m_VoiceZolo = true;
  bool m_FirstEnterTumult = true;
  bool m_FirstEnterGame = true;
  std::string m_Language;
  std::string m_BulletinMD5;
  std::map<int32_t, std::string> m_BulletinMD5Map;
  bool m_FirstEnterKaifu_Sale = true;
  bool m_FirstEnterKaifu_Monthly = true;
  uint32_t m_InstallTime = 0;  // seconds since 1970, 0 for not yet
  uint32_t m_ActiveTime = 0;
  int32_t m_YearAge = 0;
  int32_t m_MonthAge = 0;
  bool m_IsOver16 = true;
  bool m_IsOldPlayer = true;
  bool m_IsAgeGatePopup = false;
  bool m_IsGPSOn = false;
  bool m_SendServerBirthDay = false;
  std::string m_NewCountryCode;
  std::string m_RegionCode;
  int32_t m_FunGameGuidanceNum = 3;  // prompts left today
  DateTime m_LastUpdateFunGameGuidanceTime;
  DateTime m_LastUpdateGuideBuyTime;
  int32_t m_BuyMonthCardTipNum = 0;
  int32_t m_BuyGoldTipNum = 0;
  int32_t m_BuyTicketTipNum = 0;
  int32_t m_LastPatchVersion = 0;
  int32_t m_LastGameVersion = 0;
  bool m_bHasShowMonthlyCardPanel = false;
  bool m_bHasPopVoiceDontAskTips = false;

 private:
  bool m_bDirtyFlag = false;
};

}  // namespace kvrn
