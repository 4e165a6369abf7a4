/*
 * Wraps the message passing of Skua: blocking sends and receives, routing, and sums and broadcasts
 * over the nodes. Sends and receives share one path, which is handed the Skua function that
 * declares the direction.
 */
#include "wren_parscalar_specific.h"

#include "DML_route.h"
#include "wren_util.h"

#include <cstdint>
#include <cstring>
#include <new>

namespace Wren::Internal {
namespace {
using Declaration = Skua_msghandle_t (*)(Skua_msgmem_t, int node, int priority);

// Returns after the wait, when the buffer may be used again. The handle is freed before the memory
// that it refers to.
void transfer(Declaration declare, void* buffer, int node, std::size_t count, const char* failure)
{
  const Skua_msgmem_t memory = Skua_declare_msgmem(buffer, count);
  const Skua_msghandle_t message = declare(memory, node, 0);
  if (Skua_start(message) != Skua_SUCCESS) Wren_error_exit("%s", failure);
  Skua_wait(message);
  Skua_free_msghandle(message);
  Skua_free_msgmem(memory);
}
} // namespace

bool gridArch() { return Skua_get_msg_passing_type() == Skua_GRID; }

void route(void* buffer, int srce_node, int dest_node, std::size_t count)
{
  if (srce_node != dest_node) DML_route_bytes(buffer, count, srce_node, dest_node);
}

void sendToWait(const void* buffer, int node, std::size_t count)
{
  // The cast only fits Skua's signature: a send reads the buffer.
  transfer(Skua_declare_send_to, const_cast<void*>(buffer), node, count, "sendToWait failed\n");
}

void recvFromWait(void* buffer, int node, std::size_t count)
{
  transfer(Skua_declare_receive_from, buffer, node, count, "recvFromWait failed\n");
}

void clearToSend(void* buffer, std::size_t count, int node) { DML_clear_to_send(buffer, count, 0, node); }

// Skua ends the run itself when a collective operation fails.
void globalSumArray(double* values, int n) { Skua_sum_double_array(values, n); }

void broadcast(void* bytes, std::size_t count) { Skua_broadcast(bytes, count); }

void broadcast_str(std::string& s)
{
  // The text counts up to its first null character. Its length travels first, so that the
  // receiving nodes can make room.
  std::size_t length = std::strlen(s.c_str());
  broadcast(length);
  try {
    s.resize(length);
  } catch (const std::bad_alloc&) {
    Wren_error_exit("Unable to allocate dd_tmp\n");
  }
  broadcast(s.data(), length);
}

// The copies allow for unaligned arguments. The sum wraps at 32 bits: 4294967295 + 1 gives 0.
void sumAnUnsigned(void* inout, void* in)
{
  std::uint32_t a, b;
  std::memcpy(&a, inout, sizeof a);
  std::memcpy(&b, in, sizeof b);
  a += b;
  std::memcpy(inout, &a, sizeof a);
}
} // namespace Wren::Internal
