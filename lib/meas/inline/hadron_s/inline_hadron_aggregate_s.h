// The measurements on staggered quarks.
#pragma once

namespace Kestrel::InlineStaggeredHadronAggregateEnv {
// False after the hadron family's registration, which has taken the name "APPLY_FERM_STATE".
bool registerAll();
} // namespace Kestrel::InlineStaggeredHadronAggregateEnv
