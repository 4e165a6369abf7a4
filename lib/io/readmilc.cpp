/*
 * Reads a MILC gauge file front to back: magic number, extents, date, site order and two sums,
 * then the links. The magic number fixes the byte order once, for the header's integers and the
 * links alike. The header must fit the running lattice before the links are read, and the XML
 * overload hands it on afterwards.
 */
#include "io/readmilc.h"

#include "io/links_io.h"

namespace Kestrel {
void readMILC(MILCGauge_t& header, multi1d<LatticeColorMatrix>& u, const std::string& file)
{
  constexpr int magic = 20103;
  BinaryReader in(file);
  // readInteger captures this by reference: the magic number is read while it is false, and the
  // integers after it are swapped if it has become true.
  bool reversed = false;
  const auto readInteger = [&](auto& x) {
    in >> x;
    if (reversed) WrenUtil::byte_swap(&x, sizeof x, 1);
  };

  int found;
  readInteger(found);
  if (found != magic) {
    reversed = true;
    WrenUtil::byte_swap(&found, sizeof found, 1);
  }
  if (found != magic) Wren_error_exit("readMILC: unexpected magic number in file %s", file.c_str());

  header.nrow.resize(Nd);
  for (int& extent : header.nrow) readInteger(extent);
  // The file gives 64 characters at most, so the 65th stays zero and ends the string even if the
  // date fills its field. Single characters need no swap.
  char date[65] = "";
  in.readArray(date, 1, 64);
  header.date = date;
  int order;
  unsigned sum29, sum31;
  readInteger(order);
  readInteger(sum29);
  readInteger(sum31);
  // Must come before the checks below, which would otherwise compare values that a short file
  // never supplied.
  in.abortRunOnFailure("readMILC");

  for (int mu = 0; mu < Nd; ++mu)
    if (header.nrow[mu] != Layout::lattSize()[mu])
      Wren_error_exit("readMILC: unexpected lattice size: header.nrow[%d]=%d in file %s", mu, header.nrow[mu],
                      file.c_str());
  if (order != 0) Wren_error_exit("readMILC: only support non-sitelist format in file %s", file.c_str());
  WrenIO::cout << "Global sums (sum29, sum31): " << sum29 << " " << sum31 << std::endl;

  readLinks(in, u, reversed);
  in.finish("readMILC");
  if (reversed) WrenIO::cout << "Doing bytereversal on the links...\n";
}

void readMILC(XMLReader& xml, multi1d<LatticeColorMatrix>& u, const std::string& file)
{
  MILCGauge_t header;
  readMILC(header, u, file);
  openOnHeader(xml, "MILC", header, "Error in readMILC: ");
}
} // namespace Kestrel
