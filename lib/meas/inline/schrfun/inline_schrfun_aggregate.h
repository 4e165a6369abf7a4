// The measurements of the Schroedinger functional.
#pragma once

namespace Kestrel::InlineSchrFunAggregateEnv {
bool registerAll();
}
