// Communication: starting and waiting for messages, and the collective operations.
#include "Skua_mpi.h"

#include <algorithm>
#include <chrono>

// What a node leaves out after a failure, the others would wait for: the run ends here instead.
static Skua_status_t finished(int status, const char* function = __builtin_FUNCTION(), int line = __builtin_LINE())
{
  // The default arguments are filled in at the call, so the message names the function and line
  // that called this.
  if (status != MPI_SUCCESS) internal_error(Skua_error_string(status), __FILE__, function, line);
  return Skua_SUCCESS;
}

// --- Messages ---

static Skua_status_t refuse(Skua_msghandle_t handle, Skua_status_t status)
{
  // The status goes into the handle, or into the machine's own record when there is no handle, and
  // is returned as well.
  return (handle ? handle->err_code : par_machine.err_code) = status;
}

// Starts the handle's persistent requests, which MPI allows only while they are inactive: a handle
// must have completed before it is started again.
Skua_status_t Skua_start(Skua_msghandle_t handle)
{
  if (!handle) return refuse(handle, Skua_INVALID_ARG);
  if (handle->member) // its request belongs to the multiple
    return refuse(handle, Skua_INVALID_OP);
  // One by one: MPI may start several in any order, and two messages to one node match by their order.
  for (MPI_Request& request : handle->requests) finished(MPI_Start(&request));
  // From here on Skua_wait and Skua_is_complete look at the requests; without it they return
  // before asking MPI.
  handle->activeP = true;
  return Skua_SUCCESS;
}

static Skua_status_t Skua_wait_send_receive(Skua_msghandle_t handle)
{
  if (!handle || handle->member) return Skua_INVALID_OP;
  // A handle that was never started, or that Skua_is_complete has already found complete, needs no
  // waiting.
  if (!handle->activeP) return Skua_SUCCESS;
  const int status =
      MPI_Waitall(static_cast<int>(handle->requests.size()), handle->requests.data(), MPI_STATUSES_IGNORE);
  if (status != MPI_SUCCESS) {
    Skua_fprintf(stderr, "Wait all Flag is %d\n", status);
    internal_error("test unexpectedly failed");
  }
  // The requests are persistent and outlive the wait, so the handle can be started again.
  handle->activeP = false;
  return Skua_SUCCESS;
}

// A null handle or a member of a multiple ends the run here, whereas Skua_start only returns an
// error for them.
Skua_status_t Skua_wait(Skua_msghandle_t handle)
{
  if (Skua_wait_send_receive(handle) != Skua_SUCCESS) internal_error("some error in Skua_wait_send_receive");
  return Skua_SUCCESS;
}

// Waits in the order given. No status needs collecting, because a failed wait ends the run.
Skua_status_t Skua_wait_all(const Skua_msghandle_t* handles, int nhandle)
{
  std::for_each(handles, handles + nhandle, Skua_wait);
  return Skua_SUCCESS;
}

Skua_bool_t Skua_is_complete(Skua_msghandle_t handle)
{
  if (!handle || handle->member) {
    refuse(handle, handle ? Skua_INVALID_OP : Skua_INVALID_ARG);
    return false;
  }
  // Gives true just once for each start: the call that finds the messages complete clears activeP,
  // and later ones return false here.
  if (!handle->activeP) return false;
  int complete = 0;
  const int status =
      MPI_Testall(static_cast<int>(handle->requests.size()), handle->requests.data(), &complete, MPI_STATUSES_IGNORE);
  if (status != MPI_SUCCESS) {
    Skua_fprintf(stderr, handle->members.empty() ? "Test return value is %d\n" : "Testall return value is %d\n",
                 status);
    internal_error("test unexpectedly failed");
  }
  // MPI_Testall reports completion only for all requests together, so a multiple stays active
  // until its last message is done.
  handle->activeP = !complete;
  return complete;
}

// --- Collective operations ---

static int reduce(void* values, int count, MPI_Datatype type, MPI_Op op)
{
  // Every node must come here, in the same order and with the same count. The result replaces the
  // input on each of them.
  return MPI_Allreduce(MPI_IN_PLACE, values, count, type, op, Skua_COMM_WORLD);
}

