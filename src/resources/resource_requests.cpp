/*
 * Keeps count of who holds a resource and answers those who wait for it. The id of a reference
 * ties the two together: when a load ends, a request whose id its owner no longer holds is
 * cancelled, and the others get the result or the failure. Requests after that share one promise,
 * settled when it is first asked for.
 */
#include "resources/resource_requests.h"

#include "core/logger.h"
#include "resources/promise_cache_manager.h"

namespace kvrn {

std::optional<size_t> OwnerReferences::drop(const Value& owner, size_t use) {
  auto found = taken_.find(owner);
  if (found == taken_.end()) return std::nullopt;
  auto& taken = found->second;
  auto dropped = std::ranges::find(taken, use, &Taken::use);
  // With (id 1, use 7) and (id 2, use 9) taken, a drop for 9 removes id 2; a drop for 5 finds no
  // match, removes id 1 and answers 7.
  if (dropped == taken.end()) dropped = taken.begin();
  use = dropped->use;
  taken.erase(dropped);
  // An owner without references must leave the map, as empty() looks only at the map and the
  // fallback above needs a first entry.
  if (taken.empty()) taken_.erase(found);
  return use;
}

bool OwnerReferences::has(const Value& owner, int32_t id) const {
  auto found = taken_.find(owner);
  // The search needs rising ids: add() appends ever higher ones, and erasing keeps their order.
  return found != taken_.end() && std::ranges::binary_search(found->second, id, {}, &Taken::id);
}

std::vector<ResourceReference> OwnerReferences::list() const {
  std::vector<ResourceReference> all;
  for (auto& [owner, taken] : taken_) {
    for (auto& [id, use] : taken) all.push_back({owner, id});
  }
  std::sort(all.begin(), all.end(), [](auto& a, auto& b) { return a.id < b.id; });
  return all;
}

void PendingRequests::settle(
    const OwnerReferences& references, const Ref<Object>& result, const Failure& failure,
    const std::function<Failure(const Value& owner, int32_t id)>& cancelled) {
  // Handlers may ask for more, and release what others wait for.
  for (Request& request : std::exchange(requests_, {})) {
    D::guarded([&] {
      if (!references.has(request.owner, request.id))
        request.promise->Reject(cancelled(request.owner, request.id));
      else if (result)
        request.promise->Resolve(result);
      else
        request.promise->Reject(failure);
      PromiseCacheManager::Instance().TryReturnPromise(request.promise);
    });
  }
}

const Ref<Promise>& LaterPromise::get(const ClassInfo& kind, const Ref<Object>& result,
                                      std::string_view failure, std::string_view name) {
  // Only the first call decides kind, result and message; later ones get that same promise
  // whatever they pass.
  if (!promise_) {
    promise_ = PromiseCacheManager::Instance().Get(kind);
    if (result)
      promise_->Resolve(result);
    else
      promise_->Reject(std::runtime_error(std::string(failure).append(name)));
  }
  return promise_;
}

LaterPromise::~LaterPromise() {
  if (promise_) D::guarded([&] { PromiseCacheManager::Instance().TryReturnPromise(promise_); });
}

void ResourceReference::describe(Class<ResourceReference>& c) {
  c.name("Pellux.Engine.ResourceReference");
  c.fields<&ResourceReference::owner, &ResourceReference::id>();
}

}  // namespace kvrn
