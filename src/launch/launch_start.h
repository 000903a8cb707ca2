// Begins the way to the game: the launch scene goes the rest by itself.
#pragma once

#include <string>

namespace kvrn {

// Folders, window and device must be there. A version like "1.1.0" is that of a build for players;
// one for development needs no servers, and logs all it does.
void startLaunch(const std::string& version = "");
// The scripts run, and the launch window is gone.
bool isLaunched();

}  // namespace kvrn
