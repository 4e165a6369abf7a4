// Laying a lattice over the nodes: which grid they form, and what part of the lattice each one holds.
#include "Skua_mpi.h"

#include <functional>
#include <numeric>

// Splits a lattice into equal blocks, one for each node. Skua_layout_grid takes the node grid
// already declared or the machine's own, and otherwise has choose_grid build one from the prime
// factors of the node count. It then divides the lattice by that grid and keeps the block in
// `subgrid`, which the getters at the end read. They have nothing to report until a layout has
// succeeded.
static constexpr int prime[] = {2, 3, 5, 7, 11, 13, 17, 19, 23, 29, 31, 37, 41, 43, 47, 53};

struct Skua_subgrid
{
  std::vector<int> length;
  int vol = 0;
};
static Skua_subgrid subgrid;

struct Direction
{
  int length;    // of the part that one node holds
  int parts = 1; // nodes
};

// The direction to cut into p parts: the longest that p divides, of equal ones an already cut one, else the last.
static Direction* direction_to_cut(std::vector<Direction>& directions, int p)
{
  Direction* best = nullptr;
  for (Direction& candidate : directions)
    if (candidate.length % p == 0 &&
        (!best || candidate.length > best->length || (candidate.length == best->length && best->parts == 1)))
      best = &candidate;
  return best;
}

// Cuts by the largest prime factors first, since they fit the fewest lengths. 12 nodes on {8, 8,
// 8, 12}: 3 divides only the 12, then 2 cuts the third direction and 2 again the second, which
// gives the grid {1, 2, 2, 3} and blocks of {8, 4, 4, 4}.
std::vector<int> choose_grid(int nodes, const std::vector<int>& lattice_size)
{
  std::vector<Direction> directions;
  for (const int length : lattice_size) directions.push_back({length});

  for (int k = std::size(prime) - 1; nodes >= 2; nodes /= prime[k]) {
    while (k > 0 && nodes % prime[k] != 0) --k;
    Direction* const direction = direction_to_cut(directions, prime[k]);
    if (!direction) return {};
    direction->length /= prime[k];
    direction->parts *= prime[k];
  }
  std::vector<int> grid;
  for (const Direction& direction : directions) grid.push_back(direction.parts);
  return grid;
}

static Skua_status_t declare_chosen_grid(const std::vector<int>& lattice_size)
{
  const std::vector<int> grid = choose_grid(Skua_get_number_of_nodes(), lattice_size);
  if (grid.empty()) {
    Skua_error("Not enough prime factors for Skua_layout_grid\n");
    return Skua_ERROR;
  }
  // Also refuses a grid of too few nodes, because the extents must multiply to the node count.
  const Skua_status_t status = Skua_declare_logical_topology(grid.data(), static_cast<int>(grid.size()));
  if (status != Skua_SUCCESS) Skua_error("Skua_layout_grid: error creating logical topology\n");
  return status;
}

Skua_status_t Skua_layout_grid(const int* lattice_size, int ndim)
{
  if (Skua_get_msg_passing_type() != Skua_SWITCH)
    Skua_declare_logical_topology(Skua_get_allocated_dimensions(), Skua_get_allocated_number_of_dimensions());

  std::vector<int> length(lattice_size, lattice_size + ndim);
  if (!Skua_logical_topology_is_declared())
    if (const Skua_status_t status = declare_chosen_grid(length); status != Skua_SUCCESS) return status;

  const int dimension = Skua_get_logical_number_of_dimensions();
  // A lattice may have more directions than the grid, and those stay whole on each node, but not
  // fewer.
  if (dimension > ndim) {
    Skua_error("grid dimension is less than logical dimension\n");
    return Skua_ERROR;
  }
  for (int i = 0; i < dimension; ++i) {
    const int parts = Skua_get_logical_dimensions()[i];
    if (length[i] % parts != 0) {
      Skua_error("grid size does not fit on logical topology\n");
      return Skua_ERROR;
    }
    length[i] /= parts;
  }
  const int vol = std::accumulate(length.begin(), length.end(), 1, std::multiplies<>());
  // Stored only after all checks, so a failed layout leaves the previous one in place. The volume
  // is computed beforehand because `length` is moved from here.
  subgrid = {std::move(length), vol};
  return Skua_SUCCESS;
}

// Points into the stored layout, so it must be fetched again after another successful
// Skua_layout_grid.
const int* Skua_get_subgrid_dimensions() { return subgrid.length.data(); }
int Skua_get_number_of_subgrid_sites() { return subgrid.vol; }
