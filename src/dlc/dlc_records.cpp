/*
 * Describes the package records and their enumerations to the object system, and turns the text of
 * the state file into a DLCVerInfo and back. read() and text() mirror each other: both go by the
 * described fields, both handle the items of dlcMap on their own, and lacksMap carries a null map
 * from one to the other.
 */
#include "dlc/dlc_records.h"

#include "engine/object/described_json.h"

namespace kvrn {

static const Enumeration validity(
    "DLC_CheckValid_Result",
    constants<DLC_CheckValid_Result::Valid, DLC_CheckValid_Result::NoExist,
              DLC_CheckValid_Result::TooOld, DLC_CheckValid_Result::Error>);
static const Enumeration sizes(
    "DLC_GetSize_Result",
    constants<DLC_GetSize_Result::Succeed, DLC_GetSize_Result::NetworkNotReachable,
              DLC_GetSize_Result::DownloadFail, DLC_GetSize_Result::Error>);
static const Enumeration lists(
    "DLC_DownLoadJson_Result",
    constants<DLC_DownLoadJson_Result::Succeed, DLC_DownLoadJson_Result::NetworkNotReachable,
              DLC_DownLoadJson_Result::DownloadFail, DLC_DownLoadJson_Result::Error>);
static const Enumeration downloads(
    "DLC_Download_Detail",
    constants<DLC_Download_Detail::Error, DLC_Download_Detail::Succeed, DLC_Download_Detail::Newest,
              DLC_Download_Detail::DiskFreeNotEnough, DLC_Download_Detail::NetworkNotReachable,
              DLC_Download_Detail::DownloadFail, DLC_Download_Detail::MD5Fail,
              DLC_Download_Detail::ApplyFail, DLC_Download_Detail::ForceCancel>);

// Doubles hold whole byte counts exactly up to 2^53, while a float would begin to round past 2^24,
// about 16 MB.
void DLC_Downloading_Info::GetAllDownloadSize(double& totalSize, double& succeedSize,
                                              double& oneTotalSize, double& oneSucceedSize) const {
  totalSize = static_cast<double>(totalDownloadSize);
  succeedSize = static_cast<double>(succeedDownloadSize);
  oneTotalSize = static_cast<double>(oneTotalDownloadSize);
  oneSucceedSize = static_cast<double>(oneSucceedDownloadSize);
}

void DLC_Downloading_Info::describe(Class<DLC_Downloading_Info>& c) {
  c.name("DLC_Downloading_Info");
  c.fields<&DLC_Downloading_Info::totalCount, &DLC_Downloading_Info::succeedCount,
           &DLC_Downloading_Info::totalDownloadSize, &DLC_Downloading_Info::succeedDownloadSize,
           &DLC_Downloading_Info::oneTotalDownloadSize,
           &DLC_Downloading_Info::oneSucceedDownloadSize>();
  c.method<&DLC_Downloading_Info::GetAllDownloadSize>();
}

Ref<DLCVerInfo> DLCVerInfo::read(const std::string& text) {
  struct Reader : JsonReader {
    // Fills every reference with a new DLCVerItem and doesn't check the type, which works because
    // dlcMap holds the only references among the described fields. A reference to another class
    // would need a case of its own here.
    void reference(const TypeInfo& type, void* place, const Json& json) override {
      auto item = make<DLCVerItem>();
      readFields(classOf<DLCVerItem>(), item.get(), json);
      type.object().set(place, item);
    }
  };
  const Json json = parseJson(text);
  if (json.is_null()) return nullptr;
  auto info = make<DLCVerInfo>();
  Reader().readFields(classOf<DLCVerInfo>(), info.get(), json);
  // A null map and an empty one look alike in dlcMap, so the difference is kept here:
  // {"dlcMap":null} sets the flag, while {"dlcMap":{}} or a text without the key doesn't.
  info->lacksMap = json.contains("dlcMap") && json["dlcMap"].is_null();
  return info;
}

std::string DLCVerInfo::text() const {
  Json json = fieldsToJson(classOf<DLCVerInfo>(), this);
  for (auto& [name, item] : dlcMap) {
    // Puts the item's own fields in place of whatever fieldsToJson wrote for the reference. An
    // entry without an item has no fields to read and stays as it is.
    if (item) json["dlcMap"][name] = fieldsToJson(classOf<DLCVerItem>(), item.get());
  }
  // Has to follow the loop, which would otherwise write entries into the null.
  if (lacksMap) json["dlcMap"] = nullptr;
  return jsonText(json);
}

void DLCVerItem::describe(Class<DLCVerItem>& c) {
  c.name("DLCVerItem").base<Object>();
  c.constructor<>();
  c.fields<&DLCVerItem::require_v, &DLCVerItem::v, &DLCVerItem::min_svn_ver>();
}

void DLCVerInfo::describe(Class<DLCVerInfo>& c) {
  c.name("DLCVerInfo").base<Object>();
  c.constructor<>();
  c.fields<&DLCVerInfo::appCodeVersion, &DLCVerInfo::packageCodeVersion, &DLCVerInfo::channelInfo,
           &DLCVerInfo::dlcMap>();
}

void DLCListItem::describe(Class<DLCListItem>& c) {
  c.name("DLCListItem");
  c.fields<&DLCListItem::ls, &DLCListItem::size, &DLCListItem::v, &DLCListItem::md5,
           &DLCListItem::min_svn_ver>();
}

void DLCListConfig::describe(Class<DLCListConfig>& c) {
  c.name("DLCListConfig");
  c.fields<&DLCListConfig::ver, &DLCListConfig::patch_list, &DLCListConfig::full_patch_list>();
}

}  // namespace kvrn
