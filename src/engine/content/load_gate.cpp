/*
 * Keeps three lists of names for the whole process and answers each load that asks whether it may
 * end now. Held names are looked at before failing ones, so a load that is in both lists waits
 * first. A failure is used up by the first load that it fits.
 */
#include "engine/content/load_gate.h"

#include <algorithm>

#include "engine/base/text.h"

namespace engine {

namespace {

std::vector<std::string> held, failing, waitingNames;

// "front.png" fits "Assets/Card/Front.png" but not "Assets/Card/BigFront.png": what stands before
// the end has to be a slash, or nothing.
bool matches(const std::string& load, const std::string& name) {
  std::string path = lowerInvariant(load), end = lowerInvariant(name);
  return path.ends_with(end) &&
         (path.size() == end.size() || path[path.size() - end.size() - 1] == '/');
}

std::vector<std::string>::iterator find(std::vector<std::string>& names, const std::string& load) {
  return std::find_if(names.begin(), names.end(),
                      [&](const std::string& name) { return matches(load, name); });
}

}  // namespace

void LoadGate::hold(const std::string& name) { held.push_back(name); }

void LoadGate::release(const std::string& name) { std::erase(held, name); }

void LoadGate::fail(const std::string& name) {
  release(name);
  failing.push_back(name);
}

std::vector<std::string> LoadGate::waiting() { return waitingNames; }

LoadGate::Answer LoadGate::ask(const std::string& name) {
  auto waiting = std::find(waitingNames.begin(), waitingNames.end(), name);
  if (find(held, name) != held.end()) {
    if (waiting == waitingNames.end()) waitingNames.push_back(name);
    return Answer::Wait;
  }
  if (waiting != waitingNames.end()) waitingNames.erase(waiting);
  auto failure = find(failing, name);
  if (failure == failing.end()) return Answer::Go;
  failing.erase(failure);
  return Answer::Fail;
}

}  // namespace engine
