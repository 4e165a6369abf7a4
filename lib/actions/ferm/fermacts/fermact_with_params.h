// What most four-dimensional actions of Wilson type consist of; they add their linOp. Where gamma5 M is not Hermitian
// they override hermitianLinOp too: the one here would give wrong eigenvalues without a word.
#pragma once

#include "actions/ferm/linop/mdagm_linop.h"
#include "fermact.h"

namespace Kestrel {
// A four-dimensional action that holds its parameters and the creator of its states, which are links with a boundary
// condition. Base is the action's interface.
template <class Base, class Params> class FermActWithParams : public Base
{
public:
  FermActWithParams(const Handle<CreateFermState<LatticeFermion>>& creator, const Params& param)
      : creator(creator), param(param)
  {
  }
  const CreateFermState<LatticeFermion>& getCreateState() const override { return *creator; }
  LinearOperator<LatticeFermion>* hermitianLinOp(typename Base::State state) const override
  {
    return new lgherm<LatticeFermion>(this->linOp(state));
  }

protected:
  const Handle<CreateFermState<LatticeFermion>> creator;
  const Params param;
};
} // namespace Kestrel
