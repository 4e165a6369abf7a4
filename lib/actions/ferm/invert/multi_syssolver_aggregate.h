// All multi-shift solvers that an inverter's group can name.
#pragma once

namespace Kestrel {
namespace MdagMMultiSysSolverEnv {
bool registerAll();
}
namespace MdagMMultiSysSolverArrayEnv {
bool registerAll();
}
} // namespace Kestrel
