/*
 * Makes sequential sources in which a photon's wave meets the quark line over a window of time
 * slices instead of on a single sink slice. PhotonSeqSource does the common work: it sets the
 * source site, checks the directions, derives the photon's energy, builds the wave and hands it to
 * vertex(). The two kinds differ only in their vertex and banner: one is local, the other joins
 * neighbouring sites through the gauge links. registerAll() offers both to the factory by name.
 */
#include "meas/seqsource/photon_seqsrc_w.h"

#include "meas/seqsource/hadron_seqsource.h"
#include "meas/seqsource/source_and_sink.h"
#include "registration.h"
#include "util/gauge/neighbors.h"

#include <cmath>

namespace Kestrel::PhotonRhoSeqSourceEnv {
namespace {
struct Params : HadronSink
{
  int pol_dir = -1;
  int t_sink_start = -1, t_sink_end = -1; // both belong to the window
  double Q_sq = 0, c_sq = 1, xi = 1;

  // This does not call HadronSink::members(): the window takes the place of the slice, so t_sink
  // is echoed and not checked. Code here must therefore stay away from sinkSlice() and project(),
  // which index by t_sink.
  void members(Members& m)
  {
    m.version(1, "Params: parameter version ");
    m.required("Q_sq", Q_sq);
    m.required("c_sq", c_sq);
    m.required("xi", xi);
    m.required("pol_dir", pol_dir);
    m.required("j_decay", j_decay);
    m.required("t_sink_start", t_sink_start);
    m.required("t_sink_end", t_sink_end);
    m.echo("t_sink", t_sink);
    m.required("sink_mom", sink_mom);
    checkedSinkMom(sink_mom);
  }
};

class PhotonSeqSource : public MesonSeqSourceBase
{
public:
  LatticePropagator operator()(const GaugeField& u, const ForwardHeaders& forward_headers,
                               const multi1d<LatticePropagator>& forward_props) final
  {
    WrenIO::cout << banner << std::endl;
    setTSrce(forward_headers);
    const LatticePropagator& F = check1Args("operator()", forward_props);
    // Both directions are checked before they are used as indices: momentum() counts components
    // around j_decay, and the vertices shift along pol_dir and form 1 << pol_dir.
    checkDirection("j_decay", params.j_decay);
    checkDirection("pol_dir", params.pol_dir);

    const double omega = energy();
    WrenIO::cout << "operator(): omega= " << omega << std::endl;
    // If Q_sq exceeds c_sq p^2 / xi^2 the square root is NaN, and xi = 0 divides by zero. Both end
    // here, before the energy enters an exponential.
    if (!std::isfinite(omega)) abortRun("operator(): the photon's energy sqrt(c_sq p^2 / xi^2 - Q_sq) is not finite");

    const LatticeInteger t = Layout::latticeCoordinate(params.j_decay);
    // The exponent uses the coordinate t itself, not the distance from the source, whereas
    // phases() measures from the source site. Both ends of the window are included.
    const LatticeComplex wave = where(t >= params.t_sink_start && t <= params.t_sink_end,
                                      phases() * exp(Real(omega) * LatticeReal(t)), Complex(zero));
    // A single infinite or NaN site spoils the sum, so one test covers the whole lattice.
    if (!std::isfinite(toDouble(norm2(wave)))) abortRun("operator(): the photon's wave exp(omega t) overflows");
    return vertex(u, F, wave, omega);
  }

  Complex twoPtSink(const GaugeField&, const ForwardHeaders&, const multi1d<LatticePropagator>&, int) final
  {
    abortRun("twoPtSink: not implemented");
  }

protected:
  PhotonSeqSource(const Params& params, const char* banner) : MesonSeqSourceBase(params), params(params), banner(banner)
  {
  }

  // Along a direction of space.
  double momentum(int mu) const
  {
    // sink_mom has no entry for j_decay, so directions above it move down by one: with j_decay =
    // 1, mu = 0, 2, 3 read entries 0, 1, 2. A component 2 on an extent of 16 gives 2 * 2 pi / 16 =
    // 0.785. mu must not be j_decay, which would read a neighbour's component.
    return params.sink_mom[mu < params.j_decay ? mu : mu - 1] * twopi / Layout::lattSize()[mu];
  }

