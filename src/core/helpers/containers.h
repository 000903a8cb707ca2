// Small containers that the client's subsystems share.
#pragma once

#include <algorithm>
#include <map>
#include <stdexcept>
#include <utility>
#include <vector>

namespace kvrn {

template <class T1, class T2>
using Pair = std::pair<T1, T2>;

// A view of a map for those who may not change it. Every change throws.
template <class TKey, class TValue>
class ReadOnlyDictionary {
 public:
  using Map = std::map<TKey, TValue>;

  explicit ReadOnlyDictionary(const Map& dictionary) : _dictionary(&dictionary) {}

  bool ContainsKey(const TKey& key) const { return _dictionary->count(key) > 0; }
  // None when absent.
  const TValue* TryGetValue(const TKey& key) const {
    auto found = _dictionary->find(key);
    return found == _dictionary->end() ? nullptr : &found->second;
  }
  const TValue& operator[](const TKey& key) const { return _dictionary->at(key); }
  bool Contains(const Pair<TKey, TValue>& entry) const {
    const TValue* value = TryGetValue(entry.first);
    return value && *value == entry.second;
  }
  std::vector<TKey> Keys() const {
    std::vector<TKey> keys;
    for (auto& [key, value] : *_dictionary) keys.push_back(key);
    return keys;
  }
  std::vector<TValue> Values() const {
    std::vector<TValue> values;
    for (auto& [key, value] : *_dictionary) values.push_back(value);
    return values;
  }
  // Into a list that has room for all entries from that place on; throws otherwise.
  void CopyTo(std::vector<Pair<TKey, TValue>>& list, size_t start) const {
    if (start > list.size() || list.size() - start < _dictionary->size()) {
      throw std::out_of_range("the list is too short");
    }
    std::copy(_dictionary->begin(), _dictionary->end(), list.begin() + start);
  }
  int Count() const { return static_cast<int>(_dictionary->size()); }
  bool IsReadOnly() const { return true; }
  auto begin() const { return _dictionary->begin(); }
  auto end() const { return _dictionary->end(); }

  void Add(const TKey&, const TValue&) { refuse(); }
  void Set(const TKey&, const TValue&) { refuse(); }
  void Remove(const TKey&) { refuse(); }
  void Clear() { refuse(); }

 private:
  [[noreturn]] static void refuse() { throw std::logic_error("This dictionary is read-only"); }

  const Map* _dictionary;
};

// One list for each kind of component, for searches that are read at once. It comes empty; the next
// `Get` of the same kind empties it again.
class ComponentListCache {
 public:
  template <class T>
  static std::vector<T*>& Get() {
    static std::vector<T*> list;
    list.clear();
    return list;
  }
};

}  // namespace kvrn
