// Start and end of a run, and its command line.
#pragma once

#include "io/run_files.h"

namespace Kestrel {
// Starts the lattice library and reads the options:
//   -i, --kestrel-i FILE     input        (DATA)
//   -o, --kestrel-o FILE     output       (XMLDAT)
//   -l, --kestrel-l FILE     log          (XMLLOG)
//   -cwd, --kestrel-cwd DIR  where relative names start
//   -h, --help
// What it doesn't know it ignores: the lattice library and the message passing have options of their own.
void initialize(int* argc, char*** argv);
void finalize(); // also closes the output
[[noreturn]] void abort(int status);
} // namespace Kestrel