Skua_status_t Skua_sum_int(int* value) { return finished(reduce(value, 1, MPI_INT, MPI_SUM)); }
Skua_status_t Skua_sum_float(float* value) { return finished(reduce(value, 1, MPI_FLOAT, MPI_SUM)); }
Skua_status_t Skua_sum_double(double* value) { return finished(reduce(value, 1, MPI_DOUBLE, MPI_SUM)); }
// Extended only in name: the sum is done in plain double.
Skua_status_t Skua_sum_double_extended(double* value) { return Skua_sum_double(value); }
Skua_status_t Skua_max_float(float* value) { return finished(reduce(value, 1, MPI_FLOAT, MPI_MAX)); }
Skua_status_t Skua_min_float(float* value) { return finished(reduce(value, 1, MPI_FLOAT, MPI_MIN)); }
Skua_status_t Skua_max_double(double* value) { return finished(reduce(value, 1, MPI_DOUBLE, MPI_MAX)); }
Skua_status_t Skua_min_double(double* value) { return finished(reduce(value, 1, MPI_DOUBLE, MPI_MIN)); }
Skua_status_t Skua_xor_ulong(std::uint64_t* value) { return finished(reduce(value, 1, MPI_UINT64_T, MPI_BXOR)); }

Skua_status_t Skua_sum_float_array(float* values, int count)
{
  return finished(reduce(values, count, MPI_FLOAT, MPI_SUM));
}

Skua_status_t Skua_sum_double_array(double* values, int count)
{
  return finished(reduce(values, count, MPI_DOUBLE, MPI_SUM));
}

// The function of the reduction that runs: MPI's operation has no other way to know it.
static Skua_binary_func skua_user_bfunc_ = nullptr;

// MPI wants the result in its second argument, but the combining function takes the accumulated
// value first, hence the swap. The length can be ignored, since the reduction below sends one
// element.
static void skua_MPI_bfunc_i(void* in, void* inout, int*, MPI_Datatype*) { skua_user_bfunc_(inout, in); }

Skua_status_t Skua_binary_reduction(void* buffer, std::size_t nbytes, Skua_binary_func combine)
{
  // The function travels through one static pointer, so combine must not start another reduction
  // itself.
  if (skua_user_bfunc_) internal_error("Another binary reduction is in progress.");
  // Created at the first call and then kept. The argument true declares it commutative: combine
  // must give the same result in whatever order the nodes' values are taken.
  static MPI_Op bop = MPI_OP_NULL;
  if (bop == MPI_OP_NULL)
    if (const int status = MPI_Op_create(skua_MPI_bfunc_i, true, &bop); status != MPI_SUCCESS) {
      Skua_error("Cannot create MPI operator for binary reduction.\n");
      return status;
    }
  if (nbytes == 0) return Skua_SUCCESS;
  // One element: MPI may hand the operation any part of a vector.
  Datatype value(nbytes);
  // MPI accepts a derived type in communication only after its commit.
  MPI_Type_commit(&value.type);
  skua_user_bfunc_ = combine;
  finished(reduce(buffer, 1, value.type, bop));
  // Without this the next reduction would be taken for a nested one and end the run.
  skua_user_bfunc_ = nullptr;
  return Skua_SUCCESS;
}

// Sends node 0's bytes to the others. All must pass the same nbytes, or they would make different
// numbers of MPI calls.
Skua_status_t Skua_broadcast(void* buffer, std::size_t nbytes)
{
  constexpr std::size_t piece = std::size_t{1} << 30; // MPI counts in int
  auto* bytes = static_cast<char*>(buffer);
  // For 2.5 GiB two pieces of 1 GiB go out here and 0.5 GiB below. Exactly 1 GiB skips the loop,
  // and 0 bytes still make one call.
  for (; nbytes > piece; bytes += piece, nbytes -= piece)
    finished(MPI_Bcast(bytes, piece, MPI_BYTE, 0, Skua_COMM_WORLD));
  return finished(MPI_Bcast(bytes, static_cast<int>(nbytes), MPI_BYTE, 0, Skua_COMM_WORLD));
}

Skua_status_t Skua_barrier() { return finished(MPI_Barrier(Skua_COMM_WORLD)); }

// The clock starts at an arbitrary moment, so only differences between two calls on the same node
// mean anything.
double Skua_time()
{
  // MPI's clock stops at finalize, timers don't.
  return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}
