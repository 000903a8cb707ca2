// Hands the client over to the scripts of a content folder.
#pragma once

namespace kvrn {

// Opens the content in the folder of streaming assets, runs the main script and calls "StartUp".
// Throws when any of it fails.
void startScripts();

}  // namespace kvrn
