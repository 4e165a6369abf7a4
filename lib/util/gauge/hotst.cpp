#include "util/gauge/hotst.h"

#include "util/gauge/expm12.h"
#include "util/gauge/reunit.h"
#include "util/gauge/taproj.h"

namespace Kestrel {
// The exponential of a normally distributed element of the algebra
void HotSt(GaugeField& u)
{
  u.resize(Nd);
  for (LatticeColorMatrix& link : u) {
    gaussian(link);
    taproj(link);
    expm12(link);
    reunit(link);
  }
}
} // namespace Kestrel
