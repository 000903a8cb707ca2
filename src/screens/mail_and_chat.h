// The player's mails, and the last voice messages of a chat.
#pragma once

#include "screens/list_window.h"
#include "screens/row_templates.h"

namespace engine {
class Image;
}

namespace kvrn {

using namespace engine;

class QGUISpriteAnimation;

// --- Mails ---

struct ProfileWndMain_MailInfoData {
  static void describe(Class<ProfileWndMain_MailInfoData>& c);
  void read(const ScriptTable& row);

  std::string m_MailId, m_MailTitle, m_ReceiveTime;
  bool m_IsRead = false, m_HasItem = false;
  std::string m_ExpiredTime;
};

class ProfileWndMain final : public Component {
 public:
  static void describe(Class<ProfileWndMain>& c);

  static inline Ref<ProfileWndMain> Inst;
  static inline std::vector<ProfileWndMain_MailInfoData> mailInfoDataList;
  Ref<LoopList> MailListScrollRect;
  Value m_WndOwner;  // for the scripts

  void UpdateWndOwner(const Value& owner) { m_WndOwner = owner; }
  void UpdateMailInfoList(const ScriptTable& info, bool bNeedRefill, bool animate);
  void DeleteList();

  void onCreated() override { takeOver(Inst, this); }
};

// Counts its place from 1.
class ProfileWndMain_MailInfoTemplate final : public RowTemplate {
 public:
  static void describe(Class<ProfileWndMain_MailInfoTemplate>& c);

  void UpdateData(int32_t idx) override;
  void OnItemClick();
};

// --- Voice messages ---

struct ChatWndMain_ChatInfoData {
  static void describe(Class<ChatWndMain_ChatInfoData>& c);
  void read(const ScriptTable& row);

  std::string m_VoiceID;
  std::string m_HeadImage;  // the path of a material; the picture at the address comes first
  std::string m_HeadImageUrl;
  std::string m_PlayerName;
  bool m_IsMe = false;
};

class ChatWndMain final : public Component {
 public:
  static void describe(Class<ChatWndMain>& c);

  static inline Ref<ChatWndMain> Inst;
  static inline std::vector<ChatWndMain_ChatInfoData> chatInfoDataList;  // the newest one last
  Ref<LoopList> ChatListScrollRect;
  int32_t HistoryCount = 10;  // that many are kept
  Value m_WndOwner;           // for whom the heads are loaded

  void UpdateWndOwner(const Value& owner) { m_WndOwner = owner; }
  void UpdateChatInfoList(const ScriptTable& info, bool bNeedRefill);
  void AddChatInfoList(const ScriptTable& info, bool bNeedRefill);
  void DoRefresh(bool bNeedRefill);
  void ClearAllMsg();

  void onCreated() override { takeOver(Inst, this); }
  void onEnabled() override {
    if (ChatListScrollRect) DoRefresh(false);
  }
  void onDisabled() override { m_WndOwner = nullptr; }
};

// Counts its place from 1. The own messages stand on the right, those of others on the left. The
// bubble moves while its message is heard.
class ChatWndMain_ChatInfoTemplate final : public RowTemplate {
 public:
  static void describe(Class<ChatWndMain_ChatInfoTemplate>& c);

  float m_HeadPosX_Left = 0, m_HeadPosX_Right = 0;
  float m_VoiceItemPosX_Left = 0, m_VoiceItemPosX_Right = 0;
  Ref<Image> m_UIHeadImage;
  Ref<QGUISpriteAnimation> spriteAni;
  std::string m_VoiceId;

  void UpdateData(int32_t idx) override;
  void OnItemClick();
  void OnPlayButtonClick();

  void onCreated() override;
  void onEnabled() override;
  void onDisabled() override;

 private:
  void animate(bool isHeard);
  void moveTo(const std::string& path, float x);

  Callback<void(std::string)> playStarts_, playFinishes_;
  Callback<void()> recordStarts_;
};

}  // namespace kvrn
