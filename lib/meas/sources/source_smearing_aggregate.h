// All smearings of given sources.
#pragma once

namespace Kestrel::QuarkSourceSmearingEnv {
bool registerAll();
}
