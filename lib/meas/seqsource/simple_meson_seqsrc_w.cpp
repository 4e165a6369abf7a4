/*
 * Makes sequential sources of mesons whose sink is a single gamma matrix. mesA0XSeqSrc() applies
 * that matrix, a sign and the momentum phase to the one forward propagator on the sink's slice;
 * the pion kind then multiplies by the gamma_5 of its source. twoPtSink() closes two full
 * propagators with the same sink matrix, and sourceGamma() lets the pion kind change the matrix at
 * the source to match.
 */
#include "meas/seqsource/simple_meson_seqsrc_w.h"

#include "meas/seqsource/hadron_seqsource.h"
#include "registration.h"

namespace Kestrel::SimpleMesonSeqSourceEnv {
namespace {
using Params = SimpleSeqSourceParams;

class SimpleMesonSeqSource : public MesonSeqSourceBase
{
public:
  SimpleMesonSeqSource(const Params& params, int gamma_sink) : MesonSeqSourceBase(params), gamma_sink(gamma_sink) {}

  LatticePropagator operator()(const GaugeField&, const ForwardHeaders& forward_headers,
                               const multi1d<LatticePropagator>& forward_props) override
  {
    announce();
    return mesA0XSeqSrc(forward_headers, forward_props);
  }

  // The propagators are the solved quark and the spectator.
  Complex twoPtSink(const GaugeField&, const ForwardHeaders& forward_headers,
                    const multi1d<LatticePropagator>& forward_props, int gamma_insertion) override
  {
    setTSrce(forward_headers);
    if (forward_props.size() != 2) abortRun("twoPtSink: expect 2 props");
    // The spectator, entry 1, is the antiquark line, and the solved quark, entry 0, runs from
    // source to sink. Swapping them would change which one is daggered.
    return momentumProject(mesonTrace(forward_props[1], gamma_sink, forward_props[0], sourceGamma(gamma_insertion)));
  }

protected:
  LatticePropagator mesA0XSeqSrc(const ForwardHeaders& forward_headers, const multi1d<LatticePropagator>& forward_props)
  {
    // phases() below measures from this site, so it has to be set first.
    setTSrce(forward_headers);
    const LatticePropagator& F = check1Args("operator()", forward_props);
    announce();
    // tieBack() takes the adjoint of the solution, which turns the conjugated phase back into
    // phases(). The sign comes from moving the daggered sink matrix between two gamma_5: it is -1
    // for gamma_sink = 1 and +1 for 15.
    const LatticeComplex weight = Real(sign_g5adjGfg5(gamma_sink)) * conj(phases());
    return project(weight * (Gamma(gamma_sink) * F));
  }

private:
  virtual int sourceGamma(int gamma_insertion) const { return gamma_insertion; }
  void announce() const { WrenIO::cout << "Simple meson sequential source: gamma_sink = " << gamma_sink << std::endl; }

  int gamma_sink;
};

// With the gamma_5 of the pion's source too.
class PionPionSeqSource : public SimpleMesonSeqSource
{
public:
  explicit PionPionSeqSource(const Params& params) : SimpleMesonSeqSource(params, 15) {}

  LatticePropagator operator()(const GaugeField&, const ForwardHeaders& forward_headers,
                               const multi1d<LatticePropagator>& forward_props) override
  {
    WrenIO::cout << "Pion-Pion meson sequential source" << std::endl;
    // The matrix stands on the right because that is the source end of the propagator.
    return project(mesA0XSeqSrc(forward_headers, forward_props) * Gamma(15));
  }

private:
  int sourceGamma(int gamma_insertion) const override
  {
    WrenIO::cout << "twoPtSink: gamma_i=" << (gamma_insertion ^ 15) << std::endl;
    // Up to a sign, Gamma(n) times gamma_5 is the matrix with all four bits of n flipped: 1
    // becomes 14, and 15 becomes 0, the unit matrix.
    return gamma_insertion ^ 15;
  }
};

struct Kind
{
  const char* name;
  int gamma_sink;
  bool fromPion = false;

  MesonSeqSourceBase* create(XMLReader& xml, const std::string& path) const
  {
    const auto params = paramsAt<Params>(xml, path);
    // The pion kind fixes its sink matrix at 15 itself, so a row's gamma_sink has no effect when
    // fromPion is set.
    return fromPion ? new PionPionSeqSource(params) : new SimpleMesonSeqSource(params, gamma_sink);
  }
};

// The number is the bit pattern of the sink matrix, and the a0 rows cover 0 to 15 once each. The
// last two rows are two names for the same source.
constexpr Kind kinds[] = {
    {"a0-a0", 0},
    {"a0-rho_x_1", 1},
    {"a0-rho_y_1", 2},
    {"a0-b1_z", 3},
    {"a0-rho_z_1", 4},
    {"a0-b1_y", 5},
    {"a0-b1_x", 6},
    {"a0-pion_2", 7},
    {"a0-a0_2", 8},
    {"a0-rho_x_2", 9},
    {"a0-rho_y_2", 10},
    {"a0-a1_z", 11},
    {"a0-rho_z_2", 12},
    {"a0-a1_y", 13},
    {"a0-a1_x", 14},
    {"a0-pion_1", 15},
    {"pion_1-pion_1", 15, true},
    {"pion", 15, true},
};
} // namespace

bool registerAll()
{
  static bool registered = false;
  return registerOnce(registered, {registerSeqSources<kinds>});
}
} // namespace Kestrel::SimpleMesonSeqSourceEnv
