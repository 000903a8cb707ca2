// The only way to hold an object for longer than a call.
#pragma once

#include "engine/object/object.h"

namespace engine {

// The object as a U, none when it isn't one. Defined in class_info.h.
template <class U>
U* cast(Object* object);

// Reads as none once its object has been destroyed. T may be an interface that objects implement.
// It turns into a plain pointer by itself, for calls that take one.
template <class T>
class Ref {
 public:
  Ref() = default;
  Ref(std::nullptr_t) {}
  Ref(T* object) : object_(object) {
    if (!object) return;
    if constexpr (std::is_base_of_v<Object, T>) {
      anchor_ = object->anchor();
    } else {
      anchor_ = dynamic_cast<const Object*>(object)->anchor();
    }
    anchor_->references.fetch_add(1, std::memory_order_relaxed);
  }
  template <class U>
  requires std::is_convertible_v<U*, T*> Ref(const Ref<U>& other)
      : anchor_(other.anchor_), object_(other.object_) {
    if (anchor_) anchor_->references.fetch_add(1, std::memory_order_relaxed);
  }
  Ref(const Ref& other) : anchor_(other.anchor_), object_(other.object_) {
    if (anchor_) anchor_->references.fetch_add(1, std::memory_order_relaxed);
  }
  Ref(Ref&& other) noexcept : anchor_(other.anchor_), object_(other.object_) {
    other.anchor_ = nullptr;
    other.object_ = nullptr;
  }
  ~Ref() {
    if (anchor_) releaseObject(anchor_);
  }
  Ref& operator=(Ref other) noexcept {
    std::swap(anchor_, other.anchor_);
    std::swap(object_, other.object_);
    return *this;
  }

  // Takes over the reference that a new object is born with.
  static Ref adopt(T* object) {
    Ref ref;
    ref.anchor_ = object->anchor();
    ref.object_ = object;
    return ref;
  }

  // None when destroyed.
  T* get() const {
    return anchor_ && anchor_->object.load(std::memory_order_relaxed) ? object_ : nullptr;
  }
  operator T*() const { return get(); }

  T* operator->() const {
    if (T* object = get()) [[likely]]
      return object;
    throwMissing();
  }
  T& operator*() const { return *operator->(); }

  // Still answers after the object's destruction; 0 for a reference that never had one.
  ObjectId id() const { return anchor_ ? anchor_->id : 0; }

  // None when the object is not a U.
  template <class U>
  Ref<U> as() const {
    return Ref<U>(cast<U>(get()));
  }

  // Equal are references to the same object, destroyed or not; a destroyed one also equals none.
  friend bool operator==(const Ref& a, const Ref& b) {
    return a.anchor_ == b.anchor_ || (!a.get() && !b.get());
  }
  template <class U>
  requires std::is_convertible_v<U*, const T*>
  friend bool operator==(const Ref& a, U* b) { return a.get() == b; }
  friend bool operator==(const Ref& a, std::nullptr_t) { return !a.get(); }

 private:
  template <class U>
  friend class Ref;

  [[noreturn]] void throwMissing() const {
    throw MissingObject(anchor_ ? "the object has been destroyed" : "there is no object");
  }

  Anchor* anchor_ = nullptr;
  T* object_ = nullptr;
};

}  // namespace engine
