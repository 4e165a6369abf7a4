/*
 * Builds meson operators from two lines of diluted noise, contracting the noise of one line with
 * the solutions of the other. measure checks that the seeds differ and collects the source slices
 * of the dilutions through sourceSlices before any operator is built. For a given side it then
 * picks the lines and the smearing, smears the quark fields, contracts them into op.insertions and
 * returns op to writeOperators.
 */
#include "meas/inline/hadron/inline_stoch_meson_w.h"

#include "handle.h"
#include "meas/ends/quark_source_sink.h"
#include "meas/inline/hadron/stochastic_frame.h"
#include "meas/sinks/sink_smearing_aggregate.h"
#include "meas/sources/source_smearing_aggregate.h"
#include "meas/stochastic/meson_operator_w.h"

namespace Kestrel {
namespace {
struct InlineStochMesonParams : StochasticParams
{
  int mom2_max = 0;
  PropSourceSmear_t source_smearing;
  PropSinkSmear_t sink_smearing;

  void members(Members& m)
  {
    m.group("Param", [&] {
      m.version(1);
      m.required("mom2_max", mom2_max);
    });
    m.required("SourceSmearing", source_smearing);
    m.required("SinkSmearing", sink_smearing);
    namedObject(m);
  }
};

class InlineStochMeson : public StochasticMeasurement<InlineStochMesonParams>
{
public:
  static constexpr MeasurementKind kind{.name = "STOCH_MESON",
                                        .group = "stoch_meson",
                                        .readError = "InlineStochMesonParams: Caught Exception reading XML: "};
  using StochasticMeasurement::StochasticMeasurement;

private:
  const char* title() const override { return "Stochastic Meson Operator"; }

  // Returns one slice for each dilution of line j, in dilution order, so that entry k belongs to
  // field k in the contraction. A header with another decay axis or a slice off the lattice ends
  // in fail, with the solution file named in the message.
  std::vector<int> sourceSlices(const StochasticRun& run, int j, int slices) const
  {
    std::vector<int> t_source;
    for (int k = 0; k < run.line(j).dilutions.size(); ++k) {
      const PropSourceConst_t& header = run.line(j).dilutions[k].source_header;
      const std::string& file = params.prop.op[j].soln_files[k];
      if (header.j_decay != run.j_decay()) // the contraction would drop most of that noise
        fail(": " + file + " has j_decay " + std::to_string(header.j_decay) + ", the first dilution " +
             std::to_string(run.j_decay()));
      // With 32 slices, 31 passes and 32 or -1 fails.
      if (header.t_source < 0 || header.t_source >= slices)
        fail(": t_source " + std::to_string(header.t_source) + " of " + file + " lies outside the lattice");
      t_source.push_back(header.t_source);
    }
    return t_source;
  }

  void measure(const GaugeField& u, const XMLBufferWriter& gauge_xml, XMLWriter& xml_out) const override
  {
    StochasticRun run(params.prop, 2, xml_out);
    const SftMom phases(params.mom2_max, false, run.j_decay());
    // Equal seeds would mean the same noise in both lines, while the method relies on independent
    // noise.
    if (toBool(run.line(0).seed == run.line(1).seed)) abortRun("meson op seeds are the same");
    const std::array t_source{sourceSlices(run, 0, phases.numSlices()), sourceSlices(run, 1, phases.numSlices())};

    XMLBufferWriter file_xml;
    push(file_xml, "meson_operator");
    write(file_xml, "Config_info", gauge_xml);
    pop(file_xml);

    run.writeOperators(file_xml, "MesonOperator", [&](OperatorSide side) {
      const int left = side.source ? 1 : 0, right = 1 - left; // the lines of the noise and of the solutions
      const GroupXML_t& group = side.source ? params.source_smearing.source : params.sink_smearing.sink;
      // The same smearing is recorded for both quarks, as contract applies one smear object to eta
      // and psi.
      MesonOperator_t op{
          group.xml, group.xml, params.mom2_max, run.j_decay(), run.line(left).seed, run.line(right).seed, {}};

      const auto contract = [&] {
        WrenIO::cout << (side.source ? "Source = " : "Sink = ") << group.id << std::endl;
        using T = LatticeFermion;
        const Handle<QuarkSourceSink<T>> smear(createFromGroup<QuarkSourceSinkFactory<T>>(group, u));
        push(xml_out, "Operator" + side.letter());
        auto eta = run.take(left, StochasticRun::sources), psi = run.take(right, StochasticRun::solutions);
        for (T& quark : eta) (*smear)(quark);
        for (T& quark : psi) (*smear)(quark);
        WrenIO::cout << side.word() << " smearings done" << std::endl;
        op.insertions = mesonInsertions(eta, t_source[left], psi, phases);
        pop(xml_out);
      };
      side.source ? whileCreating("source smearing", contract) : contract();
      return op;
    });
  }
};
} // namespace

const std::string InlineStochMesonEnv::name = InlineStochMeson::kind.name;
bool InlineStochMesonEnv::registerAll()
{
  static bool registered = false;
  return registerOnce(registered, {QuarkSourceSmearingEnv::registerAll, QuarkSinkSmearingEnv::registerAll,
                                   registerMeasurement<InlineStochMeson>});
}
} // namespace Kestrel
