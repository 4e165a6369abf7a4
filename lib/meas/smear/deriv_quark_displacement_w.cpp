/*
 * Computes covariant derivatives of propagators, alone or contracted with gamma matrices, and
 * registers the operators built on them by name. A registered DerivDisplace calls derivative()
 * with its fixed H and W and a length signed by plusMinus, then multiplies by its own gamma
 * matrices. The first and second derivatives themselves come from rightNabla, rightD and rightB.
 */
#include "meas/smear/deriv_quark_displacement_w.h"

#include "meas/smear/displace.h"
#include "meas/smear/register_displacement.h"
#include "util/ferm/antisymtensor.h"
#include "util/ferm/etensor.h"
#include "util/ferm/symtensor.h"

namespace Kestrel::DerivQuarkDisplacementEnv {
// The sign goes into the length. It flips a first derivative, but D and B are unchanged by it,
// since each applies two first derivatives and the signs cancel.
int plusMinus(PlusMinus isign)
{
  if (isign != PLUS && isign != MINUS) Wren_error_exit("illegal isign in plusminus");
  return isign;
}

// Sums w(k, i, j) Gamma(1 << i) H_j F over the directions of space, where Gamma(1 << i) is
// component i of the vector of gamma matrices. For ANTISYMMETRIC and k = 0 the terms left are (i,
// j) = (1, 2) with weight 1 and (2, 1) with -1, which gives Gamma(2) H_2 F - Gamma(4) H_1 F.
LatticePropagator derivative(Derivative H, Weights W, const LatticePropagator& F, const GaugeField& u, int k,
                             int length)
{
  const auto H_of = [&](int j) {
    return H == NABLA ? rightNabla(F, u, j, length) : H == D ? rightD(F, u, j, length) : rightB(F, u, j, length);
  };
  // Without a gamma matrix there is no sum, and k is the index of the derivative itself.
  if (W == SINGLE) return H_of(k);

  // DIAGONAL also lands on ETensor3d here, but the loop below tests W first and never calls the
  // tensor for it.
  const auto tensor = W == ANTISYMMETRIC ? antiSymTensor3d : W == SYMMETRIC ? symTensor3d : ETensor3d;
  LatticePropagator sum = zero;
  // Derivatives are costly, so H_of(j) is evaluated only where the weight is not zero. DIAGONAL
  // takes i == j and ignores k.
  for (int i = 0; i < 3; ++i)
    for (int j = 0; j < 3; ++j)
      if (const double w = W == DIAGONAL ? i == j : tensor(k, i, j)) sum += w * (Gamma(1 << i) * H_of(j));
  return sum;
}

bool registerAll()
{
  using T = LatticePropagator;
  // `&=` does not short-circuit: after a failure the remaining names are still registered, and the
  // result is false.
  bool success = true;
  success &= registerDisplacement<T, RightNablaDisplace>("NABLA-DERIV");
  success &= registerDisplacement<T, RightDDisplace>("D-DERIV");
  success &= registerDisplacement<T, RightBDisplace>("B-DERIV");
  success &= registerDisplacement<T, MesPionxNablaT1Displace>("PIONxNABLA_T1-DERIV");
  // The same operator as "NABLA-DERIV", under a second name.
  success &= registerDisplacement<T, MesA0xNablaT1Displace>("A0xNABLA_T1-DERIV");
  success &= registerDisplacement<T, MesA02xNablaT1Displace>("A0_2xNABLA_T1-DERIV");
  success &= registerDisplacement<T, MesRhoxNablaA1Displace>("RHOxNABLA_A1-DERIV");
  success &= registerDisplacement<T, MesRhoxNablaT1Displace>("RHOxNABLA_T1-DERIV");
  success &= registerDisplacement<T, MesRhoxNablaT2Displace>("RHOxNABLA_T2-DERIV");
  success &= registerDisplacement<T, MesA1xNablaA1Displace>("A1xNABLA_A1-DERIV");
  success &= registerDisplacement<T, MesA1xNablaT2Displace>("A1xNABLA_T2-DERIV");
  success &= registerDisplacement<T, MesA1xNablaEDisplace>("A1xNABLA_E-DERIV");
  success &= registerDisplacement<T, MesB1xNablaT1Displace>("B1xNABLA_T1-DERIV");
  success &= registerDisplacement<T, MesA02xDT2Displace>("A0_2xD_T2-DERIV");
  success &= registerDisplacement<T, MesA1xDA2Displace>("A1xD_A2-DERIV");
  success &= registerDisplacement<T, MesA1xDEDisplace>("A1xD_E-DERIV");
  success &= registerDisplacement<T, MesA1xDT1Displace>("A1xD_T1-DERIV");
  success &= registerDisplacement<T, MesA1xDT2Displace>("A1xD_T2-DERIV");
  success &= registerDisplacement<T, MesB1xDA2Displace>("B1xD_A2-DERIV");
  success &= registerDisplacement<T, MesB1xDEDisplace>("B1xD_E-DERIV");
  success &= registerDisplacement<T, MesB1xDT1Displace>("B1xD_T1-DERIV");
  success &= registerDisplacement<T, MesB1xDT2Displace>("B1xD_T2-DERIV");
  success &= registerDisplacement<T, MesRhoxDA2Displace>("RHOxD_A2-DERIV");
  success &= registerDisplacement<T, MesRhoxDT1Displace>("RHOxD_T1-DERIV");
  success &= registerDisplacement<T, MesRhoxDT2Displace>("RHOxD_T2-DERIV");
  success &= registerDisplacement<T, MesPionxDT2Displace>("PIONxD_T2-DERIV");
  success &= registerDisplacement<T, MesPionxBT1Displace>("PIONxB_T1-DERIV");
  success &= registerDisplacement<T, MesRhoxBT1Displace>("RHOxB_T1-DERIV");
  success &= registerDisplacement<T, MesRhoxBT2Displace>("RHOxB_T2-DERIV");
  success &= registerDisplacement<T, MesA1xBA1Displace>("A1xB_A1-DERIV");
  success &= registerDisplacement<T, MesA1xBT1Displace>("A1xB_T1-DERIV");
  success &= registerDisplacement<T, MesA1xBT2Displace>("A1xB_T2-DERIV");
  return success;
}
} // namespace Kestrel::DerivQuarkDisplacementEnv
