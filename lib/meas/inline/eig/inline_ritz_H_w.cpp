/*
 * Computes low modes of a Hermitian operator H by way of its square, for which the wanted modes
 * lie at the bottom of the spectrum. The measurement first stores an empty EigenInfo under the
 * requested id, then builds the action, the state and both operators from the XML text it kept,
 * and lets RitzCode4DHw fill the stored object in place. That function solves for M^dag M, turns
 * the result into modes of H, writes residuals for both stages, and ends with a separate search
 * for the largest |eigenvalue|.
 */
#include "meas/inline/eig/inline_ritz_H_w.h"

#include "actions/ferm/fermacts/fermacts_aggregate.h"
#include "actions/ferm/linop/lopscl.h"
#include "fermact.h"
#include "io/eigen_io.h"
#include "io/state_info_io.h"
#include "meas/eig/eig_spec.h"
#include "meas/inline/output_head.h"
#include "util/ferm/eigeninfo.h"

namespace Kestrel {
namespace {
using Operator = Handle<LinearOperator<LatticeFermion>>;

struct InlineRitzParams : InlineParams
{
  int version = 0; // any
  std::string ferm_act, stateInfo;
  RitzParams_t ritz_params;
  struct NamedObject_t
  {
    std::string gauge_id, eigen_id;

