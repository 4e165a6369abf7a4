/*
 * Reads and writes the parameters of the conjugate gradient solvers through one members() function
 * for each type, which checks values only while reading.
 */
#include "syssolver_cg_params.h"

namespace Kestrel {
void checkRsdCG(const Real& RsdCG)
{
  // Negated so that a NaN, for which every comparison is false, is refused as well.
  if (!(std::abs(toDouble(RsdCG)) <= 1)) abortRun("RsdCG must be at most 1 in size, but is ", toDouble(RsdCG));
}

SysSolverCGParams::SysSolverCGParams(XMLReader& xml, const std::string& path) { read(xml, path, *this); }
MultiSysSolverCGParams::MultiSysSolverCGParams(XMLReader& xml, const std::string& path) { read(xml, path, *this); }

SysSolverCGParams::SysSolverCGParams(const GroupXML_t& invParam)
{
  std::istringstream text(invParam.xml);
  XMLReader xml(text);
  read(xml, invParam.path, *this);
}

void SysSolverCGParams::members(Members& m)
{
  m.echo("invType", "CG_INVERTER");
  m.required("RsdCG", RsdCG);
  m.required("MaxCG", MaxCG);
  if (m.reading()) checkRsdCG(RsdCG);
  // Sets the default before the optional read, so an absent entry means one run, whatever the
  // object held before. Writing leaves the value alone.
  if (m.reading()) numRestarts = 1;
  m.optional("numRestarts", numRestarts);
  if (m.reading() && numRestarts <= 0)
    abortRun("read: invalid SysSolverCGParams::numRestarts = " + std::to_string(numRestarts));
}

void MultiSysSolverCGParams::members(Members& m)
{
  m.echo("invType", "CG_INVERTER");
  m.required("RsdCG", RsdCG);
  m.required("MaxCG", MaxCG);
  if (m.reading()) std::ranges::for_each(RsdCG, checkRsdCG);
}
} // namespace Kestrel
