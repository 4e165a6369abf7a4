// Message passing between the nodes of a run: the one header that its users include. Needs no MPI header.
#pragma once

#include <cstdarg>
#include <cstddef>
#include <cstdint>
#include <cstdio>

// The status that message-passing functions return: Skua_SUCCESS, another code that begins with Skua_, or an error code
// of MPI.
using Skua_status_t = int;
using Skua_bool_t = int;

enum : Skua_status_t {
  Skua_SUCCESS = 0,
  Skua_ERROR = 4097,
  Skua_NOT_INITED,
  Skua_RTENV_ERR,
  Skua_CPUINFO_ERR,
  Skua_NODEINFO_ERR,
  Skua_NOMEM_ERR,
  Skua_MEMSIZE_ERR,
  Skua_HOSTNAME_ERR,
  Skua_INITSVC_ERR,
  Skua_TOPOLOGY_EXISTS,
  Skua_CH_TIMEOUT,
  Skua_NOTSUPPORTED,
  Skua_SVC_BUSY,
  Skua_BAD_MESSAGE,
  Skua_INVALID_ARG,
  Skua_INVALID_TOPOLOGY,
  Skua_NONEIGHBOR_INFO,
  Skua_MEMSIZE_TOOBIG,
  Skua_BAD_MEMORY,
  Skua_NO_PORTS,
  Skua_NODE_OUTRANGE,
  Skua_CHDEF_ERR,
  Skua_MEMUSED_ERR,
  Skua_INVALID_OP,
  Skua_TIMEOUT,
  Skua_MAX_STATUS
};

enum Skua_ictype_t { Skua_SWITCH = 0, Skua_GRID = 1, Skua_MESH = 1, Skua_FATTREE = 2 };

enum Skua_thread_level_t { Skua_THREAD_SINGLE, Skua_THREAD_FUNNELED, Skua_THREAD_SERIALIZED, Skua_THREAD_MULTIPLE };

// --- Start and stop ---

// Starts MPI, and takes the option "-skua-geom" with its numbers (the extents of the machine) out of the arguments.
Skua_status_t Skua_init_msg_passing(int* argc, char*** argv, Skua_thread_level_t required,
                                    Skua_thread_level_t* provided);
void Skua_finalize_msg_passing();
Skua_bool_t Skua_is_initialized();

// Ends every process of the run with this status, or the calling process alone while MPI is not running.
[[noreturn]] void Skua_abort(int status);
[[noreturn]] void Skua_abort_string(int status, const char* message);

// --- This node and the machine ---

Skua_ictype_t Skua_get_msg_passing_type();
int Skua_get_number_of_nodes();
int Skua_get_node_number();
Skua_bool_t Skua_is_primary_node();
int Skua_io_node(int node);
int Skua_master_io_node();

// The number of dimensions of the machine's node grid, which the option "-skua-geom" gives. 0 without the option.
int Skua_get_allocated_number_of_dimensions();
const int* Skua_get_allocated_dimensions();  // null without "-skua-geom"
const int* Skua_get_allocated_coordinates(); // of this node; null without "-skua-geom"

// --- The logical grid of nodes: periodic, the first direction fastest ---

Skua_status_t Skua_declare_logical_topology(const int* dims, int ndim);
Skua_bool_t Skua_logical_topology_is_declared();
int Skua_get_logical_number_of_dimensions();

// The number of nodes along each direction of the logical grid, over which the lattice is divided. Has at least four
// entries: directions beyond those of the grid have one node.
const int* Skua_get_logical_dimensions();
const int* Skua_get_logical_coordinates();        // of this node; at least four, 0 beyond the grid's directions
int* Skua_get_logical_coordinates_from(int node); // to be freed with free(); null for a node outside the grid

int Skua_get_node_number_from(const int* coordinates);

// Divides a lattice equally among the nodes. Uses the node grid that was declared or that "-skua-geom" gives; without
// one, chooses a grid and declares it.
Skua_status_t Skua_layout_grid(const int* lattice_size, int ndim);
const int* Skua_get_subgrid_dimensions();
int Skua_get_number_of_subgrid_sites();

// --- Memory for messages ---

struct Skua_mem_t
{
  void* aligned_ptr;
  void* allocated_ptr;
};

Skua_mem_t* Skua_allocate_aligned_memory(std::size_t nbytes, std::size_t alignment, int flags);
Skua_mem_t* Skua_allocate_memory(std::size_t nbytes);
void* Skua_get_memory_pointer(Skua_mem_t* memory);
void Skua_free_memory(Skua_mem_t* memory);

