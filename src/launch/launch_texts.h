// The texts of the launch window, which come before all other content.
#pragma once

namespace kvrn {

// {"EN": {"OK": "OK", ...}, ...}, for twelve languages.
extern const char* const kLaunchTexts;

}  // namespace kvrn
