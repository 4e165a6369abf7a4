// A record as it stands in a container, built without the library.
#pragma once

#include <cstdint>
#include <string>

enum { storedME = 0x40, storedMB = 0x80 };

inline std::string stored(int flags, const std::string& type, const std::string& data)
{
  std::string header{0x45, 0x67, char(0x89), char(0xAB), 0, 1, char(flags), 0};
  for (int shift = 56; shift >= 0; shift -= 8) header += char(std::uint64_t(data.size()) >> shift);
  std::string name = type.substr(0, 128);
  name.resize(128);
  return header + name + data + std::string((8 - data.size() % 8) % 8, '\0');
}
