// How the record library moves bytes between nodes and combines numbers over them.
#pragma once

#include <cstddef>
#include <cstdint>

// Sends a buffer to another node, which has to call DML_get_bytes.
int DML_send_bytes(void* buffer, std::size_t size, int to_node);

// Receives a buffer from another node, which has to call DML_send_bytes.
int DML_get_bytes(void* buffer, std::size_t size, int from_node);

// Copies the buffer of from_node into that of every other node. Collective.
int DML_broadcast_bytes(void* buffer, std::size_t size, int this_node, int from_node);

// Copies the buffer of from_node into that of to_node; the two nodes have to differ. Every node calls it, since any of
// them may have to pass the message on, but only the buffer of to_node changes.
int DML_route_bytes(void* buffer, std::size_t size, int from_node, int to_node);

// Copies the buffer of from_node into that of to_node, from neighbour to neighbour along the logical node grid. Every
// node calls it.
int DML_grid_route(void* buffer, std::size_t size, int from_node, int to_node);

// The direction, +1 or -1, of the shorter way between two coordinates of a periodic dimension.
int get_path_dir(int from, int to, int extent);

// Makes new_node wait until my_node is ready to receive from it. Does nothing on a machine with a node grid (option
// "-skua-geom"), which needs no such wait.
int DML_clear_to_send(void* scratch, std::size_t size, int my_node, int new_node);

// Replaces the value by its sum over all nodes, on every node. Collective.
int DML_sum_int(int* value);

// Replaces the value by the exclusive or of its values on all nodes, on every node. Collective.
int DML_global_xor(std::uint32_t* value);
int DML_sum_uint64_t(std::uint64_t* value);
void DML_peq_uint64_t(void* sum, void* value);
int DML_sync();

// The node that does the file input and output for the given node.
int DML_io_node(int node);
int DML_master_io_node();
