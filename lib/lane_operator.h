// The fast road of the conjugate gradient. A LinearOperator that also derives from LaneOperator has its columns solved
// side by side; a LinearOperatorArray that does has its slices in the lanes. Either supplies one function.
#pragma once

#include "boundcond.h"
#include "plusminus.h"
#include "wren_lanefield.h"

namespace Kestrel {
// The columns of one solve. More would read the links less often, but the solve would outgrow two propagators.
inline constexpr int columnsTogether = 4;

// Where an operator's last pass puts M psi, site by site: the solver's own work on it then costs no pass.
template <class T> class LaneResult
{
public:
  using Site = typename LaneField<T>::Site;

  explicit LaneResult(LaneField<T>& chi) : chi(chi), norm(chi.lanes()) {}                   // chi = M psi
  LaneResult(LaneField<T>& chi, const LaneReals& a) : chi(chi), a(&a), norm(chi.lanes()) {} // chi -= a M psi

  // Once for every site of the operator's subset and every group.
  WREN_INLINE void put(int site, int g, const Site& Mpsi)
  {
    Site x = Mpsi;
    if (a) x = chi(site, g) - (*a)[g] * x;
    chi(site, g) = x;
    norm[g] += squares(x);
  }
  const LaneField<T>& field() const { return chi; }               // for the list of what a hook touches
  std::vector<double> norms() const { return norm.globalSums(); } // |chi|^2 by lane

private:
  LaneField<T>& chi;
  const LaneReals* a = nullptr;
  LaneReals norm;
};

// The direction p of the conjugate gradient, with the last iteration's step still to be taken.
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

// M^dag M in two steps, between which the conjugate gradient needs |M psi|^2. All fields live on the operator's subset,
// and lanes left over stay zero.
template <class T> class LaneNormalOperator
{
public:
  // Return |M psi|^2 by lane, and leave in work what the second step needs. A direction is advanced first.
  virtual std::vector<double> firstStep(LaneField<T>& work, const LaneField<T>& psi) const = 0;
  virtual std::vector<double> firstStep(LaneField<T>& work, const LaneDirection<T>& direction) const = 0;
  // Puts M^dag M psi into chi.
  virtual void secondStep(LaneResult<T>& chi, const LaneField<T>& work) const = 0;

protected:
  ~LaneNormalOperator() = default;
};

// The steps are M and M^dag.
template <class T> class LaneOperator : public LaneNormalOperator<T>
{
public:
  // Puts M psi, or M^dag psi, into chi.
  virtual void applyToLanes(LaneResult<T>& chi, const LaneField<T>& psi, PlusMinus isign) const = 0;

  // Advances every site and group once, then puts M p. An operator that begins with a pass over p makes one of the two.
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

// What modifyF does, for hooks: zero on the sites where the boundary condition holds fermions at zero.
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
