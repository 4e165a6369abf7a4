/*
 * Smears a copy of the links, hands it to AxialLoops and collects the loops in two tables, one for
 * straight sides across j_decay and one for sides that turn a corner. Each node adds its own share
 * first; the tables are then summed over the nodes and written as means. The limits are checked
 * before any of this work.
 */
#include "meas/glue/fuzwilp.h"

#include "io/decay_axis.h"
#include "meas/glue/axial_loops.h"
#include "meas/smear/ape_smear.h"
#include "util/gauge/unit_check.h"

namespace Kestrel {
namespace {
// The order of r and s does not matter: (2, 1) and (1, 2) both give 2 * 3 / 2 + 1 = 4.
int rectangle(int r, int s) { return std::max(r, s) * (std::max(r, s) + 1) / 2 + std::min(r, s); } // its row

// The loops of both ways round the rectangles of r + 1 steps mu and s + 1 steps nu. Those with mu and nu exchanged are
// the same loops, so a square counts twice.
void addRectangles(LoopTable& table, AxialLoops& loops, LinkStep mu, LinkStep nu, int lengthr)
{
  // Holds s + 1 steps along nu at first. Each round of r puts one more step mu in front, so the
  // entries must be kept from one r to the next.
  multi1d<LatticeColorMatrix> muFirst(lengthr); // by s
  for (int s = 0; s < lengthr; ++s) muFirst[s] = s == 0 ? loops.link(nu) : loops.prepend(nu, muFirst[s - 1]);

  LatticeColorMatrix side = 1, corner = loops.polyakov();
  for (int r = 0; r < lengthr; ++r) {
    side = loops.prepend(mu, side);
    corner = beyond(mu, corner);
    LatticeColorMatrix nuFirst = side, A = corner;
    for (int s = 0; s < lengthr; ++s) {
      muFirst[s] = loops.prepend(mu, muFirst[s]);
      nuFirst = loops.prepend(nu, nuFirst);
      A = beyond(nu, A);
      // The loop is a product of two sides, so the sum of both paths yields four loops at once:
      // each path with itself and the two mixed pairs.
      loops.add(table[rectangle(r, s)], muFirst[s] + nuFirst, A, r == s ? 2 : 1);
    }
  }
}

void writeLoops(XMLWriter& xml, LoopTable& planar, LoopTable& offAxis, int lengthr)
{
  push(xml, "fuz_wlp1");
  write(xml, "lengthr", lengthr);
  for (int r = 0; r < lengthr; ++r) {
    write(xml, "r", r);
    write(xml, "wloopr", planar.mean(r, 3));
  }
  pop(xml);

  push(xml, "fuz_wlp2");
  write(xml, "lengthr", lengthr);
  for (int r = 0; r < lengthr; ++r) {
    write(xml, "r", r);
    for (int s = 0; s <= r; ++s) {
      write(xml, "s", s);
      // With three directions across j_decay there are 3 planes, each counted twice through the
      // exchange of r and s or the weight 2 of a square, which makes the 6.
      write(xml, "wlooprs", offAxis.mean(rectangle(r, s), 6 * 2 * 4)); // pairs of directions, diagonals, paths
    }
  }
  pop(xml);
  WrenIO::cout << "fuz_wlp1 and fuz_wlp2 written to .xml file " << std::endl;
}
} // namespace

void checkLoopLimits(int j_decay, int tmax)
{
  checkedDecayDir(j_decay);
  if (tmax < 0) throw "tmax should not be negative but is " + std::to_string(tmax);
}

void fuzwilp(const GaugeField& u, int j_decay, int tmax, int n_smear, const Real& sm_fact, const Real& BlkAccu,
             int BlkMax, XMLWriter& xml)
{
  checkLoopLimits(j_decay, tmax);
  const multi1d<int>& nrow = Layout::lattSize();
  // An extent of 32 along j_decay with tmax = 20 gives lengtht = 16, and tmax = 10 gives 10.
  const int lengthr = nrow[0] / 2, lengtht = std::min(nrow[j_decay] / 2, tmax);
  if (tmax < nrow[j_decay] / 2) WrenIO::cout << " using lengtht = " << tmax << std::endl;
  for (int mu = 1; mu < Nd; ++mu)
    if (mu != j_decay && nrow[mu] != nrow[0]) {
      WrenIO::cout << " j_decay = " << j_decay << "and lengthr =" << nrow[0] << std::endl;
      Wren_error_exit("Wrong lattice size for Wilson loops: ");
    }

  GaugeField u_smear = u;
  apeSmearLinks(u_smear, n_smear, sm_fact, BlkAccu, BlkMax, j_decay);
  if (n_smear > 0) requireFiniteLinks(u_smear, "APE smearing");
  double traces = 0;
  for (const LatticeColorMatrix& links : u_smear) traces += toDouble(sum(real(trace(links))));
  WrenIO::cout << "Average link after smearing: " << traces / (double(Nd * Nc) * Layout::vol()) << std::endl;

  for (int t = 0; t < lengtht; ++t) WrenIO::cout << "t= " << t << std::endl; // all in one go
  AxialLoops loops(std::move(u_smear), j_decay);
  // rectangle(lengthr, 0) is one past the last row in use: for lengthr = 4 the rows run to
  // rectangle(3, 3) = 9, so there are 10.
  LoopTable planar(lengthr, lengtht), offAxis(rectangle(lengthr, 0), lengtht);
  for (int mu = 0; mu < Nd; ++mu) {
    if (mu == j_decay) continue;
    loops.addPlanar(planar, mu, lengthr);
    for (int nu = 0; nu < mu; ++nu)
      for (const int isign : {FORWARD, BACKWARD})
        if (nu != j_decay) addRectangles(offAxis, loops, {FORWARD, mu}, {isign, nu}, lengthr);
  }
  // Must follow the last add and precede the writing, because mean divides by the volume of the
  // whole lattice.
  planar.sumOverNodes();
  offAxis.sumOverNodes();
  writeLoops(xml, planar, offAxis, lengthr);
}
} // namespace Kestrel
