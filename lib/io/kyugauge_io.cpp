#include "io/kyugauge_io.h"

namespace Kestrel {
namespace {
// The real and the imaginary part of each entry of one link, column by column.
constexpr int reals = 2 * Nc * Nc;

// Where they are in the link of a field, which holds them row by row.
constexpr int place(int k)
{
  const int part = k % 2, row = k / 2 % Nc, column = k / 2 / Nc;
  return 2 * (Nc * row + column) + part;
}
} // namespace

void readKYU(multi1d<LatticeColorMatrix>& u, const std::string& file)
{
  BinaryReader in(file);
  multi1d<LatticeReal> x(reals);
  for (int mu = 0; mu < Nd; ++mu) {
    for (LatticeReal& real : x) read(in, real);
    for (int i = 0; i < Layout::sitesOnNode(); ++i)
      for (int k = 0; k < reals; ++k) numbersOf(u[mu].elem(i))[place(k)] = *numbersOf(x[k].elem(i));
  }
  in.finish("readKYU");
}

void writeKYU(const multi1d<LatticeColorMatrix>& u, const std::string& file)
{
  BinaryWriter out(file);
  multi1d<LatticeReal> x(reals);
  for (int mu = 0; mu < Nd; ++mu) {
    for (int i = 0; i < Layout::sitesOnNode(); ++i)
      for (int k = 0; k < reals; ++k) *numbersOf(x[k].elem(i)) = numbersOf(u[mu].elem(i))[place(k)];
    for (const LatticeReal& real : x) write(out, real);
  }
  out.finish("writeKYU");
}
} // namespace Kestrel
