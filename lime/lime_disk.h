// The file under a container: the record header as it is stored, and positioning.
#pragma once

#include "lime.h"

// The header of a record as it stands in the file: 144 bytes, with big-endian numbers.
struct LimeDiskHeader
{
  std::uint32_t magic;
  std::uint16_t version;
  std::uint8_t flags, reserved;
  std::uint64_t length;
  char type[128]; // filled with zeros; a type of 128 characters has none
};
static_assert(sizeof(LimeDiskHeader) == 18 * 8);

constexpr std::uint32_t limeMagic = 0x456789AB;
constexpr int limeMB = 0x80, limeME = 0x40;

inline int limeReposition(std::FILE* file, std::uint64_t position)
{
  const int status = fseeko(file, off_t(position), SEEK_SET);
  if (status == 0) return LIME_SUCCESS;
  std::printf("fseek returned %d\n", status);
  std::fflush(stdout);
  return LIME_ERR_SEEK;
}
