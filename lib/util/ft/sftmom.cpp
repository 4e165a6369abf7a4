/*
 * Projects fields to momenta by summing over one lattice direction at a time, since a plane wave
 * is a product of one factor for each direction. init tabulates the factors and lists the momenta,
 * and the transforms and phases read these tables. A transform replaces a coordinate by a momentum
 * component in a Box that holds this node's part, addMembers picks the wanted momenta out of the
 * finished Box, and a global sum joins the nodes. phase and waveProducts offer the same waves
 * without a transform.
 */
#include "util/ft/sftmom.h"

#include "util/ft/time_slices.h"

#include <unistd.h>

#include <algorithm>
#include <climits>
#include <cmath>
#include <cstdlib>
#include <functional>

namespace Kestrel {
namespace {
bool isDirection(int mu) { return mu >= 0 && mu < Nd; }

multi1d<int> zeros(int n)
{
  multi1d<int> x(n);
  x = 0;
  return x;
}

bool beginsWith(const multi1d<int>& whole, const multi1d<int>& beginning)
{
  return beginning.size() <= whole.size() && std::equal(beginning.begin(), beginning.end(), whole.begin());
}

// Steps p on through the box whose first n coordinates run from -radius to radius, the first one fastest. False at the
// end.
bool nextPoint(std::array<int, Nd>& p, int n, int radius)
{
  // Counts like an odometer: with n = 2 and radius 1, (1, -1) overflows in its first coordinate
  // and becomes (-1, 0). After the last point all n coordinates are back at -radius.
  for (int c = 0; c < n; ++c) {
    if (++p[c] <= radius) return true;
    p[c] = -radius;
  }
  return false;
}

// A momentum takes its entries in the tables, and a number a slice for each of sixteen correlators.
void requireRoom(int mom2_max, double box, int slices)
{
  const double bytes = box * (128 + 16 * slices * sizeof(Complex));
  // The number of points comes as a double, so that it can exceed INT_MAX and still be compared.
  // The nodes may differ in memory but must decide alike, hence onAnyNode.
  const bool tooMany = box > INT_MAX || bytes > double(sysconf(_SC_PHYS_PAGES)) * sysconf(_SC_PAGESIZE);
  if (Wren::Internal::onAnyNode(tooMany))
    abortRun("SftMom: mom2_max " + std::to_string(mom2_max) + " gives more momenta than can be held");
}
} // namespace

SftMom::SftMom(int mom2_max, bool avg_equiv_mom, int j_decay) : SftMom(mom2_max, zeros(Nd), avg_equiv_mom, j_decay) {}

// An offset has one entry for each component of a momentum, so one fewer than the lattice has
// directions if j_decay is one of them. The origin has an entry for every direction.
SftMom::SftMom(int mom2_max, const multi1d<int>& origin, bool avg_equiv_mom, int j_decay)
    : SftMom(mom2_max, origin, zeros(isDirection(j_decay) ? Nd - 1 : Nd), avg_equiv_mom, j_decay)
{
}

SftMom::SftMom(int mom2_max, const multi1d<int>& origin, const multi1d<int>& mom_offset, bool avg_equiv_mom,
               int j_decay)
{
  init(mom2_max, origin, mom_offset, avg_equiv_mom, j_decay);
}

void SftMom::init(int mom2_max, const multi1d<int>& origin, const multi1d<int>& mom_offset, bool avg_equiv_mom,
                  int j_decay)
{
  this->avg_equiv_mom = avg_equiv_mom;
  this->j_decay = j_decay;
  directions.clear();
  for (int mu = 0; mu < Nd; ++mu)
    if (mu != j_decay) directions.push_back(mu);
  const int components = static_cast<int>(directions.size());

  if (avg_equiv_mom) {
    bool offset = false;
    // The origin along j_decay enters no phase, so only the other directions are checked.
    for (const int mu : directions) offset |= origin[mu] != 0;
    for (int c = 0; c < mom_offset.size(); ++c) offset |= mom_offset[c] != 0;
    if (offset) Wren_error_exit("SftMom: averaging not allowed with non-zero offset");
  }
  slices = timeSlices(j_decay);

  // The largest integer whose square is within mom2_max. A negative mom2_max gives 0 here, and the
  // test of p2 below then leaves no momentum at all.
  radius = static_cast<int>(std::sqrt(std::max(mom2_max, 0)));
  requireRoom(mom2_max, std::pow(2.0 * radius + 1, components), slices.numSubsets());
  // The offset goes into the waves, so that from here on component p is found at p + radius, with
  // an offset or without.
  for (int c = 0; c < components; ++c) {
    waves[c].clear();
    for (int p = -radius; p <= radius; ++p)
      waves[c].push_back(planeWave(directions[c], p + mom_offset[c], origin[directions[c]]));
  }

  // Unused entries of m.p stay 0 and add nothing to p2. For mom2_max = 2 and three components the
  // radius is 1, and 19 of the 27 points of the box remain, as the eight corners have p2 = 3.
  members.clear();
  Member m{};
  std::fill_n(m.p.begin(), components, -radius);
  do {
    int p2 = 0;
    for (const int p : m.p) p2 += p * p;
    if (p2 <= mom2_max) members.push_back(m);
  } while (nextPoint(m.p, components, radius));

  const auto momentumOf = [&](const Member& m) {
    multi1d<int> p(components);
    for (int c = 0; c < components; ++c) p[c] = m.p[c] + mom_offset[c];
    return p;
  };
  // With averaging, only momenta already in canonical order are listed. They follow the order of
  // the box and not that of p^2: for mom2_max = 4 and three components, (2, 0, 0) comes before (1,
  // 1, 0).
  momenta.clear();
  for (const Member& m : members) {
    const multi1d<int> p = momentumOf(m);
    if (!avg_equiv_mom || std::equal(p.begin(), p.end(), canonicalOrder(p).begin())) momenta.push_back(p);
  }
  // Needs the complete list. With averaging each member finds its canonical form there, as signs
  // and order change neither p^2 nor whether a point lies in the box. For mom2_max = 2 and three
  // components, the listed momenta have 1, 6 and 12 members and so the weights 1, 1/6 and 1/12.
  std::vector<int> count(momenta.size());
  for (int i = 0; i < std::ssize(members); ++i) {
    const int k = avg_equiv_mom ? momToNum(momentumOf(members[i])) : i;
    members[i].listed = k;
    ++count[k];
  }
  weights.clear();
  for (const int n : count) weights.push_back(1.0 / n);
  // Drops the phase fields of earlier parameters; phase fills the places again on demand.
  phases.assign(momenta.size(), std::nullopt);
}

multi1d<int> SftMom::canonicalOrder(const multi1d<int>& mom)
{
  multi1d<int> p = mom;
  for (int c = 0; c < p.size(); ++c) p[c] = std::abs(p[c]);
  std::sort(p.begin(), p.begin() + p.size(), std::greater<int>());
  return p;
}

// Compares mom with the beginning of each listed momentum, so a shorter one gives the first that
// starts with it. With averaging, (0, -1) becomes (1, 0) and finds (1, 0, 0). Without it, mom must
// include the offset.
int SftMom::momToNum(const multi1d<int>& mom) const
{
  const multi1d<int> p = avg_equiv_mom ? canonicalOrder(mom) : mom;
  for (int k = 0; k < numMomenta(); ++k)
    if (beginsWith(momenta[k], p)) return k;
  return -1;
}

// --- Phase fields ---------------------------------------------------------------------------------------------------

RComplex<double> SftMom::phaseAt(const Member& member, const Coords& x) const
{
  RComplex phase(1.0, 0.0);
  for (std::size_t c = 0; c < directions.size(); ++c) phase = phase * waves[c][member.p[c] + radius][x[directions[c]]];
  return phase;
}

const LatticeComplex& SftMom::phase(int k) const
{
  // The field is filled on first use and kept, so the reference holds until init runs again. With
  // averaging, the waves of all members listed under k are added up.
  if (!phases[k]) {
    LatticeComplex& phase = phases[k].emplace(zero);
    for (const Member& member : members)
      if (member.listed == k)
        Layout::forEachSite([&](int i, const Coords& x) {
          auto& z = phase.elem(i).elem().elem();
          z = z + weights[k] * phaseAt(member, x);
        });
  }
  return *phases[k];
}

// The pointers lead into the tables of this object, so the products must not be used after its end
// or after another init.
std::vector<SftMom::WaveProduct> SftMom::waveProducts() const
{
  std::vector<WaveProduct> products;
  for (const Member& m : members) {
    WaveProduct& product = products.emplace_back(WaveProduct{m.listed, weights[m.listed], {}});
    for (std::size_t c = 0; c < directions.size(); ++c) product.along[directions[c]] = &waves[c][m.p[c] + radius];
  }
  return products;
}

// --- The transform, one direction after the other -------------------------------------------------------------------

// Complex numbers over a box, the first direction running fastest.
struct SftMom::Box
{
  // Along a transformed direction this is the number of waves, 2 radius + 1, instead of the local
  // lattice extent.
  std::array<int, Nd> extent;
  std::vector<double> re, im;
  int width = 1; // numbers side by side at each place

