/*
 * Takes blocks from the one shared pool and checks their alignment, their separation, how much
 * memory the process keeps, and what happens when a request cannot be met. The dump is read back
 * as text to see which blocks it lists. The tests share the pool with a static object that holds a
 * block from before main until after it, so that block shows up in the dump as well. Two last
 * tests free addresses that the pool does not know.
 */
#include "skua.h"
#include "support/fatal_cases.h"
#include "wren_default_allocator.h"
#include "wren_stdio.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdint>
#include <cstring>
#include <fstream>
#include <iostream>
#include <new>
#include <sstream>
#include <vector>

#include <unistd.h>

using Wren::Allocator::WrenDefaultAllocator;

namespace {
WrenDefaultAllocator& pool() { return WrenDefaultAllocator::Instance(); }

// Freed after main() has ended, as static fields are: a pool that is gone by then ends this program with status 1.
struct StaticField
{
  void* block = pool().allocate(1000);
  ~StaticField() { pool().free(block); }
} staticField;

std::size_t residentBytes()
{
  std::size_t total, resident;
  // The first two numbers in statm are the total and the resident size, both counted in pages.
  std::ifstream("/proc/self/statm") >> total >> resident;
  return resident * sysconf(_SC_PAGESIZE);
}
} // namespace

TEST(Pool, BlocksAreAlignedAndApart)
{
  // Freed and taken again in another order, with equal and unequal sizes.
  const std::vector<std::size_t> sizes = {0, 0, 1, 63, 64, 4096, 4096, 3 << 20, 3 << 20, (3 << 20) + 8};
  for (int round = 0; round < 3; ++round) {
    std::vector<unsigned char*> blocks;
    for (std::size_t i = 0; i < sizes.size(); ++i) {
      blocks.push_back(static_cast<unsigned char*>(pool().allocate(sizes[i])));
      EXPECT_EQ(reinterpret_cast<std::uintptr_t>(blocks[i]) % 64, 0u);
      // The fill value differs for each block of a round and is at most 29, so it fits in a byte.
      // Blocks that overlapped would spoil each other's first or last byte.
      std::memset(blocks[i], static_cast<int>(10 * round + i), sizes[i]);
    }
    for (std::size_t i = 0; i < sizes.size(); ++i) {
      if (sizes[i] > 0) {
        EXPECT_EQ(blocks[i][0], 10 * round + i);
        EXPECT_EQ(blocks[i][sizes[i] - 1], 10 * round + i);
      }
      // Even blocks of size 0 need an address of their own, and they have no bytes to compare.
      EXPECT_EQ(std::count(blocks.begin(), blocks.end(), blocks[i]), 1);
    }
    for (unsigned char* block : blocks) pool().free(block);
  }
}

// Before the next one, which needs far more.
TEST(Pool, KeepsLittleMoreThanTheRunNeeds)
{
  constexpr std::size_t bytes = 48 << 20;
  const std::size_t before = residentBytes();
  for (int size = 0; size < 20; ++size) { // 960 MiB if each size kept its block
    // Each size is 64 bytes above the one before, so no request repeats an earlier size.
    void* const block = pool().allocate(bytes + 64 * size);
    // Pages count as resident only once they are written to.
    std::memset(block, 1, bytes);
    pool().free(block);
  }
  // The limit is 240 MiB, room for five of the twenty blocks.
  EXPECT_LT(residentBytes() - before, 5 * bytes);
}

TEST(Pool, FieldAbove4GiB)
{
  // The cast makes the shift 64 bits wide. A size cut to 32 bits anywhere would leave just 4096
  // bytes, and the write to the last byte would miss the block.
  const std::size_t bytes = (std::size_t(4) << 30) + 4096;
  char* const block = static_cast<char*>(pool().allocate(bytes));
  block[0] = 1;
  block[bytes - 1] = 2; // only these pages are touched
  EXPECT_EQ(block[0], 1);
  pool().free(block);
}

TEST(Pool, GoesOnAfterExhaustion)
{
#ifdef __SANITIZE_ADDRESS__
  GTEST_SKIP() << "the sanitizer ends the program instead";
#endif
  std::ostringstream console;
  // The message is caught in a string, and the stream is set back before the text is compared.
  Wren::WrenIO::cerr.init(console);
  EXPECT_THROW(pool().allocate(std::size_t(1) << 60), std::bad_alloc);
  Wren::WrenIO::cerr.init(std::cerr);
  EXPECT_EQ(console.str(), Skua_is_primary_node() ? "Unable to allocate memory in allocate()\n" : "");
  // The failed request must leave the pool able to serve the next one.
  pool().free(pool().allocate(100));
}

TEST(Pool, DumpListsLiveBlocksInOrder)
{
  void* const a = pool().allocate(100);
  void* const freed = pool().allocate(100);
  // Freed before the dump, so its address must be absent from the list.
  pool().free(freed);
  testing::internal::CaptureStdout();
  pool().dump();
  std::istringstream lines(testing::internal::GetCapturedStdout());
  if (!Skua_is_primary_node()) {
    EXPECT_EQ(lines.str(), "");
    return;
  }
  std::string line;
  std::getline(lines, line);
  EXPECT_EQ(line, "Dumping memory map");
  std::vector<std::uintptr_t> addresses;
  while (std::getline(lines, line)) {
    unsigned long address, unaligned;
    // Both addresses have to be read from the line; the first is the one handed to callers.
    ASSERT_EQ(std::sscanf(line.c_str(), "mem= 0x%lx  unaligned= 0x%lx", &address, &unaligned), 2) << line;
    addresses.push_back(address);
  }
  EXPECT_TRUE(std::is_sorted(addresses.begin(), addresses.end()));
  const auto listed = [&](void* block) {
    return std::count(addresses.begin(), addresses.end(), reinterpret_cast<std::uintptr_t>(block));
  };
  EXPECT_EQ(listed(a), 1);
  EXPECT_EQ(listed(staticField.block), 1);
  EXPECT_EQ(listed(freed), 0);
  pool().free(a);
}

FATAL_TEST(Pool, FreedTwice, "Pointer not found in map")
{
  void* const block = pool().allocate(100);
  pool().free(block);
  pool().free(block);
}

// One process alone fails, and not the primary one: the run ends all the same, and says why.
FATAL_TEST(Pool, FreedInsideOnLastNode, "Pointer not found in map")
{
  // An offset of 64 keeps the address aligned, so only a lookup among the known blocks can tell
  // that it is wrong.
  if (Skua_get_node_number() == Skua_get_number_of_nodes() - 1)
    pool().free(static_cast<char*>(pool().allocate(100)) + 64);
  // The other processes wait here, so the end of the run has to come from the one that failed.
  Skua_barrier();
}
