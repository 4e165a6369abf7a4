// The few console lines of the staggered measurements that every process prints.
#pragma once

#include <cstdio>
#include <string>

namespace Kestrel {
inline void printOnEveryNode(const std::string& line)
{
  std::fputs((line + "\n").c_str(), stdout);
  std::fflush(stdout);
}
} // namespace Kestrel
