/*
 * Fills a field with ones on a lattice of extent 4 and prints its sum.
 */
#include "wren.h"

using namespace Wren;

int main(int argc, char** argv)
{
  Wren_initialize(&argc, &argv);
  multi1d<int> extents(Nd);
  extents = 4;
  Layout::setLattSize(extents);
  Layout::create();
  const LatticeReal one = 1.0;
  WrenIO::cout << "sites: " << sum(one) << std::endl;
  Wren_finalize();
}
