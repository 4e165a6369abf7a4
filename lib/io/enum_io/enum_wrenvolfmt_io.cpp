/*
 * Lets XML name the volume format of a record file as SINGLEFILE, MULTIFILE or PARTFILE, and ends
 * the run on other words.
 */
#include "io/enum_io/enum_wrenvolfmt_io.h"

#include "io/enum_io/enum_type_map.h"

namespace Kestrel {
namespace WrenVolfmtEnv {
const std::string typeIDString = "Wren_volfmt_t";

bool registerAll()
{
  return registerPairs<Wren_volfmt_t>(
      {{"SINGLEFILE", WRENIO_SINGLEFILE}, {"MULTIFILE", WRENIO_MULTIFILE}, {"PARTFILE", WRENIO_PARTFILE}});
}
// Must stay the sole caller of registerAll, as registering a pair twice ends the run.
const bool registered = registerAll();
} // namespace WrenVolfmtEnv

void read(XMLReader& xml, const std::string& path, Wren_volfmt_t& value)
{
  readEnum(xml, path, value, WrenVolfmtEnv::typeIDString);
}
void write(XMLWriter& xml, const std::string& path, const Wren_volfmt_t& value)
{
  writeEnum(xml, path, value, WrenVolfmtEnv::typeIDString);
}
} // namespace Kestrel
