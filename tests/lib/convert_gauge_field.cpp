// convert_gauge_field FOLDER NX NY NZ NT: reads field.kyu there and writes it in every format that has a writer.
#include "io/gauge_io.h"
#include "io/kyugauge_io.h"
#include "io/writesmew.h"

#include <cstdlib>

using namespace Kestrel;

// Loads one gauge field and hands the same field to each writer in turn, so that the files written
// differ in format and not in content. The folder and all four extents must be given, since they
// are used without a check. The lattice is laid out before the first field is created, because
// fields take their size from it.
int main(int argc, char** argv)
{
  Wren_initialize(&argc, &argv);
  multi1d<int> extents(Nd);
  for (int mu = 0; mu < Nd; ++mu) extents[mu] = std::atoi(argv[2 + mu]);
  Layout::setLattSize(extents);
  Layout::create();
  const std::string folder = argv[1] + std::string("/");

  multi1d<LatticeColorMatrix> u(Nd);
  readKYU(u, folder + "field.kyu");
  writeKYU(u, folder + "written.kyu");

  writeArchiv(u, folder + "written.nersc");
  ArchivGauge_t header;
  // 18 real numbers are a full matrix: 3 x 3 complex entries of 2 each.
  header.mat_size = 18;
  header.ensemble_label = "3 x 3 & more";
  writeArchiv(header, u, folder + "written.nersc3x3");

  SmewGauge_t smew;
  writeSmew(smew, u, folder + "written.smew");
  writeSmewTrunc(smew, u, 3, extents[3] - 2, 1, folder + "written.smew_trunc");
  writeSmewTrunc(smew, u, 0, 1, 2, folder + "written.smew_trunc0");
  writeSmewReplica(smew, u, 1, 3, folder + "written.smew_replica");

  XMLBufferWriter file_xml, record_xml;
  write(file_xml, "file", 1);
  write(record_xml, "record", 2);
  writeGauge(file_xml, record_xml, u, folder + "written.lime", WRENIO_SINGLEFILE, WRENIO_SERIAL);
  WrenFileWriter out(file_xml, folder + "written.lime64", WRENIO_SINGLEFILE, WRENIO_SERIAL, "lfn://a/name");
  write(out, record_xml, u);
  // Closed by hand, before the library is shut down.
  out.close();
  Wren_finalize();
}
