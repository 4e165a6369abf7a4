// All kinds of spin insertions.
#pragma once

namespace Kestrel::SpinInsertionEnv {
bool registerAll();
}
