// The sum over neighbours x_d of U_d(x) psi(x_d), for several fields at once (wren_lanefield.h). Each link is read
// once, each neighbour node gets one message, and the caller does all else to a site while it is in registers.
//
//   const Stencil K(maps, [&](int d) { return ...U_d...; });      // x_d is the source of x in maps[d]
//   K.apply<6>(psi, cb, [&](int site, int g, LaneSpinor& sum) WREN_INLINE_LAMBDA {
//     chi(site, g) = a * psi(site, g) - b * sum;
//   }, chi, psi);
//
// The hook is called for every site of checkerboard cb, in an order that suits the cache, once for each group g of
// fields that share a vector register. The arguments after it are the fields or tables that it touches at (site, g), to
// be fetched ahead. It must not write where psi is read. The values are the same on every node grid, and in every lane,
// bit for bit.
#pragma once

#include "wren_lanefield.h"
#include "wren_map.h"

#include <functional>
#include <tuple>

namespace Wren {
// The spin matrices of a stencil that has none: it multiplies a neighbour's value by the link alone.
struct WithoutSpinMatrix
{
  // Returns a neighbour's value psi unchanged: there is no spin matrix to apply to it.
  template <int d, class Site> static WREN_INLINE const Site& project(const Site& psi) { return psi; }
  // Adds z, one component of the link's product with a neighbour's value, to the sum over neighbours.
  template <int d, int spin, int color, class Site> static WREN_INLINE void add(Site& sum, const ComplexLanes& z)
  {
    sum[Nc * spin + color] = sum[Nc * spin + color] + z;
  }
};

// Whether prefetched data will be read once or again. Data that are read once need not push others out of the cache.
enum class Read { once = 0, again = 3 };

// Starts to fetch `bytes` bytes into the cache, or only part number `part` of `parts` equal parts. Kernels spread the
// parts over their work, since many fetches at once stall the core.
template <int bytes, int part = 0, int parts = 1, Read read = Read::again>
WREN_INLINE void prefetch(const void* address)
{
  constexpr int lines = (bytes + 63) / 64, first = lines * part / parts, last = lines * (part + 1) / parts;
  unrolled<last - first>([address](int k) WREN_INLINE_LAMBDA {
    __builtin_prefetch(static_cast<const char*>(address) + 64 * (first + k), 0, int(read));
  });
}

// Makes the compiler compute vectors at this place and keep them in registers.
template <class Vector> WREN_INLINE void inRegisters([[maybe_unused]] Vector& v, auto&... more)
{
#ifdef __x86_64__
  Vector x = v;
  asm volatile("" : "+v"(x)); // empty, but the compiler has to expect that it changes x
  v = x;
#endif
  (inRegisters(more), ...);
}

// Makes the compiler compute x at this place. Otherwise g++ puts all arithmetic behind a kernel's last branch, and
// keeps what was loaded until then on the stack.
WREN_INLINE void computeNow(ComplexLanes& x) { inRegisters(x.numbers); }
template <int n> WREN_INLINE void computeNow(LaneVector<n>& x)
{
  unrolled<n>([&](int k) WREN_INLINE_LAMBDA { computeNow(x[k]); });
}

constexpr Receivers receiversOn(int cb) { return cb == 0 ? Receivers::even : Receivers::odd; }

// Runs an exchange of neighbours' values backwards, so that a node can add to the sites of others: sends each receive
// buffer to the node that filled it, into the send buffer there. Waits until all have arrived. Collective.
void returnFaces(std::span<const Map* const> maps, std::span<const std::shared_ptr<MapFace>> faces, Receivers receivers,
                 std::size_t bytesPerSite);

// Brings the values of neighbours that live on other nodes, for the sites of checkerboard cb. Each site has `points`
// neighbours, and each neighbour `count` values of type Sent. Collective.
template <int points, class Sent> class Halo
{
public:
  Halo(int cb, int count) : receivers(receiversOn(cb)), count(count) {}

  // Sends the values that other nodes need as neighbour d of their sites: pack(site, to) writes those of a local site
  // to `to`. After wait(), received[d] holds the values that this node needs.
  template <class Pack> WREN_INLINE void send(int d, const Map& map, const Pack& pack)
  {
    if (!map.offNode()) return;
    maps[d] = &map;
    faces[d] = map.face(count * sizeof(Sent));
    forEachSentSite(d, pack);
    faces[d]->start(receivers);
    received[d] = static_cast<Sent*>(const_cast<void*>(faces[d]->receive()));
  }
  void wait()
  {
    for (const auto& face : faces)
      if (face) face->wait();
  }
  // Sends the values that came from other nodes back to them, with the caller's changes. Calls unpack(site, values) for
  // each local site whose values return from another node.
  template <class Unpack> void sendBack(const Unpack& unpack)
  {
    returnFaces(maps, faces, receivers, count * sizeof(Sent));
    for (int d = 0; d < points; ++d)
      if (faces[d]) forEachSentSite(d, unpack);
  }

  Sent* received[points] = {}; // for each neighbour d, by slot

private:
  template <class F> WREN_INLINE void forEachSentSite(int d, const F& f) const
  {
    Sent* const sent = static_cast<Sent*>(faces[d]->send());
    const int* const sites = maps[d]->sendList().data();
    const SlotRange slots = maps[d]->sendSlots(receivers);
    for (long k = slots.first; k < slots.last; ++k) f(sites[k], sent + k * count);
  }

  const Receivers receivers;
  const int count;
  const Map* maps[points] = {};
  std::shared_ptr<MapFace> faces[points];
};

class Stencil
{
public:
  Stencil() = default;
  // Stores the links: link(d) multiplies the neighbour whose value maps[d] brings. The maps have to outlive the
  // stencil. siteBytes, the size of a site in all fields together, only affects the speed.
  Stencil(std::vector<const Map*> maps, const std::function<LatticeColorMatrix(int d)>& link, int siteBytes = 768);

