// All sequential sources.
#pragma once

namespace Kestrel::HadronSeqSourceEnv {
bool registerAll();
}
