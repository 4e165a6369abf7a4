// The kernels of three-point functions on random fields, beside one displacement of a propagator:
//   bench_three_point 8 8 8 16 | grep ' ms'
#include "bench.h"

#include "meas/hadron/BuildingBlocks_w.h"
#include "meas/hadron/formfac_w.h"
#include "meas/hadron/npr_vertex_w.h"
#include "meas/smear/displacement.h"

using namespace Kestrel;

int main(int argc, char** argv)
{
  Wren_initialize(&argc, &argv);
  createLattice(argc, argv);
  multi1d<LatticePropagator> B(1);
  LatticePropagator F;
  GaugeField u(Nd);
  gaussian(B[0]);
  gaussian(F);
  for (LatticeColorMatrix& link : u) gaussian(link);

  LatticePropagator moved = F;
  // This time is the unit of the last column: a kernel that takes 6 ms beside a displacement of 2
  // ms prints as 3.00. It has to be measured before report is made, which keeps a copy of it.
  const double unit = bestTime(9, [&] { displacement(u, moved, 1, 2); });
  const auto report = [unit](const std::string& name, double seconds) {
    if (Layout::primaryNode())
      std::printf("%-44s %8.2f ms %6.2f displacements\n", name.c_str(), 1e3 * seconds, seconds / unit);
  };
  report("displacement", unit);

  // With up to 2 links there are 1 + 8 + 8 * 7 = 65 paths, as a second link does not step straight
  // back. The count only divides times, so it has to change together with links.
  constexpr int links = 2, paths = 65;
  multi1d<int> one(1), rest(Nd - 1);
  one = 1;
  rest = 0;
  for (const int mom2_max : {0, 3, 9}) {
    const SftMom phases(mom2_max, false, 3);
    const std::string momenta = std::to_string(phases.numMomenta()) + " momenta";
    multi2d<std::string> names(1, phases.numMomenta());
    names = "/dev/null";
    const auto blocks = [&] {
      BuildingBlocks(B, F, u, one, one, links, AllLinkPatterns, phases, phases, names, 0, phases.numSlices() - 1, 0, 0,
                     "", rest, 3, false, false);
    };
    report("building blocks, a path, " + momenta, bestTime(3, blocks) / paths);
    FormFac_insertions_t form;
    report("form factors, 24 currents, " + momenta, bestTime(3, [&] { FormFac(form, u, F, B[0], 1, phases, 0); }));
  }

  XMLBufferWriter file_xml;
  write(file_xml, "NprVertex", "");
  WrenFileWriter file(file_xml, "/dev/null", WRENIO_SINGLEFILE, WRENIO_SERIAL);
  report("vertices, a path", bestTime(3, [&] { NprVertex(F, u, links, AllLinkPatterns, file); }) / paths);
  // The destructor of file would run only after Wren_finalize, so the file is closed by hand while
  // messages can still be sent.
  file.close();
  Wren_finalize();
}
