// Moving plain values between the nodes. Collective unless it says otherwise, in the same order on every node.
#pragma once

#include "skua.h"

#include <cstddef>
#include <string>
#include <type_traits>

namespace Wren::Internal {
// Whether the run was started with the option "-skua-geom", which gives the machine's node grid.
bool gridArch();

// Copies `count` bytes from the buffer of srce_node into that of dest_node. Every node calls it.
void route(void* buffer, int srce_node, int dest_node, std::size_t count);

// Sends bytes to another node, which calls recvFromWait, and waits until they are sent.
void sendToWait(const void* buffer, int node, std::size_t count);
void recvFromWait(void* buffer, int node, std::size_t count);

// Makes the given node wait until the primary node is ready to receive from it. The buffer is scratch space.
void clearToSend(void* buffer, std::size_t count, int node);

// Replaces each value by its sum over all nodes.
void globalSumArray(double* values, int n);

// Whether the condition `here` is true on at least one node. Collective.
inline bool onAnyNode(bool here)
{
  int nodes = here;
  Skua_sum_int(&nodes);
  return nodes > 0;
}

// Copies the primary node's bytes to every node.
void broadcast(void* bytes, std::size_t count);
template <class T>
requires std::is_trivially_copyable_v<T>
void broadcast(T& value) { Skua_broadcast(&value, sizeof(T)); }

// Copies the primary node's string, up to its first zero byte, to every node.
void broadcast_str(std::string& s);

// Copies a value from the given node to the primary node. Only these two nodes take part.
template <class T>
requires std::is_trivially_copyable_v<T>
void sendToPrimaryNode(T& value, int node)
{
  if (node == 0) return;
  if (Skua_is_primary_node()) recvFromWait(&value, node, sizeof(T));
  if (Skua_get_node_number() == node) sendToWait(&value, 0, sizeof(T));
}

// Adds the 32-bit number at `in` to that at `inout`: the operation by which Skua_binary_reduction sums checksums.
void sumAnUnsigned(void* inout, void* in);
} // namespace Wren::Internal
