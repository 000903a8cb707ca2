/*
 * Builds the texts of cancelled loads and of the notices about bundle references, and registers
 * the two notices for scripts. The exceptions format their arguments in the constructor and pass
 * on just the finished text, while the events keep their fields and format them on demand.
 */
#include "resources/resource_exceptions.h"

#include "engine/base/numbers.h"

namespace kvrn {

// The owner is turned into text at once, so the exception doesn't hold on to it. Bundle "a", an
// owner shown as "b" and id 7 end the message with "assetBundleName: a, owner: b, id: 7".
AssetBundleNoRefException::AssetBundleNoRefException(const std::string& assetBundleName,
                                                     const Value& owner, int32_t id)
    : ResourceCancelException(formatText(
          "Load AssetBundle done but all refs destroyed assetBundleName: {0}, owner: {1}, id: {2}",
          {assetBundleName, owner.toText(), id})) {}

// Tells of one asset within a bundle, hence both names.
AssetNoRefException::AssetNoRefException(const std::string& assetBundleName,
                                         const std::string& assetName, const Value& owner,
                                         int32_t id)
    : ResourceCancelException(
          formatText("Load Assets done but ALL refs destroyed assetBundleName: {0}, assetName: "
                     "{1}, owner: {2}, id: {3}",
                     {assetBundleName, assetName, owner.toText(), id})) {}

// Has a single path where the others name a bundle.
EditorAssetNoRefException::EditorAssetNoRefException(const std::string& path, const Value& owner,
                                                     int32_t id)
    : ResourceCancelException(
          formatText("Load Assets done but ALL refs destroyed path: {0}, owner: {1}, id: {2}",
                     {path, owner.toText(), id})) {}

// Formatted at each call, so it shows the fields as they are then.
std::string ResourceRefIncreaseEvent::toText() const {
  return formatText("ResourceRefIncreaseEvent assetBundleName: {0}, owner: {1}",
                    {assetBundleName, owner.toText()});
}

std::string ResourceRefDecreaseEvent::toText() const {
  return formatText("ResourceRefDecreaseEvent assetBundleName: {0}, owner: {1}",
                    {assetBundleName, owner.toText()});
}

void ResourceRefIncreaseEvent::describe(Class<ResourceRefIncreaseEvent>& c) {
  // Scripts know the event by this name, not by its C++ namespace; changing it would break their
  // lookup.
  c.name("Pellux.Engine.ResourceRefIncreaseEvent");
  c.fields<&ResourceRefIncreaseEvent::assetBundleName, &ResourceRefIncreaseEvent::owner>();
  // Registered under another name than the C++ method has.
  c.method<&ResourceRefIncreaseEvent::toText>("ToString");
}

void ResourceRefDecreaseEvent::describe(Class<ResourceRefDecreaseEvent>& c) {
  c.name("Pellux.Engine.ResourceRefDecreaseEvent");
  // The same field names as in ResourceRefIncreaseEvent, so a listener can read both events alike.
  c.fields<&ResourceRefDecreaseEvent::assetBundleName, &ResourceRefDecreaseEvent::owner>();
  c.method<&ResourceRefDecreaseEvent::toText>("ToString");
}

}  // namespace kvrn
