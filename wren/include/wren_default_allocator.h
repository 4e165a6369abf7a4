// The memory of all lattice fields: aligned blocks that are kept and handed out again.
#pragma once

#include <cstddef>

namespace Wren::Allocator {
// The kind of memory wanted. There is one kind, 0.
using MemoryPoolHint = int;

class WrenDefaultAllocator
{
public:
  // Never destroyed: static objects may hold fields.
  static WrenDefaultAllocator& Instance();

  // Aligned to a cache line, large blocks to a huge page. Throws std::bad_alloc after a line on the console.
  void* allocate(std::size_t bytes, const MemoryPoolHint& hint = 0);
  void free(void* block);

  // Prints the blocks in use, on the primary node.
  void dump();

  void init() {}
  void pushFunc(const char*, int) {}
  void popFunc() {}
};
} // namespace Wren::Allocator
