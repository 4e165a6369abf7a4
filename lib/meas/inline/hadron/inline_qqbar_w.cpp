/*
 * Combines two stored propagators into their spin components at zero momentum and writes the
 * result to a file together with the headers of both. The geometry comes from the first quark's
 * source, so the headers are read before the norms and the phases are made. The base class
 * supplies the opening steps and the writing of the file.
 */
#include "meas/inline/hadron/inline_qqbar_w.h"

#include "io/decay_axis.h"
#include "meas/hadron/mescomp_w.h"
#include "meas/inline/hadron/spin_components.h"

namespace Kestrel {
namespace {
struct InlineQQbarParams : SpinComponentsParams
{
  void members(Members& m) { SpinComponentsParams::members(m, "qqbar_file"); }
};

class InlineQQbar : public SpinComponents<InlineQQbarParams>
{
public:
  static constexpr MeasurementKind kind{.name = "QQBAR",
                                        .group = "qqbar",
                                        .readError = "InlineQQbarParams: Caught Exception reading XML: ",
                                        .ownFile = false};
  using SpinComponents::SpinComponents;

private:
  void func(unsigned long update_no, XMLWriter& xml_out) override
  {
    constexpr int quarks = 2;
    begin(update_no, xml_out, ": generalized propagator generation", 1);
    // Has to come before the loops below, which index prop_ids with 0 and 1.
    if (params.prop_ids.size() != quarks) fail(": Error on input params - expecting 2 filenames");
    write(xml_out, "propIds", params.prop_ids);
    write(xml_out, "mescompFile", params.file);

    QQbarMescomp_t header{.dirac_basis = false};
    for (int i = 0; i < quarks; ++i)
      header.forward_props[i] = guard(": map call failed: ", [&] { return readQuarkHeaders(params.prop_ids[i]); });
    write(xml_out, "Propagator_input", header);

    // The source of the first quark sets the direction and the origin for both.
    const PropSourceConst_t& source = header.forward_props[0].prop_source;
    const int j_decay = source.j_decay, t0 = sliceOnLattice(source.t_source, j_decay);
    for (int i = 0; i < quarks; ++i) writeQuarkNorms(xml_out, "SinkSmearedProp_correlator", params, i, j_decay);

    // Indexed like prop_ids, so S[0] belongs to the first header and S[1] to the second.
    const QuarksInBasis S(params);
    multiNd<Complex> block;
    multi1d<Complex> list;
    // The first argument of SftMom is the largest squared momentum, and 0 leaves just the zero
    // momentum.
    mescomp(block, S[0], S[1], SftMom(0, true, j_decay), t0);
    // The file takes a flat list, so the block with its many indices is unrolled first.
    convertMescomp(list, block, j_decay);
    writeFile("qqbar", "QQbar", header, list);
    pop(xml_out);
  }
};
} // namespace

const std::string InlineQQbarEnv::name = InlineQQbar::kind.name;
bool InlineQQbarEnv::registerAll()
{
  static bool registered = false;
  return registerOnce(registered, {registerMeasurement<InlineQQbar>});
}
} // namespace Kestrel
