/*
 * Gives the rows their access to the parts of a layout, by path, and to the scripts' texts. Every
 * lookup goes through child(), so a wrong path ends in the same MissingObject, which names the
 * row's type, the kind and the path. The text function is fetched from the scripts' globals into a
 * variable of the caller's and then used through localized().
 */
#include "screens/row_templates.h"

#include "core/helpers/extensions.h"
#include "core/script/lua_host_manager.h"
#include "engine/canvas/label.h"
#include "engine/widgets/control.h"
#include "ui/text/right_to_left.h"

namespace kvrn {

SceneObject& RowTemplate::child(const std::string& path) const {
  Transform* found = object().transform().find(path);
  if (!found) throwMissing(path, classOf<SceneObject>());
  return found->object();
}

void RowTemplate::throwMissing(const std::string& path, const ClassInfo& kind) const {
  throw MissingObject(formatText("{0}: there is no {1} at \"{2}\"",
                                 {classInfo().fullName(), kind.fullName(), path}));
}

void RowTemplate::write(const std::string& path, const std::string& text) const {
  part<Label>(path).setText(text);
}

void RowTemplate::listen(const std::string& path, std::function<void()> handler) {
  Extensions::AddListenerExt(part<Button>(path).click, std::move(handler));
}

void RowTemplate::showRank(int32_t rank) const {
  // All three badges are set each time, since the row may still show another rank. Rank 2 leaves
  // No2 alone visible; rank 5, and also 0, hides all three and shows the number.
  for (int i = 1; i <= 3; ++i) show("rankNo/No" + std::to_string(i), rank == i);
  const bool hasBadge = rank >= 1 && rank <= 3;
  show("rankNo/TxtNo", !hasBadge);
  if (!hasBadge) write("rankNo/TxtNo", std::to_string(rank));
}

void findLocalizer(ScriptFunction& function, const char* message) {
  // One that has been found is kept. After a failure the function stays empty, so the next call
  // tries again.
  if (function) return;
  try {
    const Value found = LuaHostManager::m_LuaEnv->global("g_GetLocalizeDesignData");
    function = ScriptFunction(found.callable());
  } catch (const MissingObject& missing) {
    D::LogErrorFormat(message, missing.what());
  }
}

std::string localized(const ScriptFunction& localizer, const std::string& key) {
  const auto answers = localizer({"LanguageText", currentLanguage(), key});
  // Only the first answer counts; no answer gives an empty text.
  return answers.empty() ? "" : answers[0].toText();
}

void RowTemplate::describe(Class<RowTemplate>& c) {
  c.name("RowTemplate").base<Component>();
  c.field<&RowTemplate::m_Index>().stored(false);
  c.methods<&RowTemplate::UpdateData, &RowTemplate::GetIndex, &RowTemplate::GetGo>();
}

}  // namespace kvrn
