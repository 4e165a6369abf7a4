// The measurements of eigenvalues.
#pragma once

namespace Kestrel::InlineEigAggregateEnv {
bool registerAll();
} // namespace Kestrel::InlineEigAggregateEnv
