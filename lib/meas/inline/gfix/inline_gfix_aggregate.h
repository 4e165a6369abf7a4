// The measurements that fix a gauge.
#pragma once

namespace Kestrel::InlineGFixAggregateEnv {
bool registerAll();
} // namespace Kestrel::InlineGFixAggregateEnv
