/*
 * Writes and reads one datum that belongs to the whole lattice, with file access on the master I/O
 * node alone. The file holds big-endian words and the checksum covers those bytes, so writing
 * reverses them before it adds to the checksum, and reading does so after. Reading is collective:
 * the nodes first agree that none has failed, and then may share the datum by a broadcast.
 */
#include "DML.h"
#include "DML_route.h"

#include <cstdio>
#include <cstdlib>
#include <memory>

using Buffer = std::unique_ptr<char, decltype(&std::free)>;

std::uint64_t DML_global_out(LRL_RecordWriter* record, DML_Get get, int count, std::size_t size, int word_size,
                             void* arg, const DML_Layout* layout, int, DML_Checksum* checksum)
{
  if (layout->this_node != layout->master_io_node) return 0;
  const Buffer datum(DML_allocate_buf(size, 1), std::free);
  if (!datum) {
    std::printf("%s(%d) can't malloc buf\n", __func__, layout->this_node);
    return 0;
  }
  get(datum.get(), 0, count, arg);
  if (!DML_big_endian()) DML_byterevn(datum.get(), size, word_size);
  DML_checksum_accum(checksum, 0, datum.get(), size);
  return LRL_write_bytes(record, datum.get(), size) == size ? size : 0;
}

std::uint64_t DML_global_in(LRL_RecordReader* record, DML_Put put, int count, std::size_t size, int word_size,
                            void* arg, const DML_Layout* layout, int, bool broadcast, DML_Checksum* checksum)
{
  const bool master = layout->this_node == layout->master_io_node;
  const Buffer datum(master || broadcast ? DML_allocate_buf(size, 1) : nullptr, std::free);
  int failures = (master || broadcast) && !datum;
  if (failures) std::printf("%s(%d) can't malloc buf\n", __func__, layout->this_node);

  std::uint64_t bytes = 0;
  if (master && datum) {
    bytes = LRL_read_bytes(record, datum.get(), size);
    if (bytes != size) failures = 1;
    DML_checksum_accum(checksum, 0, datum.get(), size);
    if (!DML_big_endian()) DML_byterevn(datum.get(), size, word_size);
  }
  // Every node has to reach this sum, also one that failed. Without it some nodes would enter the
  // broadcast and wait for others that had returned.
  DML_sum_int(&failures);
  if (failures) return 0;
  if (broadcast) DML_broadcast_bytes(datum.get(), size, layout->this_node, layout->master_io_node);
  if (datum) put(datum.get(), 0, count, arg);
  // Only the master counts bytes; the other nodes return 0 on success too.
  return bytes;
}
