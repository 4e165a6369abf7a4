#include "io/kyugauge_io.h"

namespace Kestrel {
namespace {
// The real and the imaginary part of each entry of one link, column by column.
constexpr int reals = 2 * Nc * Nc;

// f(k, place) for the k-th of them and its place in the link of a field, which holds them row by row.
template <class F> WREN_INLINE void forEachReal(F f)
{
  int k = 0;
  for (int column = 0; column < Nc; ++column)
    for (int row = 0; row < Nc; ++row)
      for (int part = 0; part < 2; ++part) f(k++, 2 * (Nc * row + column) + part);
}
} // namespace

void readKYU(multi1d<LatticeColorMatrix>& u, const std::string& file)
{
  BinaryReader in(file);
  multi1d<LatticeReal> x(reals);
  for (int mu = 0; mu < Nd; ++mu) {
    readSites(in, {.fields = reals}, sizeof(double), 1,
              [&](int k, int i, const char* data) { std::memcpy(numbersOf(x[k].elem(i)), data, sizeof(double)); });
    for (int i = 0; i < Layout::sitesOnNode(); ++i)
      forEachReal([&, link = numbersOf(u[mu].elem(i))](int k, int place) { link[place] = *numbersOf(x[k].elem(i)); });
  }
  in.finish("readKYU");
}

void writeKYU(const multi1d<LatticeColorMatrix>& u, const std::string& file)
{
  BinaryWriter out(file);
  multi1d<LatticeReal> x(reals);
  for (int mu = 0; mu < Nd; ++mu) {
    for (int i = 0; i < Layout::sitesOnNode(); ++i)
      forEachReal([&, link = numbersOf(u[mu].elem(i))](int k, int place) { *numbersOf(x[k].elem(i)) = link[place]; });
    writeSites(out, {.fields = reals}, sizeof(double), 1,
               [&](int k, int i, char* data) { std::memcpy(data, numbersOf(x[k].elem(i)), sizeof(double)); });
  }
  out.finish("writeKYU");
}
} // namespace Kestrel