  // This node's sites of a field.
  template <class Field> void take(const Field& f)
  {
    const multi1d<int>& S = Layout::subgridLattSize();
    std::copy_n(S.begin(), Nd, extent.begin());
    // Needs no zeros, unlike the transforms, which add to what is there: each local site writes
    // its own place. The place follows from the coordinates relative to this node's corner, not
    // from the site index i.
    re.resize(Layout::sitesOnNode());
    im.resize(Layout::sitesOnNode());
    Coords corner;
    for (int mu = 0; mu < Nd; ++mu) corner[mu] = Layout::nodeCoord()[mu] * S[mu];
    Layout::forEachSite([&](int i, const Coords& x) {
      const int row = x[1] - corner[1] + S[1] * (x[2] - corner[2] + S[2] * (x[3] - corner[3]));
      const int place = x[0] - corner[0] + S[0] * row;
      const RComplex<double> z = f.elem(i).elem().elem();
      re[place] = z.real();
      im[place] = z.imag();
    });
  }

  // take and transform in one pass, for the numbers of a spin matrix side by side.
  void takeTransformed(const LatticeSpinMatrix& f, int mu, const std::vector<PlaneWave>& waves)
  {
    constexpr int n = Ns * Ns;
    const multi1d<int>& S = Layout::subgridLattSize();
    width = n;
    Coords corner;
    std::size_t size = n, step = n; // step leads to the next place along mu
    for (int nu = 0; nu < Nd; ++nu) {
      if (nu == mu) step = size;
      extent[nu] = nu == mu ? static_cast<int>(waves.size()) : S[nu];
      corner[nu] = Layout::nodeCoord()[nu] * S[nu];
      size *= extent[nu];
    }
    re.assign(size, 0);
    im.assign(size, 0);
    // With Ns = 4, mu = 0, three waves and extent 8 along direction 1, the site at local
    // coordinates (5, 2, 0, 0) gets the place (2 * 3 + 0) * 16 = 96, and its three products are
    // added at 96, 112 and 128.
    Layout::forEachSite([&](int i, const Coords& x) {
      std::size_t place = 0; // the first along mu, where a site adds to every place
      for (int nu = Nd - 1; nu >= 0; --nu) place = place * extent[nu] + (nu == mu ? 0 : x[nu] - corner[nu]);
      place *= n;
      double a[n], b[n];
      for (int k = 0; k < n; ++k) a[k] = numbersOf(f.elem(i))[2 * k], b[k] = numbersOf(f.elem(i))[2 * k + 1];
      for (const PlaneWave& wave : waves) {
        addProducts(place, wave[x[mu]], a, b, n);
        place += step;
      }
    });
  }

