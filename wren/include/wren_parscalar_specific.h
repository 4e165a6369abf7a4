// Moving plain values between the nodes. Collective unless it says otherwise, in the same order on every node.
#pragma once

#include "skua.h"

#include <cstddef>
#include <string>
#include <type_traits>

namespace Wren::Internal {
// The machine has a geometry of its own, given by "-skua-geom".
bool gridArch();

// From one node's buffer into another's.
void route(void* buffer, int srce_node, int dest_node, std::size_t count);

// Between this node and another one. Both block.
void sendToWait(const void* buffer, int node, std::size_t count);
void recvFromWait(void* buffer, int node, std::size_t count);

// Holds the node until the primary node is ready for what it will send. The bytes sent mean nothing.
void clearToSend(void* buffer, std::size_t count, int node);

// The sum over all nodes, element by element.
void globalSumArray(double* values, int n);

// Whether it holds on one node at least.
inline bool onAnyNode(bool here)
{
  int nodes = here;
  Skua_sum_int(&nodes);
  return nodes > 0;
}

// The primary node's bytes or value, on every node.
void broadcast(void* bytes, std::size_t count);
template <class T>
requires std::is_trivially_copyable_v<T>
void broadcast(T& value) { Skua_broadcast(&value, sizeof(T)); }

// The primary node's string, up to its first zero byte.
void broadcast_str(std::string& s);

// The named node's value replaces the primary node's. Only these two take part.
template <class T>
requires std::is_trivially_copyable_v<T>
void sendToPrimaryNode(T& value, int node)
{
  if (node == 0) return;
  if (Skua_is_primary_node()) recvFromWait(&value, node, sizeof(T));
  if (Skua_get_node_number() == node) sendToWait(&value, 0, sizeof(T));
}

// Adds the 32-bit unsigned integer at in to the one at inout: checksums for Skua_binary_reduction.
void sumAnUnsigned(void* inout, void* in);
} // namespace Wren::Internal
