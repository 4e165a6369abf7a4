// Quark lines: the dilutions of one field of Z(N) noise, each with its solution.
#pragma once

#include "io/members.h"
#include "io/qprop_io.h"

namespace Kestrel {
struct QuarkSourceSolutions_t
{
  struct QuarkSolution_t
  {
    LatticeFermion source, soln;
    PropSourceConst_t source_header;
    KestrelProp_t prop_header;
  };

  int j_decay = -1; // of the first dilution
  Seed seed;
  multi1d<QuarkSolution_t> dilutions;
};

struct SolutionFiles
{
  multi1d<std::string> soln_files; // one for each dilution; an empty list is refused

  void members(Members& m);
};

// Reads the solutions of quark lines from their files, with their headers. Throws std::string for a header that is
// missing.
multi1d<QuarkSourceSolutions_t> readQuarkSourceSolutions(const multi1d<SolutionFiles>& lines);

// Makes the noise source of every dilution anew from its header, and sets the seed and j_decay of each quark line. The
// run ends unless the sources of a line add up to its whole noise field. Changes the state of the random numbers.
// Throws std::string.
void rebuildDilutedSources(XMLWriter& xml_out, multi1d<QuarkSourceSolutions_t>& quarks);
} // namespace Kestrel
