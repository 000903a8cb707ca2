/*
 * Schedules and cancels the phone's reminders for the scripts, and tells them when one has opened
 * the game. Calls enter at LocalNotificationMgr, pass through the NotificationInterface it made in
 * `onCreated`, and reach Notification_Android, which numbers the reminders and talks to the
 * engine's Notifications. `Init` has to run before the first reminder is scheduled, because it
 * loads the last number given. Many methods first look for a hotfix, which then takes the place of
 * their body. Icons are copied apart from this, by a routine.
 */
#include "platform/local_notifications.h"

#include "core/global_switch_manager.h"
#include "core/helpers/utilities.h"
#include "core/logger.h"
#include "core/script/lua_notify_handler.h"
#include "engine/base/date_time.h"
#include "engine/base/files.h"
#include "engine/base/folders.h"
#include "engine/base/json.h"
#include "engine/base/settings.h"
#include "engine/device/notifications.h"
#include "engine/frame/routine.h"
#include "engine/scene/scene_object.h"
#include "engine/web/web_request.h"

namespace kvrn {

// --- The Android side ---

Notification_Android::Notification_Android() {
  // Here a replacement runs in addition: the fields already have their initial values when it is
  // called.
  if (auto& fix = constructorHotfix<Notification_Android>) fix(this);
}

void Notification_Android::Init() {
  // A replacement takes over the whole call, so nothing below happens unless it does it itself.
  if (auto& fix = hotfix<&Notification_Android::Init>) return fix(this);
  // With nothing stored the index is -1, and as it is raised before use, the first reminder gets
  // 0. Scheduling without this after a restart would begin at 0 again and give out numbers that
  // waiting reminders may still have.
  notificationIndex = settings().getInt(kNotificationIndexKey, -1);
}

static int64_t secondsOf(NotificationRepeatType repeat) {
  switch (repeat) {
    case NotificationRepeatType::eDay:
      return NotificationDefines::SecondsInDay;
    case NotificationRepeatType::eWeek:
      return NotificationDefines::SecondsInWeek;
    case NotificationRepeatType::eMonth:
      return NotificationDefines::SecondsInMonth;
    // eNone and any value outside the enumeration give 0, which the caller takes as "does not
    // repeat". A month is a flat 30 days, so monthly reminders drift against the calendar.
    default:
      return 0;
  }
}

int32_t Notification_Android::NotificationMessage(int32_t templateId, const std::string& message,
                                                  int32_t delay,
                                                  NotificationRepeatType repeatIntervalType,
                                                  bool isInForeground, const std::string& title,
                                                  const std::string& iconPath,
                                                  const std::string& imagePath, int32_t idLimit) {
  if (auto& fix = hotfix<&Notification_Android::NotificationMessage>) {
    return fix(this, templateId, message, delay, repeatIntervalType, isInForeground, title,
               iconPath, imagePath, idLimit);
  }
  // The number is raised and stored before the scheduling. If that throws, a number is skipped,
  // but none is given twice: after 6 comes 7, and the next try gets 8.
  const int32_t id = ++notificationIndex;
  settings().set(kNotificationIndexKey, id);
  if (enableLog) {
    // Only for the log; the scheduling below works with the delay and not with this time.
    const DateTime when = DateTime::localNow() + std::chrono::seconds(delay);
    D::LogFormat("!!! Notification Add {0}-{1}-{2}", id, when.text("yyyy-MM-dd HH:mm:ss"), message);
  }

  using Defines = NotificationDefines;
  const int64_t interval = secondsOf(repeatIntervalType);
  // Used below both as the channel's id and as its name; a reminder that isn't for the foreground
  // leaves both empty.
  const char* channel = isInForeground ? Defines::s_Foreground_ChannelId : "";
  // The template's number travels as text: 12 becomes {"templateId":"12"}.
  const Json data{{Defines::s_TemplateId_Key, std::to_string(templateId)}};
  // 0xFF00FF00 doesn't fit a positive int32_t, hence the cast. -1 has all bits set, which is
  // opaque white.
  constexpr int32_t yes = 1, green = static_cast<int32_t>(0xFF00FF00), white = -1;
  constexpr int32_t inexact = 0;
  // The values are matched by position alone, and neighbours often share a type, so a swapped pair
  // would still compile. Times are in milliseconds and need 64 bits: 30 days are 2,592,000,000,
  // above the 2,147,483,647 of an int32_t. That is why the delay is widened before it is
  // multiplied.
  Notifications::schedule({id,
                           "",                       // group
                           "{0} new notifications",  // its summary
                           channel,                  // by its id
                           channel,                  // and name
                           int64_t{delay} * 1000,    //
                           int32_t{interval > 0},    // repeats
                           interval * 1000,          //
                           title.empty() ? Defines::DefaultTitle : title, message,
                           "",           // ticker
                           0,            // multiline
                           yes,          // sound
                           "",           // of its own
                           yes,          // vibrates
                           "1000,1000",  // in this pattern
                           yes,          // light
                           3000,         // on
                           3000,         // off
                           green, "app_icon", "notify_icon_small",
                           white,  // of the small icon
                           inexact,
                           isInForeground ? 4 : 3,  // importance
                           jsonText(data),
                           // What a tap opens.
                           "com.halcyra.hxplexasdk.plexasdk4MotorPlugin.AndroidPlugin"});
  return id;
}

void Notification_Android::CancelNotification(int32_t id) {
  if (auto& fix = hotfix<&Notification_Android::CancelNotification>) return fix(this, id);
  // -1 is the answer when nothing was scheduled, so a caller may pass any answer back here without
  // checking it.
  if (id < 0) return;
  if (enableLog) D::LogFormat("!!! Notification Cancel {0}", id);
  Notifications::cancel(id);
}

void Notification_Android::CleanNotification() {
  if (auto& fix = hotfix<&Notification_Android::CleanNotification>) return fix(this);
  if (enableLog) D::Log("!!! Notification CancelAll");
  // The index stays as it is, so the numbers of cancelled reminders aren't given out again.
  Notifications::cancelAll();
}

void Notification_Android::OnApplicationFocus(bool focus) {
  if (auto& fix = hotfix<&Notification_Android::OnApplicationFocus>) return fix(this, focus);
  const auto& data = Notifications::openedWith;
  if (!GlobalSwitchManager::TURN_ON_OnApplicationFocus || !focus || !data || data->empty()) return;
  // A game that a reminder has started hears of its focus before there are scripts. They are told
  // once, when there are some.
  const Ref<LuaNotifyHandler> hub = LuaNotifyHandler::m_notifyCallback;
  // Returning here leaves openedWith filled, so a later gain of focus can still deliver it.
  if (!hub || !hub->OnFocusByNotificationCallback) return;
  // The exchange empties openedWith before the scripts are called, so a focus change during the
  // call finds nothing to tell again. The old value lives until the end of the statement, long
  // enough for the call.
  notify<&LuaNotifyHandler::OnFocusByNotificationCallback>(
      *std::exchange(Notifications::openedWith, std::nullopt));
}

void Notification_Android::EnableLog(bool enable) {
  if (auto& fix = hotfix<&Notification_Android::EnableLog>) return fix(this, enable);
  enableLog = enable;
}

int32_t LocalNotificationImp_CN::NotificationMessage(const NotificationOrder& order) {
  // An order carries no icon, picture or limit, so these are passed as empty and 0.
  return notification->NotificationMessage(order.templateId, order.message, order.delay,
                                           order.repeatIntervalType, order.isInForeground,
                                           order.title, "", "", 0);
}

// --- For the scripts ---

LocalNotificationMgr::LocalNotificationMgr() {
  if (auto& fix = constructorHotfix<LocalNotificationMgr>) fix(this);
}

LocalNotificationMgr* LocalNotificationMgr::Inst() {
  if (auto& fix = hotfix<&LocalNotificationMgr::Inst>) return fix();
  return _inst;
}

void LocalNotificationMgr::onCreated() {
  _inst = this;
  // Until this has run there is no implementation: the methods that forward to it do nothing, and
  // NotificationMessage answers -1. Another edition would be chosen here, as the rest uses only
  // the interface.
  notification = std::make_unique<LocalNotificationImp_CN>();
}

void LocalNotificationMgr::onFocus(bool focus) {
  // Notification_Android::OnApplicationFocus tests the same switch again, so it also holds for
  // calls that don't come through here.
  if (GlobalSwitchManager::TURN_ON_OnApplicationFocus && notification) notification->onFocus(focus);
}

void LocalNotificationMgr::Init() {
  if (auto& fix = hotfix<&LocalNotificationMgr::Init>) return fix(this);
  if (notification) notification->Init();
}

void LocalNotificationMgr::CleanNotification() {
  if (auto& fix = hotfix<&LocalNotificationMgr::CleanNotification>) return fix(this);
  if (notification) notification->CleanNotification();
}

void LocalNotificationMgr::CancelNotification(int32_t id) {
  if (auto& fix = hotfix<&LocalNotificationMgr::CancelNotification>) return fix(this, id);
  if (notification) notification->CancelNotification(id);
}

int32_t LocalNotificationMgr::NotificationMessage(int32_t templateId, const std::string& message,
                                                  int32_t delay,
                                                  NotificationRepeatType repeatIntervalType,
                                                  bool isInForeground, const std::string& title,
                                                  const std::string& iconPath,
                                                  const std::string& imagePath, int32_t idLimit) {
  if (auto& fix = hotfix<&LocalNotificationMgr::NotificationMessage>) {
    return fix(this, templateId, message, delay, repeatIntervalType, isInForeground, title,
               iconPath, imagePath, idLimit);
  }
  if (!notification) return -1;
  // Icon, picture and limit end here; only a replacement gets to see them.
  return notification->NotificationMessage(
      {templateId, message, delay, repeatIntervalType, isInForeground, title});
}

void LocalNotificationMgr::EnableLog(bool enable) {
  if (auto& fix = hotfix<&LocalNotificationMgr::EnableLog>) return fix(this, enable);
  if (notification) notification->EnableLog(enable);
}

// The names are taken by value because the routine outlives the call that starts it; references to
// the caller's strings would dangle after the first wait.
static Routine copyIcon(std::string from, std::string to) {
  const Ref<WebRequest> request = WebRequest::get(from);
  co_await request;
  // A failed request is only logged, and a file already at the target stays as it was.
  if (!request->errorText().empty()) {
    D::LogError(request->errorText());
  } else {
    replaceFile(to, request->bytes());
  }
}

void LocalNotificationMgr::ReleaseIcon(const std::string& icon, bool force) {
  if (auto& fix = hotfix<&LocalNotificationMgr::ReleaseIcon>) return fix(this, icon, force);
  // The name is appended to two folders below, so one that isInnerName turns down must stop here,
  // before any path is built.
  if (!isInnerName(icon)) return D::LogError("ReleaseIcon: \"" + icon + "\" is no icon's name");
  const std::string target = folders.temporaryCache + "/" + icon;
  // A file of that name is enough, whatever it contains; an icon that has changed under the same
  // name needs `force`.
  if (!force && fileExists(target)) return;
  // Returns before the copy is done, and the caller isn't told of its end.
  startRoutine(*this, copyIcon(folders.streamingAssets + "/" + icon, target));
}

// --- Descriptions ---

static const Enumeration repeats(
    "NotificationRepeatType",
    constants<NotificationRepeatType::eNone, NotificationRepeatType::eDay,
              NotificationRepeatType::eWeek, NotificationRepeatType::eMonth>);

void NotificationDefines::describe(Class<NotificationDefines>& c) {
  using N = NotificationDefines;
  c.name("NotificationDefines");
  c.fields<&N::s_TemplateId_Key, &N::s_InForeground_Key, &N::s_Foreground_ChannelId,
           &N::s_Foreground_ChannelName, &N::DefaultTitle, &N::SecondsInDay, &N::SecondsInWeek,
           &N::SecondsInMonth>();
}

void LocalPushUserInfo::describe(Class<LocalPushUserInfo>& c) {
  c.name("LocalPushUserInfo");
  c.fields<&LocalPushUserInfo::isAlertInForeground, &LocalPushUserInfo::templateId>();
}

void Notification_Android::describe(Class<Notification_Android>& c) {
  using N = Notification_Android;
  c.name("Notification_Android").base<Object>();
  c.field<&N::kNotificationIndexKey>();
  c.methods<&N::Init, &N::CleanNotification, &N::CancelNotification, &N::NotificationMessage,
            &N::OnApplicationFocus, &N::EnableLog>();
  c.state<&Notification_Android::notificationIndex>();
}

void LocalNotificationMgr::describe(Class<LocalNotificationMgr>& c) {
  using M = LocalNotificationMgr;
  c.name("LocalNotificationMgr").base<Component>();
  c.property<&M::Inst>();
  // Each method in this list looks for its hotfix first. One that is added here needs the same
  // check in its own body to be replaceable.
  c.methods<&M::Init, &M::CleanNotification, &M::CancelNotification, &M::NotificationMessage,
            &M::EnableLog, &M::ReleaseIcon>();
  c.state<&LocalNotificationMgr::_inst>();
}

}  // namespace kvrn
