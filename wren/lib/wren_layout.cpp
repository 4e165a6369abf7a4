/*
 * Divides a four-dimensional lattice over the nodes of the Skua grid and converts between site
 * coordinates, node numbers and the index of a site on its node. The size and the node count have
 * to be set before create, which checks them, has Skua lay out the grid, derives the box of sites
 * per node and tests the conversions against each other. On a node the even sites take the first
 * half of the indices and the odd ones the second. The results are shared static state that the
 * conversions read, so these work only once create has filled it in.
 */
#include "wren_layout.h"

#include "skua.h"
#include "wren_init.h"
#include "wren_map.h"
#include "wren_profile.h"
#include "wren_random.h"
#include "wren_stdio.h"
#include "wren_subset.h"
#include "wren_util.h"

#include <algorithm>
#include <climits>
#include <cstdlib>
#include <memory>

namespace Wren {
namespace {
// The box that the even sites of a node fill, and so do the odd ones.
Coords checkerboardExtents()
{
  const multi1d<int>& S = Layout::subgridLattSize();
  return {S[0] / 2, S[1], S[2], S[3]};
}

Coords gridCoordOf(int node)
{
  // The array belongs to the caller once Skua returns it, so the pointer frees it after the four
  // numbers are copied.
  const std::unique_ptr<int, decltype(&std::free)> x(Skua_get_logical_coordinates_from(node), &std::free);
  if (!x) Wren_error_exit("Layout: there is no node %d", node);
  return {x.get()[0], x.get()[1], x.get()[2], x.get()[3]};
}

// Skua fills up the dimensions that a grid has not.
multi1d<int> gridArray(const int* x) { return toArray({x[0], x[1], x[2], x[3]}); }

template <class Numbers> void printLine(const char* name, const Numbers& numbers)
{
  WrenIO::cout << name;
  for (int number : numbers) WrenIO::cout << " " << number;
  WrenIO::cout << "\n";
}
} // namespace

Coords toCoords(const multi1d<int>& x) { return {x[0], x[1], x[2], x[3]}; }

multi1d<int> toArray(const Coords& x)
{
  multi1d<int> array(Nd);
  std::copy(x.begin(), x.end(), array.begin());
  return array;
}

// The size is stored unchecked; create tests it.
void Layout::setLattSize(const multi1d<int>& size) { extents = size; }

// Has to run before create, which divides the volume by the number of nodes.
void Layout::init()
{
  nodes = Skua_get_number_of_nodes();
  node = Skua_get_node_number();
}

// The first extent must be even, since each checkerboard takes half of every row along x.
multi1d<int> Layout::minimalLayoutMapping() { return toArray({2, 1, 1, 1}); }

int Layout::getNodeNumberFrom(const multi1d<int>& gridCoord) { return Skua_get_node_number_from(gridCoord.begin()); }

multi1d<int> Layout::getLogicalCoordFrom(int node) { return toArray(gridCoordOf(node)); }

int Layout::nodeNumber(const Coords& x)
{
  const multi1d<int>& S = boxExtents;
  // Whole division finds the box: with 4 sites per box, x = 5 lies at grid coordinate 1.
  const Coords place{x[0] / S[0], x[1] / S[1], x[2] / S[2], x[3] / S[3]};
  return Skua_get_node_number_from(place.data());
}

multi1d<int> Layout::nodeCoord(const multi1d<int>& x)
{
  multi1d<int> place(Nd);
  for (int mu = 0; mu < Nd; ++mu) place[mu] = x[mu] / boxExtents[mu];
  return place;
}

int Layout::linearSiteIndex(const Coords& x)
{
  const Coords C = checkerboardExtents();
  // The parity is that of the global coordinates, because a box with an odd extent can begin on an
  // odd site.
  const int parity = (x[0] + x[1] + x[2] + x[3]) % 2;
  // On a box of 4x4x4x4 the site (3, 0, 0, 0) is odd and has 3 / 2 = 1 as its place in the row, so
  // its index is 1 + 128 = 129.
  return local_site({x[0] / 2 % C[0], x[1] % C[1], x[2] % C[2], x[3] % C[3]}, C) + parity * (nodeVolume / 2);
}

int Layout::linearSiteIndex(int lexicographic) { return linearSiteIndex(crtesn(lexicographic, toCoords(extents))); }

// The inverse of linearSiteIndex for a given node. Only another node's place needs a question to
// Skua.
Coords Layout::site(int node, int index)
{
  const Coords corner = node == Layout::node ? toCoords(gridCoord) : gridCoordOf(node);
  const int parity = index / (nodeVolume / 2);
  Coords x = crtesn(index - parity * (nodeVolume / 2), checkerboardExtents());
  x[0] *= 2;
  for (int mu = 0; mu < Nd; ++mu) x[mu] += corner[mu] * boxExtents[mu];
  // Until here x[0] is even, and this adds the 0 or 1 that gives the site its parity. Index 129 of
  // a 4x4x4x4 box at the origin unfolds to (1, 0, 0, 0), doubles to x = 2 and ends as (3, 0, 0,
  // 0).
  x[0] += (parity + x[1] + x[2] + x[3]) % 2;
  return x;
}

void Layout::create()
{
  if (!Wren_isInitialized()) Wren_error_exit("Wren is not initialized");
  if (extents.size() != Nd) Wren_error_exit("dimension of lattice size not the same as the default");

  long sites = 1;
  for (int L : extents) {
    if (L < 1) Wren_error_exit("Layout::create - lattice size %d is not positive", L);
    sites *= L;
    // Checked after every factor, so that the product of two int values is the largest that a
    // 64-bit long has to hold.
    if (sites > INT_MAX) Wren_error_exit("Layout::create - lattice volume is above the largest possible, %d", INT_MAX);
  }
  if (sites % nodes != 0) Wren_error_exit("Layout::create - problem size not divisible by number of processors");
  const multi1d<int> smallest = minimalLayoutMapping();
  for (int mu = 0; mu < Nd; ++mu)
    if (extents[mu] % smallest[mu] != 0)
      Wren_error_exit(
          "Layout::create - Error: problem size not multiple of smallest size allowed for this type of layout");

  // Halving the first extent before it is divided leaves every node an even one.
  const Coords halved{extents[0] / 2, extents[1], extents[2], extents[3]};
  if (Skua_layout_grid(halved.data(), Nd) != Skua_SUCCESS)
    Wren_error_exit("Layout::create - the lattice does not fit on the node grid");

  ++created;
  volume = static_cast<int>(sites);
  nodeVolume = volume / nodes;
  gridExtents = gridArray(Skua_get_logical_dimensions());
  gridCoord = gridArray(Skua_get_logical_coordinates());
  boxExtents.resize(Nd);
  for (int mu = 0; mu < Nd; ++mu) {
    // Skua divided the halved extent, so 8 sites over 2 nodes give a box of 4, which is even
    // again.
    boxExtents[mu] = extents[mu] / gridExtents[mu];
    corner[mu] = gridCoord[mu] * boxExtents[mu];
  }

  WrenIO::cout << "Lattice initialized:\n";
  printLine("  problem size =", extents);
  printLine("  layout size =", halved);
  printLine("  logical machine size =", gridExtents);
  printLine("  logical node coord =", gridCoord);
  printLine("  subgrid size =", boxExtents);
  printLine("  total volume =", std::array{volume});
  printLine("  subgrid volume =", std::array{nodeVolume});

  for (int k = 0; k < nodes; ++k)
    if (getNodeNumberFrom(getLogicalCoordFrom(k)) != k)
      Wren_error_exit("Layout::create - Layout problems, the Skua logical to physical node map functions do not work "
                      "correctly with this lattice size");
  // Each node checks its own sites: together they are the whole lattice.
  forEachSite([](int index, const Coords& x) {
    // Index and coordinates must lead to each other in both directions. Whoever changes the site
    // order in one of these functions has to change it in the others.
    if (nodeNumber(x) != node || linearSiteIndex(x) != index || localIndex(x) != index || site(node, index) != x)
      Wren_error_exit("Layout::create - Layout problems, the layout functions do not work correctly with this lattice "
                      "size");
  });

  initDefaults();
  WrenIO::cout << "Finished lattice layout\n";
}

// The maps look up nodes and site indices, and the random numbers need the volume, so this runs
// after create has set the layout.
void Layout::initDefaults()
{
  initDefaultSets();
  initDefaultMaps();
  RNG::initDefaultRNG();
  setProfileLevel(getProgramProfileLevel());
}

// Each node fills in its own sites from their global coordinates, without messages.
LatticeInteger Layout::latticeCoordinate(int mu)
{
  if (mu < 0 || mu >= Nd) Wren_error_exit("dimension out of bounds");
  LatticeInteger x;
  forEachSite([&](int i, const Coords& at) { x.elem(i) = scalar(scalar(RScalar(at[mu]))); });
  return x;
}
} // namespace Wren
