// The checksum of binary files: CRC-32 as in Ethernet and zip files.
#pragma once

#include "DML.h"

namespace WrenUtil {
// Continues a checksum, 0 at first. Without a buffer it is 0.
inline std::uint32_t crc32(std::uint32_t crc, const unsigned char* bytes, std::size_t length)
{
  return DML_crc32(crc, bytes, length);
}
inline std::uint32_t crc32(std::uint32_t crc, const char* bytes, std::size_t length)
{
  return DML_crc32(crc, bytes, length);
}
} // namespace WrenUtil