    void members(Members& m)
    {
      m.required("gauge_id", gauge_id);
      m.required("eigen_id", eigen_id);
    }
  } named_obj;
};

// The action and the state stay as XML text: write can repeat them as they came, and solve parses
// them only when it builds the action and the state.
void read(XMLReader& xml, const std::string& path, InlineRitzParams& params)
{
  XMLReader entry(xml, path);
  read(entry, "Param/version", params.version);
  params.ferm_act = elementText(entry, "Param/FermionAction");
  WrenIO::cout << "Read Ferm Act" << params.ferm_act << std::endl;
  read(entry, "Param/RitzParams", params.ritz_params);
  // Neig + Ndummy is the length of the vector and eigenvalue arrays, of which the first Neig
  // entries are results. There must be at least one result, and the extra part may be empty.
  if (params.ritz_params.Neig < 1) throw std::string("Neig must be at least 1");
  if (params.ritz_params.Ndummy < 0) throw std::string("Ndummy must not be negative");
  if (params.ritz_params.Nrenorm < 1) throw std::string("Nrenorm must be at least 1");
  params.stateInfo = readStateInfo(entry, "StateInfo");
  read(entry, "NamedObject", params.named_obj);
}

void write(XMLWriter& xml, const std::string& path, const InlineRitzParams& params)
{
  push(xml, path);
  write(xml, "Frequency", params.frequency);
  push(xml, "Param");
  write(xml, "version", params.version);
  // The text brings its own FermionAction element, so no group is opened around it.
  xml << params.ferm_act;
  write(xml, "RitzParams", params.ritz_params);
  pop(xml);
  xml << params.stateInfo;
  write(xml, "NamedObject", params.named_obj);
  pop(xml);
}

multi1d<LatticeFermion> randomVectors(int count, const OrderedSubset& s)
{
  multi1d<LatticeFermion> psi(count);
  for (LatticeFermion& x : psi) {
    // The noise covers only the sites of s. Zeroing first gives the other sites a defined value.
    x = zero;
    gaussian(x, s);
  }
  return psi;
}

// Returns the relative ones.
multi1d<Real> writeResiduals(XMLWriter& xml_out, multi1d<Real> check_norm, const multi1d<Real>& lambda)
{
  write(xml_out, "check_norm", check_norm);
  // check_norm is a copy, so the caller keeps its absolute residuals. A residual of 1e-8 at an
  // eigenvalue of -0.02 becomes 5e-7.
  for (int i = 0; i < check_norm.size(); ++i) check_norm[i] /= fabs(lambda[i]);
  write(xml_out, "check_norm_rel", check_norm);
  return check_norm;
}

// The largest |eigenvalue| of H: it only bounds an interval, so four digits do.
Real highestEigenvalue(const Operator& MdagM, const RitzParams_t& p, XMLWriter& xml_out)
{
  const Real Rsd = 1.0e-4;
  multi1d<LatticeFermion> psi = randomVectors(1, MdagM->subset());
  multi1d<Real> lambda(1);
  int n_cg;
  push(xml_out, "LambdaHighRitz");
  // The lowest eigenvalue of -M^dag M is minus the highest of M^dag M. Rsd serves as both the
  // relative and the absolute tolerance, in place of the tighter or looser ones in p.
  EigSpecRitzCG(lopscl<LatticeFermion, Real>(MdagM, -1), lambda, psi, 1, p.Nrenorm, p.MinKSIter, p.MaxCG, Rsd, Rsd,
                p.RsdZero, p.ProjApsiP, n_cg, xml_out);
  pop(xml_out);

  // Undoes the sign and the square: a result of -6.25 means that the largest |eigenvalue| of H is
  // 2.5.
  const Real lambda_hi = sqrt(fabs(lambda[0]));
  WrenIO::cout << "Got Here\n|| lambda_hi || = " << lambda_hi << " hi_Rsd_r = " << Rsd << std::endl;
  push(xml_out, "Highest");
  write(xml_out, "lambda_hi", lambda_hi);
  pop(xml_out);
  return lambda_hi;
}
} // namespace

void RitzCode4DHw(const Operator& MdagM, const Operator& H, const RitzParams_t& p, XMLWriter& xml_out,
                  EigenInfo& eigenInfo)
{
  // Further vectors would be rounding errors, normalised.
  double dimension = double(Ns * Nc) * MdagM->subset().numSiteTable();
  // numSiteTable counts this node's sites, so the sum over nodes gives the full dimension. With Ns
  // * Nc = 12 and 8 sites in all it is 96, and Neig = 90 with Ndummy = 6 is the most that passes
  // for that Neig.
  Wren::Internal::globalSumArray(&dimension, 1);
  if (double(p.Neig) + p.Ndummy > dimension) abortRun("Neig + Ndummy exceeds the dimension of the operator");

  multi1d<LatticeFermion> psi = randomVectors(p.Neig + p.Ndummy, MdagM->subset());
  multi1d<Real> lambda(psi.size()), check_norm(p.Neig);
  lambda = zero;

  int n_cg, n_KS, n_jacob;
  EigSpecRitzKS(*MdagM, lambda, psi, p.Neig, p.Ndummy, p.Nrenorm, p.MinKSIter, p.MaxKSIter, p.MaxKS, p.GammaFactor,
                p.MaxCG, p.RsdR, p.RsdA, p.RsdZero, p.ProjApsiP, n_cg, n_KS, n_jacob, xml_out);
  write(xml_out, "lambda_Msq", lambda);
  // These residuals belong to M^dag M and must be taken before fixMMev2Mev replaces the
  // eigenvalues by those of H.
  for (int i = 0; i < p.Neig; ++i) check_norm[i] = eigenResidual(*MdagM, lambda[i], psi[i]);
  writeResiduals(xml_out, check_norm, lambda);

  multi1d<bool> valid;
  int n_valid;
  // An eigenvalue of H^2 leaves the sign open: 0.1 and -0.1 both square to 0.01, and a vector
  // found for 0.01 may mix the two modes. This step needs H itself to separate them.
  fixMMev2Mev(*H, lambda, psi, p.Neig, p.RsdR, p.RsdA, p.RsdZero, valid, n_valid, n_jacob);
  push(xml_out, "eigFix");
  write(xml_out, "lambda_Hw", lambda);
  write(xml_out, "n_valid", n_valid);
  write(xml_out, "valid_eig", valid);
  for (int i = 0; i < p.Neig; ++i) {
    // An eigenvalue smaller in size than RsdZero counts as a zero mode, so its vector is tested
    // against H psi = 0.
    check_norm[i] = eigenResidual(*H, toBool(fabs(lambda[i]) < p.RsdZero) ? Real(0) : lambda[i], psi[i]);
    WrenIO::cout << "lambda_lo[" << i << "] = " << lambda[i] << "  check_norm[" << i << "] = " << check_norm[i]
                 << std::endl;
  }
  const multi1d<Real> relative = writeResiduals(xml_out, check_norm, lambda);
  for (int i = 0; i < p.Neig; ++i) WrenIO::cout << "check_norm_rel[" << i << "] = " << relative[i] << std::endl;
  pop(xml_out);

  eigenInfo.largestEigenvalue = highestEigenvalue(MdagM, p, xml_out);
  eigenInfo.eigenvalues.resize(p.Neig);
  eigenInfo.eigenvectors.resize(p.Neig);
  std::copy_n(lambda.begin(), p.Neig, eigenInfo.eigenvalues.begin());
  // Moving avoids a copy of each vector but leaves the first Neig entries of psi without usable
  // contents, so this must stay their last use. The Ndummy extra vectors are dropped, and the
  // flags in valid go to the XML only.
  std::move(psi.begin(), psi.begin() + p.Neig, eigenInfo.eigenvectors.begin());
}

namespace {
class InlineRitz : public InlineMeasurement<InlineRitzParams>
{
public:
  static constexpr MeasurementKind kind{.name = "RITZ_KS_HERM_WILSON",
                                        .group = "RitzEigenHw",
                                        .readError = "InlineRitzParams: Caught Exception reading XML: "};
  using InlineMeasurement::InlineMeasurement;

private:
  void func(unsigned long update_no, XMLWriter& xml_out) override
  {
    const auto& [gauge_id, eigen_id] = params.named_obj;
    XMLBufferWriter gauge_xml, record_xml;
    const GaugeField& u = gaugeField(gauge_id, gauge_xml);

    pushGroup(xml_out, update_no);
    WrenIO::cout << kind.name << ": RitzEigenHw" << std::endl;
    writeHead(xml_out, params, u, gauge_xml, 1);

    write(record_xml, "RecordXML", params);
    // The empty object goes in before the solve so that the modes are written straight into the
    // store, without a second copy of the eigenvectors. storeObject must therefore precede
    // getData.
    storeObject(eigen_id, EigenInfo(), kind.group, record_xml);
    solve(TheNamedObjMap::Instance().getData<EigenInfo>(eigen_id), u, xml_out);
    pop(xml_out);
  }

