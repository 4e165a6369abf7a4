// Start and end of a run, and its command line.
#pragma once

#include "io/run_files.h"

namespace Kestrel {
// Starts the lattice library and reads the program's options, here with the name that each has by default:
//   -i, --kestrel-i FILE     input        (DATA)
//   -o, --kestrel-o FILE     output       (XMLDAT)
//   -l, --kestrel-l FILE     log          (XMLLOG)
//   -cwd, --kestrel-cwd DIR  where relative names start
//   -h, --help
// Other options are ignored: the lattice library and the message passing have their own.
void initialize(int* argc, char*** argv);
void finalize(); // closes the run's output and log, and stops the lattice library
[[noreturn]] void abort(int status);
} // namespace Kestrel
