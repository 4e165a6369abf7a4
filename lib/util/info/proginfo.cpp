/*
 * Writes versions, date and geometry as nested elements, where each push needs its pop to keep the
 * geometry inside ProgramInfo.
 */
#include "util/info/proginfo.h"

#include "io/version_and_date.h"
#include "util/info/printgeom.h"

namespace Kestrel {
void proginfo(XMLWriter& xml)
{
  push(xml, "ProgramInfo");
  push(xml, "code_version");
  write(xml, "kestrel", version);
  write(xml, "wren", version);
  pop(xml);
  write(xml, "run_date", localDate());
  printgeom(xml);
  pop(xml);
}
} // namespace Kestrel
