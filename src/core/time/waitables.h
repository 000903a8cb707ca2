// Conditions that routines and loads wait on.
#pragma once

#include "engine/object/waitable.h"

namespace kvrn {

using namespace engine;

class IWaitable : public Waitable {
 public:
  static void describe(Class<IWaitable>& c);

  virtual bool IsReady() = 0;
  bool isReady() final { return IsReady(); }
};

// Both, and either. The second one is only asked when the first doesn't settle it.
Ref<IWaitable> operator*(const Ref<IWaitable>& a, const Ref<IWaitable>& b);
Ref<IWaitable> operator+(const Ref<IWaitable>& a, const Ref<IWaitable>& b);

// Ready when somebody says so.
class CommonWait : public IWaitable {
 public:
  static void describe(Class<CommonWait>& c);

  bool IsReady() override { return Ready; }

  bool Ready = false;
};

// Not ready at the first question, ready at every later one.
class WaitForNextUpdate : public IWaitable {
 public:
  static void describe(Class<WaitForNextUpdate>& c);

  bool IsReady() override { return std::exchange(ready_, true); }
  void Reset() { ready_ = false; }

 private:
  bool ready_ = false;
};

class WaitableAnd : public IWaitable {
 public:
  static void describe(Class<WaitableAnd>& c);

  WaitableAnd(Ref<IWaitable> a, Ref<IWaitable> b) : a_(std::move(a)), b_(std::move(b)) {}
  bool IsReady() override { return a_->IsReady() && b_->IsReady(); }

 private:
  Ref<IWaitable> a_, b_;
};

class WaitableOr : public IWaitable {
 public:
  static void describe(Class<WaitableOr>& c);

  WaitableOr(Ref<IWaitable> a, Ref<IWaitable> b) : a_(std::move(a)), b_(std::move(b)) {}
  bool IsReady() override { return a_->IsReady() || b_->IsReady(); }

 private:
  Ref<IWaitable> a_, b_;
};

// A load by path; who loads says when it is ready.
class WaitForResourceLoad : public IWaitable {
 public:
  static void describe(Class<WaitForResourceLoad>& c);

  explicit WaitForResourceLoad(std::string path) : Path(std::move(path)) {}

  std::string Path;
  Ref<Object> Resource;
};

}  // namespace kvrn
