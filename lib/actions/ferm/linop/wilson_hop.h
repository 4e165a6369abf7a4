// The hopping term of all Wilson-type operators, the kernel in which a run spends its time.
#pragma once

#include "complex_pack.h"
#include "kestrel.h"
#include "plusminus.h"

#include <array>
#include <memory>
#include <vector>

namespace Kestrel {
// (D psi)(x) = sum over mu of U_mu(x) (1 - gamma_mu) psi(x + mu) + U_mu(x - mu)^dag (1 + gamma_mu) psi(x - mu), from
// one checkerboard to the other. MINUS applies the adjoint, which is the same with both signs turned.
//
// A target site takes 1320 flops and 1.7 kB: 1152 bytes of links, its neighbours once each, itself, and the indices.
class WilsonHop
{
public:
  WilsonHop() = default;
  explicit WilsonHop(const multi1d<LatticeColorMatrix>& u);

  // chi = D psi on rb[cb]. Collective, as is the next.
  void apply(LatticeFermion& chi, const LatticeFermion& psi, PlusMinus isign, int cb) const;

  // chi = a phi + b D psi on rb[cb]; chi may be phi.
  void apply(LatticeFermion& chi, double a, const LatticeFermion& phi, double b, const LatticeFermion& psi,
             PlusMinus isign, int cb) const;

private:
#if defined __AVX512F__
  static constexpr int width = 4;
#elif defined __AVX__
  static constexpr int width = 2;
#else
  static constexpr int width = 1;
#endif
  static constexpr int directions = 2 * Nd; // forward and backward along every axis, in the order of the sum

  using Pack = ComplexPack<width>;
  using Link = std::array<Pack, Nc * Nc>; // column by column, as the product reads it

  // Some target sites with what the kernel reads for them, in its order.
  struct Sites
  {
    int target[width];
    int source[directions][width]; // as in Map::sources()
  };
  struct Checkerboard
  {
    std::vector<Sites> sites; // those without a neighbour on another node first
    int interior = 0;         // the number of these
    Link* links = nullptr;    // one a direction for every element of sites
  };
  struct FreeLinks
  {
    void operator()(Link* links) const;
  };
  class Halo;

  static const Map& neighbours(int direction);
  void orderSites(int cb);

  template <int isign, class Finish> void run(const LatticeFermion& psi, int cb, const Finish& finish) const;

  std::array<Checkerboard, 2> checkerboards;
  std::unique_ptr<Link[], FreeLinks> links;
};
} // namespace Kestrel
