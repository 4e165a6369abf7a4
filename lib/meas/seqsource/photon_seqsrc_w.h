// Sequential sources with a photon's vertex, over a window of time slices.
#pragma once

namespace Kestrel::PhotonRhoSeqSourceEnv {
bool registerAll();
}