  // For all fields in psi, sums link times value over the `points` neighbours of each site of checkerboard cb.
  // hook(site, group, sum) gets the sums of a group of fields that share a register. Collective.
  template <int points, class Spin = WithoutSpinMatrix, class T, class Hook>
  void apply(const LaneField<T>& psi, int cb, const Hook& hook, const auto&... touched) const;

  // --- The tables, for kernels that take the place of apply() ---

  struct Visit
  {
    int site;
    int fetch[3]; // local sites that later visits read, and that are not in the cache by now; two on average
  };
  using Link = ComplexLanes[Nc * Nc]; // a link row by row, at complexLaneCount sites that are visited in turn
  struct Checkerboard
  {
    int count = 0;    // sites; the tables repeat the last one, for lanes and for reading ahead
    int interior = 0; // so many visits come before the first that needs another node
    int firstRead = Layout::sitesOnNode(), lastRead = -1; // the local sites that a field must have, to be read from
    std::vector<Visit> visits;
    std::vector<int> neighbour; // by visit, then d: a local site, or ~k for slot k of the halo
    PoolArray<Link> links;      // by visit / complexLaneCount, then d
  };
  const Checkerboard& checkerboard(int cb) const { return boards[cb]; }
  const Map& map(int d) const { return *maps[d]; }

  // The links of the n-th site that the stencil visits. The elements of a link lie complexLaneCount numbers apart,
  // since the links of that many sites are interleaved.
  WREN_INLINE const RComplex<double>* linksOf(int cb, long n) const
  {
    const Link* const first = &boards[cb].links[n / complexLaneCount * maps.size()];
    return reinterpret_cast<const RComplex<double>*>(first) + n % complexLaneCount;
  }

  // The links to prefetch while the stencil works on the n-th site: those of sites that it visits soon after.
  WREN_INLINE const char* linksToFetch(int cb, long n) const
  {
    const long share = maps.size() * (sizeof(Link) / complexLaneCount);
    return reinterpret_cast<const char*>(boards[cb].links.get()) + (n + complexLaneCount - 1 + ahead) * share;
  }

