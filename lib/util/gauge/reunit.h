// Brings colour matrices back to SU(3), and finds those that were not in it.
#pragma once

#include "kestrel.h"

namespace Kestrel {
enum Reunitarize {
  REUNIT_PLAIN = 0, // no check
  REUNIT_ABORT = 1, // a site that was further than 1e-5 from SU(3) ends the run
  REUNIT_LABEL = 2, // sites further than 1e-5 from SU(3) are marked and counted
};

// Brings the matrices of u back to SU(3).
void reunit(LatticeColorMatrix& u, const Subset& s = all);
// Brings the matrices of u back to SU(3), and sets numbad to the number of sites on all nodes that were further than
// 1e-5 from it. With REUNIT_PLAIN, numbad is 0; with another mode, the call is collective.
void reunit(LatticeColorMatrix& u, int& numbad, Reunitarize mode, const Subset& s = all);
// Brings the matrices of u back to SU(3). With REUNIT_LABEL, sets `bad` to true on the sites of s that were further
// than 1e-5 from SU(3), and to false on the other sites of s.
void reunit(LatticeColorMatrix& u, LatticeBoolean& bad, int& numbad, Reunitarize mode, const Subset& s = all);

namespace ReunitEnv {
double getTime(); // seconds spent here since the program started
}
} // namespace Kestrel
