/*
 * Writes the global, logical and per-node sizes and volumes from Layout as one element, so the
 * layout must have been created before.
 */
#include "util/info/printgeom.h"

namespace Kestrel {
void printgeom(XMLWriter& xml)
{
  push(xml, "Setgeom");
  write(xml, "latt_size", Layout::lattSize());
  write(xml, "logical_size", Layout::logicalSize());
  write(xml, "subgrid_size", Layout::subgridLattSize());
  write(xml, "total_volume", Layout::vol());
  write(xml, "subgrid_volume", Layout::sitesOnNode());
  pop(xml);
}
} // namespace Kestrel
