// The domain-wall operators. With D_W the Wilson operator of mass -M5, all of them are
//   (M psi)[s] = (1 + b5[s] D_W) psi[s] - (1 - c5[s] D_W) (P+ psi[s - 1] + P- psi[s + 1]),
// where psi[-1] stands for -m_q psi[N5 - 1] and psi[N5] for -m_q psi[0]. An operator with a `create` is constructed
// from the arguments of that, or empty and then created.
#pragma once

#include "slice_linop.h"

namespace Kestrel {
// Returns N5, the number of slices. Fewer than 2, or more than a SliceMatrix holds, end the run.
int checkedN5(int N5);

struct DomainWall
{
  DomainWall() = default;
  DomainWall(const Real& M5, const multi1d<Real>& b5, const multi1d<Real>& c5, const Real& m_q, int N5);
  DomainWall(const Real& M5, const Real& b5, const Real& c5, const Real& m_q, int N5,
             const AnisoParam_t& aniso = AnisoParam_t());

  double wilsonDiagonal() const { return 1 + 3 * anisoFactor(aniso) - toDouble(M5); } // D_W is this - D / 2
  SliceBlocks blocks() const;

  Real M5, m_q;
  multi1d<Real> b5, c5;
  AnisoParam_t aniso;
};

// Base class of the domain-wall operators. The parameter Base is UnprecSliceLinOp, or EvenOddPrecSliceLinOp for the
// even-odd ones.
template <class Base> class DWLikeLinOp : public Base
{
public:
  // chi = (1 - c5[s] D_W) psi on all sites, or the adjoint, with the Wilson operator D_W of the domain wall.
  virtual void Dminus(LatticeFermion& chi, const LatticeFermion& psi, PlusMinus isign, int s) const;

protected:
  void setUp(typename Base::State state, const DomainWall& wall)
  {
    this->wall = wall;
    Base::setUp(state, wall.blocks(), wall.aniso);
  }

private:
  DomainWall wall;
};
using UnprecDWLikeLinOpBaseArray = DWLikeLinOp<UnprecSliceLinOp>;
using EvenOddPrecDWLikeLinOpBaseArray = DWLikeLinOp<EvenOddPrecSliceLinOp>;

// Shamir's domain-wall operator: b5 = 1 and c5 = 0. No other domain-wall operator can be anisotropic.
template <class Base> class ShamirLinOp : public Base
{
public:
  ShamirLinOp(typename Base::State state, const Real& M5, const Real& m_q, int N5, const AnisoParam_t& aniso)
  {
    this->setUp(state, DomainWall(M5, 1, 0, m_q, N5, aniso));
  }
  void Dminus(LatticeFermion&, const LatticeFermion&, PlusMinus, int) const override
  {
    abortRun("Dminus not implemented");
  }
};
using UnprecDWLinOpArray = ShamirLinOp<UnprecDWLikeLinOpBaseArray>;

class EvenOddPrecDWLinOpArray : public ShamirLinOp<EvenOddPrecDWLikeLinOpBaseArray>
{
public:
  using ShamirLinOp::ShamirLinOp;
  std::uint64_t evenEvenNFlops() const override { return flops(48, 24); }
  std::uint64_t oddOddNFlops() const override { return flops(48, 24); }
  std::uint64_t evenOddNFlops() const override { return flops(1344); }
  std::uint64_t oddEvenNFlops() const override { return flops(1344); }
  std::uint64_t evenEvenInvNFlops() const override { return flops(120, -96); }
  std::uint64_t nFlops() const override { return ShamirLinOp::nFlops() + flops(24); }
};

// Domain-wall operator on all sites, with coefficients b5 and c5 for each slice.
class UnprecNEFDWLinOpArray : public UnprecDWLikeLinOpBaseArray
{
public:
  UnprecNEFDWLinOpArray() = default;
  UnprecNEFDWLinOpArray(State state, const auto&... arguments) { create(state, arguments...); }
  void create(State state, const Real& M5, const multi1d<Real>& b5, const multi1d<Real>& c5, const Real& m_q, int N5)
  {
    setUp(state, DomainWall(M5, b5, c5, m_q, N5));
  }
};
// Even-odd domain-wall operator with coefficients b5 and c5 for each slice.
class EvenOddPrecGenNEFDWLinOpArray : public EvenOddPrecDWLikeLinOpBaseArray
{
public:
  EvenOddPrecGenNEFDWLinOpArray() = default;
  EvenOddPrecGenNEFDWLinOpArray(State state, const auto&... arguments) { create(state, arguments...); }
  void create(State state, const Real& M5, const Real& m_q, const multi1d<Real>& b5, const multi1d<Real>& c5, int N5)
  {
    setUp(state, DomainWall(M5, b5, c5, m_q, N5));
  }
};

// Even-odd domain-wall operator with one b5 and one c5 for all slices. It offers no force.
class EvenOddPrecNEFDWLinOpArray : public EvenOddPrecDWLikeLinOpBaseArray
{
public:
  EvenOddPrecNEFDWLinOpArray() = default;
  EvenOddPrecNEFDWLinOpArray(State state, const auto&... arguments) { create(state, arguments...); }
  void create(State state, const Real& M5, const Real& b5, const Real& c5, const Real& m_q, int N5)
  {
    setUp(state, DomainWall(M5, b5, c5, m_q, N5));
  }
  void applyDerivOffDiag(GaugeField&, const Field&, const Field&, PlusMinus, int) const override
  {
    notImplemented("EvenOdd");
  }
};

// Even-odd domain-wall operator with b5 = c5 = 1, for overlap quarks with the Wilson kernel. It offers no force.
class EvenOddPrecOvDWLinOpArray : public EvenOddPrecNEFDWLinOpArray
{
public:
  EvenOddPrecOvDWLinOpArray() = default;
  EvenOddPrecOvDWLinOpArray(State state, const auto&... arguments) { create(state, arguments...); }
  void create(State state, const Real& M5, const Real& m_q, int N5) { setUp(state, DomainWall(M5, 1, 1, m_q, N5)); }
};
// Domain-wall operator on all sites with b5 = c5 = 1, for overlap quarks with the Wilson kernel. It offers no force.
class UnprecOvDWLinOpArray : public UnprecDWLikeLinOpBaseArray
{
public:
  UnprecOvDWLinOpArray() = default;
  UnprecOvDWLinOpArray(State state, const auto&... arguments) { create(state, arguments...); }
  void create(State state, const Real& M5, const Real& m_q, int N5) { setUp(state, DomainWall(M5, 1, 1, m_q, N5)); }
  using DWLikeLinOp::deriv;
  void deriv(GaugeField&, const Field&, const Field&, PlusMinus) const override { notImplemented("deriv"); }
};

// The Hermitian form gamma5 R M of Shamir's domain-wall operator M, where R reverses the order of the slices.
class lg5RHermArray : public LinearOperatorArray<LatticeFermion>
{
public:
  using LinearOperatorArray::operator();
  explicit lg5RHermArray(LinearOperatorArray* M) : M(M) {} // takes over M
  int size() const override { return M->size(); }
  const OrderedSubset& subset() const override { return M->subset(); }
  void operator()(Field& chi, const Field& psi, PlusMinus) const override;

private:
  const Handle<LinearOperatorArray> M;
};
} // namespace Kestrel
