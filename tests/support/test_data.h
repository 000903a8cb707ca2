// Where tests find the files they read and may write their own.
#pragma once

#include <string>

// A file below tests/, named from there.
std::string testData(const std::string& path);

// A new empty folder, removed at the end of the process.
std::string temporaryFolder();
