// The low modes of a Hermitian Dirac operator, as an object of the store.
#pragma once

#include "kestrel.h"

namespace Kestrel {
struct EigenInfo
{
  multi1d<Real> eigenvalues;
  multi1d<LatticeFermion> eigenvectors; // one for each eigenvalue
  Real largestEigenvalue = 0;           // of the whole spectrum
};
} // namespace Kestrel
