/*
 * Moves gauge fields between memory and record files, passing them through single precision both
 * ways.
 */
#include "io/gauge_io.h"

#include "io/in_precision.h"

namespace Kestrel {
void readGauge(XMLReader& file_xml, XMLReader& record_xml, multi1d<LatticeColorMatrix>& u, const std::string& file,
               Wren_serialparallel_t serpar)
{
  WrenFileReader in(file_xml, file, serpar);
  // Takes as many links as u has, which are then copied into u's own type.
  multi1d<LatticeColorMatrixF> links(u.size());
  read(in, record_xml, links);
  if (in.bad()) abortRun("readGauge: error reading file ", file);
  for (int mu = 0; mu < u.size(); ++mu) u[mu] = links[mu];
}

void writeGauge(XMLBufferWriter& file_xml, XMLBufferWriter& record_xml, const multi1d<LatticeColorMatrix>& u,
                const std::string& file, Wren_volfmt_t volfmt, Wren_serialparallel_t serpar)
{
  // Rounding comes before the file is opened, so a number too large for single precision ends the
  // run without touching an old file.
  const auto links = inPrecisionOf<Multi1dLatticeColorMatrixF>(file, u);
  WrenFileWriter out(file_xml, file, volfmt, serpar);
  write(out, record_xml, links);
  out.close();
}
} // namespace Kestrel
