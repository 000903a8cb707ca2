// Keeps the values used last, up to a fixed number, and tells about each that it drops.
#pragma once

#include <list>
#include <mutex>
#include <unordered_map>

#include "engine/base/date_time.h"
#include "engine/base/threads.h"

namespace kvrn {

using namespace engine;

// Any thread may use it.
template <class TKey, class TValue, class Hash = std::hash<TKey>>
class LRUCache {
 public:
  using RemoveAction = std::function<void(const TKey&, const TValue&)>;

  // The capacity is at least 1. The remove action may use the cache; what it throws reaches the
  // caller, and the entry stays. It isn't told of values that are none. Entries older than the
  // maximum age, when it is above 0, are dropped by a thread that looks every 5 s.
  // With `refreshEntries`, reading a value counts as using it.
  explicit LRUCache(int capacity, RemoveAction removeAction = {}, int hours = 0, int minutes = 0,
                    int seconds = 0, bool refreshEntries = true)
      : _capacity(capacity),
        _ttl(std::chrono::hours(hours) + std::chrono::minutes(minutes) +
             std::chrono::seconds(seconds)),
        _refreshEntries(refreshEntries),
        _removeAction(std::move(removeAction)) {
    if (_ttl.count() <= 0) return;
    _timer.emplace(std::chrono::duration_cast<std::chrono::milliseconds>(_ttl),
                   std::chrono::seconds(5), [this] { Purge(); });
  }

  int Count() const {
    std::lock_guard lock(_lock);
    return static_cast<int>(_entries.size());
  }
  int Capacity() const { return _capacity; }
  bool IsFull() const { return Count() == _capacity; }

  std::optional<TValue> TryGetValue(const TKey& key) {
    std::lock_guard lock(_lock);
    auto found = _entries.find(key);
    if (found == _entries.end()) return {};
    if (_refreshEntries) moveToHead(found->second);
    return found->second->value;
  }

  // Replaces the value of a key that is there; else a full cache drops the entry unused for
  // longest.
  void Add(const TKey& key, TValue value) {
    std::lock_guard lock(_lock);
    while (IsFull() && !_entries.count(key)) dropLast();
    auto found = _entries.find(key);
    if (found != _entries.end()) {
      found->second->value = std::move(value);
      return moveToHead(found->second);
    }
    _nodes.push_front({key, std::move(value), DateTime::utcNow()});
    _entries[key] = _nodes.begin();
  }
  bool TryAdd(const TKey& key, TValue value) {
    Add(key, std::move(value));
    return true;
  }

  // Drops the entry unused for longest; there has to be one.
  void dropLast() {
    std::lock_guard lock(_lock);
    const TKey key = _nodes.back().key;
    const TValue value = _nodes.back().value;
    if (_removeAction && !isNone(value)) _removeAction(key, value);
    // The action may have changed everything.
    auto found = _entries.find(key);
    if (found == _entries.end()) return;
    _nodes.erase(found->second);
    _entries.erase(found);
  }

  bool Clear() {
    std::lock_guard lock(_lock);
    while (!_nodes.empty()) dropLast();
    return true;
  }

  // Drops what is too old, beginning with the entry unused for longest, up to the first one that
  // isn't.
  void Purge() {
    std::lock_guard lock(_lock);
    DateTime now = DateTime::utcNow();
    while (_ttl.count() > 0 && !_nodes.empty() && now - _nodes.back().lastAccessed > _ttl) {
      dropLast();
    }
  }

 private:
  struct CacheNode {
    TKey key;
    TValue value;
    DateTime lastAccessed;  // when it was added
  };
  using Nodes = std::list<CacheNode>;

  void moveToHead(typename Nodes::iterator node) { _nodes.splice(_nodes.begin(), _nodes, node); }

  // A reference whose object has been destroyed is a value still: who keeps books has to hear.
  static bool isNone(const TValue& value) {
    if constexpr (requires { value.id(); })
      return value.id() == 0;
    else if constexpr (requires { value == nullptr; })
      return value == nullptr;
    else
      return false;
  }

  mutable std::recursive_mutex _lock;
  Nodes _nodes;  // the one used last comes first
  std::unordered_map<TKey, typename Nodes::iterator, Hash> _entries;
  const int _capacity;
  const Ticks _ttl;
  const bool _refreshEntries;
  const RemoveAction _removeAction;
  std::optional<PeriodicTimer> _timer;  // the last member: its thread ends before the rest goes
};

}  // namespace kvrn
