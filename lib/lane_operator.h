// What an operator needs for the fast conjugate gradient, which keeps several fields side by side, one in each lane of
// the vector registers: columns of a propagator for a LinearOperator, slices of the fifth dimension for a
// LinearOperatorArray. The operator also derives from LaneOperator, and supplies applyToLanes.
#pragma once

#include "boundcond.h"
#include "plusminus.h"
#include "wren_lanefield.h"

namespace Kestrel {
// How many columns of a Wilson-type propagator are solved together. With more, the links would be read less often, but
// the solver would need more memory.
inline constexpr int columnsTogether = 4;

// Receives M psi from an operator site by site, and combines each value with the solver's field chi at once. This saves
// a pass over the memory.
template <class T> class LaneResult
{
public:
  using Site = typename LaneField<T>::Site;

  explicit LaneResult(LaneField<T>& chi) : chi(chi), norm(chi.lanes()) {}                   // chi = M psi
  LaneResult(LaneField<T>& chi, const LaneReals& a) : chi(chi), a(&a), norm(chi.lanes()) {} // chi -= a M psi

  // Sets chi to M psi at one site, or to chi - a M psi if this object has a factor a. g is the index of a group of
  // fields that share vector registers. To be called once for each site and group, since it also sums |chi|^2.
  WREN_INLINE void put(int site, int g, const Site& Mpsi)
  {
    Site x = Mpsi;
    if (a) x = chi(site, g) - (*a)[g] * x;
    chi(site, g) = x;
    norm[g] += squares(x);
  }
  const LaneField<T>& field() const { return chi; }               // for a Stencil to fetch ahead
  std::vector<double> norms() const { return norm.globalSums(); } // |chi|^2 of each lane

private:
  LaneField<T>& chi;
  const LaneReals* a = nullptr;
  LaneReals norm;
};

// Updates the solution psi and the search direction p of the conjugate gradient: psi += a p, then p = r + b p, where r
// is the residual.
template <class T> struct LaneDirection
{
  LaneField<T>&psi, &p;
  const LaneField<T>& r;
  const LaneReals &a, &b;

  WREN_INLINE void advance(int site, int g) const
  {
    const typename LaneField<T>::Site old = p(site, g);
    psi(site, g) = psi(site, g) + a[g] * old;
    p(site, g) = r(site, g) + b[g] * old;
  }
  void advance() const
  {
    p.forEach([this](int site, int g) WREN_INLINE_LAMBDA { advance(site, g); });
  }
};

// Applies M^dag M in two steps, because the conjugate gradient needs |M psi|^2 in between. Works on several fermion
// fields at once, one in each lane of the vector registers, on the sites of the operator's subset. Unused lanes hold
// zeros.
template <class T> class LaneNormalOperator
{
public:
  // Does the first half of M^dag M psi for several fields psi, one in each vector lane. Leaves in work what secondStep
  // needs, and returns |M psi|^2 of each field.
  virtual std::vector<double> firstStep(LaneField<T>& work, const LaneField<T>& psi) const = 0;
  // Calls direction.advance() to get the next search directions p, one in each vector lane, then does the first half of
  // M^dag M p. Leaves in work what secondStep needs, and returns |M p|^2 of each p.
  virtual std::vector<double> firstStep(LaneField<T>& work, const LaneDirection<T>& direction) const = 0;
  // Puts M^dag M psi into chi, from what firstStep has left in work.
  virtual void secondStep(LaneResult<T>& chi, const LaneField<T>& work) const = 0;

protected:
  ~LaneNormalOperator() = default;
};

// An operator M that works on several fermion fields at once, one in each lane of the vector registers: columns of a
// propagator, or slices of a five-dimensional field.
template <class T> class LaneOperator : public LaneNormalOperator<T>
{
public:
  // Puts M psi into chi, or M^dag psi for MINUS.
  virtual void applyToLanes(LaneResult<T>& chi, const LaneField<T>& psi, PlusMinus isign) const = 0;

  // Calls direction.advance() to get the next search direction p, then puts M p into Mp. An operator may override this
  // to do both in one pass over the memory.
  virtual void applyToDirection(LaneResult<T>& Mp, const LaneDirection<T>& direction) const
  {
    direction.advance();
    applyToLanes(Mp, direction.p, PLUS);
  }

protected:
  ~LaneOperator() = default;

private:
  std::vector<double> firstStep(LaneField<T>& work, const LaneField<T>& psi) const final
  {
    LaneResult<T> Mpsi(work);
    applyToLanes(Mpsi, psi, PLUS);
    return Mpsi.norms();
  }
  std::vector<double> firstStep(LaneField<T>& work, const LaneDirection<T>& direction) const final
  {
    LaneResult<T> Mp(work);
    applyToDirection(Mp, direction);
    return Mp.norms();
  }
  void secondStep(LaneResult<T>& chi, const LaneField<T>& Mpsi) const final { applyToLanes(chi, Mpsi, MINUS); }
};

// Sets a fermion to zero on the sites where the boundary condition holds it at zero: FermBC::modifyF for code that
// works site by site.
class FermionMask
{
public:
  FermionMask() = default;
  template <class T> explicit FermionMask(const FermBC<T>& bc) : held(Layout::sitesOnNode())
  {
    T probe = zero;
    for (int site = 0; site < std::ssize(held); ++site) *numbersOf(probe.elem(site)) = 1;
    bc.modifyF(probe);
    for (int site = 0; site < std::ssize(held); ++site) held[site] = *numbersOf(probe.elem(site)) == 0;
  }

  WREN_INLINE bool holds(int site) const { return held[site]; }
  template <int n> WREN_INLINE LaneVector<n> operator()(int site, const LaneVector<n>& x) const
  {
    LaneVector<n> y = x;
    if (held[site]) y = LaneVector<n>{};
    return y;
  }

private:
  std::vector<char> held;
};
} // namespace Kestrel
