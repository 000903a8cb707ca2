// One frame: every part of the engine has its place in it.
#pragma once

#include <optional>

namespace engine {

// In the order in which a frame runs them.
enum class Phase {
  Device,     // what came from outside since the last frame
  Dispatch,   // what was posted to the main thread
  Start,      // "started" calls
  FixedStep,  // once for every 0.02 s of game time
  Update,
  Routines,  // due steps of routines, in start order
  Tweens,
  Clips,
  StateMachines,
  Timelines,
  Skeletons,
  LateUpdate,
  Layout,  // layout and graphic rebuild
  Render,
  EndOfFrame,  // routines that wait for the finished picture
  Destroy,
  // No part of a frame: the last step of all, in which the owners of threads join them.
  ShutDown,
};

// The orders of the steps within the phases that have several.
namespace device_order {
enum {
  Window,  // the device hears of what happened before it tells others
  Battery,
  Focus,
  Screen,
  Location,
  Input,
  Touches,
  Messages,
  Requests,
  Loads,
  Scenes,
  Videos,
  WebViews,
  DebugLines,
};
}
namespace dispatch_order {
enum { Log, Posted };
}
namespace update_order {
enum { Components, Scripts };
}
namespace late_update_order {
enum { Components, Particles };
}
namespace render_order {
enum { Cameras, SoundSources, SoundDevice };
}
namespace end_of_frame_order {
enum {
  Routines,
  LastFrame,
  Captures,
  ShowPicture
};  // showing comes after all who read the picture
}
// Waits end before the owners of threads join them; threads may still start or post something.
namespace shut_down_order {
enum { SocketWaits, Sound, Workers, Web, Routines, Posted };
}

// A function that runs in every frame: a static object beside the code that owns the step. Within a
// phase, the lower order runs first, and no two steps share one. What a step throws is logged, and
// the frame goes on.
class FrameStep {
 public:
  FrameStep(Phase phase, void (*run)(), int order = 0);
};

class FrameLoop {
 public:
  // Runs one frame that lasts `seconds` of unscaled time.
  static void step(double seconds);
  // Runs frames until somebody quits, and shuts down. Answers the exit status. Frames take the time
  // they take, or each the same `seconds`, without waiting, when that is given.
  static int run(std::optional<double> seconds = {});
  // The frame that runs is the last one. A second call does nothing.
  static void quit();
  static inline void (*quitHeard)() = nullptr;  // told of the first call, for records
  static bool quitting();
  // Quit hooks, scenes, survivors, settings, threads, in this order. Only the first call counts.
  static void shutDown();
};

}  // namespace engine
