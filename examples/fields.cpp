// Formulas of lattice fields, from the first field to sums over the lattice. It prints the same on any number of
// processes: mpirun -n 4 build/examples/fields
#include "wren.h"

using namespace Wren;

// A colouring splits the lattice into subsets. Here the colour of a site is its time.
class TimeSlices : public SetFunc
{
public:
  int operator()(const multi1d<int>& x) const override { return x[3]; }
  int numSubsets() const override { return Layout::lattSize()[3]; }
};

int main(int argc, char** argv)
{
  Wren_initialize(&argc, &argv);

  // Each process holds an equal part of the lattice. Fields can be made from here on.
  multi1d<int> extents(Nd);
  extents = 8;
  Layout::setLattSize(extents);
  Layout::create();

  // A random unitary colour matrix g at every site: the reflection 1 - 2 v v^+ / |v|^2. A number beside a matrix stands
  // for that multiple of the unit matrix.
  LatticeColorVector v;
  gaussian(v);
  const LatticeColorMatrix g = 1.0 - 2.0 / localNorm2(v) * outerProduct(v, v);

  // A gauge field has a link u[mu] from every site x to x + mu. The value of shift(g, FORWARD, mu) at x is g at x + mu.
  multi1d<LatticeColorMatrix> u(Nd);
  for (int mu = 0; mu < Nd; ++mu) u[mu] = g * adj(shift(g, FORWARD, mu));

  // These links are the free field in another gauge, so every closed path of them is 1.
  const Real plaquette = sum(real(trace(u[0] * shift(u[1], FORWARD, 0) * adj(u[1] * shift(u[0], FORWARD, 1)))));
  WrenIO::cout << "plaquette " << plaquette / (Nc * Layout::vol()) << std::endl;

  // A quark: a plane wave along time in that gauge. A sum is a constant, which has one value for the whole lattice.
  LatticeFermion psi;
  gaussian(psi);
  const Fermion spinor = sum(psi);
  const double p = 2 * M_PI / extents[3];
  const LatticeReal px = p * Layout::latticeCoordinate(3);
  psi = cmplx(cos(px), sin(px)) * (g * spinor);

  // It hops to its neighbours. An assignment is one pass over the sites, however long its formula.
  LatticeFermion chi = zero;
  for (int mu = 0; mu < Nd; ++mu) chi += u[mu] * shift(psi, FORWARD, mu) + shift(adj(u[mu]) * psi, BACKWARD, mu);
  const double eigenvalue = 2 * (3 + std::cos(p));
  WrenIO::cout << "hopping term " << innerProductReal(psi, chi) / norm2(psi) << ", expected " << eigenvalue
               << std::endl;

  // On a subset an assignment leaves all other sites alone: here chi is the eigenvalue's remainder on even sites.
  chi[even] -= eigenvalue * psi;
  WrenIO::cout << "remainder on even sites " << norm2(chi, even) / norm2(psi, even) << std::endl;

  // One sum for each time slice.
  UnorderedSet slices;
  slices.make(TimeSlices());
  const multi1d<Real> parts = sumMulti(localNorm2(psi), slices);
  WrenIO::cout << "parts of the norm by time:";
  for (const Real& part : parts) WrenIO::cout << " " << part / norm2(psi);
  WrenIO::cout << std::endl;

  Wren_finalize();
}
