// The byte order of a LIME file's numbers, which are big-endian on every machine.
#include "lime.h"

#include "skua.h"

#include <algorithm>
#include <bit>

int lime_big_endian() { return std::endian::native == std::endian::big; }

// A swap undoes itself, so these three serve for reading and for writing: on a little-endian
// machine 0x0102 becomes 0x0201 and back.
std::uint16_t big_endian_short(std::uint16_t n) { return lime_big_endian() ? n : __builtin_bswap16(n); }
std::uint32_t big_endian_long(std::uint32_t n) { return lime_big_endian() ? n : __builtin_bswap32(n); }
std::uint64_t big_endian_long_long(std::uint64_t n) { return lime_big_endian() ? n : __builtin_bswap64(n); }

// Swaps in place on any machine, so the caller must first ask lime_big_endian whether it is
// needed. Words of one byte pass the check and stay as they are.
void lime_byte_swap(void* buf, std::size_t word, std::size_t count)
{
  if (word != 1 && word != 2 && word != 4 && word != 8) {
    std::fprintf(stderr, "byte_swap: unsupported word size = %zu\n", word);
    Skua_abort(1);
  }
  for (char* p = static_cast<char*>(buf); count--; p += word) std::reverse(p, p + word);
}
