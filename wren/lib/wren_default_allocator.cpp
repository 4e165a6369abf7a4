#include "wren_default_allocator.h"

#include "skua.h"
#include "wren_stdio.h"
#include "wren_util.h"

#include <sys/mman.h>

#include <algorithm>
#include <cstdint>
#include <cstdio>
#include <map>
#include <new>

namespace Wren::Allocator {
namespace {
constexpr std::size_t cacheLine = 64;
constexpr std::size_t hugePage = std::size_t(2) << 20;

#ifdef __SANITIZE_ADDRESS__
constexpr bool keepsFreedBlocks = false; // so that the use of a freed field is found
#else
constexpr bool keepsFreedBlocks = true;
#endif

// Freed blocks are kept by size: a temporary field takes what its predecessor left, with its pages in place.
struct Pool
{
  std::map<void*, std::size_t> live; // addresses and sizes
  std::multimap<std::size_t, void*> kept;
  std::size_t liveBytes = 0;
  std::size_t keptBytes = 0;
  std::size_t peakBytes = 0; // the most that was live at once

  void* takeKept(std::size_t bytes)
  {
    const auto found = kept.find(bytes);
    if (found == kept.end()) return nullptr;
    void* block = found->second;
    kept.erase(found);
    keptBytes -= bytes;
    return block;
  }

  // What is kept stays small beside the most that the run needs anyhow.
  void* takeNew(std::size_t bytes)
  {
    const std::size_t allowed = std::max(peakBytes, liveBytes + bytes) + std::max(peakBytes / 4, 32 * hugePage);
    if (liveBytes + keptBytes + bytes > allowed) dropKept();
    try {
      return obtain(bytes);
    } catch (const std::bad_alloc&) {
      if (kept.empty()) throw;
      dropKept();
      return obtain(bytes);
    }
  }

  void keep(void* block, std::size_t bytes)
  {
    kept.emplace(bytes, block);
    keptBytes += bytes;
  }

  void dropKept()
  {
    for (auto [bytes, block] : kept) release(block, bytes);
    kept.clear();
    keptBytes = 0;
  }

  static std::align_val_t alignment(std::size_t bytes)
  {
    return std::align_val_t(bytes >= hugePage ? hugePage : cacheLine);
  }

  static void* obtain(std::size_t bytes)
  {
    void* block = ::operator new(bytes, alignment(bytes));
    if (bytes >= hugePage) madvise(block, bytes, MADV_HUGEPAGE); // its first touch is then 20 times faster
    return block;
  }

  static void release(void* block, std::size_t bytes) { ::operator delete(block, alignment(bytes)); }
};

Pool& pool()
{
  static Pool& neverDestroyed = *new Pool;
  return neverDestroyed;
}
} // namespace

WrenDefaultAllocator& WrenDefaultAllocator::Instance()
{
  static WrenDefaultAllocator instance;
  return instance;
}

void* WrenDefaultAllocator::allocate(std::size_t bytes, const MemoryPoolHint&)
{
  Pool& p = pool();
  void* block = p.takeKept(bytes);
  if (!block) try {
      block = p.takeNew(bytes);
    } catch (const std::bad_alloc&) {
      WrenIO::cerr << "Unable to allocate memory in allocate()" << std::endl;
      throw;
    }
  if (!p.live.emplace(block, bytes).second)
    Wren_error_exit_console("Failed to insert (unaligned,aligned) pair into map");
  p.liveBytes += bytes;
  p.peakBytes = std::max(p.peakBytes, p.liveBytes);
  return block;
}

void WrenDefaultAllocator::free(void* block)
{
  Pool& p = pool();
  const auto found = p.live.find(block);
  if (found == p.live.end()) Wren_error_exit_console("Pointer not found in map");
  const std::size_t bytes = found->second;
  p.live.erase(found);
  p.liveBytes -= bytes;
  if (keepsFreedBlocks)
    p.keep(block, bytes);
  else
    Pool::release(block, bytes);
}

void WrenDefaultAllocator::dump()
{
  if (!Skua_is_primary_node()) return;
  WrenIO::cout << "Dumping memory map" << std::endl;
  for (auto [block, bytes] : pool().live) {
    const auto address = reinterpret_cast<std::uintptr_t>(block);
    std::printf("mem= 0x%lx  unaligned= 0x%lx\n", address, address); // the system gives aligned blocks
  }
  std::fflush(stdout);
}
} // namespace Wren::Allocator
