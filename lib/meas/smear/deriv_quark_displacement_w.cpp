#include "meas/smear/deriv_quark_displacement_w.h"

#include "meas/smear/create_kind.h"
#include "meas/smear/displace.h"
#include "util/ferm/antisymtensor.h"
#include "util/ferm/etensor.h"
#include "util/ferm/symtensor.h"

namespace Kestrel::DerivQuarkDisplacementEnv {
int plusMinus(PlusMinus isign)
{
  if (isign != PLUS && isign != MINUS) Wren_error_exit("illegal isign in plusminus");
  return isign;
}

LatticePropagator derivative(Derivative H, Weights W, const LatticePropagator& F, const GaugeField& u, int k,
                             int length)
{
  const auto H_of = [&](int j) {
    return H == NABLA ? rightNabla(F, u, j, length) : H == D ? rightD(F, u, j, length) : rightB(F, u, j, length);
  };
  if (W == SINGLE) return H_of(k);

  const auto tensor = W == ANTISYMMETRIC ? antiSymTensor3d : W == SYMMETRIC ? symTensor3d : ETensor3d;
  LatticePropagator sum = zero;
  for (int i = 0; i < 3; ++i)
    for (int j = 0; j < 3; ++j)
      if (const double w = W == DIAGONAL ? i == j : tensor(k, i, j)) sum += w * (Gamma(1 << i) * H_of(j));
  return sum;
}

namespace {
template <template <class> class Kind> bool add(const std::string& name)
{
  using T = LatticePropagator;
  constexpr auto create = createKind<QuarkDisplacement<T>, Kind<T>, typename Kind<T>::Record>;
  return registerKind<QuarkDisplacementFactory<T>, create>(name);
}
} // namespace

bool registerAll()
{
  bool success = true;
  success &= add<RightNablaDisplace>("NABLA-DERIV");
  success &= add<RightDDisplace>("D-DERIV");
  success &= add<RightBDisplace>("B-DERIV");
  success &= add<MesPionxNablaT1Displace>("PIONxNABLA_T1-DERIV");
  success &= add<MesA0xNablaT1Displace>("A0xNABLA_T1-DERIV");
  success &= add<MesA02xNablaT1Displace>("A0_2xNABLA_T1-DERIV");
  success &= add<MesRhoxNablaA1Displace>("RHOxNABLA_A1-DERIV");
  success &= add<MesRhoxNablaT1Displace>("RHOxNABLA_T1-DERIV");
  success &= add<MesRhoxNablaT2Displace>("RHOxNABLA_T2-DERIV");
  success &= add<MesA1xNablaA1Displace>("A1xNABLA_A1-DERIV");
  success &= add<MesA1xNablaT2Displace>("A1xNABLA_T2-DERIV");
  success &= add<MesA1xNablaEDisplace>("A1xNABLA_E-DERIV");
  success &= add<MesB1xNablaT1Displace>("B1xNABLA_T1-DERIV");
  success &= add<MesA02xDT2Displace>("A0_2xD_T2-DERIV");
  success &= add<MesA1xDA2Displace>("A1xD_A2-DERIV");
  success &= add<MesA1xDEDisplace>("A1xD_E-DERIV");
  success &= add<MesA1xDT1Displace>("A1xD_T1-DERIV");
  success &= add<MesA1xDT2Displace>("A1xD_T2-DERIV");
  success &= add<MesB1xDA2Displace>("B1xD_A2-DERIV");
  success &= add<MesB1xDEDisplace>("B1xD_E-DERIV");
  success &= add<MesB1xDT1Displace>("B1xD_T1-DERIV");
  success &= add<MesB1xDT2Displace>("B1xD_T2-DERIV");
  success &= add<MesRhoxDA2Displace>("RHOxD_A2-DERIV");
  success &= add<MesRhoxDT1Displace>("RHOxD_T1-DERIV");
  success &= add<MesRhoxDT2Displace>("RHOxD_T2-DERIV");
  success &= add<MesPionxDT2Displace>("PIONxD_T2-DERIV");
  success &= add<MesPionxBT1Displace>("PIONxB_T1-DERIV");
  success &= add<MesRhoxBT1Displace>("RHOxB_T1-DERIV");
  success &= add<MesRhoxBT2Displace>("RHOxB_T2-DERIV");
  success &= add<MesA1xBA1Displace>("A1xB_A1-DERIV");
  success &= add<MesA1xBT1Displace>("A1xB_T1-DERIV");
  success &= add<MesA1xBT2Displace>("A1xB_T2-DERIV");
  return success;
}
} // namespace Kestrel::DerivQuarkDisplacementEnv
