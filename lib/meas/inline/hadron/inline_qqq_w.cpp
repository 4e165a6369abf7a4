/*
 * Contracts three stored quark propagators at zero momentum into a block with the spin components
 * left open, and writes it to a file under a header that holds the three records. func loads the
 * headers first, because the first of them supplies the decay axis, the source slice and the
 * boundary entry that barcomp needs. The block then goes through convertBarcomp into a flat list
 * for writeFile.
 */
#include "meas/inline/hadron/inline_qqq_w.h"

#include "io/decay_axis.h"
#include "io/fermact_queries.h"
#include "meas/hadron/barcomp_w.h"
#include "meas/inline/hadron/spin_components.h"

namespace Kestrel {
namespace {
struct InlineQQQParams : SpinComponentsParams
{
  void members(Members& m) { SpinComponentsParams::members(m, "qqq_file"); }
};

class InlineQQQ : public SpinComponents<InlineQQQParams>
{
public:
  static constexpr MeasurementKind kind{
      .name = "QQQ", .group = "qqq", .readError = "InlineQQQParams: Caught Exception reading XML: ", .ownFile = false};
  using SpinComponents::SpinComponents;

private:
  void func(unsigned long update_no, XMLWriter& xml_out) override
  {
    constexpr int quarks = 3;
    begin(update_no, xml_out, ": Generalized propagator generation", 4);
    // The loops and S[0] to S[2] below use three quarks by index, so a list of two or four ids has
    // to stop the run here.
    if (params.prop_ids.size() != quarks) abortRun("Error on input params - expecting 3 buffers");
    write(xml_out, "propIds", params.prop_ids);
    write(xml_out, "barcompFile", params.file);

    QQQBarcomp_t header{.dirac_basis = false};
    for (int i = 0; i < quarks; ++i) {
      WrenIO::cout << kind.name << ": parse id = " << params.prop_ids[i] << std::endl;
      header.forward_props[i] = guard(": error message: ", [&] { return readQuarkHeaders(params.prop_ids[i]); });
      WrenIO::cout << kind.name << ": object successfully parsed" << std::endl;
    }
    write(xml_out, "Propagator_input", header);

    const ForwardProp_t& first = header.forward_props[0];
    const int j_decay = first.prop_source.j_decay, t0 = sliceOnLattice(first.prop_source.t_source, j_decay);
    const int bc = entryAlong(getFermActBoundary(first.forward_prop.fermact), j_decay);
    push(xml_out, "SinkSmearedProp_correlator");
    for (int i = 0; i < quarks; ++i) writeQuarkNorms(xml_out, "elem", params, i, j_decay);
    pop(xml_out);

    const QuarksInBasis S(params);
    multiNd<Complex> block;
    multi1d<Complex> list;
    barcomp(block, S[0], S[1], S[2], SftMom(0, true, j_decay), t0, bc);
    convertBarcomp(list, block, j_decay);
    writeFile("qqq", "QQQ", header, list);
    pop(xml_out);
  }
};
} // namespace

const std::string InlineQQQEnv::name = InlineQQQ::kind.name;
bool InlineQQQEnv::registerAll()
{
  // The flag outlives the call, so registerOnce can tell a repeated call from the first one.
  static bool registered = false;
  return registerOnce(registered, {registerMeasurement<InlineQQQ>});
}
} // namespace Kestrel
