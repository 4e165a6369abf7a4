#include "meas/smear/quark_flavor_s.h"

#include "io/decay_axis.h"
#include "meas/smear/create_kind.h"

namespace Kestrel::StaggeredQuarkFlavorOpEnv {
template <int indices> void FlavorParams<indices>::members(Members& m)
{
  const std::string record = std::array{"Params", "ParamsOneIndex", "ParamsTwoIndex"}[indices];
  m.version(1, record + ": parameter version ");
  m.required("DisplacementType", DisplacementType);
  std::string list;
  for (int& dir : dirs) {
    const char* const index = list.empty() ? "mu" : "nu";
    m.required(index, dir);
    checkDirection(index, dir);
    list.append(list.empty() ? "(" : ",").append(std::to_string(dir));
  }
  if (indices > 0) list += ")";
  if (m.reading()) WrenIO::cout << "Staggered Flavor Operator= " << DisplacementType << list << std::endl;
}
template struct FlavorParams<0>;
template struct FlavorParams<1>;
template struct FlavorParams<2>;

namespace {
template <template <class> class Kind> bool registerFlavor(const std::string& name)
{
  using T = LatticeStaggeredPropagator;
  constexpr auto create = createKind<QuarkDisplacement<T>, Kind<T>, typename Kind<T>::Record>;
  return registerKind<QuarkDisplacementFactory<T>, create>(name);
}
} // namespace

bool registerAll()
{
  bool success = registerFlavor<StaggeredScalarOp>("SCALAR_STAG_FLAV");
  success &= registerFlavor<StaggeredVectorOp>("VECTOR_STAG_FLAV");
  success &= registerFlavor<StaggeredAxialVectorOp>("AXIAL_VECTOR_STAG_FLAV");
  success &= registerFlavor<StaggeredTensorOp>("TENSOR_STAG_FLAV");
  success &= registerFlavor<StaggeredPseudoScalarOp>("PSEUDO_SCALAR_STAG_FLAV");
  return success;
}
} // namespace Kestrel::StaggeredQuarkFlavorOpEnv
