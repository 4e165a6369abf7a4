// What an input says about a conjugate gradient.
#pragma once

#include "io/members.h"

namespace Kestrel {
// Ends the run for a residual above 1, with which a solver would return the guess that it starts from.
void checkRsdCG(const Real& RsdCG);

struct SysSolverCGParams
{
  SysSolverCGParams() = default;
  SysSolverCGParams(XMLReader& xml, const std::string& path);
  explicit SysSolverCGParams(const GroupXML_t& invParam); // whatever solver the group names

  Real RsdCG = 0;      // residual at which to stop, relative to the right-hand side
  int MaxCG = 0;       // iterations of one run
  int numRestarts = 1; // runs, each from the solution of the one before

  void members(Members& m);
};

// The parameters of a conjugate gradient that solves for several shifts at once.
struct MultiSysSolverCGParams
{
  MultiSysSolverCGParams(XMLReader& xml, const std::string& path);

  multi1d<Real> RsdCG; // one for each shift, or a single one for all
  int MaxCG;

  void members(Members& m);
};
} // namespace Kestrel
