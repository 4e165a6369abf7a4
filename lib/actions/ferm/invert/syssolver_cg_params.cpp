#include "syssolver_cg_params.h"

namespace Kestrel {
SysSolverCGParams::SysSolverCGParams(XMLReader& xml, const std::string& path) { read(xml, path, *this); }
MultiSysSolverCGParams::MultiSysSolverCGParams(XMLReader& xml, const std::string& path) { read(xml, path, *this); }

void read(XMLReader& xml, const std::string& path, SysSolverCGParams& param)
{
  XMLReader group(xml, path);
  read(group, "RsdCG", param.RsdCG);
  read(group, "MaxCG", param.MaxCG);
  param.numRestarts = 1;
  if (group.count("numRestarts") > 0) read(group, "numRestarts", param.numRestarts);
  if (param.numRestarts <= 0)
    abortRun("read: invalid SysSolverCGParams::numRestarts = " + std::to_string(param.numRestarts));
}

void write(XMLWriter& xml, const std::string& path, const SysSolverCGParams& param)
{
  push(xml, path);
  write(xml, "invType", "CG_INVERTER");
  write(xml, "RsdCG", param.RsdCG);
  write(xml, "MaxCG", param.MaxCG);
  write(xml, "numRestarts", param.numRestarts);
  pop(xml);
}

void read(XMLReader& xml, const std::string& path, MultiSysSolverCGParams& param)
{
  XMLReader group(xml, path);
  read(group, "RsdCG", param.RsdCG);
  read(group, "MaxCG", param.MaxCG);
}

void write(XMLWriter& xml, const std::string& path, const MultiSysSolverCGParams& param)
{
  push(xml, path);
  write(xml, "invType", "CG_INVERTER");
  write(xml, "RsdCG", param.RsdCG);
  write(xml, "MaxCG", param.MaxCG);
  pop(xml);
}
} // namespace Kestrel
