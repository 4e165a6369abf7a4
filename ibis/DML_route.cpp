// Moving a buffer from one node to another along the logical grid, one dimension after the other.
#include "DML_route.h"

#include "skua.h"

#include <cstdlib>
#include <memory>

// Going round the edge wins only when it is strictly shorter. With extent 8, from 1 to 6 gives
// distance 5; 10 > 8, so the way is -1, three steps over the edge. Distance 4 is a tie and keeps
// the sign of the distance.
int get_path_dir(int from, int to, int extent)
{
  const int distance = to - from;
  const bool around = 2 * std::abs(distance) > extent;
  return (distance >= 0) != around ? 1 : -1;
}

// One of this node's steps on a route: where its neighbour is.
struct Step
{
  int dir = -1;
  int isign = 0;
  explicit operator bool() const { return dir >= 0; }
};

struct Place
{
  Step receive;
  Step send;
};

// Walks the whole route and notes where it enters and leaves this node.
static Place place_on_route(int* at, const int* to)
{
  // A node off the route keeps dir -1 in both steps, which reads as false. The starting node gets
  // a send alone, the last node a receive alone, and a relay gets both.
  Place place;
  const int me = Skua_get_node_number();
  const int* extent = Skua_get_logical_dimensions();
  for (int dir = 0; dir < Skua_get_logical_number_of_dimensions(); ++dir) {
    // The direction is fixed before the walk through this dimension, since the loop changes
    // at[dir].
    const int isign = get_path_dir(at[dir], to[dir], extent[dir]);
    while (at[dir] != to[dir]) {
      if (Skua_get_node_number_from(at) == me) place.send = {dir, isign};
      // Adding the extent keeps the remainder from going negative: from 0 with isign -1 and extent
      // 8, (0 - 1 + 8) % 8 is 7.
      at[dir] = (at[dir] + isign + extent[dir]) % extent[dir];
      // After the step the sender lies behind, hence the opposite sign.
      if (Skua_get_node_number_from(at) == me) place.receive = {dir, -isign};
    }
  }
  return place;
}

static Skua_status_t transfer(Skua_msghandle_t declare(Skua_msgmem_t, int, int, int), Skua_msgmem_t memory, Step step)
{
  const Skua_msghandle_t message = declare(memory, step.dir, step.isign, 0);
  if (!message) {
    Skua_fprintf(stderr, "Skua_declare_receive_relative returned NULL\n");
    return Skua_BAD_MESSAGE;
  }
  // Waiting here makes the transfer complete before the caller goes on, so a relay has its data
  // before it sends.
  Skua_start(message);
  Skua_wait(message);
  Skua_free_msghandle(message);
  return Skua_SUCCESS;
}

int DML_grid_route(void* buffer, std::size_t size, int from_node, int to_node)
{
  if (!Skua_logical_topology_is_declared()) {
    Skua_fprintf(stderr, "%s: Skua logical topology not declared\n", "DML_grid_route");
    return Skua_TOPOLOGY_EXISTS;
  }
  using Coordinates = std::unique_ptr<int, decltype(&std::free)>;
  const Coordinates from(Skua_get_logical_coordinates_from(from_node), std::free);
  const Coordinates to(Skua_get_logical_coordinates_from(to_node), std::free);
  if (!from || !to) {
    Skua_fprintf(stderr, "%s: Skua_get_logical_coordinates_from failed\n", "DML_grid_route");
    return Skua_NOMEM_ERR;
  }
  const auto [receive, send] = place_on_route(from.get(), to.get());
  // Nodes off the route leave here, and so does every node when both ends are the same.
  if (!receive && !send) return Skua_SUCCESS;

  // A relay has a buffer of its own.
  const std::unique_ptr<Skua_mem_t, decltype(&Skua_free_memory)> relay(
      receive && send ? Skua_allocate_memory(size) : nullptr, Skua_free_memory);
  if (receive && send && !relay) return Skua_NOMEM_ERR;
  // Declared after the relay buffer, so it is released before the buffer it refers to.
  const std::unique_ptr<Message_Memory, decltype(&Skua_free_msgmem)> memory(
      Skua_declare_msgmem(relay ? Skua_get_memory_pointer(relay.get()) : buffer, size), Skua_free_msgmem);

  Skua_status_t status = Skua_SUCCESS;
  if (receive) status = transfer(Skua_declare_receive_relative, memory.get(), receive);
  if (send && status == Skua_SUCCESS) status = transfer(Skua_declare_send_relative, memory.get(), send);
  return status;
}

int DML_route_bytes(void* buffer, std::size_t size, int from_node, int to_node)
{
  if (Skua_get_msg_passing_type() == Skua_GRID) {
    // The other nodes of the route would wait for ever.
    if (DML_grid_route(buffer, size, from_node, to_node) != Skua_SUCCESS) Skua_abort(1);
  } else if (Skua_get_node_number() == to_node) {
    DML_get_bytes(buffer, size, from_node);
  } else if (Skua_get_node_number() == from_node) {
    DML_send_bytes(buffer, size, to_node);
  }
  return 0;
}
