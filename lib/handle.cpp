#include "handle.h"

#include "kestrel.h"

namespace Kestrel {
void abortBadCast()
{
  WrenIO::cerr << "Dynamic cast failed in Handle::cast()" << std::endl;
  WrenIO::cerr << "You are trying to cast to a class you cannot cast to" << std::endl;
  Wren_abort(1);
}
} // namespace Kestrel
