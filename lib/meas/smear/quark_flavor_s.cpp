/*
 * Reads and writes the parameters of the staggered taste operators and registers the five
 * operators by name. One template serves records with zero, one or two directions.
 */
#include "meas/smear/quark_flavor_s.h"

#include "io/decay_axis.h"
#include "meas/smear/register_displacement.h"

namespace Kestrel::StaggeredQuarkFlavorOpEnv {
template <int indices> void FlavorParams<indices>::members(Members& m)
{
  const std::string record = std::array{"Params", "ParamsOneIndex", "ParamsTwoIndex"}[indices];
  m.version(1, record + ": parameter version ");
  m.required("DisplacementType", DisplacementType);
  // An empty list marks the first pass, so the first direction is called "mu" and the second "nu".
  // With directions 1 and 3 the list grows from "(1" to "(1,3" and is closed after the loop.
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
// The body of members() is not in the header, so each number of directions in use is instantiated
// here.
template struct FlavorParams<0>;
template struct FlavorParams<1>;
template struct FlavorParams<2>;

bool registerAll()
{
  using T = LatticeStaggeredPropagator;
  // The operator &= has no short circuit: the later operators are registered even if an earlier
  // one fails.
  bool success = registerDisplacement<T, StaggeredScalarOp>("SCALAR_STAG_FLAV");
  success &= registerDisplacement<T, StaggeredVectorOp>("VECTOR_STAG_FLAV");
  success &= registerDisplacement<T, StaggeredAxialVectorOp>("AXIAL_VECTOR_STAG_FLAV");
  success &= registerDisplacement<T, StaggeredTensorOp>("TENSOR_STAG_FLAV");
  success &= registerDisplacement<T, StaggeredPseudoScalarOp>("PSEUDO_SCALAR_STAG_FLAV");
  return success;
}
} // namespace Kestrel::StaggeredQuarkFlavorOpEnv
