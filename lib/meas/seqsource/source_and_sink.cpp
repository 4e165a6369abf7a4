/*
 * Checks the source site, sink momentum, time slice and gamma index before they are used as
 * indices. The helpers compare with a bound and throw a message that names the quantity; the
 * public functions supply the bounds and return the checked value, so a call can stand inside an
 * expression.
 */
#include "meas/seqsource/source_and_sink.h"

#include "io/decay_axis.h"

namespace Kestrel {
namespace {
// extent itself is refused: an extent of 16 allows 0 to 15.
int checkedIndex(const std::string& name, int value, int extent)
{
  if (value < 0 || value >= extent)
    throw name + " should be from 0 to " + std::to_string(extent - 1) + " but is " + std::to_string(value);
  return value;
}

void checkLength(const std::string& name, const multi1d<int>& list, int length)
{
  if (list.size() != length)
    throw name + " should have " + std::to_string(length) + " entries but has " + std::to_string(list.size());
}
} // namespace

multi1d<int> checkedTSrce(const PropSourceConst_t& source)
{
  multi1d<int> t_srce = source.getTSrce();
  // The length comes first, since the loop reads Nd entries.
  checkLength("t_srce", t_srce, Nd);
  for (int mu = 0; mu < Nd; ++mu) checkedSlice("t_srce[" + std::to_string(mu) + "]", t_srce[mu], mu);
  return t_srce;
}

const multi1d<int>& checkedSinkMom(const multi1d<int>& sink_mom)
{
  checkLength("sink_mom", sink_mom, Nd - 1);
  // The cast comes before abs() because the most negative int has no positive counterpart in int.
  for (const int p : sink_mom) // to which the momenta of a transform are added
    if (std::abs(double(p)) > 1 << 30) throw "sink_mom has the component " + std::to_string(p) + ", which is too large";
  return sink_mom;
}

int checkedSlice(const std::string& name, int t, int j_decay)
{
  return checkedIndex(name, t, Layout::lattSize()[checkedDecayDir(j_decay)]);
}

int checkedGammaInsertion(int gamma_insertion) { return checkedIndex("gamma_insertion", gamma_insertion, Ns * Ns); }
} // namespace Kestrel
