/*
 * Formats the current local time as text.
 */
#include "io/version_and_date.h"

#include "kestrel.h"

#include <ctime>

namespace Kestrel {
std::string localDate()
{
  const std::time_t now = std::time(nullptr);
  if (now == -1) WrenIO::cerr << "proginfo: Cannot get the time." << std::endl;
  char date[64];
  // strftime returns the number of characters it wrote, so the zero lands right behind them. If
  // the text does not fit, it returns 0 and the date is empty.
  date[std::strftime(date, sizeof date, "%d %b %y %X %Z", std::localtime(&now))] = 0;
  return date;
}
} // namespace Kestrel
