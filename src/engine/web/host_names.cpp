/*
 * Looks up host names, and lets tests replace or forbid the lookups. resolve tries the cheap
 * answers first: an address gives itself, then a planted name gives its planted addresses, and
 * only then is the system's resolver asked, if mayReach agrees or the name is the device's own.
 * Planted names and the switch of stayOnThisMachine share one object without a lock, so they have
 * to be set before other threads look anything up.
 */
#include "engine/web/host_names.h"

#include <arpa/inet.h>
#include <netdb.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cerrno>
#include <map>

#include "engine/base/log.h"
#include "engine/web/socket_error.h"

namespace engine {
namespace {

struct PlantedName {
  std::vector<std::string> addresses;
  int seconds;
};
struct TestNetwork {
  bool thisMachineOnly = false;
  std::map<std::string, PlantedName> planted;
};

TestNetwork& testNetwork() {
  static TestNetwork& network = *new TestNetwork;  // lookups may go on while the program ends
  return network;
}

SocketError hostNotFound(const std::string& name, const std::string& reason) {
  return {SocketError::hostNotFound, "HostNotFound", name + ": " + reason};
}

std::string addressText(const sockaddr* address) {
  char text[INET6_ADDRSTRLEN] = "";
  // The address lies at a different offset in the two structures, so the family decides which one
  // is read.
  const void* bytes =
      address->sa_family == AF_INET6
          ? static_cast<const void*>(&reinterpret_cast<const sockaddr_in6*>(address)->sin6_addr)
          : &reinterpret_cast<const sockaddr_in*>(address)->sin_addr;
  inet_ntop(address->sa_family, bytes, text, sizeof text);
  return text;
}

}  // namespace

std::vector<std::string> resolve(const std::string& name) {
  if (isAddress(name)) return {name};
  if (auto planted = testNetwork().planted.find(name); planted != testNetwork().planted.end()) {
    // Holds up the calling thread, as a slow lookup would.
    sleep(planted->second.seconds);
    if (planted->second.addresses.empty()) throw hostNotFound(name, "no such host");
    return planted->second.addresses;
  }
  if (!mayReach(name) && name != hostName()) throw hostNotFound(name, "not on this machine");

  addrinfo wanted{};
  wanted.ai_socktype = SOCK_STREAM;  // else every address comes once for each kind of socket
  addrinfo* found = nullptr;
  int error = getaddrinfo(name.c_str(), nullptr, &wanted, &found);
  if (error) throw hostNotFound(name, gai_strerror(error));
  std::vector<std::string> addresses;
  for (addrinfo* entry = found; entry; entry = entry->ai_next) {
    std::string text = addressText(entry->ai_addr);
    // A search through the list, instead of a set, keeps the resolver's order.
    if (std::find(addresses.begin(), addresses.end(), text) == addresses.end()) {
      addresses.push_back(text);
    }
  }
  freeaddrinfo(found);
  return addresses;
}

std::string hostName() {
  char name[256] = "";
  // One byte less, so that a name cut off at 255 characters still ends in a zero.
  gethostname(name, sizeof name - 1);
  return name;
}

bool supports(AddressFamily family) {
  // Opened only to see whether the system has this family; nothing is bound or dialled.
  int handle = socket(family == AddressFamily::V4 ? AF_INET : AF_INET6, SOCK_STREAM, 0);
  if (handle < 0) return false;
  close(handle);
  return true;
}

bool isAddress(const std::string& text) {
  // Sixteen bytes, room enough for the four of an IPv4 address too.
  in6_addr address;
  return inet_pton(AF_INET, text.c_str(), &address) == 1 ||
         inet_pton(AF_INET6, text.c_str(), &address) == 1;
}

std::string mappedAddress(const std::string& text) {
  in_addr address;
  return inet_pton(AF_INET, text.c_str(), &address) == 1 ? "::ffff:" + text : text;
}

bool isLoopback(const std::string& host) {
  if (host == "localhost") return true;
  in6_addr address;
  if (inet_pton(AF_INET6, mappedAddress(host).c_str(), &address) != 1) return false;
  return IN6_IS_ADDR_LOOPBACK(&address) ||
         (IN6_IS_ADDR_V4MAPPED(&address) && address.s6_addr[12] == 127);
}

void plantName(const std::string& name, std::vector<std::string> addresses, int seconds) {
  testNetwork().planted[name] = {std::move(addresses), seconds};
}

bool isPlanted(const std::string& name) { return testNetwork().planted.contains(name); }

void stayOnThisMachine() { testNetwork().thisMachineOnly = true; }

bool mayReach(const std::string& host) {
  if (!testNetwork().thisMachineOnly || isLoopback(host)) return true;
  log::info("the test asked for " + host);
  return false;
}

}  // namespace engine
