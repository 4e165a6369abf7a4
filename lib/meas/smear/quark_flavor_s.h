// The displacements "..._STAG_FLAV": taste operators on staggered propagators.
#pragma once

#include "io/record_forms.h"
#include "meas/smear/quark_displacement.h"
#include "util/ferm/staggered_operators_s.h"

#include <tuple>

namespace Kestrel::StaggeredQuarkFlavorOpEnv {
bool registerAll();

// The parameters of a staggered taste operator with no direction, with one ("mu") or with two ("mu" and "nu").
template <int indices> struct FlavorParams
{
  std::string DisplacementType;
  std::array<int, indices> dirs{};

  KESTREL_RECORD_FORMS(FlavorParams)
  void members(Members& m);
};
using Params = FlavorParams<0>;
using ParamsOneIndex = FlavorParams<1>;
using ParamsTwoIndex = FlavorParams<2>;

// A quark displacement that applies a taste operator to a staggered propagator, alike at the source and the sink.
template <class T, auto flavor, int indices> class FlavorOp : public QuarkDisplacement<T>
{
public:
  using Record = FlavorParams<indices>;
  explicit FlavorOp(const Record& param) : dirs(param.dirs) {}

  void operator()(T& F, const GaugeField& u, PlusMinus) const override
  {
    T result;
    std::apply([&](auto... mu) { flavor(result, F, u, mu...); }, dirs);
    F = std::move(result);
  }

private:
  const std::array<int, indices> dirs;
};

template <class T> using StaggeredScalarOp = FlavorOp<T, StaggeredFlavorOperators::FlavorScalar, 0>;
template <class T> using StaggeredVectorOp = FlavorOp<T, StaggeredFlavorOperators::FlavorVector, 1>;
template <class T> using StaggeredAxialVectorOp = FlavorOp<T, StaggeredFlavorOperators::FlavorAxialVector, 1>;
template <class T> using StaggeredTensorOp = FlavorOp<T, StaggeredFlavorOperators::FlavorTensor, 2>;
template <class T> using StaggeredPseudoScalarOp = FlavorOp<T, StaggeredFlavorOperators::FlavorPseudoScalar, 0>;
} // namespace Kestrel::StaggeredQuarkFlavorOpEnv
