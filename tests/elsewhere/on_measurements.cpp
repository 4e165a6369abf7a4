/*
 * Sets its own copy of a gauge field to one.
 */
#include "kestrel.h"

Kestrel::GaugeField unit(Kestrel::GaugeField u)
{
  u = 1.0;
  return u;
}
