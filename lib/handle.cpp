/*
 * Ends the run when Handle::cast() fails, outside the template, so handle.h does not need
 * kestrel.h.
 */
#include "handle.h"

#include "kestrel.h"

namespace Kestrel {
void abortBadCast()
{
  abortRun("Dynamic cast failed in Handle::cast()\n"
           "You are trying to cast to a class you cannot cast to");
}
} // namespace Kestrel
