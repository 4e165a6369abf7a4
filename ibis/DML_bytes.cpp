/*
 * Reverses the bytes of words in place, and hands out the raw memory that site data travel in. A
 * message is one block with the datum first and the rank of its site right behind it, so the size
 * given to the allocation is needed again to find the rank. A failed allocation comes back as
 * null, which the caller has to check.
 */
#include "DML.h"

#include <bit>
#include <cstdio>
#include <cstdlib>
#include <cstring>

int DML_big_endian() { return std::endian::native == std::endian::big; }

template <class Word, class Swap> static void reverseWords(char* buffer, std::size_t size, Swap swap)
{
  // Only whole words are reversed: of 10 bytes in 4-byte words the first 8 change and the last 2
  // stay. Copying through word lets the buffer start at any address.
  for (char* end = buffer + size / sizeof(Word) * sizeof(Word); buffer != end; buffer += sizeof(Word)) {
    Word word;
    std::memcpy(&word, buffer, sizeof word);
    word = swap(word);
    std::memcpy(buffer, &word, sizeof word);
  }
}

void DML_byterevn32(char* buffer, std::size_t size)
{
  reverseWords<std::uint32_t>(buffer, size, [](std::uint32_t w) { return __builtin_bswap32(w); });
}

void DML_byterevn64(char* buffer, std::size_t size)
{
  reverseWords<std::uint64_t>(buffer, size, [](std::uint64_t w) { return __builtin_bswap64(w); });
}

void DML_byterevn(char* buffer, std::size_t size, int word_size)
{
  // Any other word size prints a message and leaves the data as they are.
  if (word_size == 4)
    DML_byterevn32(buffer, size);
  else if (word_size == 8)
    DML_byterevn64(buffer, size);
  else
    std::printf("DML_byterevn: illegal word_size %d\n", word_size);
}

int* DML_allocate_coords(int latdim, const char* caller, int node)
{
  auto* coords = static_cast<int*>(std::malloc(latdim * sizeof(int)));
  if (!coords) std::printf("%s(%d) can't malloc coords\n", caller, node);
  return coords;
}

// File calls of 256 KiB.
std::size_t DML_max_buf_sites(std::size_t size, int factor) { return size ? factor * (262144 / (size * factor)) : 0; }

char* DML_allocate_buf(std::size_t size, std::size_t sites)
{
  // Zero sites give null as well, without a call to malloc.
  return sites ? static_cast<char*>(std::malloc(size * sites)) : nullptr;
}

std::size_t DML_msg_sizeof(std::size_t size) { return size + sizeof(DML_SiteRank); }
char* DML_msg_datum(char* msg, std::size_t) { return msg; }
DML_SiteRank* DML_msg_rank(char* msg, std::size_t size) { return reinterpret_cast<DML_SiteRank*>(msg + size); }

char* DML_allocate_msg(std::size_t size, const char* caller, int node)
{
  auto* msg = static_cast<char*>(std::malloc(DML_msg_sizeof(size)));
  if (!msg) std::printf("%s(%d) can't malloc msg\n", caller, node);
  return msg;
}
