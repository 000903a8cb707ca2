// Where tests find the files they read and may write their own.
#pragma once

#include <string>

// A file below tests/, named from there.
std::string testData(const std::string& path);

// The folder of this build, with its programs and the packed sample.
std::string buildFolder();

// A new empty folder, removed at the end of the process.
std::string temporaryFolder();
