// What is sent and received: memory blocks, their descriptions, and the persistent messages declared on them.
#include "Skua_mpi.h"

#include <algorithm>
#include <cstdint>
#include <cstdlib>
#include <new>
#include <type_traits>
#include <utility>

// Provides aligned memory, describes buffers as MPI datatypes, and binds those descriptions to
// persistent requests. A buffer is first described by one of the msgmem functions, then declared
// as a send or receive, and such handles may be joined into one. The declarations run inside
// declare(), which turns exceptions into a null result and a code in par_machine. Owners with
// destructors free the MPI objects, but descriptions and handles do so only while
// par_machine.inited is set.
Skua_mem_t* Skua_allocate_aligned_memory(std::size_t nbytes, std::size_t alignment, int)
{
  // Keeps the sum in the next line from wrapping around to a small block.
  if (nbytes > SIZE_MAX - alignment) return nullptr;
  void* const block = std::malloc(nbytes + alignment);
  if (!block) return nullptr;
  const auto address = reinterpret_cast<std::uintptr_t>(block);
  // Moves up to the next multiple, for which the extra `alignment` bytes leave room. With
  // alignment 16, an address ending 8 past a multiple shifts by 8, and one on a multiple by (16 -
  // 0) % 16 = 0. Alignment 0 means no shift.
  const std::size_t shift = alignment ? (alignment - address % alignment) % alignment : 0;
  Skua_mem_t* const memory = new (std::nothrow) Skua_mem_t{static_cast<char*>(block) + shift, block};
  if (!memory) std::free(block);
  return memory;
}

Skua_mem_t* Skua_allocate_memory(std::size_t nbytes) { return Skua_allocate_aligned_memory(nbytes, 16, 6); }
void* Skua_get_memory_pointer(Skua_mem_t* memory) { return memory->aligned_ptr; }

void Skua_free_memory(Skua_mem_t* memory)
{
  // The block must be freed by the address malloc gave, which may lie before the aligned one.
  if (memory) std::free(memory->allocated_ptr);
  delete memory;
}

// --- Declarations: null, and the status noted, when one fails ---

template <class Make> static std::invoke_result_t<Make> declare(Make make)
{
  try {
    return make();
  } catch (Skua_status_t status) {
    par_machine.err_code = status;
  } catch (const std::bad_alloc&) {
    par_machine.err_code = Skua_NOMEM_ERR;
  }
  return nullptr;
}

// Throws the status for declare() to catch, so it may be used only in code that runs inside
// declare().
static void need(bool good, Skua_status_t status)
{
  if (!good) throw status;
}

Datatype::Datatype(std::size_t nbytes)
{
  constexpr std::size_t piece = std::size_t{1} << 30;
  std::vector<int> lengths;
  std::vector<MPI_Aint> starts;
  // MPI takes block lengths as int, so the range is cut into pieces of 1 GiB with byte offsets.
  // 2.5 GiB becomes lengths of 1, 1 and 0.5 GiB at 0, 1 and 2 GiB.
  for (std::size_t start = 0; start < nbytes; start += piece) {
    lengths.push_back(static_cast<int>(std::min(piece, nbytes - start)));
    starts.push_back(static_cast<MPI_Aint>(start));
  }
  need(MPI_Type_create_hindexed(static_cast<int>(lengths.size()), lengths.data(), starts.data(), MPI_BYTE, &type) ==
           MPI_SUCCESS,
       Skua_ERROR);
}

Datatype::~Datatype()
{
  if (type != MPI_DATATYPE_NULL) MPI_Type_free(&type);
}

// Commits the type, as MPI requires before communication, and hands it to a new description. The
// layout gives up the type only after `new` has succeeded; if that throws, its destructor still
// frees the type.
static Skua_msgmem_t describe(void* mem, Datatype&& layout)
{
  need(MPI_Type_commit(&layout.type) == MPI_SUCCESS, Skua_ERROR);
  const Skua_msgmem_t memory = new Message_Memory(mem, 1, layout.type);
  layout.type = MPI_DATATYPE_NULL;
  return memory;
}

Skua_msgmem_t Skua_declare_msgmem(void* buffer, std::size_t nbytes)
{
  return declare([&]() -> Skua_msgmem_t {
    if (nbytes <= INT32_MAX) return new Message_Memory(buffer, static_cast<int>(nbytes), MPI_BYTE);
    return describe(buffer, Datatype(nbytes));
  });
}

Skua_msgmem_t Skua_declare_strided_msgmem(void* base, std::size_t blksize, int nblocks, std::size_t stride)
{
  // Blocks without gaps are one contiguous range and need no vector type.
  if (blksize == stride) return Skua_declare_msgmem(base, nblocks * stride);
  return declare([&] {
    // May be freed on return, since an MPI type stays valid when the types it was built from are
    // freed.
    const Datatype block(blksize);
    Datatype blocks;
    need(MPI_Type_create_hvector(nblocks, 1, static_cast<MPI_Aint>(stride), block.type, &blocks.type) == MPI_SUCCESS,
         Skua_ERROR);
    return describe(base, std::move(blocks));
  });
}

