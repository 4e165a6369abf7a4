#include "meas/hadron/simple_spin_insertion_w.h"

#include "meas/hadron/spin_insertion.h"
#include "meas/smear/create_kind.h"

namespace Kestrel::SimpleSpinInsertionEnv {
namespace {
template <class T> struct LeftSpinInsert : SpinInsertion<T>
{
  explicit LeftSpinInsert(const Params& param) : gamma(param.gamma) {}
  T operator()(const T& quark) const override { return Gamma(gamma) * quark; }
  const int gamma;
};

template <class T> struct RightSpinInsert : SpinInsertion<T>
{
  explicit RightSpinInsert(const Params& param) : gamma(param.gamma) {}
  T operator()(const T& quark) const override { return quark * Gamma(gamma); }
  const int gamma;
};

template <template <class> class Kind, class T> bool registerAs(const std::string& name)
{
  return registerKind<SpinInsertionFactory<T>, createKind<SpinInsertion<T>, Kind<T>, Params>>(name);
}
} // namespace

bool registerAll()
{
  bool success = registerAs<LeftSpinInsert, LatticePropagator>("LEFT_GAMMA_INSERTION");
  success &= registerAs<RightSpinInsert, LatticePropagator>("RIGHT_GAMMA_INSERTION");
  success &= registerAs<LeftSpinInsert, LatticeFermion>("GAMMA_INSERTION");
  return success;
}
} // namespace Kestrel::SimpleSpinInsertionEnv
