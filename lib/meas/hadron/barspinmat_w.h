// The spin matrices of baryons: those that join two quarks to a diquark, and the projectors of the third quark.
#pragma once

#include "kestrel.h"

namespace Kestrel::BaryonSpinMats {
// The charge conjugation matrix, Gamma(10) = gamma_2 gamma_4.
SpinMatrix C();
SpinMatrix Cg5();      // C gamma_5, as Gamma(5)
SpinMatrix Cg5g4();    // C gamma_5 gamma_4, as -Gamma(13)
SpinMatrix Cgk(int k); // C gamma_k up to a phase, for a direction k = 1, 2, 3 of space
SpinMatrix Cg4gk(int k);
SpinMatrix Cgm();  // C gamma_-, with gamma_- = (gamma_2 + i gamma_1) / 2
SpinMatrix Cg4m(); // C gamma_4 gamma_-

// The projector to positive parity, (1 + gamma_4) / 2. CNR(), Cg5NR() and the like are diquark matrices times this
// projector.
SpinMatrix NR();
// The projector to negative parity, (1 - gamma_4) / 2.
SpinMatrix NRnegPar();
SpinMatrix CNR();
SpinMatrix Cg5NR();
SpinMatrix Cg5NRnegPar();
SpinMatrix CgkNR(int k);
SpinMatrix CgmNR();

// Projects a baryon's third quark to positive parity, with no polarisation: (1 + gamma_4) / 2.
SpinMatrix Tunpol();
// Weighs a baryon's third quark by its spin along the third axis: -i gamma_1 gamma_2 (1 + gamma_4) / 2.
SpinMatrix Tpol();
SpinMatrix Tmixed(); // Tunpol() + Tpol()
SpinMatrix TunpolNegPar();
SpinMatrix TpolNegPar();
SpinMatrix TmixedNegPar(); // TunpolNegPar() - TpolNegPar()
} // namespace Kestrel::BaryonSpinMats
