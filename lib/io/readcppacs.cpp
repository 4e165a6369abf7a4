/*
 * Loads a CP-PACS gauge file in one forward pass: the magic number settles the byte order, a block
 * of text yields the extents, and the links are read only once these fit the running lattice. The
 * XML overload takes the same path with a header that it then drops.
 */
#include "io/readcppacs.h"

#include "io/links_io.h"

#include <cstdlib>

namespace Kestrel {
void readCPPACS(CPPACSGauge_t&, multi1d<LatticeColorMatrix>& u, const std::string& file)
{
  constexpr int magic = 19920410;
  BinaryReader in(file);
  int found;
  in >> found;
  // A file of the other byte order shows the magic number with its bytes reversed, so one swap and
  // a second comparison tell it from a file of another kind.
  const bool reversed = found != magic;
  if (reversed) {
    WrenIO::cout << "readCPPACS: magic number invalid" << std::endl << "Trying byte reversal" << std::endl;
    WrenUtil::byte_swap(&found, sizeof found, 1);
  }
  WrenIO::cout << "Magic number: " << found << std::endl;
  if (found != magic) Wren_error_exit("readCPPACS: unexpected magic number in file %s", file.c_str());
  if (reversed) WrenIO::cout << "Doing bytereversal on the links...\n";

  char text[1020];
  in.readArray(text, 1, sizeof text);
  // text has no initial value, so a short file must end the run before the extents are parsed.
  in.abortRunOnFailure("readCPPACS");
  // Takes two characters at a fixed offset: "16" at 14 gives L = 16. Text that is no number gives
  // 0, which the comparison then refuses.
  const auto extent = [&](int first) { return std::atoi(std::string(text + first, 2).c_str()); };
  const int L = extent(14), T = extent(17);
  const auto compare = [&](const char* name, int expected, int found) {
    if (found != expected) abortRun("readCPPACS: ", name, " mismatch  ", expected, " ", found, " in file ", file);
  };
  compare("NT", Layout::lattSize()[3], T);
  // The one L stands for all three space directions, so a lattice with unequal NX, NY and NZ is
  // refused.
  compare("NX", Layout::lattSize()[0], L);
  compare("NY", Layout::lattSize()[1], L);
  compare("NZ", Layout::lattSize()[2], L);

  u = zero;
  readLinks(in, u, reversed);
  in.finish("readCPPACS");
}

void readCPPACS(XMLReader&, multi1d<LatticeColorMatrix>& u, const std::string& file)
{
  CPPACSGauge_t header;
  readCPPACS(header, u, file);
}
} // namespace Kestrel
