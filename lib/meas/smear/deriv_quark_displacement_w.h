// The quark displacements "...-DERIV": covariant derivatives with gamma matrices, the halves of meson operators.
#pragma once

#include "io/record_forms.h"
#include "meas/smear/quark_displacement.h"

namespace Kestrel::DerivQuarkDisplacementEnv {
bool registerAll();

// The parameters of a derivative operator that sums over all directions of space.
struct Params
{
  std::string DisplacementType;
  int deriv_length = 0; // hops of every difference

  KESTREL_RECORD_FORMS(Params)
  void members(Members& m)
  {
    m.version(1, "Params: parameter version ");
    m.required("DisplacementType", DisplacementType);
    m.required("deriv_length", deriv_length);
  }
};

// The parameters of a derivative operator with one index: a direction, or a row of the operator's representation of the
// cubic group.
struct ParamsDir
{
  std::string DisplacementType;
  int deriv_dir = -1; // a direction, or a row of the representation
  int deriv_length = 0;

  KESTREL_RECORD_FORMS(ParamsDir)
  void members(Members& m)
  {
    m.version(1, "ParamsDir: parameter version ");
    m.required("DisplacementType", DisplacementType);
    m.required("deriv_dir", deriv_dir);
    m.required("deriv_length", deriv_length);
  }
};

// Returns isign as the number 1 or -1. Any other value ends the run.
int plusMinus(PlusMinus isign);

enum Derivative { NABLA, D, B };
enum Weights { SINGLE, DIAGONAL, ANTISYMMETRIC, SYMMETRIC, E }; // DIAGONAL has one row

// Returns component k of the covariant derivative H of F, if W is SINGLE. Else W says how gamma matrices are joined to
// it: ANTISYMMETRIC, for example, gives component k of the cross product gamma x H F.
LatticePropagator derivative(Derivative H, Weights W, const LatticePropagator& F, const GaugeField& u, int k,
                             int length);

// A quark displacement by a covariant derivative, such as "NABLA-DERIV". Applies derivative() with H and W, then
// multiplies by Gamma(G0) Gamma(G1).
template <class T, Derivative H, Weights W, int G0 = 0, int G1 = 0> class DerivDisplace : public QuarkDisplacement<T>
{
public:
  using Record = std::conditional_t<W == DIAGONAL, Params, ParamsDir>;
  explicit DerivDisplace(const Record& param) : length(param.deriv_length)
  {
    if constexpr (W != DIAGONAL) k = param.deriv_dir;
  }

  void operator()(T& F, const GaugeField& u, PlusMinus isign) const override
  {
    F = derivative(H, W, F, u, k, plusMinus(isign) * length);
    for (const int gamma : {G1, G0})
      if (gamma != 0) F = Gamma(gamma) * F;
  }

private:
  int k = 0, length;
};

template <class T> using RightNablaDisplace = DerivDisplace<T, NABLA, SINGLE>;
template <class T> using RightDDisplace = DerivDisplace<T, D, SINGLE>;
template <class T> using RightBDisplace = DerivDisplace<T, B, SINGLE>;
template <class T> using MesPionxNablaT1Displace = DerivDisplace<T, NABLA, SINGLE, 15>;
template <class T> using MesA0xNablaT1Displace = DerivDisplace<T, NABLA, SINGLE>;
template <class T> using MesA02xNablaT1Displace = DerivDisplace<T, NABLA, SINGLE, 8>;
template <class T> using MesRhoxNablaA1Displace = DerivDisplace<T, NABLA, DIAGONAL>;
template <class T> using MesRhoxNablaT1Displace = DerivDisplace<T, NABLA, ANTISYMMETRIC>;
template <class T> using MesRhoxNablaT2Displace = DerivDisplace<T, NABLA, SYMMETRIC>;
template <class T> using MesA1xNablaA1Displace = DerivDisplace<T, NABLA, DIAGONAL, 15>;
template <class T> using MesA1xNablaT2Displace = DerivDisplace<T, NABLA, SYMMETRIC, 15>;
template <class T> using MesA1xNablaEDisplace = DerivDisplace<T, NABLA, E, 15>;
template <class T> using MesB1xNablaT1Displace = DerivDisplace<T, NABLA, ANTISYMMETRIC, 8, 15>;
template <class T> using MesA02xDT2Displace = DerivDisplace<T, D, SINGLE, 8>;
template <class T> using MesA1xDA2Displace = DerivDisplace<T, D, DIAGONAL, 15>;
template <class T> using MesA1xDEDisplace = DerivDisplace<T, D, E, 15>;
template <class T> using MesA1xDT1Displace = DerivDisplace<T, D, SYMMETRIC, 15>;
template <class T> using MesA1xDT2Displace = DerivDisplace<T, D, ANTISYMMETRIC, 15>;
template <class T> using MesB1xDA2Displace = DerivDisplace<T, D, DIAGONAL, 8, 15>;
template <class T> using MesB1xDEDisplace = DerivDisplace<T, D, E, 8, 15>;
template <class T> using MesB1xDT1Displace = DerivDisplace<T, D, SYMMETRIC, 8, 15>;
template <class T> using MesB1xDT2Displace = DerivDisplace<T, D, ANTISYMMETRIC, 8, 15>;
template <class T> using MesRhoxDA2Displace = DerivDisplace<T, D, DIAGONAL>;
template <class T> using MesRhoxDT1Displace = DerivDisplace<T, D, SYMMETRIC>;
template <class T> using MesRhoxDT2Displace = DerivDisplace<T, D, ANTISYMMETRIC>;
template <class T> using MesPionxDT2Displace = DerivDisplace<T, D, SINGLE, 8, 15>;
template <class T> using MesPionxBT1Displace = DerivDisplace<T, B, SINGLE, 15>;
template <class T> using MesRhoxBT1Displace = DerivDisplace<T, B, ANTISYMMETRIC>;
template <class T> using MesRhoxBT2Displace = DerivDisplace<T, B, SYMMETRIC>;
template <class T> using MesA1xBA1Displace = DerivDisplace<T, B, DIAGONAL, 15>;
template <class T> using MesA1xBT1Displace = DerivDisplace<T, B, ANTISYMMETRIC, 15>;
template <class T> using MesA1xBT2Displace = DerivDisplace<T, B, SYMMETRIC, 15>;
} // namespace Kestrel::DerivQuarkDisplacementEnv
