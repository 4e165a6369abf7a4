#include "util/gauge/staple_sums.h"

#include <map>

namespace Kestrel {
StapleSums::StapleSums(const std::vector<std::vector<Staples>>& terms)
{
  std::map<std::pair<const LatticeColorMatrix*, int>, LinksAhead> exchanged;
  const auto ahead = [&exchanged](const LatticeColorMatrix& links, int dir) -> const LinksAhead& {
    return exchanged.try_emplace({&links, dir}, links, FORWARD, dir).first->second;
  };
  for (const auto& sum : terms)
    for (const Staples& s : sum) ahead(s.A, s.nu), ahead(s.B, s.mu);

  for (const auto& sum : terms) {
    std::vector<Plane>& planes = sums.emplace_back();
    for (const Staples& s : sum) {
      const LinksAhead &A_nu = ahead(s.A, s.nu).wait(), &B_mu = ahead(s.B, s.mu).wait();
      planes.push_back({s.weight, upperStaple(s, A_nu, B_mu), lowerStaple(s, B_mu)});
    }
  }
  for (const auto& planes : sums)
    for (const Plane& plane : planes) plane.lower.wait();
}
} // namespace Kestrel