  void solve(EigenInfo& modes, const GaugeField& u, XMLWriter& xml_out) const
  {
    // The id is still empty here. It is read from the FermAct element below, because the factory
    // selects the action by it.
    GroupXML_t fermact{params.ferm_act, "", "/FermionAction"};
    try {
      std::istringstream text(fermact.xml);
      XMLReader xml(text);
      read(xml, "/FermionAction/FermAct", fermact.id);
    } catch (const std::string& e) {
      abortRun("Error reading fermact: " + e);
    }
    WrenIO::cout << "FermAct = " << fermact.id << std::endl;

    try {
      WrenIO::cout << "Try the various factories" << std::endl;
      const Handle<WilsonTypeFermAct<LatticeFermion>> S_f(createFromGroup<WilsonTypeFermActFactory>(fermact));
      const auto state = createState(*S_f, u, params.stateInfo);
      // Both operators come from the same action and state. RitzCode4DHw relies on MdagM being the
      // square of H when it converts the modes.
      const Operator MdagM(S_f->lMdagM(state)), H(S_f->hermitianLinOp(state));
      StopWatch watch;
      watch.start();
      RitzCode4DHw(MdagM, H, params.ritz_params, xml_out, modes);
      watch.stop();
      WrenIO::cout << "Eigenvalues/-vectors computed: time= " << watch.getTimeInSeconds() << " secs" << std::endl;
    } catch (const std::string& e) {
      WrenIO::cout << kind.name << ": caught exception around quarkprop: " << e << std::endl;
      abortRun("Error: no fermact found: " + e);
    }
  }
};
} // namespace

const std::string InlineRitzEnv::name = InlineRitz::kind.name;
bool InlineRitzEnv::registerAll()
{
  static bool registered = false;
  // The actions are registered here too, since solve creates its action by name through the
  // factory.
  return registerOnce(registered, {WilsonTypeFermActsEnv::registerAll, registerMeasurement<InlineRitz>});
}
} // namespace Kestrel
