// The logical grid of nodes: who is where, and who is next to whom.
#include "Skua_mpi.h"

#include <algorithm>
#include <cstdlib>

// Keeps the logical grid of nodes and answers who sits where in it. Skua_declare_logical_topology
// checks the requested extents, works out this node's coordinates and neighbours, and replaces
// par_logical_topology in one step. crtesn_coord and crtesn_pos convert between node numbers and
// coordinates and are inverse to each other within the grid. The relative message declarations
// find their partner through logical_neighbour, so a grid must be declared before them.
struct Skua_logical_topology
{
  bool topology_declared = false;
  int dimension = 0;
  std::vector<int> logical_size;
  std::vector<int> logical_coord;
  std::vector<int> neigh[2]; // backward, forward
};
static Skua_logical_topology par_logical_topology;

// Peels off one coordinate per direction by remainder and division. Node 7 in {2, 3, 4} gives 7 %
// 2 = 1, then 3 % 3 = 0, then 1 % 4 = 1. Extents must not be 0.
std::vector<int> crtesn_coord(int node, const std::vector<int>& size)
{
  std::vector<int> coord;
  for (const int extent : size) {
    coord.push_back(node % extent);
    node /= extent;
  }
  return coord;
}

// Works from the last direction to the first: {1, 0, 1} in {2, 3, 4} gives 1, then 1 * 3 + 0 = 3,
// then 3 * 2 + 1 = 7. Coordinates are not checked against the extents.
int crtesn_pos(const int* coord, const std::vector<int>& size)
{
  int node = 0;
  for (auto i = size.size(); i-- > 0;)
    if (size[i] > 1) // a caller's array may end before the last directions of extent 1
      node = node * size[i] + coord[i];
  return node;
}

// Says what is wrong with a grid, if anything is.
static Skua_status_t check_grid(const int* dims, int ndim)
{
  if (ndim < 0) {
    Skua_error("Skua_declare_logical_topology: invalid ndim = %d\n", ndim);
    return Skua_INVALID_ARG;
  }
  if (std::any_of(dims, dims + ndim, [](int extent) { return extent < 1; })) {
    Skua_error("Skua_declare_logical_topology: invalid length\n");
    return Skua_INVALID_ARG;
  }
  // Dividing down instead of multiplying up can't overflow. 12 nodes with {2, 2, 3} leave 6, 3 and
  // 1. The extents were checked first because a 0 would divide by zero here.
  int left = par_machine.num_nodes;
  const bool divides = std::all_of(dims, dims + ndim, [&left](int extent) {
    const bool whole = left % extent == 0;
    left /= extent;
    return whole;
  });
  if (!divides || left != 1) {
    Skua_error("Skua_declare_logical_topology: requested machine size not equal to number of nodes\n");
    return Skua_INVALID_ARG;
  }
  // On a switch, each grid with the right node count will do; otherwise it must equal the
  // machine's own, direction by direction.
  if (par_machine.ic_type == Skua_SWITCH) return Skua_SUCCESS;

  const std::vector<int>& geom = machine_geometry.geom;
  if (ndim != static_cast<int>(geom.size())) {
    Skua_error("Skua_declare_logical_topology: requested ndim (%d) not equal to machine ndim (%d)\n", ndim,
               static_cast<int>(geom.size()));
    return Skua_INVALID_ARG;
  }
  for (int i = 0; i < ndim; ++i)
    if (dims[i] != geom[i]) {
      Skua_error("Skua_declare_logical_topology: requested dim (%d) not equal to machine geom (%d) in direction %d\n",
                 dims[i], geom[i], i);
      return Skua_INVALID_ARG;
    }
  return Skua_SUCCESS;
}

Skua_status_t Skua_declare_logical_topology(const int* dims, int ndim)
{
  if (const Skua_status_t status = check_grid(dims, ndim); status != Skua_SUCCESS) return status;

  Skua_logical_topology grid;
  grid.topology_declared = true;
  grid.dimension = ndim;
  grid.logical_size.assign(dims, dims + ndim);
  grid.logical_size.resize(std::max(ndim, 4), 1);
  grid.logical_coord = crtesn_coord(par_machine.nodeid, grid.logical_size);
  for (int d = 0; d < ndim; ++d)
    for (const int forward : {0, 1}) {
      const int extent = dims[d];
      std::vector<int> there = grid.logical_coord;
      // Adding extent - 1 steps back without going negative: from 0 of 4, (0 + 3) % 4 = 3. With
      // extent 1 the node is its own neighbour.
      there[d] = (there[d] + (forward ? 1 : extent - 1)) % extent;
      grid.neigh[forward].push_back(crtesn_pos(there.data(), grid.logical_size));
    }
  // A refused request returns before this, so the earlier grid stays in force. Pointers from the
  // getters below go stale here.
  par_logical_topology = std::move(grid);
  return Skua_SUCCESS;
}

int logical_neighbour(int dir, int isign)
{
  if (dir < 0 || dir >= par_logical_topology.dimension) return -1;
  return par_logical_topology.neigh[isign > 0][dir];
}

Skua_bool_t Skua_logical_topology_is_declared() { return par_logical_topology.topology_declared; }
int Skua_get_logical_number_of_dimensions() { return par_logical_topology.dimension; }
const int* Skua_get_logical_dimensions() { return par_logical_topology.logical_size.data(); }
const int* Skua_get_logical_coordinates() { return par_logical_topology.logical_coord.data(); }

int* Skua_get_logical_coordinates_from(int node)
{
  // Without this check, a number beyond the grid would wrap around to another node's coordinates.
  if (!par_logical_topology.topology_declared || node < 0 || node >= par_machine.num_nodes) return nullptr;
  const std::vector<int> coord = crtesn_coord(node, par_logical_topology.logical_size);
  int* copy = static_cast<int*>(std::malloc(coord.size() * sizeof(int)));
  if (copy) std::copy(coord.begin(), coord.end(), copy);
  return copy;
}

int Skua_get_node_number_from(const int* coordinates)
{
  return crtesn_pos(coordinates, par_logical_topology.logical_size);
}
