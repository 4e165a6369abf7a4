// Start, stop and abort of the library and of the message passing under it.
#pragma once

namespace Wren {
// Starts the library and message passing. Reads "-h", "-V" and "-geom" and leaves them in place, but removes
// "-skua-geom" and its numbers. Every process has to have the same arguments.
void Wren_initialize(int* argc, char*** argv);
void Wren_finalize();
bool Wren_isInitialized();

// Ends every process of the run with this status. Before message passing has started, or after it has ended, ends only
// the calling process.
[[noreturn]] void Wren_abort(int status);

// Sets what a process does before it aborts the run, such as removing a file that is not complete. A new step replaces
// the old one; nullptr removes it.
void Wren_onAbort(void (*step)());

// Has no effect. Marks the place where a program stops computing for a while.
void Wren_suspend();
void Wren_resume();
} // namespace Wren
