/*
 * Loads kappa and a propagator in double precision, undoes the transposition of each site, and
 * then opens xml on a small new document that carries kappa.
 */
#include "io/readsmewqprop_w.h"

namespace Kestrel {
void readSmewQprop(XMLReader& xml, LatticePropagator& q, const std::string& file)
{
  using Site = PropagatorOf<double>;
  BinaryReader in(file);
  Real kappa;
  read(in, kappa);
  readSites(in, {.checkerboards = true}, sizeof(double), numbers<Site>, [&](int, int i, const char* data) {
    Site transposed;
    std::memcpy(&transposed, data, sizeof transposed);
    q.elem(i) = transpose(transposed);
  });
  in.finish("readSmewQprop");

  // xml is replaced only here, after finish has dealt with any failure of the file.
  XMLBufferWriter header;
  push(header, "smew_prop");
  write(header, "Kappa", kappa);
  pop(header);
  xml.open(header);
}
} // namespace Kestrel
