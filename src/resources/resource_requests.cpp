#include "resources/resource_requests.h"

#include "core/logger.h"
#include "resources/promise_cache_manager.h"

namespace kvrn {

bool OwnerReferences::drop(const Value& owner) {
  auto found = ids_.find(owner);
  if (found == ids_.end()) return false;
  auto& ids = found->second;
  ids.erase(ids.begin());
  if (ids.empty()) ids_.erase(found);
  return true;
}

bool OwnerReferences::has(const Value& owner, int32_t id) const {
  auto found = ids_.find(owner);
  return found != ids_.end() && std::binary_search(found->second.begin(), found->second.end(), id);
}

std::vector<ResourceReference> OwnerReferences::list() const {
  std::vector<ResourceReference> all;
  for (auto& [owner, ids] : ids_) {
    for (int32_t id : ids) all.push_back({owner, id});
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
  c.field<&ResourceReference::owner>();
  c.field<&ResourceReference::id>();
}

}  // namespace kvrn
