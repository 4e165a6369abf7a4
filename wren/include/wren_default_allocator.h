// The memory of all lattice fields: aligned blocks that are kept and handed out again.
#pragma once

#include <cstddef>

namespace Wren::Allocator {
// The kind of memory wanted. There is one kind, 0.
using MemoryPoolHint = int;

class WrenDefaultAllocator
{
public:
  // The allocator of the whole program. It works until the process ends, since static objects may hold fields.
  static WrenDefaultAllocator& Instance();

  // Takes memory that is aligned to a cache line, or to a huge page if it is large. When there is none left, prints a
  // line on the console and throws std::bad_alloc.
  void* allocate(std::size_t bytes, const MemoryPoolHint& hint = 0);
  void free(void* block);

  // Prints the addresses of all memory blocks that are in use on the primary node.
  void dump();

  void init() {}
  void pushFunc(const char*, int) {}
  void popFunc() {}
};
} // namespace Wren::Allocator
