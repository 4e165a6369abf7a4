// The measurements on quarks of Wilson type, with the fermion actions that they need.
#pragma once

namespace Kestrel::InlineHadronAggregateEnv {
bool registerAll();
}
