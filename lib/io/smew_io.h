// The header of configurations in the Smew format: the parameters of the run that made them.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// The header of a gauge configuration. This program uses only cfg_version, Nd, Nc and nrow (the lattice size), and
// keeps the other members as they are.
struct SmewGauge_t
{
  SmewGauge_t(); // for a field made now: this lattice, the current random seed, the date

  multi1d<int> nrow;
  int Nd = Wren::Nd, Nc = Wren::Nc;
  int TotalTrj = 0, TotalCG = 0, FermTypeP = 0, spec_acc = 1;
  int NOver = 0, TotalTry = 0, TotalFail = 0;
  int Npf = 0, RefMomTrj = 0, RefFnoiseTrj = 0;
  float MesTrj = 0, BetaMC = 0, BetaMD = 0, dt = 0;
  float KappaMC = 0, KappaMD = 0, MassMC = 0, MassMD = 0;
  float Nf = 0, LamPl = 0, LamMi = 0, AlpLog = 0, AlpExp = 0;
  Seed seed;
  int cfg_version = 7;
  std::string banner, date;
};

void read(XMLReader& xml, const std::string& path, SmewGauge_t& header);
void write(XMLWriter& xml, const std::string& path, const SmewGauge_t& header);

// Calls f with the run parameters, such as BetaMC, that a Smew file of version h.cfg_version holds, in file order.
template <class Header, class F> void forEachSmewParameter(Header& h, F f)
{
  const int version = h.cfg_version;
  if (version <= 4) {
    float unused = 0;
    f(h.Nd, h.Nc, h.BetaMC);
    if (version == 4) f(h.BetaMD);
    f(unused, h.dt, h.MesTrj, h.KappaMC);
    if (version == 4) f(h.KappaMD);
    if (version >= 2) f(h.TotalCG, h.TotalTrj);
    if (version >= 3) f(h.spec_acc);
  } else {
    f(h.FermTypeP, h.Nd, h.Nc, h.BetaMC, h.BetaMD, h.KappaMC, h.KappaMD, h.MassMC, h.MassMD, h.dt, h.MesTrj, h.TotalCG,
      h.TotalTrj);
    if (version >= 6) f(h.spec_acc, h.NOver, h.TotalTry, h.TotalFail);
    if (version >= 7) f(h.Nf, h.Npf, h.RefMomTrj, h.RefFnoiseTrj, h.LamPl, h.LamMi, h.AlpLog, h.AlpExp);
  }
}

// The longest date and banner in the header of a Smew file, in characters with the zero at the end. A file that claims
// longer ones is refused as damaged.
inline constexpr int smewDateSize = 99, smewBannerSize = 1 << 16;
inline constexpr int smewUnusedFloats = 820; // unused numbers between the header and the links

// The order of the links in a Smew file: direction by direction, and for each the even sites before the odd ones. Each
// matrix stands there column by column, in single precision.
inline SiteOrder smewOrder(const Coords& extents, const Coords& origin = {}) { return {extents, origin, true, Nd}; }
} // namespace Kestrel
