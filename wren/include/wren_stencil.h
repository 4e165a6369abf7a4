// The sum over d of U_d(x) psi(x_d) for all lanes of a field at once: each link is read once, each neighbour node gets
// one message, and the caller does all else to a site while it is in registers.
//
//   const Stencil K(maps, [&](int d) { return ...U_d...; });      // x_d is the source of x in maps[d]
//   K.apply<6>(psi, cb, [&](int site, int g, LaneSpinor& sum) WREN_INLINE_LAMBDA {
//     chi(site, g) = a * psi(site, g) - b * sum;
//   }, chi, psi);
//
// The hook is called for every site of checkerboard cb, in an order that suits the cache, and there for the groups g in
// turn. The fields behind it are those that it touches at (site, g): they are fetched ahead. It must not write where
// psi is read. The values are the same on every node grid, and in every lane, bit for bit.
#pragma once

#include "wren_lanefield.h"
#include "wren_map.h"

#include <functional>

namespace Wren {
// What a stencil does to the spins: here nothing. project gives what the link multiplies and messages carry.
struct WithoutSpinMatrix
{
  template <int d, class Site> static WREN_INLINE const Site& project(const Site& psi) { return psi; }
  template <int d, class Site> static WREN_INLINE void add(Site& sum, int spin, int color, const ComplexLanes& z)
  {
    sum[Nc * spin + color] = sum[Nc * spin + color] + z;
  }
};

// Starts to read x into the core's cache.
template <class T> WREN_INLINE void prefetch(const T& x)
{
  const char* const bytes = reinterpret_cast<const char*>(&x);
  unrolled<(sizeof x + 63) / 64>([&](int line) WREN_INLINE_LAMBDA { __builtin_prefetch(bytes + 64 * line, 0, 2); });
}

// The neighbours' values on their way from other nodes: `count` of type Sent a site. Collective.
template <int points, class Sent> class Halo
{
public:
  // pack(site, to) writes what a local site contributes as neighbour d of a site of checkerboard cb.
  template <class Pack> WREN_INLINE void send(int d, const Map& map, int cb, int count, const Pack& pack)
  {
    if (!map.offNode()) return;
    const Receivers receivers = cb == 0 ? Receivers::even : Receivers::odd;
    faces[d] = map.face(count * sizeof(Sent));
    Sent* const sent = static_cast<Sent*>(faces[d]->send());
    const SlotRange slots = map.sendSlots(receivers);
    for (long k = slots.first; k < slots.last; ++k) pack(map.sendList()[k], sent + k * count);
    faces[d]->start(receivers);
    received[d] = static_cast<const Sent*>(faces[d]->receive());
  }
  void wait()
  {
    for (const auto& face : faces)
      if (face) face->wait();
  }

  const Sent* received[points] = {}; // by slot

private:
  std::shared_ptr<MapFace> faces[points];
};

class Stencil
{
public:
  Stencil() = default;
  // At most 32 maps, which outlive the stencil. siteBytes, the size of a site of psi with all its groups, only tunes
  // the order of the visits.
  Stencil(std::vector<const Map*> maps, const std::function<LatticeColorMatrix(int d)>& link, int siteBytes = 768);

  // points is the number of maps. Collective.
  template <int points, class Spin = WithoutSpinMatrix, class T, class Hook>
  void apply(const LaneField<T>& psi, int cb, const Hook& hook, const auto&... touched) const;

  // --- The tables, for kernels that put sites into the lanes ---

  struct Visit
  {
    int site;
    unsigned cold; // bit d: neighbour d has not been read lately
  };
  using Link = ComplexLanes[Nc * Nc]; // row by row, of complexLaneCount visits that follow each other
  struct Checkerboard
  {
    int count = 0;    // of its sites; the tables go on with the last one, for lanes and for reading ahead
    int interior = 0; // so many visits come before the first that needs another node
    std::vector<Visit> visits;
    std::vector<int> neighbour; // by visit, then d: a local site, or ~k for slot k of the halo
    PoolArray<Link> links;      // by visit / complexLaneCount, then d
  };
  const Checkerboard& checkerboard(int cb) const { return boards[cb]; }
  const Map& map(int d) const { return *maps[d]; }

private:
  static constexpr int ahead = 4; // visits between a prefetch and its use

  void planVisits(int cb, int siteBytes);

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
  const long groups = psi.groups();

  Halo<points, Sent> halo;
  unrolled<points>([&](auto d) {
    halo.send(d, map(d), cb, groups, [&](int site, Sent* to) WREN_INLINE_LAMBDA {
      for (int g = 0; g < groups; ++g) to[g] = Spin::template project<d>(psi(site, g));
    });
  });

  // The links of a later visit, a share with each term: a burst of prefetches would stall the core.
  constexpr int linkLines = (sizeof(Link) / width + 63) / 64;
  for (long n = 0; n < board.count; ++n) {
    if (n == board.interior) halo.wait();
    const int *const neighbour = &board.neighbour[n * points], *const later = neighbour + ahead * points;
    const Visit visit = board.visits[n], next = board.visits[n + ahead];
    const auto* const links = reinterpret_cast<const RComplex<double>*>(&board.links[n / width * points]) + n % width;
    const char* const laterLinks =
        reinterpret_cast<const char*>(&board.links[0]) + (n + 2 * ahead) * points * (sizeof(Link) / width);

    for (int g = 0; g < groups; ++g) {
      Site sum{};
      unrolled<points>([&](auto d) WREN_INLINE_LAMBDA {
        for (int line = 0; line < linkLines; ++line)
          __builtin_prefetch(laterLinks + d * (sizeof(Link) / width) + 64 * line, 0, 2);
        if (next.cold >> d & 1)
          later[d] < 0 ? prefetch(halo.received[d][~later[d] * groups + g]) : prefetch(psi(later[d], g));

        Sent h;
        if (neighbour[d] < 0)
          h = halo.received[d][~neighbour[d] * groups + g];
        else
          h = Spin::template project<d>(psi(neighbour[d], g));
        unrolled<Sent::size>([&](int k) WREN_INLINE_LAMBDA {
          const int i = k / (Sent::size / Nc), s = k % (Sent::size / Nc);
          const RComplex<double>* const row = links + (d * Nc + i) * Nc * width;
          RowSum<ComplexLanes> uh(row[0], h[Nc * s]);
          for (int j = 1; j < Nc; ++j) uh.add(row[j * width], h[Nc * s + j]);
          Spin::template add<d>(sum, s, i, uh.value());
        });
      });
      (prefetch(touched(next.site, g)), ...);
      hook(visit.site, g, sum);
    }
  }
  halo.wait();
}
} // namespace Wren
