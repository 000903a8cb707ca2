#include "engine/object/object.h"

#include <mutex>
#include <vector>

#include "engine/base/log.h"
#include "engine/base/main_thread.h"
#include "engine/object/description.h"

namespace engine {

namespace {

thread_local const ClassInfo* announcedClass = nullptr;
std::atomic<ObjectId> lastId{0};

// Destroyed objects whose memory waits for the end of the frame, and objects whose last reference
// went on another thread.
struct Graveyard {
  std::mutex lock;
  std::vector<Object*> waiting;
};
Graveyard& graveyard() {
  static auto* const yard = new Graveyard;  // objects may still go while the program ends
  return *yard;
}

void bury(Object* object) {
  std::lock_guard guard(graveyard().lock);
  graveyard().waiting.push_back(object);
}

void releaseAnchor(Anchor* anchor) {
  if (anchor->references.fetch_sub(1, std::memory_order_acq_rel) == 1) delete anchor;
}

}  // namespace

void announceClass(const ClassInfo& kind) { announcedClass = &kind; }

// Born with two references: its own to the anchor, and the one that `make` hands over.
Object::Object()
    : anchor_(new Anchor{this, ++lastId, 2}),
      class_(announcedClass ? std::exchange(announcedClass, nullptr) : &classOf<Object>()) {}

Object::~Object() {
  // Alive until now: its constructor has failed, and nobody took over the second reference.
  if (anchor_->object.exchange(nullptr, std::memory_order_relaxed)) releaseAnchor(anchor_);
  releaseAnchor(anchor_);
}

bool Object::isA(const ClassInfo& kind) const { return class_->isA(kind); }

std::string Object::toText() const {
  if (destroyed()) return "null";
  return name() + " (" + std::string(class_->name()) + ")";
}

void releaseObject(Anchor* anchor) {
  uint32_t before = anchor->references.fetch_sub(1, std::memory_order_acq_rel);
  if (before == 1) {
    delete anchor;
  } else if (before == 2) {
    // Only the object itself is left. A destroyed one is buried already.
    if (Object* object = anchor->object.exchange(nullptr)) {
      if (onMainThread())
        delete object;
      else
        bury(object);
    }
  }
}

void destroyNow(Object* object) {
  if (!object || object->destroyed() || object->dying_) return;
  object->dying_ = true;
  guarded(object, [&] { object->onDestroy(); });
  object->retire();
}

void Object::retire() {
  if (destroyed()) return;
  anchor_->object.store(nullptr, std::memory_order_relaxed);
  bury(this);
}

void freeDestroyed() {
  for (;;) {
    std::vector<Object*> dead;
    {
      std::lock_guard guard(graveyard().lock);
      dead.swap(graveyard().waiting);
    }
    if (dead.empty()) return;
    for (Object* object : dead) delete object;
  }
}

void Object::describe(Class<Object>& c) {
  c.name("Object");
  c.property<&Object::name, &Object::setName>();
  c.property<&Object::id>();
  c.method<&Object::toText>("ToString");
}

}  // namespace engine
