// Who holds a resource, who waits for it, and what later requests get. Shared by the loaders.
#pragma once

#include <map>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/frame/promise.h"

namespace kvrn {

using namespace engine;

struct ResourceReference {
  static void describe(Class<ResourceReference>& c);

  Value owner;
  int32_t id = 0;
};
// By bundle, or by path.
using ReferenceDict = std::map<std::string, std::vector<ResourceReference>>;

// Every reference has an id of its own, higher than those before it. Owners are the same when they
// are equal: texts by content, objects by identity, and after their end as well. Nobody is too
// many: an owner is found by its hash.
class OwnerReferences {
 public:
  // `use` tells what the reference was taken for, as a hash.
  void add(const Value& owner, int32_t id, size_t use = 0) { taken_[owner].push_back({id, use}); }
  // Drops the oldest one that the owner took for that use, or else its oldest, and answers what it
  // was taken for. None when the owner has none.
  std::optional<size_t> drop(const Value& owner, size_t use = 0);
  bool has(const Value& owner, int32_t id) const;
  bool empty() const { return taken_.empty(); }

  // In the order in which they were taken.
  std::vector<ResourceReference> list() const;

 private:
  struct Taken {
    int32_t id;
    size_t use;
  };
  std::unordered_map<Value, std::vector<Taken>, ValueHash> taken_;  // never an empty list
};

// Requests that wait for a load, each with the reference that was taken for it.
class PendingRequests {
 public:
  void add(const Value& owner, int32_t id, const Ref<Promise>& promise) {
    requests_.push_back({owner, id, promise});
  }
  bool empty() const { return requests_.empty(); }

  // Settles them in their order and gives the promises back to their pools. Without a result, they
  // get the failure. Whoever has dropped its reference meanwhile gets what `cancelled` makes of it.
  void settle(const OwnerReferences& references, const Ref<Object>& result, const Failure& failure,
              const std::function<Failure(const Value& owner, int32_t id)>& cancelled);

 private:
  struct Request {
    Value owner;
    int32_t id;
    Ref<Promise> promise;
  };
  std::vector<Request> requests_;
};

// The settled promise that all requests get which come after the load.
class LaterPromise {
 public:
  LaterPromise() = default;
  LaterPromise(const LaterPromise&) = delete;
  ~LaterPromise();  // back to its pool

  // Without a result it is rejected, with a message made of the two texts.
  const Ref<Promise>& get(const ClassInfo& kind, const Ref<Object>& result,
                          std::string_view failure, std::string_view name = {});

 private:
  Ref<Promise> promise_;
};

}  // namespace kvrn
