// What the sources of the message layer share: MPI, this node, the handles, and the report of misuse.
#pragma once

#include "skua.h"

#include <mpi.h>

#include <memory>
#include <vector>

// What the message layer knows of this node and the run. Needs no constructor or destructor, since it is used before
// main and by the destructors of static objects.
struct Skua_machine
{
  Skua_ictype_t ic_type = Skua_SWITCH;
  bool inited = false;
  int num_nodes = 1;
  int nodeid = 0;
  char host[256] = "";
  int verbose = 0;
  int proflevel = 0;
  double total_skua_time = 0.0;
  Skua_status_t err_code = Skua_SUCCESS; // of the last declaration or operation that failed
};
extern Skua_machine par_machine;
extern MPI_Comm Skua_COMM_WORLD;

// The extents of the machine's node grid, as the option "-skua-geom" gives them, and this node's coordinates there.
struct Skua_geometry
{
  std::vector<int> geom;
  std::vector<int> coord;
};
extern Skua_geometry machine_geometry;

// Removes the last "-skua-geom" and the numbers behind it from the arguments, and returns the numbers.
std::vector<int> take_geometry(int& argc, char** argv);

// The coordinates of a node in a grid of this size, whose nodes are numbered with the first coordinate running fastest.
std::vector<int> crtesn_coord(int node, const std::vector<int>& size);
int crtesn_pos(const int* coord, const std::vector<int>& size);

// Chooses the number of nodes along each direction, so that every node gets an equal part of the lattice. Returns an
// empty list if there is no such grid, and a grid of too few nodes if `nodes` has a prime factor above 53.
std::vector<int> choose_grid(int nodes, const std::vector<int>& lattice_size);

// The number of the node next to this one along dir, forward when isign > 0; -1 when the grid has no such direction.
int logical_neighbour(int dir, int isign);

// Owns an MPI datatype, and frees it.
struct Datatype
{
  MPI_Datatype type = MPI_DATATYPE_NULL;

  Datatype() = default;
  explicit Datatype(std::size_t nbytes); // any number of bytes, where MPI's own counts end at 2 GiB
  Datatype(const Datatype&) = delete;
  ~Datatype();
};

struct Message_Memory
{
  void* mem;
  int count;
  MPI_Datatype mpi_type;

  Message_Memory(void* mem, int count, MPI_Datatype mpi_type) : mem(mem), count(count), mpi_type(mpi_type) {}
  Message_Memory(const Message_Memory&) = delete;
  ~Message_Memory();
};

struct Message_Handle
{
  std::vector<MPI_Request> requests;
  std::vector<std::unique_ptr<Message_Handle>> members; // the handles that Skua_declare_multiple has joined
  bool member = false;
  bool activeP = false;
  Skua_status_t err_code = Skua_SUCCESS;

  Message_Handle() = default;
  Message_Handle(const Message_Handle&) = delete;
  ~Message_Handle();
};

// Prints a message with the place in the source where it arose, and ends the run.
[[noreturn]] void internal_error(const char* message, const char* file = __builtin_FILE(),
                                 const char* function = __builtin_FUNCTION(), int line = __builtin_LINE());
