// The measurements on gauge fields alone.
#pragma once

namespace Kestrel::InlineGlueAggregateEnv {
bool registerAll();
}
