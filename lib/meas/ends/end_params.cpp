/*
 * Reads the displacement and smearing groups of point and shell parameters from XML, and writes
 * those of shells; the version that comes first decides what is read.
 */
#include "meas/ends/end_params.h"

#include "io/record_version.h"
#include "meas/smear/link_smearing_aggregate.h"
#include "meas/smear/quark_displacement_aggregate.h"

namespace Kestrel {
namespace {
int readVersion(XMLReader& group, int newest)
{
  int version;
  read(group, "version", version);
  // Versions count from 1, and each caller sets the newest that it can read.
  if (version < 1 || version > newest) abortUnsupportedVersion("Params:", version);
  return version;
}
} // namespace

void PointParams::readGroups(XMLReader& group)
{
  displacement = QuarkDisplacementEnv::reader(group, readVersion(group, 2));
  link_smearing = LinkSmearingEnv::reader(group);
}

void ShellParams::readGroups(XMLReader& group, const std::string& orderName, bool& order)
{
  const int version = readVersion(group, 3);
  // Versions 1 and 2 do not read this tag and stand for true.
  order = true;
  if (version == 3) read(group, orderName, order);
  displacement = QuarkDisplacementEnv::reader(group, version);
  quark_smearing = readXMLGroup(group, "SmearingParam", "wvf_kind");
  link_smearing = LinkSmearingEnv::reader(group);
}

void ShellParams::writeGroups(XMLWriter& xml, const std::string& kindTag, const std::string& kind) const
{
  // Writes version 3, the newest that readGroups() accepts, whichever version was read.
  write(xml, "version", 3);
  write(xml, kindTag, kind);
  xml << quark_smearing.xml;
  xml << displacement.xml;
  xml << link_smearing.xml;
}
} // namespace Kestrel
