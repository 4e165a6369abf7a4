#include "actions/gauge/gaugebcs/schr_gaugebc.h"

namespace Kestrel {
void SchrGaugeBCParams::members(Members& m)
{
  m.required("SchrPhiMult", SchrPhiMult);
  m.required("decay_dir", decay_dir);
  m.required("loop_extent", loop_extent);
  if (m.reading() && (decay_dir < 0 || decay_dir >= Nd))
    abortRun("Schroedinger functional: decay_dir should be between 0 and " + std::to_string(Nd - 1) + " but is " +
             std::to_string(decay_dir));
}

multi1d<LatticeBoolean> schrLinkMask(const SchrGaugeBCParams& param)
{
  if (param.loop_extent != 1 && param.loop_extent != 2)
    abortRun("SchrSFGaugeBC: unsupported igluetmp = " + std::to_string(param.loop_extent));
  const LatticeInteger x = Layout::latticeCoordinate(param.decay_dir);
  const int L = Layout::lattSize()[param.decay_dir];

  // Links along the decay direction lead from a slice to the next one: of the upper end's they belong to one slice
  // less.
  LatticeBoolean along = x == L - 1;
  LatticeBoolean across = x == 0 || x == L - 1;
  if (param.loop_extent == 2) {
    along |= x == 0 || x == L - 2;
    across |= x == 1 || x == L - 2;
  }

  multi1d<LatticeBoolean> mask(Nd);
  for (int mu = 0; mu < Nd; ++mu) mask[mu] = mu == param.decay_dir ? along : across;
  return mask;
}

namespace {
// The links at the ends take the classical field: unit matrices along the decay direction; across it, in direction mu
// and x from the lower end,
//   diag_k exp(i (x upper_k + (T - x) lower_k) / (T L_mu)).
FixedLinks initBnd(const SchrGaugeBCParams& param, const SchrSFGaugeBC::Phases_t& phases)
{
  const multi1d<LatticeBoolean> mask = schrLinkMask(param);
  const auto& L = Layout::lattSize();
  const int t = param.decay_dir;
  const int T = L[t] - param.loop_extent; // from one end to the other
  if (T <= 0)
    abortRun("Schroedinger functional: no room between the two ends of direction " + std::to_string(t) +
             " with extent " + std::to_string(L[t]));

  GaugeField field(Nd);
  for (int mu = 0; mu < Nd; ++mu) {
    if (mu == t)
      field[mu] = 1;
    else
      field[mu] = diagonalPhases(t, [&](int x) {
        std::array<double, Nc> angle;
        for (int k = 0; k < Nc; ++k) angle[k] = (x * phases.upper[k] + (T - x) * phases.lower[k]) / (double(T) * L[mu]);
        return angle;
      });
  }
  return {mask, field};
}
} // namespace

SchrSFGaugeBC::SchrSFGaugeBC(const SchrGaugeBCParams& param, const Phases_t& phases)
    : SchrGaugeBC(param, initBnd(param, phases)), phases(phases)
{
}
} // namespace Kestrel
