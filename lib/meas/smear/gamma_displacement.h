// The quark displacement "GAMMA_INSERTION": a product of gamma matrices from the left.
#pragma once

#include "meas/smear/create_kind.h"
#include "meas/smear/quark_displacement.h"

namespace Kestrel::GammaDisplacementEnv {
extern const std::string name;
bool registerAll();

// The number of the matrix product, an index for Gamma().
struct Params
{
  int gamma = 0;

  KESTREL_RECORD_FORMS(Params)
  void members(Members& m)
  {
    m.required("gamma", gamma);
    // Stops a bad number with a std::string before a QuarkDisplace can be made from it.
    if (gamma < 0 || gamma >= Ns * Ns) throw "gamma should be from 0 to 15 but is " + std::to_string(gamma);
  }
};

template <class T> class QuarkDisplace : public QuarkDisplacement<T>
{
public:
  explicit QuarkDisplace(const Params& param) : gamma(param.gamma) {}
  // Acts on spin at each site alone, so it needs no links, and both signs give the same result.
  void operator()(T& quark, const GaugeField&, PlusMinus) const override { quark = Gamma(gamma) * quark; }

private:
  const int gamma;
};

// Staggered fields and colour vectors have no spin index for Gamma to act on, hence no creators
// for them.
KESTREL_CREATOR(createProp, QuarkDisplacement, QuarkDisplace, LatticePropagator);
KESTREL_CREATOR(createFerm, QuarkDisplacement, QuarkDisplace, LatticeFermion);
} // namespace Kestrel::GammaDisplacementEnv
