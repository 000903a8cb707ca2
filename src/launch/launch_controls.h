// What the launch window is made of. It is there before any script or other content, and takes its
// texts from the launch texts.
#pragma once

#include "engine/base/event.h"
#include "engine/object/callback.h"
#include "engine/scene/component.h"
#include "engine/text/text_layout.h"

namespace engine {
class Button;
class Font;
class Label;
class Slider;
}  // namespace engine

namespace kvrn {

using namespace engine;

class CLaunchButton final : public Component {
 public:
  static void describe(Class<CLaunchButton>& c);

  void Init(Font* m_Font);
  void On_Click() { OnClick(this); }

  void onEnabled() override;
  void onDisabled() override;
  void onDestroyed() override;

  Ref<Label> m_Text;
  Ref<Button> m_Button;
  Event<CLaunchButton*> OnClick;

 private:
  std::optional<ListenerId> listener_;
};

class CLaunchProgressBar final : public Component {
 public:
  static void describe(Class<CLaunchProgressBar>& c);

  void Init(Font* m_Font);
  void SetProgress(float value);  // 0..1

  Ref<Slider> m_Slider;
};

// One question or notice at a time: a new one takes the place of the old.
class CLaunchMessageBox final : public Component {
 public:
  static void describe(Class<CLaunchMessageBox>& c);

  using Action = Callback<void()>;

  // The message is shown as it is; the keys are those of launch texts, "" for the usual ones. A
  // button is there when it has an action.
  void ShowMessage(const std::string& titleKey, const std::string& msg, const std::string& okKey,
                   const std::string& cancelKey, const Action& okAction, const Action& cancelAction,
                   TextAnchor alignment);
  void ShowMessageOK(const std::string& titleKey, const std::string& msg, const std::string& okKey,
                     const Action& okAction, TextAnchor alignment);
  void ShowMessageCancel(const std::string& titleKey, const std::string& msg,
                         const std::string& cancelKey, const Action& cancelAction,
                         TextAnchor alignment);
  void Close();
  // They close the dialog first: an action may show the next one.
  void OkButtonClick(CLaunchButton* button);
  void CancelButtonClick(CLaunchButton* button);

  std::string GetLanguage_String(const std::string& key);
  void Init(Font* m_Font);

  void onEnabled() override;
  void onDisabled() override;
  void onDestroyed() override;

  Ref<Label> m_TitleText, m_MessageText, m_OkText, m_CancelText;
  Ref<CLaunchButton> m_OkButton, m_CancelButton;
  Action OnOkButtonClick, OnCancelButtonClick;

 private:
  std::optional<ListenerId> okListener_, cancelListener_;
};

}  // namespace kvrn
