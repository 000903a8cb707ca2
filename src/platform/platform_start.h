#pragma once

namespace kvrn {

// Makes the scene objects that Java speaks to, unless a scene has brought them, and reports the
// start. The objects survive scene changes.
void startPlatform();

}  // namespace kvrn
