// The root of everything that can be referred to, found by kind and destroyed.
#pragma once

#include <atomic>
#include <cstdint>
#include <stdexcept>
#include <string>

namespace engine {

class ClassInfo;
class Object;
template <class T>
class Class;

using ObjectId = uint64_t;

// Thrown when code goes through a reference to an object that is no more.
class MissingObject : public std::runtime_error {
 public:
  explicit MissingObject(const std::string& what) : std::runtime_error(what) {}
};

// What the references to one object share with it. It outlives the object, so that they can tell.
struct Anchor {
  std::atomic<Object*> object;
  ObjectId id;
  std::atomic<uint32_t> references;  // the references, and one for the object itself
};

// An object lives until it is destroyed or its last reference goes. Its owner (a scene, a bundle, a
// parent) keeps it alive by holding a reference, like anybody else.
class Object {
 public:
  static void describe(Class<Object>& c);

  Object(const Object&) = delete;
  Object& operator=(const Object&) = delete;
  static void* operator new(size_t) = delete;  // make<T>() makes objects

  // Positive, never used again.
  ObjectId id() const { return anchor_->id; }

  virtual const std::string& name() const { return name_; }
  virtual void setName(const std::string& name) { name_ = name; }

  // The most derived described class.
  const ClassInfo& classInfo() const { return *class_; }
  bool isA(const ClassInfo& kind) const;

  // True from the moment of its destruction on, while the memory is still there.
  bool destroyed() const { return anchor_->object.load(std::memory_order_relaxed) == nullptr; }

  // What logs and `tostring` show: "Name (Type)", "null" once destroyed.
  virtual std::string toText() const;

  Anchor* anchor() const { return anchor_; }

 protected:
  Object();
  virtual ~Object();

  void setClass(const ClassInfo& kind) { class_ = &kind; }

 private:
  friend class LifeCycle;
  friend class TreeCopy;
  friend void destroy(Object* object);
  friend void destroyNow(Object* object);
  friend bool isDoomed(const Object* object);
  friend void releaseObject(Anchor* anchor);
  friend void freeDestroyed();
  // Its last words, when it is destroyed and not merely forgotten. References still reach it.
  virtual void onDestroy() {}
  // From now on every reference reads none.
  void retire();

  Anchor* anchor_;
  const ClassInfo* class_;
  std::string name_;
  bool doomed_ = false;               // goes when the frame ends
  bool dying_ = false;                // its last hooks run, or have run
  mutable uint32_t placeInCopy_ = 0;  // while its tree is being copied
};

// Drops one reference; with the last one the object goes (on the main thread, whoever held it).
void releaseObject(Anchor* anchor);

// The object is gone at once for every reference, and for `destroyed()`. Its memory stays until the
// frame ends, so a method of it that is running can finish. None and destroyed objects are ignored.
void destroyNow(Object* object);

// Frees the memory of what has been destroyed. The frame does this last.
void freeDestroyed();

// The class that the next object made on this thread belongs to; see make() in class_info.h.
void announceClass(const ClassInfo& kind);

}  // namespace engine
