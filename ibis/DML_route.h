// How the record library moves bytes between nodes and combines numbers over them.
#pragma once

#include <cstddef>
#include <cstdint>

// From one node to another. The two nodes call the matching function.
int DML_send_bytes(void* buffer, std::size_t size, int to_node);
int DML_get_bytes(void* buffer, std::size_t size, int from_node);

// The bytes of any one node replace the buffer on every node. Every node calls it.
int DML_broadcast_bytes(void* buffer, std::size_t size, int this_node, int from_node);

// The bytes of from_node replace the buffer of to_node, another node. Every node calls it, for messages may pass
// through any of them; the buffers of the others are left alone.
int DML_route_bytes(void* buffer, std::size_t size, int from_node, int to_node);

// The same along the logical node grid, from neighbour to neighbour.
int DML_grid_route(void* buffer, std::size_t size, int from_node, int to_node);

// The shorter way around a periodic dimension: +1 or -1.
int get_path_dir(int from, int to, int extent);

// my_node tells new_node that it waits for its data: no message where every node relays the data anyway.
int DML_clear_to_send(void* scratch, std::size_t size, int my_node, int new_node);

// Over all nodes, in place.
int DML_sum_int(int* value);
int DML_global_xor(std::uint32_t* value);
int DML_sum_uint64_t(std::uint64_t* value);
void DML_peq_uint64_t(void* sum, void* value);
int DML_sync();

// The node that does a node's file input and output, and the one that does what is shared.
int DML_io_node(int node);
int DML_master_io_node();
