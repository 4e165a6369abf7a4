// The profiling interface. Profiling is switched off: its levels are 0 and its operations do nothing.
#pragma once

#include <string>

namespace Wren {
inline int getProfileLevel() { return 0; }
inline int getProgramProfileLevel() { return 0; }
inline int setProfileLevel(int) { return 0; }
inline int setProgramProfileLevel(int) { return 0; }

inline void initProfile(const std::string& /*file*/, const std::string& /*function*/, int /*line*/) {}
inline void closeProfile() {}
inline void printProfile() {}
inline void pushProfileInfo(int /*level*/, const std::string& /*file*/, const std::string& /*function*/, int /*line*/)
{
}
inline void popProfileInfo() {}

// The time of day in microseconds, of which 32 bits are kept: it wraps every 71.6 minutes.
int getClockTime();
} // namespace Wren
