// The spin matrices of baryons: those that join two quarks to a diquark, and the projectors of the third quark.
#pragma once

#include "kestrel.h"

namespace Kestrel::BaryonSpinMats {
// C is the charge conjugation matrix Gamma(10) = gamma_2 gamma_4; k is a direction of space, 1 to 3.
SpinMatrix C();
SpinMatrix Cg5();      // C gamma_5, as Gamma(5)
SpinMatrix Cg5g4();    // C gamma_5 gamma_4, as -Gamma(13)
SpinMatrix Cgk(int k); // C gamma_k, up to a phase
SpinMatrix Cg4gk(int k);
SpinMatrix Cgm();  // C gamma_-, with gamma_- = (gamma_2 + i gamma_1) / 2
SpinMatrix Cg4m(); // C gamma_4 gamma_-

// The projectors to positive and negative parity, (1 + gamma_4) / 2 and (1 - gamma_4) / 2, and the diquarks with them.
SpinMatrix NR();
SpinMatrix NRnegPar();
SpinMatrix CNR();
SpinMatrix Cg5NR();
SpinMatrix Cg5NRnegPar();
SpinMatrix CgkNR(int k);
SpinMatrix CgmNR();

// What the third quark is projected to: parity alone, its spin along the third axis, and the sum of both.
SpinMatrix Tunpol();
SpinMatrix Tpol();
SpinMatrix Tmixed();
SpinMatrix TunpolNegPar();
SpinMatrix TpolNegPar();
SpinMatrix TmixedNegPar(); // TunpolNegPar() - TpolNegPar()
} // namespace Kestrel::BaryonSpinMats
