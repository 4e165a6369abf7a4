#include "util/info/proginfo.h"

#include "util/info/printgeom.h"

#include <ctime>

namespace Kestrel {
std::string localDate()
{
  const std::time_t now = std::time(nullptr);
  if (now == -1) WrenIO::cerr << "proginfo: Cannot get the time." << std::endl;
  char date[64];
  date[std::strftime(date, sizeof date, "%d %b %y %X %Z", std::localtime(&now))] = 0;
  return date;
}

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
