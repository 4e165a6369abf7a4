/*
 * Reads and writes the anisotropy parameters, checking the direction and xi_0 only when anisotropy
 * is switched on.
 */
#include "io/aniso_io.h"

#include "io/decay_axis.h"

namespace Kestrel {
void read(XMLReader& xml, const std::string& path, AnisoParam_t& param)
{
  WrenIO::cout << "Reading an AnisoParam_t" << std::endl;
  XMLReader group(xml, path);
  // Clears what the caller's object held before. With anisoP false the defaults then stand (t_dir
  // 3, xi_0 and nu 1), whatever else the group contains.
  param = AnisoParam_t();
  read(group, "anisoP", param.anisoP);
  if (!param.anisoP) return;
  read(group, "t_dir", param.t_dir);
  checkDirection("t_dir", param.t_dir);
  read(group, "xi_0", param.xi_0);
  if (toDouble(param.xi_0) == 0) abortRun("AnisoParam: xi_0 must not be 0");
  if (group.count("nu") > 0) read(group, "nu", param.nu);
}

void write(XMLWriter& xml, const std::string& path, const AnisoParam_t& param)
{
  push(xml, path);
  write(xml, "anisoP", param.anisoP);
  write(xml, "t_dir", param.t_dir);
  write(xml, "xi_0", param.xi_0);
  write(xml, "nu", param.nu);
  pop(xml);
}
} // namespace Kestrel
