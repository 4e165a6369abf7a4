/*
 * Builds baryon operators from three lines of diluted noise and writes them by side, source or
 * sink. measure loads the lines through StochasticRun, creates the operator named in the input,
 * and requires three different seeds. writeOperators then gets a lambda that projects the noise
 * fields for the source side, or the solutions for the sink side, over the six quark orderings.
 */
#include "meas/inline/hadron/inline_stoch_baryon_w.h"

#include "handle.h"
#include "meas/inline/hadron/stochastic_frame.h"
#include "meas/stochastic/baryon_operator.h"
#include "meas/stochastic/baryon_operator_aggregate_w.h"

namespace Kestrel {
namespace {
struct InlineStochBaryonParams : StochasticParams
{
  struct Param_t
  {
    int mom2_max = 0;
    std::string baryon_operator, baryon_operator_type; // its group as XML, and its kind
  } param;

  void members(Members& m)
  {
    m.required("Param", param);
    namedObject(m);
  }
};

void read(XMLReader& xml, const std::string& path, InlineStochBaryonParams::Param_t& param)
{
  XMLReader group(xml, path);
  Members(group).version(2);
  read(group, "mom2_max", param.mom2_max);
  // The whole group is kept as text, because the operator is created later in measure, when this
  // reader is gone; the factory gets the text and its type.
  XMLReader op(group, "BaryonOperator");
  std::ostringstream text;
  op.print(text);
  param.baryon_operator = text.str();
  read(op, "BaryonOperatorType", param.baryon_operator_type);
}

void write(XMLWriter& xml, const std::string& path, const InlineStochBaryonParams::Param_t& param)
{
  push(xml, path);
  // Has to match the version that read asks for. The operator's own XML is not written here.
  write(xml, "version", 2);
  write(xml, "mom2_max", param.mom2_max);
  pop(xml);
}

multi1d<multi1d<int>> sixOrderings()
{
  // The row number becomes the index in perms, so ordering 3 is the row 1, 2, 0; moving rows would
  // renumber the orderings in the operators.
  constexpr int table[6][3] = {{0, 1, 2}, {0, 2, 1}, {1, 0, 2}, {1, 2, 0}, {2, 1, 0}, {2, 0, 1}};
  multi1d<multi1d<int>> perms(6);
  for (int o = 0; o < 6; ++o) {
    perms[o].resize(3);
    std::ranges::copy(table[o], perms[o].begin());
  }
  return perms;
}

class InlineStochBaryon : public StochasticMeasurement<InlineStochBaryonParams>
{
public:
  static constexpr MeasurementKind kind{.name = "STOCH_BARYON",
                                        .group = "stoch_baryon",
                                        .readError = "InlineStochBaryonParams: Caught Exception reading XML: "};
  using StochasticMeasurement::StochasticMeasurement;

private:
  const char* title() const override { return "Stochastic Baryon Operator"; }

  void measure(const GaugeField& u, const XMLBufferWriter& gauge_xml, XMLWriter& xml_out) const override
  {
    const auto& param = params.param;
    StochasticRun run(params.prop, 3, xml_out);
    const SftMom phases(param.mom2_max, false, run.j_decay());
    const Handle<BaryonOperator<LatticeFermion>> baryon(createFromGroup<BaryonOperatorFactory>(
        {param.baryon_operator, param.baryon_operator_type, "/BaryonOperator"}, u));

    const Seed &l = run.line(0).seed, &m = run.line(1).seed, &r = run.line(2).seed;
    // Lines with the same seed would carry the same noise, and products of them would not average
    // out as independent noise does.
    if (toBool(l == m) || toBool(l == r) || toBool(m == r)) abortRun("baryon op seeds are the same");

    XMLBufferWriter file_xml;
    push(file_xml, "baryon_operator");
    file_xml << param.baryon_operator;
    write(file_xml, "Config_info", gauge_xml);
    pop(file_xml);

    run.writeOperators(file_xml, "BaryonOperator", [&](OperatorSide side) {
      // The last member, orderings, starts empty and is filled by project below; perms is set
      // first because project takes it as input.
      BaryonOperator_t op{sixOrderings(), l, m, r, param.mom2_max, run.j_decay(), {}};
      const auto fields = side.source ? StochasticRun::sources : StochasticRun::solutions;
      const auto announce = [&](int o) {
        WrenIO::cout << "Operator " << side.letter() << ": ordering = " << o << std::endl;
      };
      push(xml_out, "Operator" + side.letter());
      whileCreating(side.word() + " operator", [&] {
        op.orderings = baryon->project({run.take(0, fields), run.take(1, fields), run.take(2, fields)}, op.perms,
                                       side.source ? MINUS : PLUS, phases, announce);
      });
      pop(xml_out);
      return op;
    });
  }
};
} // namespace

const std::string InlineStochBaryonEnv::name = InlineStochBaryon::kind.name;
bool InlineStochBaryonEnv::registerAll()
{
  static bool registered = false;
  return registerOnce(registered, {BaryonOperatorEnv::registerAll, registerMeasurement<InlineStochBaryon>});
}
} // namespace Kestrel