  static constexpr int ahead = 2, tablesAhead = 12;                // visits between a prefetch and its use
  static constexpr int spare = 3 * complexLaneCount + tablesAhead; // entries behind the last visit

private:
  // Adds the link u times a neighbour's value h to the sum over a site's neighbours.
  template <class Spin, int d, class Site, class Sent>
  static WREN_INLINE void addProduct(Site& sum, const RComplex<double>* u, const Sent& h)
  {
    // Elements of the matrix u lie complexLaneCount numbers apart: the links of several sites are interleaved.
    unrolled<Sent::size>([&](auto k) WREN_INLINE_LAMBDA {
      constexpr int spins = Sent::size / Nc, i = k / spins, s = k % spins;
      RowSum<ComplexLanes> uh(u[Nc * i * complexLaneCount], h[Nc * s]);
      uh.add(u[(Nc * i + 1) * complexLaneCount], h[Nc * s + 1]);
      uh.add(u[(Nc * i + 2) * complexLaneCount], h[Nc * s + 2]);
      Spin::template add<d, s, i>(sum, uh.value());
    });
    computeNow(sum);
  }

  void planVisits(int cb, int siteBytes);
  // Ends the run if a field on the subset s lacks sites that the stencil reads for checkerboard cb.
  void requireSites(const OrderedSubset& s, int cb) const;

  std::vector<const Map*> maps;
  Checkerboard boards[2];
};

template <int points, class Spin, class T, class Hook>
void Stencil::apply(const LaneField<T>& psi, int cb, const Hook& hook, const auto&... touched) const
{
  using Site = typename LaneField<T>::Site;
  using Sent = std::remove_cvref_t<decltype(Spin::template project<0>(std::declval<Site>()))>;
  constexpr int width = complexLaneCount;
  const Checkerboard& board = boards[cb];
  constexpr int linkBytes = points * sizeof(Link) / width; // a visit's share
  const long groups = psi.groups(), start = psi.subset().start();
  requireSites(psi.subset(), cb);

  Halo<points, Sent> halo(cb, groups);
  unrolled<points>([&](auto d) {
    halo.send(d, map(d), [&](int site, Sent* to) WREN_INLINE_LAMBDA {
      for (int g = 0; g < groups; ++g) to[g] = Spin::template project<d>(psi(site, g));
    });
  });

  for (long n = 0; n < board.count; ++n) {
    if (n == board.interior) halo.wait();
    const Visit& visit = board.visits[n];
    const int *const neighbour = &board.neighbour[n * points], *const laterNeighbour = neighbour + ahead * points;
    // Prefetches the stencil's tables, which are read too slowly for the processor's own prefetching to set in.
    prefetch<sizeof visit>(&visit + tablesAhead);
    prefetch<points * sizeof(int)>(neighbour + tablesAhead * points);
    const RComplex<double>* const links = linksOf(cb, n);
    const char* const laterLinks = linksToFetch(cb, n);

    for (int g = 0; g < groups; ++g) {
      const auto local = [&, first = &psi(start, g)](long site) { return first + (site - start) * groups; };
      const auto remote = [&](int d, long source) { return halo.received[d] + ~source * groups + g; };
      const std::tuple later(local(visit.fetch[0]), local(visit.fetch[1]), local(visit.fetch[2]),
                             &touched(board.visits[n + ahead].site, g)...);
      Site sum{};
      unrolled<points>([&](auto d) WREN_INLINE_LAMBDA {
        if (g == 0) prefetch<linkBytes, d, points, Read::once>(laterLinks);
        unrolled<std::tuple_size_v<decltype(later)>>(
            [&](auto k) WREN_INLINE_LAMBDA { prefetch<sizeof *std::get<k>(later), d, points>(std::get<k>(later)); });
        if (laterNeighbour[d] < 0) [[unlikely]]
          prefetch<sizeof(Sent)>(remote(d, laterNeighbour[d]));

        Sent h;
        if (neighbour[d] < 0) [[unlikely]]
          h = *remote(d, neighbour[d]);
        else
          h = Spin::template project<d>(*local(neighbour[d]));
        addProduct<Spin, d>(sum, links + d * Nc * Nc * width, h);
      });
      hook(visit.site, g, sum);
    }
  }
  halo.wait();
}
} // namespace Wren