Skua_msgmem_t Skua_declare_strided_array_msgmem(void* const* base, const std::size_t* blksize, const int* nblocks,
                                                const std::size_t* stride, int narray)
{
  return declare([&] {
    std::vector<Datatype> blocks(narray);
    std::vector<MPI_Datatype> types(narray);
    std::vector<MPI_Aint> addresses(narray);
    for (int i = 0; i < narray; ++i) {
      const Datatype block(blksize[i]);
      // The struct type below lays copies of a type one extent apart. Setting the extent to the
      // stride puts the nblocks[i] blocks of array i at the right distance.
      need(MPI_Type_create_resized(block.type, 0, static_cast<MPI_Aint>(stride[i]), &blocks[i].type) == MPI_SUCCESS,
           Skua_ERROR);
      need(MPI_Get_address(base[i], &addresses[i]) == MPI_SUCCESS, Skua_ERROR);
      types[i] = blocks[i].type;
    }
    Datatype arrays;
    need(MPI_Type_create_struct(narray, nblocks, addresses.data(), types.data(), &arrays.type) == MPI_SUCCESS,
         Skua_ERROR);
    return describe(MPI_BOTTOM, std::move(arrays)); // the addresses are absolute
  });
}

Message_Memory::~Message_Memory()
{
  // MPI_BYTE is predefined and must not be freed, and after finalization MPI must not be called.
  if (mpi_type != MPI_BYTE && par_machine.inited) MPI_Type_free(&mpi_type);
}

void Skua_free_msgmem(Skua_msgmem_t memory) { delete memory; }

// --- Handles ---

// One tag serves all: messages between two nodes match in the order in which they are started.
static constexpr int tag = 11;

template <class Init> static Skua_msghandle_t declare_message(Init init, Skua_msgmem_t memory, int node)
{
  return declare([&] {
    // Catches a description whose own declaration failed, and the -1 that logical_neighbour
    // returns for a missing direction.
    need(memory && node >= 0 && node < par_machine.num_nodes, Skua_INVALID_ARG);
    auto handle = std::make_unique<Message_Handle>();
    MPI_Request request = MPI_REQUEST_NULL;
    // Only sets up a persistent request; no data moves until it is started. The handle keeps the
    // request, not a pointer to the description.
    const int status = init(memory->mem, memory->count, memory->mpi_type, node, tag, Skua_COMM_WORLD, &request);
    need(status == MPI_SUCCESS, status);
    handle->requests.push_back(request);
    return handle.release();
  });
}

Skua_msghandle_t Skua_declare_receive_from(Skua_msgmem_t memory, int node, int)
{
  return declare_message(MPI_Recv_init, memory, node);
}

Skua_msghandle_t Skua_declare_send_to(Skua_msgmem_t memory, int node, int)
{
  return declare_message(MPI_Send_init, memory, node);
}

Skua_msghandle_t Skua_declare_receive_relative(Skua_msgmem_t memory, int dir, int isign, int priority)
{
  // In a direction of two nodes both signs name the same node, so there the starting order alone
  // tells its messages apart.
  return Skua_declare_receive_from(memory, logical_neighbour(dir, isign), priority);
}

Skua_msghandle_t Skua_declare_send_relative(Skua_msgmem_t memory, int dir, int isign, int priority)
{
  return Skua_declare_send_to(memory, logical_neighbour(dir, isign), priority);
}

Skua_msghandle_t Skua_declare_multiple(const Skua_msghandle_t* handles, int nhandle)
{
  for (int i = 0; i < nhandle; ++i) {
    if (!handles[i]) internal_error("unexpectedly received a null message handle");
    // The search finds the first place of this handle, which differs from i when it came earlier:
    // in {a, b, a} the third entry is found at 0. Two owners would delete it twice.
    if (handles[i]->member || std::find(handles, handles + i, handles[i]) != handles + i)
      internal_error("error: attempt to reuse message handle used in multiple");
  }
  return declare([&] {
    auto multiple = std::make_unique<Message_Handle>();
    for (int i = 0; i < nhandle; ++i) {
      std::unique_ptr<Message_Handle> handle(handles[i]);
      multiple->requests.insert(multiple->requests.end(), handle->requests.begin(), handle->requests.end());
      // The joined handle now owns these requests; left here, they would be freed twice.
      handle->requests.clear();
      // Joining a with a multiple of b and c gives the members a, b, c. The old multiple is
      // deleted at the end of this pass, so its pointer must not be used again, while those to a,
      // b and c stay valid as long as the new one lives.
      if (handle->members.empty())
        multiple->members.push_back(std::move(handle));
      else // a multiple is dissolved
        std::move(handle->members.begin(), handle->members.end(), std::back_inserter(multiple->members));
    }
    for (auto& handle : multiple->members) handle->member = true;
    return multiple.release();
  });
}

Message_Handle::~Message_Handle()
{
  if (par_machine.inited)
    for (MPI_Request& request : requests) MPI_Request_free(&request);
}

void Skua_free_msghandle(Skua_msghandle_t handle)
{
  if (handle && handle->member) internal_error("error: attempt to free one message handle of a multiple");
  delete handle;
}
