// Takes the place of Java on machines without it, and in tests. It answers what it has been told to
// answer, and everything else with "", 0, false or a new object.
#pragma once

#include <mutex>

#include "engine/device/java.h"

namespace engine {

class JavaStandIn : public JavaBridge {
 public:
  // Runs on the thread that calls. It may throw, send messages and call back.
  using Answer = std::function<JavaValue(const JavaArguments& arguments)>;

  // Methods, static or not, and fields; "new" is the constructor. The last word counts.
  void answer(const std::string& className, const std::string& method, Answer answer);
  void answer(const std::string& className, const std::string& method, JavaValue value);
  void fail(const std::string& className, const std::string& method, const std::string& message);
  // Every use of the class fails.
  void removeClass(const std::string& className);
  // For answers that are objects.
  static JavaObject object(const std::string& className);

  // Refuses calls without an answer of their own.
  bool strict = false;

  // They are told of everything before it is answered, on the thread that calls. Once this returns,
  // those before aren't being told any more.
  void listen(std::function<void(const JavaCall&)> heard,
              std::function<void(bool attached)> threadHeard);

  std::shared_ptr<JavaHandle> findClass(const std::string& name) override;
  JavaValue call(const JavaCall& call) override;
  JavaObject currentActivity() override { return object("android.app.Activity"); }
  void attachThread() override;
  void detachThread() override;

 private:
  void tellOfThread(bool attached);

  std::mutex listening_;  // while a listener is told
  std::function<void(const JavaCall&)> heard_;
  std::function<void(bool attached)> threadHeard_;
  std::mutex mutex_;
  std::map<std::pair<std::string, std::string>, Answer> answers_;
  std::vector<std::string> missing_;
};

JavaStandIn& javaStandIn();

}  // namespace engine
