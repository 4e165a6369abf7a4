/*
 * Sums the real traces of plaquettes and links over the sites of this node, adds these sums over
 * all nodes in one call, and scales them to averages that are 1 on the unit field. The other forms
 * of the measurement build on that one: they group the planes into space and time, or write the
 * averages as XML. The traces travel as a flat array, so the loops that fill it and those that
 * unpack it must visit the planes in the same order.
 */
#include "meas/glue/mesplq.h"

#include "meas/glue/polylp.h"
#include "util/gauge/neighbors.h"

#include <array>
#include <vector>

namespace Kestrel {
namespace {
// Of the planes (1,0), (2,0), (2,1), (3,0), (3,1), (3,2), and at last of the links.
using Traces = std::array<double, 7>;

// The sums over this node's sites. One pass over the links: 576 bytes and 12 products of matrices a site.
Traces localTraces(const multi1d<LatticeColorMatrix>& u)
{
  using Links = Neighbors<FieldLeaf<ColorMatrixOf<double>>>;
  std::vector<Links> ahead; // u[nu] at x + mu for mu != nu
  ahead.reserve(Nd * Nd);
  for (int mu = 0; mu < Nd; ++mu)
    for (int nu = 0; nu < Nd; ++nu)
      if (nu != mu) ahead.emplace_back(u[nu], FORWARD, mu);
  for (const Links& links : ahead) links.wait();
  // The index follows the order of the loops above, which leave out nu = mu; that pair must not be
  // asked for. With Nd = 4, mu = 1 and nu = 2 it is 1 * 3 + 2 - 1 = 4.
  const auto at = [&](int nu, int i, int mu) -> const auto& { return ahead[mu * (Nd - 1) + nu - (nu > mu)].at(i); };

  Traces sum{};
  forEachSiteNearTheLast([&](int i) {
    int plane = 0;
    for (int mu = 1; mu < Nd; ++mu)
      for (int nu = 0; nu < mu; ++nu) {
        const auto corner = u[mu].elem(i) * at(nu, i, mu), other = u[nu].elem(i) * at(mu, i, nu);
        // corner runs along mu and then nu, other along nu and then mu. Both end at the same site,
        // so the trace of other^+ corner closes the loop without a further product of matrices.
        sum[plane++] += localInnerProductReal(other, corner).elem().elem().elem();
      }
    for (int mu = 0; mu < Nd; ++mu) sum.back() += realTrace(u[mu].elem(i)).elem().elem().elem();
  });
  return sum;
}
} // namespace

void MesPlq(const multi1d<LatticeColorMatrix>& u, multi2d<Real>& plane_plaq, Real& link)
{
  plane_plaq.resize(Nd, Nd);
  Traces sum = localTraces(u);
  Wren::Internal::globalSumArray(sum.data(), sum.size());

  const double V = Layout::vol();
  int plane = 0;
  for (int mu = 1; mu < Nd; ++mu)
    for (int nu = 0; nu < mu; ++nu) plane_plaq[mu][nu] = plane_plaq[nu][mu] = Real(sum[plane++] / (V * Nc));
  link = sum.back() / (V * Nd * Nc);
}

void MesPlq(const multi1d<LatticeColorMatrix>& u, Real& w_plaq, Real& s_plaq, Real& t_plaq, multi2d<Real>& plane_plaq,
            Real& link)
{
  MesPlq(u, plane_plaq, link);
  double space = 0, time = 0;
  for (int mu = 1; mu < Nd; ++mu)
    for (int nu = 0; nu < mu; ++nu) (mu == tDir() || nu == tDir() ? time : space) += toDouble(plane_plaq[mu][nu]);
  // The divisors hold for four dimensions: six planes, of which three contain tDir().
  w_plaq = (space + time) / 6;
  s_plaq = space / 3;
  t_plaq = time / 3;
}

void MesPlq(const multi1d<LatticeColorMatrix>& u, Real& w_plaq, Real& s_plaq, Real& t_plaq, Real& link)
{
  multi2d<Real> plane_plaq;
  MesPlq(u, w_plaq, s_plaq, t_plaq, plane_plaq, link);
}

void writePlaquettes(XMLWriter& xml, const multi1d<LatticeColorMatrix>& u)
{
  Real w_plaq, s_plaq, t_plaq, link;
  multi2d<Real> plane_plaq;
  MesPlq(u, w_plaq, s_plaq, t_plaq, plane_plaq, link);

  write(xml, "w_plaq", w_plaq);
  write(xml, "s_plaq", s_plaq);
  write(xml, "t_plaq", t_plaq);
  for (int nu = 1; nu < Nd; ++nu)
    for (int mu = 0; mu < nu; ++mu)
      write(xml, "plane_" + std::to_string(mu) + std::to_string(nu) + "_plaq", plane_plaq[mu][nu]);
  write(xml, "link", link);
}

void MesPlq(XMLWriter& xml, const std::string& xml_group, const multi1d<LatticeColorMatrix>& u)
{
  multi1d<Complex> pollp;
  polylp(u, pollp);

  push(xml, xml_group);
  writePlaquettes(xml, u);
  write(xml, "pollp", pollp);
  pop(xml);
}
} // namespace Kestrel
