/*
 * Plays the Java side from a table of prepared answers, keyed by class and method. A call first
 * checks that its class hasn't been removed, then tells the listener, then runs the prepared
 * answer or makes up an empty result. One lock guards the table and another the listeners, since
 * calls may come from several threads.
 */
#include "engine/device/java_stand_in.h"

namespace engine {

JavaStandIn& javaStandIn() {
  static auto& standIn = *new JavaStandIn;  // the last calls come while the program ends
  return standIn;
}

void JavaStandIn::answer(const std::string& className, const std::string& method, Answer answer) {
  std::lock_guard lock(mutex_);
  answers_[{className, method}] = std::move(answer);
}

void JavaStandIn::answer(const std::string& className, const std::string& method, JavaValue value) {
  answer(className, method, [value = std::move(value)](const JavaArguments&) { return value; });
}

void JavaStandIn::fail(const std::string& className, const std::string& method,
                       const std::string& message) {
  // The error is thrown when the call is made, not here, and replaces an earlier answer for the
  // same method.
  answer(className, method,
         [=](const JavaArguments&) -> JavaValue { throw JavaError(className, method, message); });
}

void JavaStandIn::removeClass(const std::string& className) {
  std::lock_guard lock(mutex_);
  missing_.push_back(className);
}

void JavaStandIn::listen(std::function<void(const JavaCall&)> heard,
                         std::function<void(bool attached)> threadHeard) {
  // Listeners run under this lock too, so once this returns no other thread is still inside the
  // old ones.
  std::lock_guard lock(listening_);
  heard_ = std::move(heard);
  threadHeard_ = std::move(threadHeard);
}

JavaObject JavaStandIn::object(const std::string& className) {
  return JavaObject(std::make_shared<JavaHandle>(className));
}

std::shared_ptr<JavaHandle> JavaStandIn::findClass(const std::string& name) {
  std::lock_guard lock(mutex_);
  if (std::find(missing_.begin(), missing_.end(), name) != missing_.end()) {
    throw JavaError(name, "class", "there is no such class");
  }
  return object(name).handle();
}

JavaValue JavaStandIn::call(const JavaCall& call) {
  // Only the throw matters here: a removed class fails even if an answer is prepared for it.
  findClass(call.className);
  {
    std::lock_guard lock(listening_);
    if (heard_) heard_(call);
  }
  // Copied under the lock but run after it, so an answer may itself make calls or prepare other
  // answers.
  Answer answer;
  {
    std::lock_guard lock(mutex_);
    auto found = answers_.find({call.className, call.method});
    if (found != answers_.end()) answer = found->second;
  }
  try {
    if (answer) return answer(call.arguments);
  } catch (const JavaError&) {
    throw;
  } catch (const std::exception& error) {
    // Callers then have one type to catch, whatever standard exception the answer threw.
    throw JavaError(call.className, call.method, error.what());
  }
  // Reached only when no answer is prepared; `strict` turns that into an error instead of an empty
  // result.
  if (strict) throw JavaError(call.className, call.method, "nobody has said what to answer");
  switch (call.result) {
    case JavaKind::None:
      return nullptr;
    case JavaKind::Text:
      return std::string();
    case JavaKind::Int:
      return int32_t{0};
    case JavaKind::Long:
      return int64_t{0};
    case JavaKind::Float:
      return 0.f;
    case JavaKind::Bool:
      return false;
    case JavaKind::Object: {
      // Calls on it can be answered by this name.
      bool isNew = call.target == JavaCall::Constructor;
      // Calling "getShop" on an object of class "App" gives one of class "App.getShop", while a
      // constructor keeps "App".
      return object(isNew ? call.className : call.className + "." + call.method);
    }
  }
  return nullptr;
}

void JavaStandIn::tellOfThread(bool attached) {
  std::lock_guard lock(listening_);
  if (threadHeard_) threadHeard_(attached);
}
void JavaStandIn::attachThread() { tellOfThread(true); }
void JavaStandIn::detachThread() { tellOfThread(false); }

}  // namespace engine
