// Sequential sources of mesons with one gamma matrix at the sink.
#pragma once

namespace Kestrel::SimpleMesonSeqSourceEnv {
bool registerAll();
}
