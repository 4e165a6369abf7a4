// The record library's messages and sums, in terms of the message layer.
#include "DML_route.h"

#include "skua.h"

#include <cstring>

// A message that is sent or received once. One that fails ends the run in the wait.
static int transfer(Skua_msghandle_t declare(Skua_msgmem_t, int, int), void* buffer, std::size_t size, int node)
{
  const Skua_msgmem_t memory = Skua_declare_msgmem(buffer, size);
  // The function passed as declare alone decides whether the buffer is sent or received.
  const Skua_msghandle_t message = declare(memory, node, 0);
  Skua_start(message);
  Skua_wait(message);
  Skua_free_msghandle(message);
  Skua_free_msgmem(memory);
  return 0;
}

int DML_send_bytes(void* buffer, std::size_t size, int to_node)
{
  return transfer(Skua_declare_send_to, buffer, size, to_node);
}

int DML_get_bytes(void* buffer, std::size_t size, int from_node)
{
  return transfer(Skua_declare_receive_from, buffer, size, from_node);
}

int DML_broadcast_bytes(void* buffer, std::size_t size, int this_node, int from_node)
{
  // The broadcast starts from node 0, so data that lie elsewhere go there first: with from_node 3,
  // node 3 sends to node 0, which then serves all.
  if (from_node != 0) {
    if (this_node == from_node) DML_send_bytes(buffer, size, 0);
    if (this_node == 0) DML_get_bytes(buffer, size, from_node);
  }
  return Skua_broadcast(buffer, size);
}

int DML_clear_to_send(void* scratch, std::size_t size, int my_node, int new_node)
{
  // On a grid no go-ahead is sent. Otherwise my_node sends the scratch bytes to new_node, which
  // waits here until they arrive; a node that is neither does nothing.
  if (Skua_get_msg_passing_type() == Skua_GRID || my_node == new_node) return 0;
  if (Skua_get_node_number() == my_node) DML_send_bytes(scratch, size, new_node);
  if (Skua_get_node_number() == new_node) DML_get_bytes(scratch, size, my_node);
  return 0;
}

int DML_sum_int(int* value) { return Skua_sum_int(value); }

int DML_global_xor(std::uint32_t* value)
{
  // The reduction works on a 64-bit word. Its upper half is zero on every node and stays zero
  // under exclusive or, so the cast back loses nothing.
  std::uint64_t wide = *value;
  const int status = Skua_xor_ulong(&wide);
  *value = static_cast<std::uint32_t>(wide);
  return status;
}

void DML_peq_uint64_t(void* sum, void* value)
{
  *static_cast<std::uint64_t*>(sum) += *static_cast<const std::uint64_t*>(value);
}

int DML_sum_uint64_t(std::uint64_t* value) { return Skua_binary_reduction(value, sizeof *value, DML_peq_uint64_t); }

int DML_sync()
{
  // The value does not matter: no node can have the sum before all have added their part, which
  // makes the call a barrier.
  int value = 5;
  return DML_sum_int(&value);
}

int DML_io_node(int node) { return Skua_io_node(node); }
int DML_master_io_node() { return Skua_master_io_node(); }
