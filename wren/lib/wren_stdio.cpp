#include "wren_stdio.h"

#include <iostream>

namespace Wren::WrenIO {
// Ready before any code runs: static objects of other files may report errors.
constinit StandardInputStream cin(std::cin);
constinit StandardOutputStream cout(std::cout);
constinit StandardOutputStream cerr(std::cerr);
} // namespace Wren::WrenIO
