// All baryon operators.
#pragma once

namespace Kestrel::BaryonOperatorEnv {
bool registerAll();
}
