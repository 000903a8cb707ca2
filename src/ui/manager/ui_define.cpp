/*
 * Keeps a table of window kinds by id, which scripts fill through GenerateUIData and read through
 * the getters. GetHWndPath and GetUIData both rest on GetHWndInfo, so an unknown id is handled in
 * one place. The descriptions expose these calls and the plain records to scripts.
 */
#include "ui/manager/ui_define.h"

#include <limits>

namespace kvrn {

// The unnamed parameters, title and coordinates, are accepted but not stored.
int32_t UIDefine::GenerateUIData(int32_t id, const std::string& path, const std::string&,
                                 bool IsWindow, int32_t, int32_t, int32_t sorting,
                                 bool isFullScreenOpaque) {
  auto info = make<WidgetInfo>();
  info->m_wndtype = id;
  info->m_sPath = path;
  info->m_bIswindow = IsWindow;
  info->m_sortingInLayer = sorting;
  info->m_bIsFullScreenOpaque = isFullScreenOpaque;
  // A new object takes the place of the old one, so a WidgetInfo fetched earlier does not show the
  // new values.
  DicWndDefine[id] = info;
  return 0;
}

WidgetInfo* UIDefine::GetHWndInfo(int32_t type) {
  // Uses find because operator[] would insert an empty entry for an unknown id.
  auto found = DicWndDefine.find(type);
  return found == DicWndDefine.end() ? nullptr : found->second.get();
}

// Nullopt means an unknown id; a known kind with an empty path answers an empty string.
std::optional<std::string> UIDefine::GetHWndPath(int32_t id) {
  WidgetInfo* info = GetHWndInfo(id);
  return info ? std::optional(info->m_sPath) : std::nullopt;
}

// The lowest int32_t stands for an id left out, as the default in describe() sets it, and answers
// none without a lookup.
WidgetInfo* UIDefine::GetUIData(int32_t id) {
  return id == std::numeric_limits<int32_t>::min() ? nullptr : GetHWndInfo(id);
}

void WidgetInfo::describe(Class<WidgetInfo>& c) {
  c.name("Kvrn.UI.WidgetInfo").base<Object>();
  c.fields<&WidgetInfo::m_wndtype, &WidgetInfo::m_sPath, &WidgetInfo::m_bIswindow,
           &WidgetInfo::m_sortingInLayer, &WidgetInfo::m_bIsFullScreenOpaque>();
}

void UIDefine::describe(Class<UIDefine>& c) {
  c.name("Kvrn.UI.UIDefine");
  c.field<&UIDefine::DicWndDefine>();
  c.methods<&UIDefine::GenerateUIData, &UIDefine::GetHWndInfo, &UIDefine::GetHWndPath>();
  c.method<&UIDefine::GetUIData>().defaults({std::numeric_limits<int32_t>::min()});
}

void UIWndInfo::describe(Class<UIWndInfo>& c) {
  c.name("Kvrn.UI.UIWndInfo").base<Object>();
  c.fields<&UIWndInfo::m_nWidgetId, &UIWndInfo::m_nWidgetType, &UIWndInfo::m_szVariableName,
           &UIWndInfo::m_nTblIndex>();
}

void UICompInfo::describe(Class<UICompInfo>& c) {
  c.name("Kvrn.UI.UICompInfo").base<Object>();
  c.fields<&UICompInfo::m_UniqueId, &UICompInfo::m_CompTypeId, &UICompInfo::m_Parent,
           &UICompInfo::m_Path>();
}

}  // namespace kvrn
