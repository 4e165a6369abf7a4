// The measurements on staggered quarks.
#pragma once

namespace Kestrel::InlineStaggeredHadronAggregateEnv {
// Registers the measurements on staggered quarks. Returns false if those on four-spin quarks are registered already:
// they have a measurement of the same name, "APPLY_FERM_STATE".
bool registerAll();
} // namespace Kestrel::InlineStaggeredHadronAggregateEnv
