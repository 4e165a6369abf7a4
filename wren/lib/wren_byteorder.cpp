/*
 * Reverses the bytes of each word of an array in place; a word size other than 1, 2, 4 or 8 ends
 * in Wren_abort.
 */
#include "wren_byteorder.h"

#include "DML.h"
#include "wren_init.h"

#include <cstdio>
#include <utility>

void WrenUtil::byte_swap(void* items, std::size_t size, std::size_t nmemb)
{
  char* const bytes = static_cast<char*>(items);
  switch (size) {
  case 1:
    return;
  case 2:
    for (std::size_t i = 0; i < 2 * nmemb; i += 2) std::swap(bytes[i], bytes[i + 1]);
    return;
  case 4:
    // The length is given in bytes: three words make 12.
    return DML_byterevn32(bytes, size * nmemb);
  case 8:
    return DML_byterevn64(bytes, size * nmemb);
  }
  std::fprintf(stderr, "%s: unsupported word size = %d\n", __func__, static_cast<int>(size));
  Wren::Wren_abort(1);
}
