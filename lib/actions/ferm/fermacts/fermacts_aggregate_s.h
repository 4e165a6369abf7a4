// All actions on fields of one spin that an input can name, with the solvers and states that they need.
#pragma once

namespace Kestrel::StaggeredTypeFermActsEnv {
bool registerAll();
}
