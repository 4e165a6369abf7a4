// Brings colour matrices back to SU(3), and finds those that were not in it.
#pragma once

#include "kestrel.h"

namespace Kestrel {
enum Reunitarize {
  REUNIT_PLAIN = 0, // no check
  REUNIT_ABORT = 1, // a site that was further than 1e-5 from SU(3) ends the run
  REUNIT_LABEL = 2, // such sites are marked and counted
};

// Collective unless the mode is plain. numbad counts over all nodes.
void reunit(LatticeColorMatrix& u, const Subset& s = all);
void reunit(LatticeColorMatrix& u, int& numbad, Reunitarize mode, const Subset& s = all);
void reunit(LatticeColorMatrix& u, LatticeBoolean& bad, int& numbad, Reunitarize mode, const Subset& s = all);

namespace ReunitEnv {
double getTime(); // seconds spent here since the program started
}
} // namespace Kestrel
