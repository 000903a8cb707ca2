// Reminders that the phone shows while the game is not in front.
#pragma once

#include <memory>

#include "engine/scene/component.h"

namespace kvrn {

using namespace engine;

struct NotificationDefines {
  static void describe(Class<NotificationDefines>& c);

  static constexpr const char* s_TemplateId_Key = "templateId";
  static constexpr const char* s_InForeground_Key = "isInForeground";
  static constexpr const char* s_Foreground_ChannelId = "RuntimePush";
  static constexpr const char* s_Foreground_ChannelName = "RuntimePush";
  static constexpr const char* DefaultTitle = "ZOLO!";
  static constexpr int32_t SecondsInDay = 86400;
  static constexpr int32_t SecondsInWeek = 7 * SecondsInDay;
  static constexpr int32_t SecondsInMonth = 30 * SecondsInDay;
};

enum class NotificationRepeatType : int32_t { eNone, eDay, eWeek, eMonth };

struct LocalPushUserInfo {
  static void describe(Class<LocalPushUserInfo>& c);
  bool isAlertInForeground = false;
  int32_t templateId = 0;
};

// What a reminder needs. Icon, picture and limit are for other kinds of phones.
struct NotificationOrder {
  int32_t templateId;
  std::string message;
  int32_t delay;  // seconds
  NotificationRepeatType repeatIntervalType;
  bool isInForeground;
  std::string title;
};

class NotificationInterface {
 public:
  virtual ~NotificationInterface() = default;
  virtual void Init() = 0;
  virtual void CleanNotification() = 0;
  virtual void CancelNotification(int32_t id) = 0;
  // Answers the id, -1 when nothing was scheduled.
  virtual int32_t NotificationMessage(const NotificationOrder& order) = 0;
  virtual void onFocus(bool focus) = 0;
  virtual void EnableLog(bool enable) = 0;
};

// Every reminder has a number of its own, which grows for ever.
class Notification_Android final : public Object {
 public:
  static constexpr bool replaceable = true;
  static void describe(Class<Notification_Android>& c);
  Notification_Android();

  static constexpr const char* kNotificationIndexKey = "Notification_Android_kNotificationIndexKey";

  void Init();  // goes on counting where the last run has ended
  void CleanNotification();
  void CancelNotification(int32_t id);
  int32_t NotificationMessage(int32_t templateId, const std::string& message, int32_t delay,
                              NotificationRepeatType repeatIntervalType, bool isInForeground,
                              const std::string& title, const std::string& iconPath,
                              const std::string& imagePath, int32_t idLimit);
  // Tells the scripts which reminder has opened the game.
  void OnApplicationFocus(bool focus);
  void EnableLog(bool enable);

 private:
  int32_t notificationIndex = -1;  // given last
  bool enableLog = false;
};

class LocalNotificationImp_CN final : public NotificationInterface {
 public:
  void Init() override { notification->Init(); }
  void CleanNotification() override { notification->CleanNotification(); }
  void CancelNotification(int32_t id) override { notification->CancelNotification(id); }
  int32_t NotificationMessage(const NotificationOrder& order) override;
  void onFocus(bool focus) override { notification->OnApplicationFocus(focus); }
  void EnableLog(bool enable) override { notification->EnableLog(enable); }

 private:
  Ref<Notification_Android> notification = make<Notification_Android>();
};

// Of the overseas edition: there are none.
class LocalNotificationImp_Global final : public NotificationInterface {
 public:
  void Init() override {}
  void CleanNotification() override {}
  void CancelNotification(int32_t) override {}
  int32_t NotificationMessage(const NotificationOrder&) override { return -1; }
  void onFocus(bool) override {}
  void EnableLog(bool) override {}
};

class LocalNotificationMgr final : public Component {
 public:
  static constexpr bool replaceable = true;
  static void describe(Class<LocalNotificationMgr>& c);
  LocalNotificationMgr();

  static LocalNotificationMgr* Inst();

  void Init();
  void CleanNotification();
  void CancelNotification(int32_t id);
  int32_t NotificationMessage(int32_t templateId, const std::string& message, int32_t delay,
                              NotificationRepeatType repeatIntervalType, bool isInForeground,
                              const std::string& title, const std::string& iconPath,
                              const std::string& imagePath, int32_t idLimit);
  void EnableLog(bool enable);
  // Copies an icon out of the package to where the phone can read it.
  void ReleaseIcon(const std::string& icon, bool force);

  void onCreated() override;
  void onFocus(bool focus) override;

 private:
  static inline Ref<LocalNotificationMgr> _inst;
  std::unique_ptr<NotificationInterface> notification;
};

}  // namespace kvrn
