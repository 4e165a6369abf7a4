/*
 * Takes memory for this node's sites of a field from the default allocator's pool, and ends the
 * run if the layout has no sites yet or the pool throws std::bad_alloc, after dumping the pool.
 */
#include "wren_fields.h"

#include "wren_init.h"
#include "wren_stdio.h"
#include "wren_util.h"

#include <new>

namespace Wren {
void* takeFieldMemory(std::size_t bytesPerSite)
{
  if (Layout::sitesOnNode() == 0) Wren_error_exit("a lattice field was made before Layout::create");
  auto& pool = Allocator::WrenDefaultAllocator::Instance();
  try {
    return pool.allocate(Layout::sitesOnNode() * bytesPerSite);
  } catch (const std::bad_alloc&) {
    if (!Layout::primaryNode()) Wren_error_exit("Allocation failed in OLattice alloc_mem"); // which has no console
    WrenIO::cerr << "Allocation failed in OLattice alloc_mem" << std::endl;
    pool.dump();
    Wren_abort(1);
  }
}
} // namespace Wren
