// What the sources of the message layer share: MPI, this node, the handles, and the report of misuse.
#pragma once

#include "skua.h"

#include <mpi.h>

#include <memory>
#include <vector>

// A plain constant-initialised record: it is read before main and by destructors that run after exit.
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

// The numbers of "-skua-geom", and this node's place among them.
struct Skua_geometry
{
  std::vector<int> geom;
  std::vector<int> coord;
};
extern Skua_geometry machine_geometry;

// Takes the last "-skua-geom" and its numbers out of the arguments.
std::vector<int> take_geometry(int& argc, char** argv);

// Lexicographic order, first direction fastest.
std::vector<int> crtesn_coord(int node, const std::vector<int>& size);
int crtesn_pos(const int* coord, const std::vector<int>& size);

// Cuts a lattice into as many equal parts as there are nodes, the largest prime factors first: the grid of the parts,
// empty when the extents lack a factor. Its product is not the number of nodes when that has a prime above 53.
std::vector<int> choose_grid(int nodes, const std::vector<int>& lattice_size);

// The node one step along dir in the logical grid, -1 when there is no such direction.
int logical_neighbour(int dir, int isign);

// A derived datatype while it is being put together.
struct Datatype
{
  MPI_Datatype type = MPI_DATATYPE_NULL;

  Datatype() = default;
  explicit Datatype(std::size_t nbytes); // any number of bytes: the counts of MPI's own calls end at 2 GiB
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
  std::vector<std::unique_ptr<Message_Handle>> members; // of a multiple, which has their requests
  bool member = false;
  bool activeP = false;
  Skua_status_t err_code = Skua_SUCCESS;

  Message_Handle() = default;
  Message_Handle(const Message_Handle&) = delete;
  ~Message_Handle();
};

// Says where a caller went wrong, and ends the run.
[[noreturn]] void internal_error(const char* message, const char* file = __builtin_FILE(),
                                 const char* function = __builtin_FUNCTION(), int line = __builtin_LINE());