  // Adds z (a + i b) to n numbers from a place on.
  WREN_INLINE void addProducts(std::size_t place, RComplex<double> z, const double* a, const double* b, std::size_t n)
  {
    const double c = z.real(), s = z.imag();
    double *const sumRe = &re[place], *const sumIm = &im[place];
#pragma GCC ivdep
    for (std::size_t i = 0; i < n; ++i) {
      sumRe[i] += c * a[i] - s * b[i];
      sumIm[i] += c * b[i] + s * a[i];
    }
  }

  // Becomes sum_x wave_p(x) from[.., x, ..], with p in the place of the coordinate x in direction mu.
  void transform(const Box& from, int mu, const std::vector<PlaneWave>& waves)
  {
    // The waves span the whole lattice, so the local x is shifted by corner: with S = 8, the node
    // at coordinate 1 starts at entry 8 of each wave.
    const int S = from.extent[mu], P = static_cast<int>(waves.size()), corner = Layout::nodeCoord()[mu] * S;
    width = from.width;
    // inner counts the numbers that lie together for one value of the coordinate mu, and outer the
    // repetitions over the directions above mu. One call of addProducts thus covers all directions
    // below mu.
    std::size_t inner = width, outer = 1;
    for (int nu = 0; nu < mu; ++nu) inner *= from.extent[nu];
    for (int nu = mu + 1; nu < Nd; ++nu) outer *= from.extent[nu];
    extent = from.extent;
    extent[mu] = P;
    re.assign(outer * P * inner, 0);
    im.assign(outer * P * inner, 0);
    for (std::size_t o = 0; o < outer; ++o)
      for (int p = 0; p < P; ++p)
        for (int x = 0; x < S; ++x) {
          const std::size_t source = (o * S + x) * inner;
          addProducts((o * P + p) * inner, waves[p][corner + x], &from.re[source], &from.im[source], inner);
        }
  }
};

// sums[(momentum * slices + slice) * width + k], from all components and this node's slices.
void SftMom::addMembers(const Box& box, RComplex<double>* sums) const
{
  std::array<std::size_t, Nd> stride{std::size_t(box.width)};
  for (int mu = 1; mu < Nd; ++mu) stride[mu] = stride[mu - 1] * box.extent[mu - 1];
  const bool sliced = isDirection(j_decay);
  // Without a decay direction there is a single slice, and the step of 0 is never needed to reach
  // another.
  const std::size_t step = sliced ? stride[j_decay] : 0;
  const int slicesHere = sliced ? box.extent[j_decay] : 1;
  // This node fills only its own slices, from this one on. Those of other nodes stay as they are
  // and come in with the global sum of the caller.
  const int firstSlice = sliced ? Layout::nodeCoord()[j_decay] * slicesHere : 0;
  for (const Member& m : members) {
    std::size_t place = 0;
    for (std::size_t c = 0; c < directions.size(); ++c) place += stride[directions[c]] * (m.p[c] + radius);
    RComplex<double>* sum = sums + (std::size_t(m.listed) * numSlices() + firstSlice) * box.width;
    for (int t = 0; t < slicesHere; ++t, place += step)
      for (int k = 0; k < box.width; ++k, ++sum)
        *sum = *sum + weights[m.listed] * RComplex(box.re[place + k], box.im[place + k]);
  }
}

// The first direction costs a step a site for each value of one component, not for each momentum; the others next to
// nothing.
template <class Field> std::vector<multi2d<Complex>> SftMom::transform(const Field* fields, int count) const
{
  const int each = numMomenta() * numSlices();
  std::vector<RComplex<double>> sums(std::size_t(each) * count, RComplex(0.0, 0.0));
  Box box, next;
  for (int n = 0; n < count; ++n) {
    box.take(fields[n]);
    // After each swap box holds the latest result, and next the old numbers, whose memory the
    // following direction reuses.
    for (int c = static_cast<int>(directions.size()) - 1; c >= 0; --c) {
      next.transform(box, directions[c], waves[c]);
      std::swap(box, next);
    }
    addMembers(box, sums.data() + n * each);
  }
  // The sums stay in double precision until all nodes are added, and are turned into Complex only
  // below.
  if (!sums.empty()) Wren::Internal::globalSumArray(&sums[0].real(), 2 * each * count);

  std::vector<multi2d<Complex>> result(count);
  for (int n = 0; n < count; ++n) {
    result[n].resize(numMomenta(), numSlices());
    for (int k = 0; k < each; ++k) result[n].begin()[k] = Complex(scalar(scalar(sums[n * each + k])));
  }
  return result;
}

multi2d<Complex> SftMom::sft(const LatticeComplex& cf) const { return transform(&cf, 1)[0]; }
multi2d<Complex> SftMom::sft(const LatticeReal& cf) const { return transform(&cf, 1)[0]; }
multi1d<multi2d<Complex>> SftMom::sft(const multi1d<LatticeComplex>& cf) const
{
  std::vector<multi2d<Complex>> sums = transform(cf.begin(), cf.size());
  multi1d<multi2d<Complex>> result(cf.size());
  std::move(sums.begin(), sums.end(), result.begin());
  return result;
}

// From the first direction on, along which the sites follow each other: its sums stay in the cache.
multi2d<SpinMatrix> SftMom::sft(const LatticeSpinMatrix& cf) const
{
  static Box box, next; // kept: fresh pages for each of thousands of calls cost more than the sums
  box.takeTransformed(cf, directions[0], waves[0]);
  for (std::size_t c = 1; c < directions.size(); ++c) {
    next.transform(box, directions[c], waves[c]);
    std::swap(box, next);
  }
  multi2d<SpinMatrix> sums(numMomenta(), numSlices());
  // Without momenta there is no first element for the global sum to start from.
  if (numMomenta() == 0) return sums;
  // addMembers only adds, hence the zeros. It sees the matrices as Ns * Ns complex numbers each,
  // one slice after the other for each momentum.
  sums = zero;
  addMembers(box, reinterpret_cast<RComplex<double>*>(sums.begin()));
  Wren::Internal::globalSum(&sums.begin()->elem(), numMomenta() * numSlices());
  return sums;
}
} // namespace Kestrel
