// Which of several loads for one object counts.
//
//   const LatestRequest request(image->object(), path);
//   load(path)->OnPromiseEvent([=](const Ref<Sprite>& sprite) {
//     if (image && request.isLatest()) image->setSprite(sprite);
//   });
#pragma once

#include "engine/scene/scene_object.h"

namespace kvrn {

using namespace engine;

// What was asked for last for its object: as a rule the path of an asset.
class KeyInfo final : public Component {
 public:
  static void describe(Class<KeyInfo>& c);

  std::string m_KeyValue;
};

// The newest request for an object wins, whatever kind of asset each of them loads, and whatever
// the order in which they arrive.
class LatestRequest {
 public:
  LatestRequest(SceneObject& target, const std::string& key);

  bool isLatest() const { return info_ && info_->m_KeyValue == key_; }
  std::string latest() const { return info_ ? info_->m_KeyValue : ""; }

 private:
  Ref<KeyInfo> info_;
  std::string key_;
};

}  // namespace kvrn
