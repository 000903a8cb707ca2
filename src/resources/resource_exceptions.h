// Why an asset didn't arrive, and the notices of owners that take and drop bundles.
#pragma once

#include "core/events.h"
#include "engine/frame/failure.h"

namespace kvrn {

// The owner gave the asset back before it was there. Nobody needs to hear of it: the handlers of
// failures pass over it and all that derive from it.
class ResourceCancelException : public std::runtime_error {
 public:
  using std::runtime_error::runtime_error;
};

class AssetBundleNoRefException : public ResourceCancelException {
 public:
  AssetBundleNoRefException(const std::string& assetBundleName, const Value& owner, int32_t id);
};

class AssetNoRefException : public ResourceCancelException {
 public:
  AssetNoRefException(const std::string& assetBundleName, const std::string& assetName,
                      const Value& owner, int32_t id);
};

class EditorAssetNoRefException : public ResourceCancelException {
 public:
  EditorAssetNoRefException(const std::string& path, const Value& owner, int32_t id);
};

// A download that failed.
class WWWAssetException : public std::runtime_error {
 public:
  WWWAssetException() : runtime_error("") {}
  explicit WWWAssetException(const std::string& message, Failure inner = {})
      : runtime_error(message), inner(std::move(inner)) {}

  Failure inner;  // what it came from, if anything
};

struct ResourceRefIncreaseEvent : GameEvent {
  static void describe(Class<ResourceRefIncreaseEvent>& c);

  std::string assetBundleName;
  Value owner;
  std::string toText() const;
};

struct ResourceRefDecreaseEvent : GameEvent {
  static void describe(Class<ResourceRefDecreaseEvent>& c);

  std::string assetBundleName;
  Value owner;
  std::string toText() const;
};

}  // namespace kvrn