// Describes the memory that a message is sent from or received into. The caller keeps that memory and frees it.
using Skua_msgmem_t = struct Message_Memory*;

Skua_msgmem_t Skua_declare_msgmem(void* buffer, std::size_t nbytes);

// Describes nblocks blocks of blksize bytes, the first at base, whose starts lie `stride` bytes apart.
Skua_msgmem_t Skua_declare_strided_msgmem(void* base, std::size_t blksize, int nblocks, std::size_t stride);
Skua_msgmem_t Skua_declare_strided_array_msgmem(void* const* base, const std::size_t* blksize, const int* nblocks,
                                                const std::size_t* stride, int narray);
void Skua_free_msgmem(Skua_msgmem_t memory);

// --- Persistent messages: declared once, started and waited for as often as needed ---

using Skua_msghandle_t = struct Message_Handle*;

// Declares a message that comes from another node into this memory. Returns null when that fails;
// Skua_get_error_number(nullptr) then says why. The priority has no effect.
Skua_msghandle_t Skua_declare_receive_from(Skua_msgmem_t memory, int node, int priority);

// Declares a message that goes from this memory to another node. Returns null when that fails.
Skua_msghandle_t Skua_declare_send_to(Skua_msgmem_t memory, int node, int priority);

// Declares a message that comes from the next node along dir: the forward one when isign > 0, else the backward one.
// Returns null when the grid has no such direction.
Skua_msghandle_t Skua_declare_receive_relative(Skua_msgmem_t memory, int dir, int isign, int priority);

// Declares a message that goes to the next node along dir: the forward one when isign > 0, else the backward one.
// Returns null when the grid has no such direction.
Skua_msghandle_t Skua_declare_send_relative(Skua_msgmem_t memory, int dir, int isign, int priority);

// Joins messages into one handle, which starts them and waits for them together. Takes ownership of their handles.
Skua_msghandle_t Skua_declare_multiple(const Skua_msghandle_t* handles, int nhandle);
void Skua_free_msghandle(Skua_msghandle_t handle);

Skua_status_t Skua_start(Skua_msghandle_t handle);
Skua_status_t Skua_wait(Skua_msghandle_t handle);
Skua_status_t Skua_wait_all(const Skua_msghandle_t* handles, int nhandle);
Skua_bool_t Skua_is_complete(Skua_msghandle_t handle);

// --- Collective operations: every node calls them in the same order, and every node gets the result in place ---

Skua_status_t Skua_sum_int(int* value);
Skua_status_t Skua_sum_float(float* value);
Skua_status_t Skua_sum_double(double* value);
Skua_status_t Skua_sum_double_extended(double* value);
Skua_status_t Skua_sum_float_array(float* values, int count);
Skua_status_t Skua_sum_double_array(double* values, int count);
Skua_status_t Skua_max_float(float* value);
Skua_status_t Skua_min_float(float* value);
Skua_status_t Skua_max_double(double* value);
Skua_status_t Skua_min_double(double* value);
Skua_status_t Skua_xor_ulong(std::uint64_t* value);

// The operation of a reduction: combines `in` into `inout`. The order in which nodes are combined is not fixed.
using Skua_binary_func = void (*)(void* inout, void* in);
Skua_status_t Skua_binary_reduction(void* buffer, std::size_t nbytes, Skua_binary_func combine);

Skua_status_t Skua_broadcast(void* buffer, std::size_t nbytes); // from node 0
Skua_status_t Skua_barrier();
double Skua_time(); // wall clock, in seconds

// --- Errors and messages ---

const char* Skua_error_string(Skua_status_t status); // valid until the next call
Skua_status_t Skua_get_error_number(Skua_msghandle_t handle);
const char* Skua_get_error_string(Skua_msghandle_t handle);

// Prints a message as one line, behind a prefix that names the node. Prints at most 1023 characters of the message, but
// returns its full length.
[[gnu::format(printf, 3, 0)]] int Skua_fprintf_tag(std::FILE* stream, const char* tag, const char* format,
                                                   std::va_list arguments);
[[gnu::format(printf, 2, 3)]] int Skua_fprintf(std::FILE* stream, const char* format, ...);
[[gnu::format(printf, 1, 2)]] int Skua_printf(const char* format, ...);
[[gnu::format(printf, 1, 2)]] int Skua_info(const char* format, ...);
[[gnu::format(printf, 1, 2)]] int Skua_error(const char* format, ...);

// Sets the verbosity level, which has no effect, and returns the previous one.
int Skua_verbose(int level);
int Skua_profcontrol(int level);

void Skua_reset_total_skua_time();
double Skua_get_total_skua_time();
