// The clover term at one site: two Hermitian 6 x 6 blocks, one for spins 0 and 1 and one for spins 2 and 3.
#pragma once

#include "kestrel.h"
#include "wren_stencil.h"

namespace Kestrel {
// The clover term A at one site, in 576 bytes. Row r of its 6 x 6 block b is spin 2 b + r / 3 and colour r % 3.
struct PrimitiveClovTriang
{
  static constexpr int rows = 2 * Nc;
  static constexpr int below(int r, int c) { return r * (r - 1) / 2 + c; } // the place in offd, for c < r

  double diag[2][rows];
  RComplex<double> offd[2][rows * (rows - 1) / 2]; // the lower triangle, row by row

  RComplex<double> element(int b, int r, int c) const
  {
    return r == c ? RComplex<double>(diag[b][r], 0) : c < r ? offd[b][below(r, c)] : conj(offd[b][below(c, r)]);
  }

  // Returns y + (A x)_k for one or more spinors x at this site, where A is the clover term there and k = 0 ... 11
  // counts spin and colour. A Pack holds one complex number for each spinor.
  template <class Spinor, class Pack> WREN_INLINE Pack rowTimesPlus(int k, const Spinor& x, const Pack& y) const
  {
    const int b = k / rows, r = k % rows;
    Pack re = y + diag[b][r] * x[k], im{};
    unrolled<rows>([&](int c) WREN_INLINE_LAMBDA {
      if (c == r) return;
      const RComplex<double>& a = offd[b][c < r ? below(r, c) : below(c, r)];
      re = re + a.real() * x[rows * b + c];
      im = c < r ? im + a.imag() * x[rows * b + c] : im - a.imag() * x[rows * b + c];
    });
    return addTimesPowerOfI(re, 1, im);
  }
  // Returns A x + y, where A is the clover term at this site. Every row reads its elements of A anew: there are too few
  // registers to keep them for a second use.
  WREN_INLINE LaneSpinor timesPlus(const LaneSpinor& x, const LaneSpinor& y) const
  {
    return LaneSpinor::of([&](int k) WREN_INLINE_LAMBDA {
      const PrimitiveClovTriang* anew = this;
      asm volatile("" : "+r"(anew));
      LaneVector<1> row;
      row[0] = anew->rowTimesPlus(k, x, y[k]);
      computeNow(row);
      return row[0];
    });
  }

  // Replaces the clover term A at this site by its inverse and returns ln det A. A block that is not positive ends the
  // run, with a line from this node that names the site.
  double invert(int site);
};

XMLWriter& operator<<(XMLWriter& xml, const PrimitiveClovTriang& t);
void write(XMLWriter& xml, const std::string& path, const PrimitiveClovTriang& t);
[[noreturn]] void read(XMLReader& xml, const std::string& path, PrimitiveClovTriang& t); // there is no format for it

// The clover term at every site of this node.
class CloverBlocks
{
public:
  CloverBlocks() = default;
  explicit CloverBlocks(int sites) : sites(sites), blocks(poolArray<PrimitiveClovTriang>(sites)) {}
  CloverBlocks(const CloverBlocks& other) : CloverBlocks(other.sites)
  {
    std::copy_n(other.blocks.get(), sites, blocks.get());
  }
  CloverBlocks& operator=(CloverBlocks other)
  {
    sites = other.sites;
    blocks = std::move(other.blocks);
    return *this;
  }

  WREN_INLINE PrimitiveClovTriang& operator[](int site) { return blocks[site]; }
  WREN_INLINE const PrimitiveClovTriang& operator[](int site) const { return blocks[site]; }
  // Returns the clover term at a site. The unused second index lets Stencil::apply prefetch it like a field.
  WREN_INLINE const PrimitiveClovTriang& operator()(int site, int) const { return blocks[site]; }

private:
  int sites = 0;
  PoolArray<PrimitiveClovTriang> blocks;
};
} // namespace Kestrel
