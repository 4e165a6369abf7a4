// Writing and reading a gauge field in one file, against the same bytes between the same memory and a plain stream.
#include "ibis.h"
#include "skua.h"
#include "wren_default_allocator.h"

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <fcntl.h>
#include <memory>
#include <string>
#include <unistd.h>

// A gauge field of 32^4 sites goes to a file and back through Ibis, and then as many bytes go
// through a plain stream for comparison. Ibis finds the place of a site through the four callbacks
// in the layout, and moves its data with get and put, whose arg is the memory of the field. The
// layout callbacks divide or multiply by sitesOnNode, so main sets it before they can run. speed
// times each step between barriers.
static constexpr int L = 32, datumSize = 576;
static const int latsize[4] = {L, L, L, L};
static std::size_t sitesOnNode; // the time direction is split over the nodes

static int nodeNumber(const int x[])
{
  // The quotient of the site's rank, with x running fastest, is the process, and the remainder in
  // nodeIndex is the place there. On 8 processes of 131072 sites, site 0 0 0 4 has rank 4 * 32768
  // = 131072: process 1, index 0.
  return int((((std::size_t(x[3]) * L + x[2]) * L + x[1]) * L + x[0]) / sitesOnNode);
}
static int nodeIndex(const int x[])
{
  return int((((std::size_t(x[3]) * L + x[2]) * L + x[1]) * L + x[0]) % sitesOnNode);
}
static void getCoords(int x[], int node, int index)
{
  // This must undo nodeNumber and nodeIndex, or sites would land in the wrong place.
  DML_lex_coords(x, 4, latsize, DML_SiteRank(node * sitesOnNode + index));
}
static int numSites(int) { return int(sitesOnNode); }

static void get(char* datum, std::size_t index, int, void* arg)
{
  std::memcpy(datum, static_cast<char*>(arg) + index * datumSize, datumSize);
}
static void put(char* datum, std::size_t index, int, void* arg)
{
  std::memcpy(static_cast<char*>(arg) + index * datumSize, datum, datumSize);
}

// The memory of lattice fields.
static char* allocate(std::size_t bytes)
{
  auto* block = static_cast<char*>(Wren::Allocator::WrenDefaultAllocator::Instance().allocate(bytes));
  // Touching every page here keeps the first page faults out of the timed steps.
  std::memset(block, 1, bytes);
  return block;
}

// GB/s of the best of three.
template <class Step> static double speed(std::size_t bytes, Step step, const std::string& uncached = "")
{
  double best = 1e30;
  for (int i = 0; i < 3; ++i) {
    if (const int file = uncached.empty() ? -1 : open(uncached.c_str(), O_RDONLY); file >= 0) {
      // The advice does not drop pages still waiting to be written, so fsync comes first. A file
      // that fails to open just skips this.
      fsync(file);
      posix_fadvise(file, 0, 0, POSIX_FADV_DONTNEED);
      close(file);
    }
    Skua_barrier();
    const double start = Skua_time();
    step();
    Skua_barrier();
    best = std::min(best, Skua_time() - start);
  }
  return double(bytes) / best / 1e9;
}

int main(int argc, char** argv)
{
  Skua_thread_level_t provided;
  Skua_init_msg_passing(&argc, &argv, Skua_THREAD_SINGLE, &provided);
  const std::string folder = argc > 1 ? argv[1] : "/tmp", name = folder + "/bench_ibis.lime",
                    plain = folder + "/bench_ibis.plain";
  const std::size_t volume = std::size_t(L) * L * L * L, bytes = volume * datumSize;
  const int nodes = Skua_get_number_of_nodes(), node = Skua_get_node_number();
  // The number of processes must divide 32^4 = 1048576, or the last sites would get a process
  // number that does not exist.
  sitesOnNode = volume / nodes;
  const Ibis_Layout layout = {nodeNumber, nodeIndex, getCoords, numSites, latsize, 4, volume, sitesOnNode, node, nodes};
  char* const field = allocate(sitesOnNode * datumSize);

  const double write = speed(bytes, [&] {
    Ibis_String xml;
    Ibis_Writer* out = Ibis_open_write(&xml, name.c_str(), Ibis_SINGLEFILE, &layout, nullptr);
    // Four links of 144 bytes make the 576 of datumSize, and the two must agree.
    const std::unique_ptr<Ibis_RecordInfo> info(Ibis_create_record_info(0, "Wren_D3_ColorMatrix", "D", 3, 4, 144, 4));
    if (Ibis_write(out, info.get(), &xml, get, datumSize, 8, field) != 0) Skua_abort(1);
    Ibis_close_write(out);
  });
  const auto readFile = [&] {
    Ibis_String xml;
    Ibis_RecordInfo info;
    Ibis_Reader* in = Ibis_open_read(&xml, name.c_str(), &layout, nullptr);
    Ibis_read_record_info(in, &info, &xml);
    if (Ibis_read_record_data(in, put, datumSize, 8, field) != 0) Skua_abort(1);
    Ibis_close_read(in);
  };
  const double read = speed(bytes, readFile), readDisk = speed(bytes, readFile, name);
  if (node == 0) std::remove(name.c_str());

  // Only process 0 holds the whole field. The others return from the plain steps at once but still
  // meet it at the barriers in speed.
  char* const whole = node == 0 ? allocate(bytes) : nullptr;
  const double plainWrite = speed(bytes, [&] {
    if (node != 0) return;
    std::FILE* file = std::fopen(plain.c_str(), "w");
    std::fwrite(whole, 1, bytes, file);
    std::fclose(file);
  });
  const auto readPlain = [&] {
    if (node != 0) return;
    std::FILE* file = std::fopen(plain.c_str(), "r");
    if (std::fread(whole, 1, bytes, file) != bytes) Skua_abort(1);
    std::fclose(file);
  };
  const double plainRead = speed(bytes, readPlain), plainDisk = speed(bytes, readPlain, plain);
  if (node == 0) {
    std::remove(plain.c_str());
    std::printf("%d processes, %.0f MB, GB/s (plain): write %.2f (%.2f), read %.2f (%.2f), from disk %.2f (%.2f)\n",
                nodes, double(bytes) / 1e6, write, plainWrite, read, plainRead, readDisk, plainDisk);
  }
  Skua_finalize_msg_passing();
}