  const Params params;

private:
  virtual LatticePropagator vertex(const GaugeField& u, const LatticePropagator& F, const LatticeComplex& wave,
                                   double omega) const = 0;

  static void checkDirection(const std::string& name, int mu)
  {
    if (mu < 0 || mu >= Nd) abortRun("operator(): " + name + " out of bounds: " + name + " = " + std::to_string(mu));
  }

  double energy() const
  {
    double p2 = 0;
    for (int mu = 0; mu < Nd; ++mu)
      if (mu != params.j_decay) p2 += momentum(mu) * momentum(mu);
    // With p2 = 1, c_sq = 1, xi = 2 and Q_sq = 0.09 this is sqrt(0.25 - 0.09) = 0.4.
    return std::sqrt(params.c_sq / (params.xi * params.xi) * p2 - params.Q_sq);
  }

  const char* banner;
};

class PhotonRhoSeqSource : public PhotonSeqSource
{
public:
  explicit PhotonRhoSeqSource(const Params& params) : PhotonSeqSource(params, "Photon sequential source ") {}

private:
  // gamma_5 (F^+ gamma_5 gamma_mu)^+ gamma_5 = -gamma_mu F gamma_5
  LatticePropagator vertex(const GaugeField&, const LatticePropagator& F, const LatticeComplex& wave,
                           double) const override
  {
    return -wave * (Gamma(1 << params.pol_dir) * F * Gamma(15));
  }
};

class PointSplitPhotonRhoSeqSource : public PhotonSeqSource
{
public:
  explicit PointSplitPhotonRhoSeqSource(const Params& params)
      : PhotonSeqSource(params, "Point split photon sequential source ")
  {
  }

private:
  // (P- ahead - P+ behind) gamma_5 with P+- = (1 +- gamma_mu) / 2. Each link has the wave of the site where it starts.
  LatticePropagator vertex(const GaugeField& u, const LatticePropagator& F, const LatticeComplex& wave,
                           double omega) const override
  {
    const int mu = params.pol_dir;
    // Turns the wave at x into the wave at x - mu, where the backward link starts: exp(omega (t -
    // 1)) = exp(omega t) exp(-omega) along time, and a factor exp(-i p) along space. The window is
    // still decided by the slice of x.
    const Complex stepBack = mu == params.j_decay ? Complex(std::exp(-omega))
                                                  : cmplx(Real(std::cos(momentum(mu))), Real(-std::sin(momentum(mu))));
    const LatticePropagator ahead = wave * u[mu] * neighbor(F, FORWARD, mu);
    // The link and F are multiplied before the shift because both belong to the site x - mu.
    const LatticePropagator behind = stepBack * wave * neighbor(adj(u[mu]) * F, BACKWARD, mu);
    // This is P- ahead - P+ behind with the terms regrouped, so that gamma_mu is applied once to
    // the sum and not to each part.
    return 0.5 * (ahead - behind - Gamma(1 << mu) * (ahead + behind)) * Gamma(15);
  }
};

template <class Source> HadronSeqSource<LatticePropagator>* create(XMLReader& xml, const std::string& path)
{
  return new Source(paramsAt<Params>(xml, path));
}

// The table is a template argument of registerSeqSources(), so it needs static storage and
// constant entries. The names are the keys that the input has to match.
constexpr struct
{
  const char* name;
  HadronSeqSource<LatticePropagator>* (*create)(XMLReader&, const std::string&);
} kinds[] = {
    {"PION-PHOTON", create<PhotonRhoSeqSource>},
    {"PION-POINT_SPLIT_PHOTON", create<PointSplitPhotonRhoSeqSource>},
};
} // namespace

bool registerAll()
{
  static bool registered = false;
  return registerOnce(registered, {registerSeqSources<kinds>});
}
} // namespace Kestrel::PhotonRhoSeqSourceEnv
