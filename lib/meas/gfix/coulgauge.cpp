/*
 * Starts from g = 1 and sweeps over a GaugeRelaxation until the weighted mean trace settles or the
 * sweeps run out. The relaxation works on its own copies of g and the links, so u stays as it was
 * until the end, when the finished g is applied to the links in all directions.
 */
#include "meas/gfix/coulgauge.h"

#include "meas/gfix/grelax.h"

namespace Kestrel {
namespace {
// The mean of Re tr u / 3 over the fixed directions, over the space-like ones among them, and over tDir().
struct Functional
{
  Functional(const LinkTraces& traces, int j_decay)
  {
    // For Nd = 4, j_decay = tDir() gives n_t = 0 and n_s = 3, and j_decay = -1 gives n_t = 1 and
    // n_s = 3.
    const int fixed = j_decay >= 0 && j_decay < Nd ? Nd - 1 : Nd, n_t = j_decay != tDir(), n_s = fixed - n_t;
    const double xi_sq = toDouble(xi_0() * xi_0()), unit = double(Nc) * Layout::vol();
    // Divided by the sum of the weights, so unit links give 1 whatever the anisotropy.
    tgf = (xi_sq * traces.t + traces.s) / (unit * (n_s + xi_sq * n_t));
    tgf_s = traces.s / (unit * n_s);
    tgf_t = traces.t / unit;
  }
  double tgf, tgf_s, tgf_t;
};
} // namespace

void coulGauge(GaugeField& u, LatticeColorMatrix& g, int& n_gf, int j_decay, const Real& GFAccu, int GFMax, bool OrDo,
               const Real& OrPara)
{
  g = 1;
  GaugeRelaxation relaxation(g, u, j_decay, OrDo, OrPara);
  Functional f(relaxation.traces(), j_decay);

  n_gf = 0;
  for (double change = 1; change > toDouble(GFAccu) && n_gf < GFMax;) {
    const double tgfold = f.tgf;
    f = Functional(relaxation.sweep(), j_decay);
    WrenIO::cout << "COULGAUGE: iter= " << ++n_gf << "  tgfold= " << tgfold << "  tgfnew= " << f.tgf
                 << "  tgf_s= " << f.tgf_s << "  tgf_t= " << f.tgf_t << std::endl;
    change = std::abs((f.tgf - tgfold) / f.tgf);
  }
  WrenIO::cout << "COULGAUGE: end: iter= " << n_gf << "  tgfold= " << f.tgf << "  tgf_s= " << f.tgf_s
               << "  tgf_t= " << f.tgf_t << std::endl;

  g = relaxation.transformation();
  for (int mu = 0; mu < Nd; ++mu) u[mu] = g * u[mu] * adj(shift(g, FORWARD, mu));
}

void coulGauge(GaugeField& u, int& n_gf, int j_decay, const Real& GFAccu, int GFMax, bool OrDo, const Real& OrPara)
{
  LatticeColorMatrix g;
  coulGauge(u, g, n_gf, j_decay, GFAccu, GFMax, OrDo, OrPara);
}
} // namespace Kestrel
