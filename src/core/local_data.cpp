/*
 * Stores the player's record as one JSON text under one settings key and describes it to the
 * scripts. `load` builds the record from that text; afterwards `set` and `SetBulletinMD5` raise a
 * dirty flag, and `Update` turns a raised flag into one `Save`, however many changes came before
 * it. Reading and writing both go by the field list in `describe`, so a new member that isn't
 * listed there isn't kept. The flag itself isn't listed and so stays out of the text.
 */
#include "core/local_data.h"

#include "core/helpers/utilities.h"
#include "engine/base/settings.h"
#include "engine/object/described_json.h"

namespace kvrn {

namespace {

// `load` and `Save` have to agree on this key; under another one, records stored earlier would no
// longer be found.
constexpr char kKey[] = "UserLocalData";

}  // namespace

Ref<LocalData> LocalData::load() {
  auto data = make<LocalData>();
  std::string text = settings().getText(kKey);
  if (text.empty()) return data;
  try {
    JsonReader().readFields(classOf<LocalData>(), data, parseJson(text));
    // Lowered in case reading has gone through `set`: what was just loaded needn't be written
    // back.
    data->m_bDirtyFlag = false;
    return data;
  } catch (const JsonError&) {
    // A fresh object, since `data` may already hold part of the fields that were read before the
    // error.
    return make<LocalData>();  // the next change writes it anew
  }
}

// Writes whether or not anything has changed and leaves the flag alone, so after a direct call
// with the flag up, the next `Update` writes once more.
void LocalData::Save() {
  settings().set(kKey, jsonText(fieldsToJson(classOf<LocalData>(), this), 2));
}

void LocalData::Update() {
  if (!m_bDirtyFlag) return;
  Save();
  // Lowered only after `Save` has returned: if that throws, the flag stays up and the next call
  // tries again.
  m_bDirtyFlag = false;
}

void LocalData::LoadDefaultValue() {
  // Only an empty language is filled in, so one that was chosen before survives.
  if (m_Language.empty()) LoadDefaultLanguage();
}

void LocalData::LoadDefaultLanguage() {
  set(&LocalData::m_Language, Utilities::GetSystemLanguage());
}

std::string LocalData::GetBulletinMD5(int32_t type) const {
  auto found = m_BulletinMD5Map.find(type);
  return found == m_BulletinMD5Map.end() ? "" : found->second;
}

// Raises the flag even for a digest equal to the old one, unlike `set`, which compares first.
void LocalData::SetBulletinMD5(int32_t type, const std::string& md5) {
  m_BulletinMD5Map[type] = md5;
  m_bDirtyFlag = true;
}

namespace {

// The stored field, and the property through which changes are noticed.
template <auto Field>
FieldInfo& entry(Class<LocalData>& c, const char* key, const char* property) {
  using Type = std::remove_cvref_t<decltype(std::declval<LocalData&>().*Field)>;
  // The key names the value in the stored text, the property is what scripts see; renaming a key
  // leaves the value stored under the old one unread.
  c.field<Field>(key);
  return c.property<[](LocalData& data) { return data.*Field; },
                    [](LocalData& data, const Type& value) { data.set(Field, value); }>(property);
}

}  // namespace

void LocalData::describe(Class<LocalData>& c) {
  c.name("Kvrn.Engine.LocalData");
  // The stored text has this order.
  entry<&LocalData::m_BGMusicOn>(c, "m_BGMusicOn", "BGMusicOn");
  entry<&LocalData::m_SoundOn>(c, "m_SoundOn", "SoundOn");
  entry<&LocalData::m_VoiceZolo>(c, "m_VoiceZolo", "VoiceZolo");
  entry<&LocalData::m_FirstEnterTumult>(c, "m_FirstEnterTumult", "FirstEnterTumult");
  c.field<&LocalData::m_FirstEnterGame>();
  entry<&LocalData::m_Language>(c, "m_Language", "Language");
  // These two have no property that raises the flag; for the map, `SetBulletinMD5` does it.
  c.fields<&LocalData::m_BulletinMD5, &LocalData::m_BulletinMD5Map>();
  entry<&LocalData::m_FirstEnterKaifu_Sale>(c, "m_FirstEnterKaifu_Sale", "FirstEnterKaifu_Sale");
  entry<&LocalData::m_FirstEnterKaifu_Monthly>(c, "m_FirstEnterKaifu_Monthly",
                                               "FirstEnterKaifu_Monthly");
  entry<&LocalData::m_InstallTime>(c, "m_InstallTime", "InstallTime");
  entry<&LocalData::m_ActiveTime>(c, "m_ActiveTime", "ActiveTime");
  entry<&LocalData::m_YearAge>(c, "m_YearAge", "YearAge");
  entry<&LocalData::m_MonthAge>(c, "m_MonthAge", "MonthAge");
  entry<&LocalData::m_IsOver16>(c, "m_IsOver16", "IsOver16");
  entry<&LocalData::m_IsOldPlayer>(c, "m_IsOldPlayer", "IsOldPlayer");
  entry<&LocalData::m_IsAgeGatePopup>(c, "m_IsAgeGatePopup", "IsAgeGatePopup");
  entry<&LocalData::m_IsGPSOn>(c, "m_IsGPSOn", "IsGPSOn");
  entry<&LocalData::m_SendServerBirthDay>(c, "m_SendServerBirthDay", "IsSendServerBirthDay");
  // Key and property needn't match: scripts say `CountryCode`, the text `m_NewCountryCode`.
  entry<&LocalData::m_NewCountryCode>(c, "m_NewCountryCode", "CountryCode");
  entry<&LocalData::m_RegionCode>(c, "m_RegionCode", "RegionCode");
  entry<&LocalData::m_FunGameGuidanceNum>(c, "m_FunGameGuidanceNum", "FunGameGuidanceNum");
  entry<&LocalData::m_LastUpdateFunGameGuidanceTime>(c, "m_LastUpdateFunGameGuidanceTime",
                                                     "LastUpdateFunGameGuidanceTime");
  entry<&LocalData::m_LastUpdateGuideBuyTime>(c, "m_LastUpdateGuideBuyTime",
                                              "LastUpdateGuideBuyTime");
  entry<&LocalData::m_BuyMonthCardTipNum>(c, "m_BuyMonthCardTipNum", "BuyMonthCardTipNum");
  entry<&LocalData::m_BuyGoldTipNum>(c, "m_BuyGoldTipNum", "BuyGoldTipNum");
  entry<&LocalData::m_BuyTicketTipNum>(c, "m_BuyTicketTipNum", "BuyTicketTipNum");
  entry<&LocalData::m_LastPatchVersion>(c, "m_LastPatchVersion", "LastPatchVersion");
  entry<&LocalData::m_LastGameVersion>(c, "m_LastGameVersion", "LastGameVersion");
  entry<&LocalData::m_bHasShowMonthlyCardPanel>(c, "m_bHasShowMonthlyCardPanel",
                                                "HasShowMonthlyCardPanel");
  entry<&LocalData::m_bHasPopVoiceDontAskTips>(c, "m_bHasPopVoiceDontAskTips",
                                               "HasPopVoiceDontAskTips");
  // The field was listed above without a property. This one also writes through `set`, and it
  // alone is marked `stored()`.
  c.property<[](LocalData& data) { return data.m_FirstEnterGame; },
             [](LocalData& data, bool value) { data.set(&LocalData::m_FirstEnterGame, value); }>(
       "FirstEnterGame")
      .stored();

  c.constructor<>();
  c.methods<&LocalData::Save, &LocalData::Update, &LocalData::LoadDefaultValue,
            &LocalData::LoadDefaultLanguage, &LocalData::GetBulletinMD5, &LocalData::SetBulletinMD5,
            &LocalData::Destroy>();
}

}  // namespace kvrn
