// Sequential sources of the nucleon and the Delta, for a current on the U or on the D quark.
#pragma once

namespace Kestrel::SimpleBaryonSeqSourceEnv {
bool registerAll();
}
