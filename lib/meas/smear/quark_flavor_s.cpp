#include "meas/smear/quark_flavor_s.h"

#include "io/decay_axis.h"
#include "meas/smear/create_kind.h"
#include "meas/smear/quark_displacement.h"
#include "util/ferm/staggered_operators_s.h"

#include <tuple>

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
using namespace StaggeredFlavorOperators;

template <auto flavor, class Record> class FlavorOp : public QuarkDisplacement<Quark>
{
public:
  explicit FlavorOp(const Record& param) : param(param) {}

  void operator()(Quark& F, const GaugeField& u, PlusMinus) const override
  {
    Quark result;
    std::apply([&](auto... dirs) { flavor(result, F, u, dirs...); }, param.dirs);
    F = std::move(result);
  }

private:
  const Record param;
};

template <auto flavor, class Record> bool registerFlavor(const std::string& name)
{
  constexpr auto create = createKind<QuarkDisplacement<Quark>, FlavorOp<flavor, Record>, Record>;
  return registerKind<QuarkDisplacementFactory<Quark>, create>(name);
}
} // namespace

bool registerAll()
{
  bool success = registerFlavor<FlavorScalar, Params>("SCALAR_STAG_FLAV");
  success &= registerFlavor<FlavorVector, ParamsOneIndex>("VECTOR_STAG_FLAV");
  success &= registerFlavor<FlavorAxialVector, ParamsOneIndex>("AXIAL_VECTOR_STAG_FLAV");
  success &= registerFlavor<FlavorTensor, ParamsTwoIndex>("TENSOR_STAG_FLAV");
  success &= registerFlavor<FlavorPseudoScalar, Params>("PSEUDO_SCALAR_STAG_FLAV");
  return success;
}
} // namespace Kestrel::StaggeredQuarkFlavorOpEnv
