/*
 * Builds spin matrices as sums and products of Gamma(n), where bit mu of n stands for
 * gamma_(mu+1), so that n = 10 = 2 + 8 is gamma_2 gamma_4.
 */
#include "meas/hadron/barspinmat_w.h"

namespace Kestrel::BaryonSpinMats {
namespace {
SpinMatrix gamma(int n) { return Gamma(n) * SpinMatrix(1.0); }

SpinMatrix ofDirection(int k, const char* name, const int (&gammas)[3])
{
  if (k < 1 || k > 3) abortRun(name + (": invalid k=" + std::to_string(k)));
  return gamma(gammas[k - 1]);
}

SpinMatrix gammaMinus() { return 0.5 * (gamma(2) + timesI(gamma(1))); }
} // namespace

SpinMatrix C() { return gamma(10); }
SpinMatrix Cg5() { return gamma(5); }
SpinMatrix Cg5g4() { return -gamma(13); }
// Each entry is 10 with the bit of gamma_k flipped: 11, 8, 14. Cg4gk() flips the bit of gamma_4 as
// well, which gives 3, 0, 6.
SpinMatrix Cgk(int k) { return ofDirection(k, "Cgk", {11, 8, 14}); }
SpinMatrix Cg4gk(int k) { return ofDirection(k, "Cg4gk", {3, 0, 6}); }
SpinMatrix Cgm() { return Gamma(10) * gammaMinus(); }
SpinMatrix Cg4m() { return Gamma(10) * (Gamma(8) * gammaMinus()); }

SpinMatrix NR() { return 0.5 * (gamma(0) + gamma(8)); }
SpinMatrix NRnegPar() { return 0.5 * (gamma(0) - gamma(8)); }
SpinMatrix CNR() { return Gamma(10) * NR(); }
SpinMatrix Cg5NR() { return Gamma(5) * NR(); }
SpinMatrix Cg5NRnegPar() { return Gamma(5) * NRnegPar(); }
SpinMatrix CgkNR(int k) { return Cgk(k) * NR(); }
SpinMatrix CgmNR() { return Cgm() * NR(); }

SpinMatrix Tunpol() { return NR(); }
SpinMatrix Tpol() { return 0.5 * timesMinusI(gamma(3) + gamma(11)); }
SpinMatrix Tmixed() { return Tunpol() + Tpol(); }
SpinMatrix TunpolNegPar() { return NRnegPar(); }
// Equals +i gamma_1 gamma_2 (1 - gamma_4) / 2, with the opposite sign to Tpol(), so TmixedNegPar()
// must subtract it to weigh the spin as Tmixed() does.
SpinMatrix TpolNegPar() { return 0.5 * timesMinusI(gamma(11) - gamma(3)); }
SpinMatrix TmixedNegPar() { return TunpolNegPar() - TpolNegPar(); }
} // namespace Kestrel::BaryonSpinMats
