#include "meas/smear/deriv_quark_displacement_w.h"

#include "meas/smear/displace.h"
#include "meas/smear/quark_displacement.h"
#include "registration.h"
#include "util/ferm/antisymtensor.h"
#include "util/ferm/etensor.h"
#include "util/ferm/symtensor.h"

namespace Kestrel::DerivQuarkDisplacementEnv {
int plusMinus(PlusMinus isign)
{
  if (isign != PLUS && isign != MINUS) Wren_error_exit("illegal isign in plusminus");
  return isign;
}

namespace {
// F becomes G sum_ij W(k, i, j) gamma_i H_j F for the row k, or G H_k F where there is no W.
struct Operator
{
  const char* name;
  std::array<int, 2> G; // Gamma(G[0]) Gamma(G[1])
  int (*W)(int k, int i, int j);
  LatticePropagator (*H)(const LatticePropagator& F, const GaugeField& u, int j, int length, const Subset& s);
};

constexpr std::nullptr_t single = nullptr;
int diagonal(int, int i, int j) { return i == j; } // has one row
constexpr auto nabla = rightNabla<LatticePropagator>;

constexpr Operator operators[] = {
    {"NABLA-DERIV", {}, single, nabla},
    {"D-DERIV", {}, single, rightD},
    {"B-DERIV", {}, single, rightB},
    {"PIONxNABLA_T1-DERIV", {15}, single, nabla},
    {"A0xNABLA_T1-DERIV", {}, single, nabla},
    {"A0_2xNABLA_T1-DERIV", {8}, single, nabla},
    {"RHOxNABLA_A1-DERIV", {}, diagonal, nabla},
    {"RHOxNABLA_T1-DERIV", {}, antiSymTensor3d, nabla},
    {"RHOxNABLA_T2-DERIV", {}, symTensor3d, nabla},
    {"A1xNABLA_A1-DERIV", {15}, diagonal, nabla},
    {"A1xNABLA_T2-DERIV", {15}, symTensor3d, nabla},
    {"A1xNABLA_E-DERIV", {15}, ETensor3d, nabla},
    {"B1xNABLA_T1-DERIV", {8, 15}, antiSymTensor3d, nabla},
    {"A0_2xD_T2-DERIV", {8}, single, rightD},
    {"A1xD_A2-DERIV", {15}, diagonal, rightD},
    {"A1xD_E-DERIV", {15}, ETensor3d, rightD},
    {"A1xD_T1-DERIV", {15}, symTensor3d, rightD},
    {"A1xD_T2-DERIV", {15}, antiSymTensor3d, rightD},
    {"B1xD_A2-DERIV", {8, 15}, diagonal, rightD},
    {"B1xD_E-DERIV", {8, 15}, ETensor3d, rightD},
    {"B1xD_T1-DERIV", {8, 15}, symTensor3d, rightD},
    {"B1xD_T2-DERIV", {8, 15}, antiSymTensor3d, rightD},
    {"RHOxD_A2-DERIV", {}, diagonal, rightD},
    {"RHOxD_T1-DERIV", {}, symTensor3d, rightD},
    {"RHOxD_T2-DERIV", {}, antiSymTensor3d, rightD},
    {"PIONxD_T2-DERIV", {8, 15}, single, rightD},
    {"PIONxB_T1-DERIV", {15}, single, rightB},
    {"RHOxB_T1-DERIV", {}, antiSymTensor3d, rightB},
    {"RHOxB_T2-DERIV", {}, symTensor3d, rightB},
    {"A1xB_A1-DERIV", {15}, diagonal, rightB},
    {"A1xB_T1-DERIV", {15}, antiSymTensor3d, rightB},
    {"A1xB_T2-DERIV", {15}, symTensor3d, rightB},
};

class DerivDisplace : public QuarkDisplacement<LatticePropagator>
{
public:
  DerivDisplace(const Operator& op, int k, int length) : op(op), k(k), length(length) {}

  // A row that the operator does not have ends the run in its tensor or its derivative, before any work.
  void operator()(LatticePropagator& F, const GaugeField& u, PlusMinus isign) const override
  {
    const int L = plusMinus(isign) * length;
    F = op.W ? weightedSum(F, u, L) : op.H(F, u, k, L, all);
    for (const int gamma : {op.G[1], op.G[0]})
      if (gamma != 0) F = Gamma(gamma) * F;
  }

private:
  LatticePropagator weightedSum(const LatticePropagator& F, const GaugeField& u, int L) const
  {
    LatticePropagator sum = zero;
    for (int i = 0; i < 3; ++i)
      for (int j = 0; j < 3; ++j)
        if (const double w = op.W(k, i, j)) sum += w * (Gamma(1 << i) * op.H(F, u, j, L, all));
    return sum;
  }

  const Operator& op;
  const int k, length;
};

QuarkDisplacement<LatticePropagator>* create(const Operator& op, XMLReader& xml, const std::string& path)
{
  if (op.W == diagonal) {
    Params param;
    read(xml, path, param);
    return new DerivDisplace(op, 0, param.deriv_length);
  }
  ParamsDir param;
  read(xml, path, param);
  return new DerivDisplace(op, param.deriv_dir, param.deriv_length);
}

template <int n> QuarkDisplacement<LatticePropagator>* createNumber(XMLReader& xml, const std::string& path)
{
  return create(operators[n], xml, path);
}

template <int... n> bool registerOperators(std::integer_sequence<int, n...>)
{
  bool success = true;
  ((success &= registerKind<QuarkDisplacementFactory<LatticePropagator>, createNumber<n>>(operators[n].name)), ...);
  return success;
}
} // namespace

bool registerAll() { return registerOperators(std::make_integer_sequence<int, std::size(operators)>()); }
} // namespace Kestrel::DerivQuarkDisplacementEnv
