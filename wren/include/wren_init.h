// Start, stop and abort of the library and of the message passing under it.
#pragma once

namespace Wren {
// Reads "-h", "-V" and "-geom" and leaves them in place; "-skua-geom" and its numbers are removed. The same arguments
// on every process.
void Wren_initialize(int* argc, char*** argv);
void Wren_finalize();
bool Wren_isInitialized();

// Ends every process of the run with this status, also before start-up and after Wren_finalize.
[[noreturn]] void Wren_abort(int status);

// What a process does before that, such as removing a file that is not complete. One at a time; nullptr is none.
void Wren_onAbort(void (*step)());

// Places for a host that stops computing for a while; nothing to do here.
void Wren_suspend();
void Wren_resume();
} // namespace Wren
