/*
 * Runs the PCAC measurement of the Schroedinger functional on a stored gauge field. The parameters
 * name the field, the fermion action with its solver settings, and the slices and factors to
 * compute. func writes the head of the output and then calls measure under guard; measure builds
 * the action, the state and the solver in turn and passes the last two to SFpcac, which gets the
 * same XML writer for its results.
 */
#include "meas/inline/schrfun/inline_sfpcac_w.h"

#include "actions/ferm/fermacts/fermacts_aggregate.h"
#include "fermact.h"
#include "io/decay_axis.h"
#include "io/qprop_io.h"
#include "meas/inline/output_head.h"
#include "meas/schrfun/sfpcac_w.h"

namespace Kestrel {
namespace {
struct SFpcac_t
{
  int decay_dir;
  bool ZVfactP, ZAfactP; // what to compute besides f_P and f_A
  int x0, y0;            // Z_A: the later and the earlier slice of the insertions

  void members(Members& m)
  {
    m.required("decay_dir", decay_dir);
    m.required("ZVfactP", ZVfactP);
    m.required("ZAfactP", ZAfactP);
    m.required("x0", x0);
    m.required("y0", y0);
    checkDirection("decay_dir", decay_dir);
  }
};

struct InlineSFpcacParams : InlineParams
{
  KestrelProp_t param;
  SFpcac_t sfpcac;
  std::string gauge_id;

  void members(Members& m)
  {
    m.required("Param", param);
    m.required("SFpcac", sfpcac);
    m.group("NamedObject", [&] { m.required("gauge_id", gauge_id); });
  }
};

class InlineSFpcac : public InlineMeasurement<InlineSFpcacParams>
{
public:
  static constexpr MeasurementKind kind{.name = "SCHROEDINGER_FUNCTIONAL_PCAC",
                                        .group = "propagator", // only where it points to an "xml_file"
                                        .readError = "InlineSFpcacParams: Caught Exception reading XML: "};
  using InlineMeasurement::InlineMeasurement;

private:
  void func(unsigned long update_no, XMLWriter& xml_out) override
  {
    XMLBufferWriter gauge_xml;
    // gauge_xml goes in empty and comes back with the field's XML, which writeHead writes as
    // Config_info.
    const GaugeField& u = gaugeField(params.gauge_id, gauge_xml);

    push(xml_out, "SFpcac");
    write(xml_out, "update_no", update_no);
    WrenIO::cout << kind.name << ": Schroedinger functional calculation" << std::endl;
    // The head is written outside the guard, so it stands in the output before an action is tried.
    writeHead(xml_out, params, u, gauge_xml, 1);

    WrenIO::cout << "FermAct = " << params.param.fermact.id << std::endl;
    guard(": caught exception with fermion action: ", [&] { measure(xml_out, u); });
    pop(xml_out);
  }

  void measure(XMLWriter& xml_out, const GaugeField& u) const
  {
    WrenIO::cout << "Try the various factories" << std::endl;
    const Handle<WilsonTypeFermAct<LatticeFermion>> action(
        createFromGroup<WilsonTypeFermActFactory>(params.param.fermact));
    // The solver needs both the action and the state made from u, so the order of these steps is
    // fixed.
    const Handle<FermState<LatticeFermion>> state(action->createState(u));
    WrenIO::cout << "Suitable factory found: do the measurements" << std::endl;
    const Handle<SystemSolver<LatticeFermion>> qprop(action->qprop(state, params.param.invParam));

    // The names bind by position, so they must follow the order of the fields in SFpcac_t; x0 and
    // y0 are both int, and a swap would still compile.
    const auto& [decay_dir, ZVfactP, ZAfactP, x0, y0] = params.sfpcac;
    StopWatch watch;
    watch.start();
    SFpcac(qprop, state, SftMom(0, true, decay_dir), ZVfactP, ZAfactP, x0, y0, xml_out, "sfpcac");
    watch.stop();
    WrenIO::cout << "SFpcac computed: time= " << watch.getTimeInSeconds() << " secs" << std::endl;
  }
};
} // namespace

const std::string InlineSFpcacEnv::name = InlineSFpcac::kind.name;
bool InlineSFpcacEnv::registerAll()
{
  static bool registered = false;
  // The actions are listed first, because measure makes its action through
  // WilsonTypeFermActFactory.
  return registerOnce(registered, {WilsonTypeFermActsEnv::registerAll, registerMeasurement<InlineSFpcac>});
}
} // namespace Kestrel
