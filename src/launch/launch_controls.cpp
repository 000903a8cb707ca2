/*
 * Runs the button, the progress bar and the dialog of the launch window. A click on the engine's
 * Button passes through CLaunchButton's OnClick to the dialog, which closes and then runs the
 * action stored by ShowMessage. That method also fills the texts, which PatchMgr finds by key, and
 * activates the object. Listeners last from onEnabled to onDisabled, and the fonts given by Init
 * are taken off again in onDestroyed.
 */
#include "launch/launch_controls.h"

#include "core/helpers/extensions.h"
#include "core/local_data.h"
#include "engine/canvas/label.h"
#include "engine/text/font.h"
#include "engine/widgets/slider.h"
#include "launch/patch/patch_mgr.h"
#include "ui/manager/ui_manager.h"

namespace kvrn {

namespace {

void setFont(const Ref<Label>& label, Font* font) {
  // Labels are optional: one that isn't set is passed over.
  if (label) label->setFont(font);
}

void setText(const Ref<Label>& label, const std::string& text) {
  if (label) label->setText(text);
}

}  // namespace

// --- Button ---

void CLaunchButton::Init(Font* m_Font) { setFont(m_Text, m_Font); }

void CLaunchButton::onEnabled() {
  if (!m_Button) return;
  // The id is kept for onDisabled. Without the removal, a button enabled twice would run On_Click
  // twice for one click.
  listener_ = Extensions::AddListenerExt(m_Button->click.get(), [self = Ref<CLaunchButton>(this)] {
    if (self) self->On_Click();
  });
}

void CLaunchButton::onDisabled() {
  // The id is cleared even if the button is gone, so that it can't be used a second time.
  auto listener = std::exchange(listener_, std::nullopt);
  if (m_Button && listener) m_Button->click->remove(*listener);
}

void CLaunchButton::onDestroyed() { setFont(m_Text, nullptr); }

void CLaunchButton::describe(Class<CLaunchButton>& c) {
  c.name("CLaunchButton").base<Component>();
  c.fields<&CLaunchButton::m_Text, &CLaunchButton::m_Button>();
  c.methods<&CLaunchButton::Init, &CLaunchButton::On_Click>();
}

// --- Progress bar ---

void CLaunchProgressBar::Init(Font*) { SetProgress(0); }

void CLaunchProgressBar::SetProgress(float value) {
  if (m_Slider) m_Slider->set(value);
}

void CLaunchProgressBar::describe(Class<CLaunchProgressBar>& c) {
  c.name("CLaunchProgressBar").base<Component>();
  c.field<&CLaunchProgressBar::m_Slider>();
  c.methods<&CLaunchProgressBar::Init, &CLaunchProgressBar::SetProgress>();
}

// --- Dialog ---

void CLaunchMessageBox::ShowMessage(const std::string& titleKey, const std::string& msg,
                                    const std::string& okKey, const std::string& cancelKey,
                                    const Action& okAction, const Action& cancelAction,
                                    TextAnchor alignment) {
  // An empty key falls back on the usual one: with an okAction and no okKey, the button shows the
  // text of PATCH_WND_BTN_DOWNLOAD. Without an action the label is emptied instead, as for cancel
  // after ShowMessageOK.
  auto textOf = [&](const std::string& key, const char* usual) {
    return GetLanguage_String(key.empty() ? usual : key);
  };
  setText(m_TitleText, textOf(titleKey, "PATCH_WND_TITLE_DOWNLOAD"));
  setText(m_OkText, okAction ? textOf(okKey, "PATCH_WND_BTN_DOWNLOAD") : "");
  setText(m_CancelText, cancelAction ? textOf(cancelKey, "PATCH_WND_BTN_EXIT") : "");
  setText(m_MessageText, msg);
  if (m_MessageText) UIManager::Motor_SetTextAlignment(m_MessageText, alignment);

  OnOkButtonClick = okAction;
  OnCancelButtonClick = cancelAction;
  // A button shows only when it has an action; the click handlers rely on this, as they call
  // theirs without a test.
  if (m_OkButton) m_OkButton->object().setActive(static_cast<bool>(okAction));
  if (m_CancelButton) m_CancelButton->object().setActive(static_cast<bool>(cancelAction));
  // This comes last, so that the dialog appears with its new contents. One that is already open
  // stays open and just changes.
  object().setActive(true);
}

void CLaunchMessageBox::ShowMessageOK(const std::string& titleKey, const std::string& msg,
                                      const std::string& okKey, const Action& okAction,
                                      TextAnchor alignment) {
  ShowMessage(titleKey, msg, okKey, "", okAction, nullptr, alignment);
}

void CLaunchMessageBox::ShowMessageCancel(const std::string& titleKey, const std::string& msg,
                                          const std::string& cancelKey, const Action& cancelAction,
                                          TextAnchor alignment) {
  ShowMessage(titleKey, msg, "", cancelKey, nullptr, cancelAction, alignment);
}

void CLaunchMessageBox::Close() { object().setActive(false); }

void CLaunchMessageBox::OkButtonClick(CLaunchButton*) {
  // The action is copied because it may call ShowMessage, which replaces OnOkButtonClick while the
  // action is still running.
  const Action action = OnOkButtonClick;
  Close();
  action();
}

void CLaunchMessageBox::CancelButtonClick(CLaunchButton*) {
  const Action action = OnCancelButtonClick;
  Close();
  action();
}

std::string CLaunchMessageBox::GetLanguage_String(const std::string& key) {
  const Ref<LocalData> data = PatchMgr::Inst()->GetLocalData();
  // Without LocalData no language is known yet, and PatchMgr is asked with an empty one.
  return PatchMgr::Inst()->GetLanguage_String(data ? data->m_Language : "", key);
}

void CLaunchMessageBox::Init(Font* m_Font) {
  setFont(m_MessageText, m_Font);
  if (m_OkButton) m_OkButton->Init(m_Font);
  if (m_CancelButton) m_CancelButton->Init(m_Font);
}

void CLaunchMessageBox::onEnabled() {
  // The listeners capture a plain this, so onDisabled has to remove them before the dialog goes.
  if (m_OkButton) okListener_ = m_OkButton->OnClick.add([this](auto* b) { OkButtonClick(b); });
  if (m_CancelButton) {
    cancelListener_ = m_CancelButton->OnClick.add([this](auto* b) { CancelButtonClick(b); });
  }
}

void CLaunchMessageBox::onDisabled() {
  if (m_OkButton && okListener_) m_OkButton->OnClick.remove(*okListener_);
  if (m_CancelButton && cancelListener_) m_CancelButton->OnClick.remove(*cancelListener_);
  okListener_.reset();
  cancelListener_.reset();
}

void CLaunchMessageBox::onDestroyed() {
  // Dropping the actions also lets go of whatever they have captured.
  OnOkButtonClick = nullptr;
  OnCancelButtonClick = nullptr;
  setFont(m_MessageText, nullptr);
}

void CLaunchMessageBox::describe(Class<CLaunchMessageBox>& c) {
  c.name("CLaunchMessageBox").base<Component>();
  c.fields<&CLaunchMessageBox::m_TitleText, &CLaunchMessageBox::m_MessageText,
           &CLaunchMessageBox::m_OkText, &CLaunchMessageBox::m_CancelText,
           &CLaunchMessageBox::m_OkButton, &CLaunchMessageBox::m_CancelButton>();
  c.methods<&CLaunchMessageBox::ShowMessage, &CLaunchMessageBox::ShowMessageOK,
            &CLaunchMessageBox::ShowMessageCancel, &CLaunchMessageBox::Close,
            &CLaunchMessageBox::GetLanguage_String, &CLaunchMessageBox::Init>();
}

}  // namespace kvrn
