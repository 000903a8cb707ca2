// Names and addresses of hosts.
#pragma once

#include <string>
#include <vector>

namespace engine {

enum class AddressFamily { V4, V6 };

// All addresses of a host, each once, in the resolver's order; an address gives itself. Blocks, and
// throws SocketError when there is none.
std::vector<std::string> resolve(const std::string& name);

// The device's own name.
std::string hostName();
bool supports(AddressFamily family);

// A whole IPv4 or IPv6 address and nothing else.
bool isAddress(const std::string& text);
// The form in which IPv6 sockets dial an IPv4 address: "::ffff:192.0.2.1". Anything else stays as
// it is.
std::string mappedAddress(const std::string& text);
// "localhost" or one of the device's own loopback addresses.
bool isLoopback(const std::string& host);

// --- For tests, before other threads run ---

// Gives a name addresses of the test's choice; none at all makes its lookup fail. The lookup takes
// so many seconds.
void plantName(const std::string& name, std::vector<std::string> addresses, int seconds = 0);
bool isPlanted(const std::string& name);
// From now on requests and sockets reach this machine only. Any other host is an error at once, and
// a line in the log names it.
void stayOnThisMachine();
bool mayReach(const std::string& host);

}  // namespace engine
