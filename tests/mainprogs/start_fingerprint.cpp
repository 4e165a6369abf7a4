// Prints one number for each generated gauge field, which depends on every bit of it and on the place of every link.
#include "init/gauge_startup.h"

#include <cstring>

using namespace Kestrel;

static double fingerprint(const GaugeField& u)
{
  const auto& L = Layout::lattSize();
  LatticeReal mixed;
  Layout::forEachSite([&](int i, const Coords& x) {
    std::uint64_t h = x[0] + L[0] * (x[1] + L[1] * (x[2] + L[2] * std::uint64_t(x[3])));
    for (const auto& link : u)
      for (int k = 0; k < numbers<std::decay_t<decltype(link.elem(i))>>; ++k) {
        std::uint64_t bits;
        std::memcpy(&bits, &numbersOf(link.elem(i))[k], sizeof bits);
        h = (h ^ bits) * 0x9E3779B97F4A7C15;
        h ^= h >> 32;
      }
    mixed.elem(i).elem().elem().elem() = double(h >> 32); // sums of these are exact
  });
  return toDouble(sum(mixed));
}

int main(int argc, char** argv)
{
  Wren_initialize(&argc, &argv);
  multi1d<int> L(Nd);
  L[0] = 4, L[1] = 8, L[2] = 4, L[3] = 12;
  Layout::setLattSize(L);
  Layout::create();
  for (CfgType type : {CFG_TYPE_DISORDERED, CFG_TYPE_WEAK_FIELD, CFG_TYPE_CLASSICAL_SF}) {
    XMLReader file_xml, xml;
    GaugeField u;
    gaugeStartup(file_xml, xml, u, Cfg_t{type, ""});
    WrenIO::cout << "fingerprint " << fingerprint(u) << std::endl;
  }
  Wren_finalize();
}
