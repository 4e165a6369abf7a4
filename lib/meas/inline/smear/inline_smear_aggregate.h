// The measurements that smear.
#pragma once

namespace Kestrel::InlineSmearAggregateEnv {
bool registerAll();
}
