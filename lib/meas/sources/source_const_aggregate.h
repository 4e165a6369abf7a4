// All constructions of quark sources.
#pragma once

namespace Kestrel::QuarkSourceConstructionEnv {
bool registerAll();
}
