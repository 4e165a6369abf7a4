// All solvers that an inverter's group can name.
#pragma once

namespace Kestrel {
namespace LinOpSysSolverEnv {
bool registerAll();
}
namespace LinOpSysSolverArrayEnv {
bool registerAll();
}
namespace MdagMSysSolverEnv {
bool registerAll();
}
namespace MdagMSysSolverArrayEnv {
bool registerAll();
}
} // namespace Kestrel
