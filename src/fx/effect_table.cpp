/*
 * Keeps the list of effect records and a map from path to place in that list. Records are added or
 * updated through the map, so it must match the list: sorting rebuilds it, and so does loading.
 * The describe functions register the types, their fields and their methods.
 */
#include "fx/effect_table.h"

#include "core/helpers/utility.h"
#include "engine/base/text.h"
#include "fx/effect_kinds.h"

namespace kvrn {

void CGlobalFxInfo::InitDict() {
  m_FxInfoDict.clear();
  // Places count from 0 here, one less than the effect's number. If a path is listed twice, the
  // later record wins.
  for (size_t i = 0; i < m_FxInfos.size(); ++i) m_FxInfoDict[m_FxInfos[i].Path] = i;
}

EnumFXType CGlobalFxInfo::ToFxType(CBaseFX* fx) {
  return cast<CObjectFX>(fx) ? EnumFXType::Object : EnumFXType::WorldPosition;
}

EnumFXType CGlobalFxInfo::ToFxType(const std::string& path) {
  // The text may stand anywhere in the path and in any case: "Res/FX/UI/a" gives UI.
  return Utility::GetLower(path).find("fx/ui") != std::string::npos ? EnumFXType::UI
                                                                    : EnumFXType::Scene;
}

void CGlobalFxInfo::AddOrUpdateInfo(const std::string& path, CBaseFX* fx) {
  // The size is read before the list grows, so it is the place of the new record: with 3 records a
  // new path gets 3. For a known path emplace changes nothing and returns the old place. Speed
  // isn't written below, so an update keeps it.
  auto [place, isNew] = m_FxInfoDict.emplace(path, m_FxInfos.size());
  if (isNew) m_FxInfos.emplace_back();
  CSerializeFXInfo& info = m_FxInfos[place->second];
  info.Path = path;
  info.Type = fx ? ToFxType(fx) : ToFxType(path);
  info.KeyFrame = fx ? fx->m_KeyFrame : "";
  info.SufferKeyFrame = fx ? fx->m_SufferKeyFrame : "";
}

void CGlobalFxInfo::SortByPath() {
  std::ranges::stable_sort(m_FxInfos, [](auto& a, auto& b) {
    // Paths that differ just in case compare as 0 and fall back to byte order, reversed: "a" comes
    // before "A".
    const int order = compareIgnoringCase(a.Path, b.Path);
    return order != 0 ? order < 0 : a.Path > b.Path;  // small letters first
  });
  // Sorting moves records, and with them the effects' numbers, so the old places no longer hold.
  InitDict();
}

CFXInfo::CFXInfo(std::string path, bool important, EnumFXType type, std::string keyFrame,
                 std::string sufferKeyFrame, float speed)
    : Path(std::move(path)),
      FxType(type),
      KeyFrame(std::move(keyFrame)),
      SufferKeyFrame(std::move(sufferKeyFrame)),
      Speed(speed),
      IsImportant(important) {}

static const Enumeration types(
    "Kvrn.Engine.EnumFXType",
    constants<EnumFXType::Object, EnumFXType::Bullet, EnumFXType::WorldPosition, EnumFXType::Link,
              EnumFXType::UI, EnumFXType::Scene>);

void CSerializeFXInfo::describe(Class<CSerializeFXInfo>& c) {
  c.name("Kvrn.Engine.CSerializeFXInfo");
  c.fields<&CSerializeFXInfo::Path, &CSerializeFXInfo::Type, &CSerializeFXInfo::Speed,
           &CSerializeFXInfo::KeyFrame, &CSerializeFXInfo::SufferKeyFrame>();
}

void CGlobalFxInfo::describe(Class<CGlobalFxInfo>& c) {
  c.name("Kvrn.Engine.CGlobalFxInfo").base<Asset>();
  // The map isn't registered; onLoaded builds it anew from this list.
  c.field<&CGlobalFxInfo::m_FxInfos>();
  c.method<&CGlobalFxInfo::InitDict>();
  c.method<overload<EnumFXType(CBaseFX*)>(&CGlobalFxInfo::ToFxType)>();
  c.method<overload<EnumFXType(const std::string&)>(&CGlobalFxInfo::ToFxType)>();
  c.methods<&CGlobalFxInfo::AddOrUpdateInfo, &CGlobalFxInfo::SortByPath>();
}

void CFXInfo::describe(Class<CFXInfo>& c) {
  c.name("Kvrn.Engine.CFXInfo").base<Object>();
  c.constructor<std::string, bool, EnumFXType, std::string, std::string, float>();
  c.fields<&CFXInfo::Path, &CFXInfo::FxType, &CFXInfo::KeyFrame, &CFXInfo::SufferKeyFrame,
           &CFXInfo::Speed, &CFXInfo::IsImportant>();
}

}  // namespace kvrn
