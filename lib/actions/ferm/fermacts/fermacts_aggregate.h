// All fermion actions of Wilson type that an input can name, with the solvers and states that they need.
#pragma once

namespace Kestrel {
namespace WilsonTypeFermActs4DEnv {
bool registerAll();
}
namespace WilsonTypeFermActs5DEnv {
bool registerAll();
}
namespace WilsonTypeFermActsEnv { // of four and of five dimensions
bool registerAll();
}
} // namespace Kestrel
