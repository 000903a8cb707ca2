// What the phone's Java side answers on a machine that has none, enough for the client to start and
// run.
#pragma once

#include <map>

namespace kvrn {

class CopyService;

// Fills the stand-in for Java. The folders must be set by then: some values are kept there.
void answerJavaCalls();

// Permissions that the user hasn't given yet, with what he will say when he is asked.
inline std::map<int, bool> openPermissions;

// The one behind the file-copy calls.
CopyService& copyService();

}  // namespace kvrn
