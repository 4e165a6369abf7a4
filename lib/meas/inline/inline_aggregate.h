// All measurements of the program.
#pragma once

namespace Kestrel::InlineAggregateEnv {
bool registerAll();
}
