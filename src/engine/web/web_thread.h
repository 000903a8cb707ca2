// The one thread that talks to web servers.
#pragma once

#include "engine/web/transfer.h"

namespace engine {

// Carries out a transfer, as soon as fewer than 64 others run, or 32 for strangers. When the
// program ends, all that run end with an error.
void runOnWebThread(std::shared_ptr<Transfer> transfer);

// Somebody can't wait for its turn.
void startAtOnce(const std::shared_ptr<Transfer>& transfer);

// Lets the thread see that a transfer has ended from outside, or has room again.
void wakeWebThread();

}  // namespace engine
