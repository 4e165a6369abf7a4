/*
 * Loads a fermion field stored by checkerboard, with no header to compare.
 */
#include "io/readsmewferm_w.h"

namespace Kestrel {
void readSmewFerm(LatticeFermion& q, const std::string& file)
{
  BinaryReader in(file);
  read(in, q, SiteOrder{.checkerboards = true});
  in.finish("readSmewFerm");
}
} // namespace Kestrel
