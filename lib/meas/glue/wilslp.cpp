/*
 * Measures Wilson loops in up to three families, chosen by the bits of kind, and writes them as
 * XML. Shape first settles which directions count as space and how long the sides may get. A
 * family then fills a LoopTable from products of links, sums it over the nodes, and divides by the
 * number of planes or diagonals that were added. The table must be summed over the nodes before
 * its means are taken, and that number must match the calls that filled the rows.
 */
#include "meas/glue/wilslp.h"

#include "io/decay_axis.h"
#include "meas/glue/axial_loops.h"

#include <algorithm>

namespace Kestrel {
namespace {
// The directions and sizes shared by all families. On a lattice of 24 * 24 * 24 * 64 with j_decay
// = t_dir = 3, the sets found are {0, 1, 2}, {1, 2} and {2}. The first is the largest, so nspace =
// 3, space_dir = {0, 1, 2, 1}, lengthr = 12 and lengtht = 32.
struct Shape
{
  int j_decay, t_dir;
  int nspace = 0;
  Coords space_dir{1, 1, 1, 1}; // behind the nspace directions, the counts that they were chosen by
  int lengthr, lengtht;

  Shape(int j_decay, int t_dir) : j_decay(j_decay), t_dir(t_dir)
  {
    const multi1d<int>& nrow = Layout::lattSize();
    std::vector<int> most;
    for (int mu = 0; mu < Nd - 1; ++mu) {
      std::vector<int> alike;
      for (int nu = mu; nu < Nd; ++nu)
        if (nu != j_decay && nu != t_dir && nrow[nu] == nrow[mu]) alike.push_back(nu);
      // An excluded mu is missing from its own set, so the set does not begin with it and is
      // skipped.
      if (alike.empty() || alike[0] != mu) continue;
      space_dir[mu] = static_cast<int>(alike.size());
      // Strictly larger, so that of two sets of equal size the one with the lower first direction
      // stays.
      if (alike.size() > most.size()) most = alike;
    }
    for (const int mu : most) space_dir[nspace++] = mu;
    lengthr = nrow[space_dir[0]] / 2;
    lengtht = nrow[j_decay] / 2;
  }
};

// The group "wils_loopN": its sizes, and in "wloopN" an "elem" for each row that loops gives.
void writeLoops(XMLWriter& xml, int N, std::initializer_list<std::pair<const char*, int>> sizes, int rows, auto loops)
{
  push(xml, "wils_loop" + std::to_string(N));
  for (const auto& [name, size] : sizes) write(xml, name, size);
  push(xml, "wloop" + std::to_string(N));
  for (int r = 0; r < rows; ++r) {
    push(xml, "elem");
    write(xml, "r", r);
    write(xml, "loop", loops(r));
    pop(xml);
  }
  pop(xml);
  pop(xml);
  WrenIO::cout << "wils_loop" << N << " data written to .xml file " << std::endl;
}

void spaceLikeLoops(XMLWriter& xml, const GaugeField& u, const Shape& shape)
{
  const int nspace = shape.nspace, lengthr = shape.lengthr;
  if (nspace < 2) Wren_error_exit("Wrong lattice size for space-like Wilson loops: ");
  LoopTable wils_loop1(lengthr, lengthr);
  for (int i = 1; i < nspace; ++i) {
    // The loops along one axis serve all planes that have it as their later direction. With j < i,
    // no plane is counted twice.
    AxialLoops loops(u, shape.space_dir[i]);
    for (int j = 0; j < i; ++j) loops.addPlanar(wils_loop1, shape.space_dir[j], lengthr);
  }
  wils_loop1.sumOverNodes();

  // Here "r" counts along the axis, the later direction of a plane.
  for (int r = 0; r < lengthr; ++r)
    for (int t = 0; t < r; ++t) std::swap(wils_loop1[r][t], wils_loop1[t][r]);
  const int planes = nspace * (nspace - 1) / 2;
  writeLoops(xml, 1, {{"lengthr", lengthr}}, lengthr, [&](int r) { return wils_loop1.mean(r, planes); });
}

void timeLikeLoops(XMLWriter& xml, AxialLoops& loops, const Shape& shape)
{
  WrenIO::cout << "computing time-like Wilson loops" << std::endl;
  LoopTable wils_loop2(shape.lengthr, shape.lengtht);
  for (int i = 0; i < shape.nspace; ++i) loops.addPlanar(wils_loop2, shape.space_dir[i], shape.lengthr);
  wils_loop2.sumOverNodes();
  writeLoops(xml, 2, {{"lengthr", shape.lengthr}, {"lengtht", shape.lengtht}}, shape.lengthr,
             [&](int r) { return wils_loop2.mean(r, shape.nspace); });
}

// --- Off the axes ---

using Path = std::vector<LinkStep>;

// The rows from first on get the loops of 1 to count strides, each stride the mean of the paths.
void addStrides(LoopTable& table, int first, int count, AxialLoops& loops, const std::vector<Path>& paths)
{
  LatticeColorMatrix C = zero;
  for (const Path& path : paths) {
    LatticeColorMatrix product = loops.link(path.back());
    // Built from the last step to the first, since prepend() puts a step in front of what is
    // already there.
    for (auto step = path.rbegin() + 1; step != path.rend(); ++step) product = loops.prepend(*step, product);
    C += (1.0 / paths.size()) * product;
  }

  const auto strideOn = [&](LatticeColorMatrix& f) {
    for (const LinkStep step : paths[0]) f = beyond(step, f);
  };
  LatticeColorMatrix S = C, A = loops.polyakov();
  for (int n = 0; n < count; ++n) {
    if (n > 0) {
      strideOn(S);
      // S at x becomes C at x times the old S one stride further on. For n = 2 it is the product
      // of C at x, x + s and x + 2s, where s is the stride.
      S = C * S;
    }
    // A moves before the first loop too, so that it stands at the far end of S: n + 1 strides away
    // for row first + n.
    strideOn(A);
    loops.add(table[first + n], S, A);
  }
}

void offAxisLoops(XMLWriter& xml, AxialLoops& loops, const Shape& shape)
{
  const int nspace = shape.nspace, lengthr = shape.lengthr;
  if (nspace < 2) Wren_error_exit("Wrong lattice size for off-axis Wilson loops: ");
  // The rows hold the diagonals of planes, then the strides of two steps by one, then the
  // diagonals of cubes. For lengthr = 12 and nspace = 3 they start at 0, 12 and 18, and length is
  // 30. A stride of two by one covers two sites along its long side, hence half as many rows.
  const int knights = lengthr, bodies = knights + lengthr / 2, length = bodies + (nspace == 3 ? lengthr : 0); // rows
  WrenIO::cout << "wils_loop3: lengtht=" << shape.lengtht << "  length=" << length << "  nspace=" << nspace
               << "   j_decay=" << shape.j_decay << "  t_dir=" << shape.t_dir << std::endl;

  LoopTable wils_loop3(length, shape.lengtht);
  const auto along = [&](int i, int isign = FORWARD) { return LinkStep{isign, shape.space_dir[i]}; };
  const auto addKnights = [&](LinkStep twice, LinkStep once) {
    addStrides(wils_loop3, knights, lengthr / 2, loops, {{twice, twice, once}, {once, twice, twice}});
  };
  for (int i = 1; i < nspace; ++i)
    for (int j = 0; j < i; ++j)
      for (const int isign : {FORWARD, BACKWARD}) {
        const LinkStep b = along(j), c = along(i, isign);
        addStrides(wils_loop3, 0, lengthr, loops, {{b, c}, {c, b}});
        addKnights(b, c);
        addKnights(along(i), along(j, isign));
      }
  if (nspace == 3)
    for (const int c_sign : {FORWARD, BACKWARD})
      for (const int d_sign : {FORWARD, BACKWARD}) {
        const LinkStep b = along(0), c = along(1, c_sign), d = along(2, d_sign);
        addStrides(wils_loop3, bodies, lengthr, loops,
                   {{b, c, d}, {b, d, c}, {c, b, d}, {c, d, b}, {d, b, c}, {d, c, b}});
      }
  wils_loop3.sumOverNodes();

  const int planes = nspace * (nspace - 1) / 2;
  writeLoops(xml, 3, {{"lengthr", lengthr}, {"lengtht", shape.lengtht}, {"length", length}}, length, [&](int r) {
    // The divisors count the calls of addStrides() for a row: a plane gives two diagonals and four
    // strides of two by one, and the cube gives four diagonals. For three planes they are 6, 12
    // and 4.
    return wils_loop3.mean(r, r < knights ? 2 * planes : r < bodies ? 4 * planes : 4);
  });
}
} // namespace

void wilslp(const GaugeField& u, int j_decay, int t_dir, int kind, XMLWriter& xml, const std::string&)
{
  checkDirection("t_dir", t_dir);
  // The directions are checked first because Shape uses j_decay as an index into the extents.
  const Shape shape(checkedDecayDir(j_decay), t_dir);
  WrenIO::cout << "nspace = " << shape.nspace << "  space_dir =";
  for (const int entry : shape.space_dir) WrenIO::cout << " " << entry;
  WrenIO::cout << std::endl;

  if (kind & 1) spaceLikeLoops(xml, u, shape);
  if (kind & 6) {
    // Both families with sides in time share these loops along j_decay, so kind = 6 sets them up
    // once.
    AxialLoops loops(u, j_decay);
    if (kind & 2) timeLikeLoops(xml, loops, shape);
    if (kind & 4) offAxisLoops(xml, loops, shape);
  }
  WrenIO::cout << "All wils_loop data written to .xml file " << std::endl;
}
} // namespace Kestrel
