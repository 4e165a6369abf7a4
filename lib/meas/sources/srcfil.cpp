/*
 * Sets single sites of distributed fields. The site is checked on all nodes, then turned into a
 * local number, and only the node that holds it writes a value.
 */
#include "meas/sources/srcfil.h"

#include "meas/sources/unit_quark.h"

namespace Kestrel {
void checkSourceSite(const multi1d<int>& site)
{
  const multi1d<int>& L = Layout::lattSize();
  bool inside = site.size() == Nd;
  // The size is tested before the loop, and inside stops it at the first bad coordinate, so site
  // is not indexed past its end.
  for (int mu = 0; inside && mu < Nd; ++mu) inside = site[mu] >= 0 && site[mu] < L[mu];
  if (inside) return;
  std::string text;
  for (const int x : site) text.append(" ").append(std::to_string(x));
  abortRun("the site of a source needs " + std::to_string(Nd) + " coordinates inside the lattice, not" + text);
}

// With spins = 1 the inner loop never runs, so only the colour lines appear.
void printColumns(int spins)
{
  for (int c = 0; c < Nc; ++c) {
    WrenIO::cout << "color = " << c << std::endl;
    for (int s = 0; s < spins && spins > 1; ++s) WrenIO::cout << "spin = " << s << std::endl;
  }
}

namespace {
// The site's number on the node that holds it, -1 on the others.
int numberOnNode(const multi1d<int>& site)
{
  checkSourceSite(site);
  return Layout::localIndex(toCoords(site));
}

template <class T> void setUnit(OLattice<T>& a, const multi1d<int>& site, int color_index, int spin_index)
{
  // Made before the site is looked up, so that a bad colour or spin ends the run on nodes without
  // the site too.
  const OScalar<T> unit = unitQuark<T>(color_index, spin_index);
  if (const int i = numberOnNode(site); i >= 0) a.elem(i) = unit.elem();
}
} // namespace

void srcfil(LatticeColorVector& a, const multi1d<int>& site, int color_index) { setUnit(a, site, color_index, 0); }
void srcfil(LatticeStaggeredFermion& a, const multi1d<int>& site, int color_index) { setUnit(a, site, color_index, 0); }
void srcfil(LatticeFermion& a, const multi1d<int>& site, int color_index, int spin_index)
{
  setUnit(a, site, color_index, spin_index);
}

template <class T> T pointSource(const multi1d<int>& site)
{
  T source = zero;
  // The number 1.0 becomes the unit matrix in colour and spin.
  if (const int i = numberOnNode(site); i >= 0) source.elem(i) = OScalar<SiteOf<T>>(1.0).elem();
  printColumns(std::is_same_v<T, LatticePropagator> ? Ns : 1);
  return source;
}
// The template is defined in this file, so a further type of source needs its own instantiation
// here.
template LatticePropagator pointSource(const multi1d<int>&);
template LatticeStaggeredPropagator pointSource(const multi1d<int>&);
} // namespace Kestrel
