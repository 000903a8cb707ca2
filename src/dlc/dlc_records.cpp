#include "dlc/dlc_records.h"

namespace kvrn {

namespace {

const Enumeration validity("DLC_CheckValid_Result",
                           constants<DLC_CheckValid_Result::Valid, DLC_CheckValid_Result::NoExist,
                                     DLC_CheckValid_Result::TooOld, DLC_CheckValid_Result::Error>);
const Enumeration sizes(
    "DLC_GetSize_Result",
    constants<DLC_GetSize_Result::Succeed, DLC_GetSize_Result::NetworkNotReachable,
              DLC_GetSize_Result::DownloadFail, DLC_GetSize_Result::Error>);
const Enumeration lists(
    "DLC_DownLoadJson_Result",
    constants<DLC_DownLoadJson_Result::Succeed, DLC_DownLoadJson_Result::NetworkNotReachable,
              DLC_DownLoadJson_Result::DownloadFail, DLC_DownLoadJson_Result::Error>);
const Enumeration downloads(
    "DLC_Download_Detail",
    constants<DLC_Download_Detail::Error, DLC_Download_Detail::Succeed, DLC_Download_Detail::Newest,
              DLC_Download_Detail::DiskFreeNotEnough, DLC_Download_Detail::NetworkNotReachable,
              DLC_Download_Detail::DownloadFail, DLC_Download_Detail::MD5Fail,
              DLC_Download_Detail::ApplyFail, DLC_Download_Detail::ForceCancel>);

}  // namespace

void DLC_Downloading_Info::GetAllDownloadSize(double& totalSize, double& succeedSize,
                                              double& oneTotalSize, double& oneSucceedSize) const {
  totalSize = static_cast<double>(totalDownloadSize);
  succeedSize = static_cast<double>(succeedDownloadSize);
  oneTotalSize = static_cast<double>(oneTotalDownloadSize);
  oneSucceedSize = static_cast<double>(oneSucceedDownloadSize);
}

void DLC_Downloading_Info::describe(Class<DLC_Downloading_Info>& c) {
  c.name("DLC_Downloading_Info");
  c.field<&DLC_Downloading_Info::totalCount>();
  c.field<&DLC_Downloading_Info::succeedCount>();
  c.field<&DLC_Downloading_Info::totalDownloadSize>();
  c.field<&DLC_Downloading_Info::succeedDownloadSize>();
  c.field<&DLC_Downloading_Info::oneTotalDownloadSize>();
  c.field<&DLC_Downloading_Info::oneSucceedDownloadSize>();
  c.method<&DLC_Downloading_Info::GetAllDownloadSize>();
}

void DLCVerItem::describe(Class<DLCVerItem>& c) {
  c.name("DLCVerItem");
  c.field<&DLCVerItem::require_v>();
  c.field<&DLCVerItem::v>();
  c.field<&DLCVerItem::min_svn_ver>();
}

void DLCVerInfo::describe(Class<DLCVerInfo>& c) {
  c.name("DLCVerInfo");
  c.field<&DLCVerInfo::appCodeVersion>();
  c.field<&DLCVerInfo::packageCodeVersion>();
  c.field<&DLCVerInfo::channelInfo>();
  c.field<&DLCVerInfo::dlcMap>();
}

void DLCListItem::describe(Class<DLCListItem>& c) {
  c.name("DLCListItem");
  c.field<&DLCListItem::ls>();
  c.field<&DLCListItem::size>();
  c.field<&DLCListItem::v>();
  c.field<&DLCListItem::md5>();
  c.field<&DLCListItem::min_svn_ver>();
}

void DLCListConfig::describe(Class<DLCListConfig>& c) {
  c.name("DLCListConfig");
  c.field<&DLCListConfig::ver>();
  c.field<&DLCListConfig::patch_list>();
  c.field<&DLCListConfig::full_patch_list>();
}

}  // namespace kvrn
