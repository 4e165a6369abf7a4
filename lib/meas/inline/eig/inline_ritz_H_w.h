// The measurement "RITZ_KS_HERM_WILSON": low modes of a Hermitian Wilson-type operator, for the store.
#pragma once

#include "handle.h"
#include "linearop.h"

namespace Kestrel {
struct EigenInfo;
struct RitzParams_t;

// Computes the low modes of H^2 = M^dag M, from them the low modes of H, and the largest |eigenvalue| of H.
void RitzCode4DHw(const Handle<LinearOperator<LatticeFermion>>& MdagM, const Handle<LinearOperator<LatticeFermion>>& H,
                  const RitzParams_t& params, XMLWriter& xml_out, EigenInfo& eigenInfo);
} // namespace Kestrel

namespace Kestrel::InlineRitzEnv {
extern const std::string name;
bool registerAll();
} // namespace Kestrel::InlineRitzEnv
