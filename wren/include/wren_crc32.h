// The checksum of binary files: CRC-32 as in Ethernet and zip files.
#pragma once

#include "DML.h"

namespace WrenUtil {
// The CRC-32 of data that come in pieces. crc is the checksum of the pieces before, 0 at first; a null pointer gives 0.
inline std::uint32_t crc32(std::uint32_t crc, const unsigned char* bytes, std::size_t length)
{
  return DML_crc32(crc, bytes, length);
}
inline std::uint32_t crc32(std::uint32_t crc, const char* bytes, std::size_t length)
{
  return DML_crc32(crc, bytes, length);
}
} // namespace WrenUtil
