/*
 * Evaluates weighted sums of three-link staples site by site, with the data of other nodes fetched
 * beforehand. The constructor first gets the links one step ahead, then makes a Plane for each
 * term, which computes the lower staples that another node needs and sends them. Once these have
 * arrived, at() merely adds up the planes of one sum.
 */
#include "util/gauge/staple_sums.h"

#include "util/gauge/link_rows.h"
#include "wren_stencil.h"

#include <map>

namespace Kestrel {
using LinksAhead = Neighbors<FieldLeaf<ColorMatrixSite>>;

// The lower staple of a site is computed by the node that holds the site below.
class StapleSums::Plane
{
public:
  Plane(const Staples& s, const LinksAhead& A_nu, const LinksAhead& B_mu)
      : A(&s.A.elem(0)), B(&s.B.elem(0)), weight(s.weight), A_nu(A_nu), B_mu(B_mu)
  {
    const Map& down = shift.map(BACKWARD, s.nu);
    below = down.sources().data();
    if (!down.offNode()) return;
    face = down.face(sizeof(ColorMatrixSite));
    received = static_cast<const ColorMatrixSite*>(face->receive());
    auto* slot = static_cast<ColorMatrixSite*>(face->send());
    // They go out without the weight; staples() applies it to the upper and lower staple together.
    for (const int y : down.sendList()) *slot++ = stapleFrom(y).matrix();
    face->start();
  }

  void wait() const
  {
    if (face) face->wait();
  }

  WREN_INLINE LinkRows staples(int x) const
  {
    // With V = 256, below[x] = 259 means received[3].
    const int y = below[x];
    const LinkRows upper = LinkRows::adjointOf(B_mu.at(x)).after(inStream(A_nu.at(x))).after(inStream(B[x]));
    return weight * (upper + (y < V ? stapleFrom(y) : LinkRows(inStream(received[y - V]))));
  }

private:
  // Builds B(y)^+ A(y) B(y+mu) from its right end; for y = x-nu this is the lower staple of x.
  WREN_INLINE LinkRows stapleFrom(int y) const
  {
    return LinkRows(inStream(B_mu.at(y))).after(inStream(A[y])).afterAdjoint(inStream(B[y]));
  }

  // The processor does not follow so many streams by itself.
  static WREN_INLINE const ColorMatrixSite& inStream(const ColorMatrixSite& link)
  {
    prefetch<sizeof link>(&link + 8);
    return link;
  }

  const ColorMatrixSite *A, *B;
  double weight;
  LinksAhead A_nu, B_mu;
  const int* below; // by site; from V on a slot of the face
  int V = Layout::sitesOnNode();
  std::shared_ptr<MapFace> face;
  const ColorMatrixSite* received = nullptr;
};

StapleSums::StapleSums(const std::vector<std::vector<Staples>>& terms)
{
  // References into a std::map survive later insertions, so what ahead returned stays good.
  std::map<std::pair<const LatticeColorMatrix*, int>, LinksAhead> exchanged;
  const auto ahead = [&exchanged](const LatticeColorMatrix& links, int dir) -> const LinksAhead& {
    return exchanged.try_emplace({&links, dir}, links, FORWARD, dir).first->second;
  };
  for (const auto& sum : terms)
    for (const Staples& s : sum) ahead(s.A, s.nu), ahead(s.B, s.mu);

  // Making a Plane may already read links ahead in stapleFrom, so they must have arrived by then.
  for (const auto& sum : terms) {
    std::vector<Plane>& planes = sums.emplace_back();
    for (const Staples& s : sum) planes.emplace_back(s, ahead(s.A, s.nu).wait(), ahead(s.B, s.mu).wait());
  }
  for (const auto& planes : sums)
    for (const Plane& plane : planes) plane.wait();
}

// Plane is incomplete in the header, so the vectors of it must be destroyed here.
StapleSums::~StapleSums() = default;

ColorMatrixSite StapleSums::at(int sum, int i) const
{
  LinkRows C;
  for (const Plane& plane : sums[sum]) C = C + plane.staples(i);
  return C.matrix();
}
} // namespace Kestrel
