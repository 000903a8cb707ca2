// Keeps receipts, tokens and passwords out of the log, which goes to a file and to a server.
#pragma once

#include <string>

namespace engine {

// Whether the name of a value sounds so.
bool isSecret(const std::string& key);

// The text as the log may show it: in JSON, the values of keys that sound secret become "***", at
// any depth, and in texts that are JSON themselves. Broken JSON that names such a key is "***" as a
// whole. Every other text stays as it is.
std::string withoutSecrets(const std::string& text);

// The same for the web addresses in a text: "see https://***@a.com/?token=***&page=2". Every
// line of the log passes here.
std::string withSafeAddresses(std::string text);

}  // namespace engine
