/*
 * Turns script tables into records for two lists, mails and voice messages, and fills the rows
 * that show them. The window methods store the records in a static list and then tell the loop
 * list how many there are; each row later fetches its record by index in UpdateData. The records
 * therefore have to be in place before the rows are refreshed. A voice row also listens to three
 * voice events while it is enabled, to start or stop its animation. Clicks go out to the scripts,
 * as a notification for mails and as a posted event for voices.
 */
#include "screens/mail_and_chat.h"

#include "core/event_manager.h"
#include "core/helpers/extensions.h"
#include "core/script/lua_notify_handler.h"
#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "platform/event_post_manager.h"
#include "screens/row_columns.h"
#include "ui/manager/ui_manager.h"
#include "ui/motion/frame_animations.h"

namespace kvrn {

namespace {

using Mail = ProfileWndMain_MailInfoData;
using MailColumns =
    Columns<Column<&Mail::m_MailId, "MailId">, Column<&Mail::m_MailTitle, "MsgTitle">,
            Column<&Mail::m_ReceiveTime, "ReceiveTime">, Column<&Mail::m_IsRead, "IsRead">,
            Column<&Mail::m_HasItem, "HasItem">, Column<&Mail::m_ExpiredTime, "ExpiredTimeStamp">>;

using Message = ChatWndMain_ChatInfoData;
using MessageColumns =
    Columns<Column<&Message::m_VoiceID, "VoiceID">, Column<&Message::m_HeadImage, "HeadImage">,
            Column<&Message::m_HeadImageUrl, "HeadImageUrl">,
            Column<&Message::m_PlayerName, "PlayerName">, Column<&Message::m_IsMe, "IsMe">>;

}  // namespace

// --- Mails ---

void ProfileWndMain_MailInfoData::read(const ScriptTable& row) { MailColumns::read(*this, row); }

// Replaces the whole list, and does so before showRows, because the rows read mailInfoDataList by
// index while they are being filled.
void ProfileWndMain::UpdateMailInfoList(const ScriptTable& info, bool bNeedRefill, bool animate) {
  mailInfoDataList = readRecords<ProfileWndMain_MailInfoData>(info);
  showRows(MailListScrollRect, mailInfoDataList.size(), bNeedRefill, 0, animate);
}

// The records go even when no scroll list is set, since they are static and do not belong to one
// window object.
void ProfileWndMain::DeleteList() {
  if (MailListScrollRect) MailListScrollRect->deleteList();
  mailInfoDataList.clear();
}

// An index without a record leaves the row as it was, with its old texts and its old m_Index.
void ProfileWndMain_MailInfoTemplate::UpdateData(int32_t idx) {
  const auto mail = recordAt(ProfileWndMain::mailInfoDataList, idx);
  if (!mail) return;
  // The click hands this number to the scripts, so the first mail, idx 0, is reported as 1.
  m_Index = idx + 1;
  write("TextTitle", mail->m_MailTitle);
  write("TextReceiveTime", mail->m_ReceiveTime);
  write("TextExpiredTime", mail->m_ExpiredTime);
  // The two flags pick exactly one of four icons, and the other three are hidden in the same pass,
  // which clears what an earlier mail left in the row. A read mail with an item shows only
  // IconHasReadWithItem.
  show("IconHasRead", mail->m_IsRead && !mail->m_HasItem);
  show("IconUnread", !mail->m_IsRead && !mail->m_HasItem);
  show("IconUnreadWithItem", !mail->m_IsRead && mail->m_HasItem);
  show("IconHasReadWithItem", mail->m_IsRead && mail->m_HasItem);
}

void ProfileWndMain_MailInfoTemplate::OnItemClick() {
  notify<&LuaNotifyHandler::ProfileWnd_OnMailItemClick>(m_Index);
}

// --- The window of voice messages ---

void ChatWndMain_ChatInfoData::read(const ScriptTable& row) { MessageColumns::read(*this, row); }

// Emptying the list first makes the append below a replacement, and trimming and refreshing stay
// in one place.
void ChatWndMain::UpdateChatInfoList(const ScriptTable& info, bool bNeedRefill) {
  chatInfoDataList.clear();
  AddChatInfoList(info, bNeedRefill);
}

// New records go to the end, in the order of the table. DoRefresh then trims from the front, so a
// batch longer than the limit loses its own first records too.
void ChatWndMain::AddChatInfoList(const ScriptTable& info, bool bNeedRefill) {
  auto added = readRecords<ChatWndMain_ChatInfoData>(info);
  std::move(added.begin(), added.end(), std::back_inserter(chatInfoDataList));
  DoRefresh(bNeedRefill);
}

void ChatWndMain::DoRefresh(bool bNeedRefill) {
  // The limit is held at 0 or more, so the erase can't run past the end. With HistoryCount 10 and
  // 13 messages the first 3 go; with HistoryCount -1 all 13 go. Fewer messages than the limit give
  // a negative number and nothing is erased.
  const auto tooMany = std::ssize(chatInfoDataList) - std::max(HistoryCount, 0);
  if (tooMany > 0) {
    chatInfoDataList.erase(chatInfoDataList.begin(), chatInfoDataList.begin() + tooMany);
  }
  const int count = static_cast<int>(chatInfoDataList.size());
  ChatListScrollRect->totalCount = count;
  ChatListScrollRect->refillFromEnd(0, true);
  if (bNeedRefill && ChatListScrollRect) ChatListScrollRect->refill(count, true);
}

void ChatWndMain::ClearAllMsg() {
  chatInfoDataList.clear();
  ChatListScrollRect->clearRows();
}

// --- A voice message ---

void ChatWndMain_ChatInfoTemplate::onCreated() {
  // The callbacks capture this Ref and test it before each use. They are built once and kept as
  // members, so that onEnabled and onDisabled pass the same ones.
  const Ref<ChatWndMain_ChatInfoTemplate> self = this;
  // Every start is of interest, not only that of the row's own voice: when another voice starts,
  // the comparison is false and this row stops moving. A row without a voice id ignores the event.
  playStarts_ = [self](const std::string& voice) {
    if (self && !self->m_VoiceId.empty()) self->animate(voice == self->m_VoiceId);
  };
  // Only the end of the row's own voice counts here, so a late finish of another voice can't stop
  // the one now playing.
  playFinishes_ = [self](const std::string& voice) {
    if (self && voice == self->m_VoiceId) self->animate(false);
  };
  // Recording stops the animation whatever voice the row holds.
  recordStarts_ = [self] {
    if (self) self->animate(false);
  };
}

void ChatWndMain_ChatInfoTemplate::onEnabled() {
  EventManager::AddListener<std::string>(EnumEventType::OnVoicePlayStart, playStarts_);
  EventManager::AddListener<std::string>(EnumEventType::OnVoicePlayFinish, playFinishes_);
  EventManager::AddListener<>(EnumEventType::OnVoiceRecordStart, recordStarts_);
}

// Must mirror onEnabled: the same events with the same callbacks. Once they are removed no finish
// event reaches the row, so the animation is stopped here by hand.
void ChatWndMain_ChatInfoTemplate::onDisabled() {
  EventManager::RemoveListener<std::string>(EnumEventType::OnVoicePlayStart, playStarts_);
  EventManager::RemoveListener<std::string>(EnumEventType::OnVoicePlayFinish, playFinishes_);
  EventManager::RemoveListener<>(EnumEventType::OnVoiceRecordStart, recordStarts_);
  animate(false);
}

// A start rewinds, so a voice played again begins with the first frame. A row without an animation
// does nothing.
void ChatWndMain_ChatInfoTemplate::animate(bool isHeard) {
  if (!spriteAni) return;
  spriteAni->setEnabled(isHeard);
  if (isHeard)
    spriteAni->Rewind();
  else
    spriteAni->Pause(true);
}

// Changes only the horizontal place; the height set in the layout stays.
void ChatWndMain_ChatInfoTemplate::moveTo(const std::string& path, float x) {
  RectTransform& place = child(path).transform().makeRect();
  place.setAnchoredPosition({x, place.anchoredPosition().y});
}

void ChatWndMain_ChatInfoTemplate::UpdateData(int32_t idx) {
  const auto message = recordAt(ChatWndMain::chatInfoDataList, idx);
  if (!message) return;
  m_Index = idx + 1;
  // The voice events are compared with this id, and the click sends it.
  m_VoiceId = message->m_VoiceID;

  const bool isMe = message->m_IsMe;
  Label& name = part<Label>("Name");
  name.setText(message->m_PlayerName);
  UIManager::Motor_SetTextAlignment(&name, isMe ? TextAnchor::MiddleRight : TextAnchor::MiddleLeft);
  // The row is filled again for other messages, so the name may already stand on the left with a
  // negative x. Taking the absolute value first makes the result independent of that: from -120 an
  // own message gives 120 and another player's gives -120.
  const float x = std::abs(name.object().transform().makeRect().anchoredPosition().x);
  moveTo("Name", isMe ? x : -x);
  moveTo("ImgIcon", isMe ? m_HeadPosX_Right : m_HeadPosX_Left);
  moveTo("VoiceItem", isMe ? m_VoiceItemPosX_Right : m_VoiceItemPosX_Left);
  // Half a turn about the vertical axis mirrors the bubble for messages of others.
  Extensions::SetLocalRotationY(&child("VoiceItem").transform(), isMe ? 0 : 180);

  // The rows can be filled without a window object, as the records are static; the owner is then
  // an empty Value.
  const Value owner = ChatWndMain::Inst ? ChatWndMain::Inst->m_WndOwner : Value();
  // The path of the material is passed along with the address as well, so both sources reach the
  // loader.
  if (message->m_HeadImageUrl.empty()) {
    UIManager::Motor_QGUIImageLoadUIMaterial(m_UIHeadImage, message->m_HeadImage, owner);
  } else {
    UIManager::Motor_QGUIImageLoadUIMaterialByURL(m_UIHeadImage, message->m_HeadImageUrl,
                                                  message->m_HeadImage, owner, nullptr);
  }
}

// Playing it is the scripts' business.
void ChatWndMain_ChatInfoTemplate::OnItemClick() {
  EventPostManager::post("client_app_ChatHistory_Play_Recording", {{"voiceid", m_VoiceId}});
}
void ChatWndMain_ChatInfoTemplate::OnPlayButtonClick() { OnItemClick(); }

// --- Descriptions ---

void ProfileWndMain_MailInfoData::describe(Class<ProfileWndMain_MailInfoData>& c) {
  // The same column list serves read and describe, so a new column is added in one place.
  MailColumns::describe(c.name("ProfileWndMain_MailInfoData"));
}

void ProfileWndMain::describe(Class<ProfileWndMain>& c) {
  c.name("ProfileWndMain").base<Component>();
  c.fields<&ProfileWndMain::Inst, &ProfileWndMain::mailInfoDataList,
           &ProfileWndMain::MailListScrollRect>();
  // One member under two names, so both m_WndOwner and WndOwner lead to the same value.
  c.field<&ProfileWndMain::m_WndOwner>().stored(false);
  c.field<&ProfileWndMain::m_WndOwner>("WndOwner").stored(false);
  c.methods<&ProfileWndMain::UpdateWndOwner, &ProfileWndMain::UpdateMailInfoList,
            &ProfileWndMain::DeleteList>();
}

void ProfileWndMain_MailInfoTemplate::describe(Class<ProfileWndMain_MailInfoTemplate>& c) {
  c.name("ProfileWndMain_MailInfoTemplate").base<RowTemplate>();
  c.method<&ProfileWndMain_MailInfoTemplate::OnItemClick>();
}

void ChatWndMain_ChatInfoData::describe(Class<ChatWndMain_ChatInfoData>& c) {
  MessageColumns::describe(c.name("ChatWndMain_ChatInfoData"));
}

void ChatWndMain::describe(Class<ChatWndMain>& c) {
  c.name("ChatWndMain").base<Component>();
  c.fields<&ChatWndMain::Inst, &ChatWndMain::chatInfoDataList, &ChatWndMain::ChatListScrollRect,
           &ChatWndMain::HistoryCount>();
  c.field<&ChatWndMain::m_WndOwner>().stored(false);
  c.field<&ChatWndMain::m_WndOwner>("WndOwner").stored(false);
  c.methods<&ChatWndMain::UpdateWndOwner, &ChatWndMain::UpdateChatInfoList,
            &ChatWndMain::AddChatInfoList, &ChatWndMain::DoRefresh, &ChatWndMain::ClearAllMsg>();
}

void ChatWndMain_ChatInfoTemplate::describe(Class<ChatWndMain_ChatInfoTemplate>& c) {
  using Row = ChatWndMain_ChatInfoTemplate;
  c.name("ChatWndMain_ChatInfoTemplate").base<RowTemplate>();
  c.fields<&Row::m_HeadPosX_Left, &Row::m_HeadPosX_Right, &Row::m_VoiceItemPosX_Left,
           &Row::m_VoiceItemPosX_Right, &Row::m_UIHeadImage, &Row::spriteAni>();
  // UpdateData sets it anew for each message.
  c.field<&Row::m_VoiceId>().stored(false);
  c.methods<&Row::OnItemClick, &Row::OnPlayButtonClick>();
}

}  // namespace kvrn
