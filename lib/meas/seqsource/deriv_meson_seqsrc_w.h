// Sequential sources of mesons with a covariant derivative at the sink.
#pragma once

namespace Kestrel::DerivMesonSeqSourceEnv {
bool registerAll();
}
