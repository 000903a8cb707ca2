// How often tests with random inputs begin anew. ROUNDS=500 in the environment asks for more.
#pragma once

#include <cstdlib>

inline int rounds(int usual) {
  const char* wanted = std::getenv("ROUNDS");
  return wanted ? std::atoi(wanted) : usual;
}
