/*
 * Ties links with a boundary condition to low modes that live in the store of named objects.
 * create() reads the id of the modes from XML, builds the state, and prints how well each mode
 * solves the eigenvalue equation of the kernel. The state holds just the id and the number of
 * modes seen at construction; lowModes() looks the modes up again on each call.
 */
#include "actions/ferm/fermstates/eigen_state.h"

#include "named_objmap.h"
#include "util/ferm/eigen_operator.h"

namespace Kestrel {
EigenConnectState::EigenConnectState(const BC& fbc, const GaugeField& u) : SimpleFermState(fbc, u)
{
  WrenIO::cout << "Calling EigenConnectState constructor with no IDs" << std::endl;
}

EigenConnectState::EigenConnectState(const BC& fbc, const GaugeField& u, const std::string& eigen_info_id)
    : SimpleFermState(fbc, u), eigen_info_id(eigen_info_id)
{
  WrenIO::cout << "Creating EigenConnectState using eigen_info_id :" << eigen_info_id << std::endl;
  numEig = TheNamedObjMap::Instance().getData<EigenInfo>(eigen_info_id).eigenvalues.size();
}

const EigenInfo& EigenConnectState::lowModes() const
{
  // A static, so that the reference returned for a state without modes outlives the call.
  static const EigenInfo none;
  return numEig == 0 ? none : TheNamedObjMap::Instance().getData<EigenInfo>(eigen_info_id);
}

EigenConnectState* EigenConnectState::create(const BC& fbc, const UnprecWilsonTypeFermAct<LatticeFermion>& kernel,
                                             const GaugeField& u, XMLReader& state_xml)
{
  const std::string path = "/StateInfo/eigen_info_id";
  // Two or more such elements are treated like none: the state gets no modes.
  if (state_xml.count(path) != 1) {
    WrenIO::cout << "No StateInfo Found: " << std::endl;
    return new EigenConnectState(fbc, u);
  }
  std::string id;
  read(state_xml, path, id);
  WrenIO::cout << "Using eigen_info_id: " << id << std::endl;
  // Owned here until release(), so the state is freed if a later step throws.
  auto state = std::make_unique<EigenConnectState>(fbc, u, id);

  const Handle<FermState<LatticeFermion>> plain(new SimpleFermState(fbc, u));
  const Handle<LinearOperator<LatticeFermion>> H(kernel.hermitianLinOp(plain));
  const auto& [lambda, vectors, largest] = state->lowModes();
  for (int i = 0; i < lambda.size(); ++i) {
    const Real resid = eigenResidual(*H, lambda[i], vectors[i]);
    // For lambda = -0.01 and resid = 1e-8 the relative residual is 1e-6.
    WrenIO::cout << "EV Check[" << i << "]: lambda=" << lambda[i] << " resid=" << resid
                 << " rel. resid=" << Real(resid / fabs(lambda[i])) << std::endl;
  }
  return state.release();
}
} // namespace Kestrel
