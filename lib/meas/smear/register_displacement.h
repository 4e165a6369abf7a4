// Registers a kind of displacement for one type of quark field.
#pragma once

#include "meas/smear/create_kind.h"
#include "meas/smear/quark_displacement.h"

namespace Kestrel {
// Lets the input choose a quark displacement by name. Kind<T> displaces fields T, with parameters in Kind<T>::Record.
template <class T, template <class> class Kind> bool registerDisplacement(const std::string& name)
{
  constexpr auto create = createKind<QuarkDisplacement<T>, Kind<T>, typename Kind<T>::Record>;
  return registerKind<QuarkDisplacementFactory<T>, create>(name);
}
} // namespace Kestrel
