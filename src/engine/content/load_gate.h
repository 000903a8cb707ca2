// Lets tests decide when loads that span frames end, and how.
#pragma once

#include <string>
#include <vector>

namespace engine {

// A load bears the name of its bundle's file, its asset or its scene. Letter case doesn't count,
// and of a path its end is enough: "card.assetbundle".
class LoadGate {
 public:
  // Loads of that name wait until it is released.
  static void hold(const std::string& name);
  static void release(const std::string& name);
  // The load that waits, or else the next one, ends without a result.
  static void fail(const std::string& name);
  // What waits, in the order in which it began to wait.
  static std::vector<std::string> waiting();

  // Whoever loads asks before the work is done, in every frame until he needn't wait.
  enum class Answer { Go, Wait, Fail };
  static Answer ask(const std::string& name);
};

}  // namespace engine
