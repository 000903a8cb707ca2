// What windows and sub-views are, and which ones the scripts have asked for.
#pragma once

#include "engine/scene/transform.h"

namespace kvrn {

using namespace engine;

// A kind of window.
class WidgetInfo final : public Object {
 public:
  static void describe(Class<WidgetInfo>& c);

  int32_t m_wndtype = 0;
  std::string m_sPath;  // of its template
  bool m_bIswindow = false;
  int32_t m_sortingInLayer = 0;
  bool m_bIsFullScreenOpaque = false;
};

// The kinds of windows, as the scripts define them.
class UIDefine {
 public:
  static void describe(Class<UIDefine>& c);

  static inline std::map<int32_t, Ref<WidgetInfo>> DicWndDefine;

  // Replaces an earlier definition. Always answers 0.
  static int32_t GenerateUIData(int32_t id, const std::string& path, const std::string& title,
                                bool IsWindow, int32_t xcoord, int32_t ycoord, int32_t sorting,
                                bool isFullScreenOpaque);
  // None for an unknown kind.
  static WidgetInfo* GetHWndInfo(int32_t type);
  static std::optional<std::string> GetHWndPath(int32_t id);
  static WidgetInfo* GetUIData(int32_t id);
};

// A window that was asked for. Name and index belong to the scripts, which get them back.
class UIWndInfo final : public Object {
 public:
  static void describe(Class<UIWndInfo>& c);

  int32_t m_nWidgetId = 0;
  int32_t m_nWidgetType = 0;
  std::optional<std::string> m_szVariableName;
  int32_t m_nTblIndex = 0;
};

// A sub-view that was asked for or adopted; adopted ones have no path.
class UICompInfo final : public Object {
 public:
  static void describe(Class<UICompInfo>& c);

  int32_t m_UniqueId = 0;
  int32_t m_CompTypeId = 0;
  Ref<Transform> m_Parent;
  std::string m_Path;
};

}  // namespace kvrn
