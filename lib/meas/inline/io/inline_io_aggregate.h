// The family of measurements that work on the store of named objects.
#pragma once

namespace Kestrel::InlineIOAggregateEnv {
bool registerAll();
} // namespace Kestrel::InlineIOAggregateEnv
