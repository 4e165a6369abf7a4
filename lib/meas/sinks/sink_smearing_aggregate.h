// All smearings of sinks.
#pragma once

namespace Kestrel::QuarkSinkSmearingEnv {
bool registerAll();
}
