// Changes numbers between the byte order of the machine and that of files, which is big-endian.
#pragma once

#include <bit>
#include <cstddef>

namespace WrenUtil {
constexpr bool big_endian() { return std::endian::native == std::endian::big; }

// Reverses the bytes of each of nmemb items of `size` bytes: 1, 2, 4 or 8. Any other size ends the run.
void byte_swap(void* items, std::size_t size, std::size_t nmemb);
} // namespace WrenUtil
