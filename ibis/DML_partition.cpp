// Moves a field between the nodes that own its sites and the node that writes or reads the file, their I/O node.
//
// The site list of the file is worked through in pieces that fit a buffer. In a piece each site has a slot, which is
// the same on all nodes. To write, every owner fills the slots of its sites; one message for each owner takes them to
// the I/O node, which writes the buffer when it is full or the list ends. To read, the I/O node fills the slots from
// the file and one message takes each owner its part.
//
// All nodes have to open a transfer together. After that, the nodes that have an I/O node in common have to make the
// same calls for the same sites, also those that own no such site: messages may pass through any of them. In parallel
// I/O each node is its own I/O node, and moves its sites to or from their place in the file that all share.
#include "DML.h"
#include "DML_route.h"

#include <algorithm>
#include <cstdio>
#include <memory>
#include <new>
#include <span>

namespace {

// The caller's description of one site's data: `count` objects in `size` bytes, made of words of word_size bytes.
struct Datum
{
  int count;
  std::size_t size;
  int word_size;
  void* arg;

  // Changes a datum from the byte order of the machine to that of the file, or back.
  void reverse(char* datum) const
  {
    if (!DML_big_endian()) DML_byterevn(datum, size, word_size);
  }
};

// A transfer that is open on this node, with the piece of the site list that is on its way.
struct Transfer
{
  const DML_Layout* layout;
  DML_SiteList* list;
  DML_Checksum* checksum;
  int ionode;
  bool parallel;
  std::size_t capacity, left; // sites that the buffer holds, sites still to come
  std::unique_ptr<char[]> buffer, message;
  std::vector<int> ownerOf; // for each site of the piece
  std::vector<int> owners;  // the owners in the piece, each once
  std::uint64_t nbytes = 0;
  bool failed = false;

  bool atFile() const { return layout->this_node == ionode; }

  // visit(i, coordinates) for each site i of the piece. Counting up the coordinates of neighbours saves divisions.
  template <class Visit> void eachSite(std::span<const DML_SiteRank> ranks, Visit visit) const
  {
    const int* latsize = layout->latsize.data();
    std::vector<int> x(layout->latdim);
    for (std::size_t i = 0; i < ranks.size(); ++i) {
      if (i == 0 || ranks[i] != ranks[i - 1] + 1)
        DML_lex_coords(x.data(), layout->latdim, latsize, ranks[i]);
      else
        DML_lex_next(x.data(), layout->latdim, latsize);
      visit(i, x.data());
    }
  }

  void findOwners(std::span<const DML_SiteRank> ranks)
  {
    ownerOf.assign(ranks.size(), layout->this_node);
    owners = {layout->this_node};
    if (layout->number_of_nodes == 1) return;
    eachSite(ranks, [&](std::size_t i, const int* x) { ownerOf[i] = layout->node_number(x); });
    owners = ownerOf;
    std::sort(owners.begin(), owners.end());
    owners.erase(std::unique(owners.begin(), owners.end()), owners.end());
  }

  // visit(datum, rank, local index) for each site of the piece that this node owns.
  template <class Visit>
  void eachOwnSite(std::span<const DML_SiteRank> ranks, char* slots, std::size_t size, Visit visit)
  {
    eachSite(ranks, [&](std::size_t i, const int* x) {
      if (ownerOf[i] == layout->this_node) visit(slots + i * size, ranks[i], layout->node_index(x));
    });
  }

  // Moves the data of one owner's sites between two nodes in one message. Every node comes here: it may be a relay.
  void route(char* slots, std::size_t size, int owner, int from, int to)
  {
    if (owners.size() == 1) { // the whole piece is its own
      DML_route_bytes(slots, ownerOf.size() * size, from, to);
      return;
    }
    const int me = layout->this_node;
    char* packed = message.get();
    for (std::size_t i = 0; i < ownerOf.size(); ++i)
      if (ownerOf[i] == owner) {
        if (me == from) std::copy_n(slots + i * size, size, packed);
        packed += size;
      }
    DML_route_bytes(message.get(), packed - message.get(), from, to);
    if (me != to) return;
    packed = message.get();
    for (std::size_t i = 0; i < ownerOf.size(); ++i)
      if (ownerOf[i] == owner) {
        std::copy_n(packed, size, slots + i * size);
        packed += size;
      }
  }

  // move(first slot, number of slots) for each stretch that is contiguous in the file: all n slots, but in parallel I/O
  // one run of neighbouring sites after the other, with seek(rank) before each.
  template <class Seek, class Move>
  void eachRun(std::span<const DML_SiteRank> ranks, std::size_t n, Seek seek, Move move)
  {
    if (!parallel) return move(0, n);
    for (std::size_t first = 0, end; first < n; first = end) {
      for (end = first + 1; end < n && ranks[end] == ranks[end - 1] + 1;) ++end;
      if (seek(ranks[first]) != LRL_SUCCESS) failed = true;
      move(first, end - first);
    }
  }

  // move(ranks) for one piece of the site list after the other, as large as the buffer.
  template <class Move> void eachPiece(Move move)
  {
    std::vector<DML_SiteRank> ranks;
    for (std::size_t at = 0; at < list->number_of_io_sites; at += ranks.size()) {
      ranks.resize(std::min(capacity, list->number_of_io_sites - at));
      for (std::size_t i = 0; i < ranks.size(); ++i) ranks[i] = list->rank(at + i);
      move(ranks);
    }
  }
};

} // namespace

struct DML_RecordWriter : Transfer
{
  static constexpr const char* noRoom = "DML_partition_open_out(%d): No space for DML_RecordWriter\n";
  static constexpr const char* noBuffer = "DML_partition_out(%d) can't malloc outbuf\n";
  LRL_RecordWriter* record = nullptr;
  std::size_t filled = 0; // slots that wait to be written
};

struct DML_RecordReader : Transfer
{
  static constexpr const char* noRoom = "DML_partition_open_in(%d): No space for DML_RecordReader\n";
  static constexpr const char* noBuffer = "DML_partition_in(%d) can't malloc inbuf\n";
  LRL_RecordReader* record = nullptr;
  std::size_t filled = 0, used = 0; // slots read from the file, and those handed on to their owners
};

// Opens a transfer on all nodes, or returns null on all when one of them has no memory for it.
template <class Stream, class Record>
static Stream* openTransfer(Record* record, std::size_t size, std::size_t buffer_sites, const DML_Layout* layout,
                            DML_SiteList* list, int volfmt, int serpar, DML_Checksum* checksum)
{
  std::unique_ptr<Stream> stream(new (std::nothrow) Stream);
  if (!stream) std::printf(Stream::noRoom, layout->this_node);
  if (stream) {
    stream->record = record;
    stream->layout = layout;
    stream->list = list;
    stream->checksum = checksum;
    stream->ionode = DML_my_ionode(volfmt, serpar, layout);
    stream->parallel = serpar == Ibis_PARALLEL;
    stream->capacity = buffer_sites;
    stream->left = list->number_of_io_sites;
    if (buffer_sites) {
      stream->buffer.reset(new (std::nothrow) char[size * buffer_sites]);
      stream->message.reset(new (std::nothrow) char[size * buffer_sites]);
    }
    if (!stream->buffer || !stream->message) {
      std::printf(Stream::noBuffer, layout->this_node);
      stream.reset();
    }
  }
  int failures = stream ? 0 : 1;
  DML_sum_int(&failures);
  return failures ? nullptr : stream.release();
}

// Writing

DML_RecordWriter* DML_partition_open_out(LRL_RecordWriter* record, std::size_t size, std::size_t buffer_sites,
                                         const DML_Layout* layout, DML_SiteList* sites, int volfmt, int serpar,
                                         DML_Checksum* checksum)
{
  return openTransfer<DML_RecordWriter>(record, size, buffer_sites, layout, sites, volfmt, serpar, checksum);
}

static void flush(DML_RecordWriter& w, std::span<const DML_SiteRank> ranks, std::size_t size)
{
  const auto seek = [&](DML_SiteRank rank) { return LRL_seek_write_record(w.record, rank * size); };
  const auto write = [&](std::size_t first, std::size_t n) {
    const std::uint64_t bytes = LRL_write_bytes(w.record, w.buffer.get() + first * size, n * size);
    w.nbytes += bytes;
    if (bytes == n * size) return;
    std::printf("%s(%d) write error\n", "DML_partition_out", w.layout->this_node);
    w.failed = true;
  };
  if (w.atFile() && !w.failed) w.eachRun(ranks, w.filled, seek, write);
  w.filled = 0;
}

static int sitesOut(DML_RecordWriter& w, std::span<const DML_SiteRank> ranks, DML_Get get, const Datum& d)
{
  w.findOwners(ranks);
  char* slots = w.buffer.get() + w.filled * d.size;
  w.eachOwnSite(ranks, slots, d.size, [&](char* datum, DML_SiteRank rank, int index) {
    get(datum, index, d.count, d.arg);
    d.reverse(datum);
    DML_checksum_accum(w.checksum, rank, datum, d.size);
  });
  for (const int owner : w.owners) {
    if (owner == w.ionode) continue;
    char ready[4] = {};
    DML_clear_to_send(ready, sizeof ready, w.ionode, owner);
    w.route(slots, d.size, owner, owner, w.ionode);
  }
  w.filled += ranks.size();
  w.left -= std::min(w.left, ranks.size());
  if (w.parallel || w.filled == w.capacity || w.left == 0) flush(w, ranks, d.size);
  return w.failed;
}

int DML_partition_sitedata_out(DML_RecordWriter* writer, DML_Get get, DML_SiteRank rank, int count, std::size_t size,
                               int word_size, void* arg, const DML_Layout*)
{
  return sitesOut(*writer, {&rank, 1}, get, {count, size, word_size, arg});
}

int DML_partition_allsitedata_out(DML_RecordWriter* writer, DML_Get get, int count, std::size_t size, int word_size,
                                  void* arg, const DML_Layout*)
{
  writer->eachPiece([&](const auto& ranks) { sitesOut(*writer, ranks, get, {count, size, word_size, arg}); });
  return writer->failed;
}

std::uint64_t DML_partition_close_out(DML_RecordWriter* writer)
{
  const std::unique_ptr<DML_RecordWriter> closing(writer);
  return writer->failed ? 0 : writer->nbytes;
}

std::uint64_t DML_partition_out(LRL_RecordWriter* record, DML_Get get, int count, std::size_t size, int word_size,
                                void* arg, const DML_Layout* layout, DML_SiteList* sites, int volfmt, int serpar,
                                DML_Checksum* checksum)
{
  DML_RecordWriter* writer =
      DML_partition_open_out(record, size, DML_max_buf_sites(size, 1), layout, sites, volfmt, serpar, checksum);
  if (!writer) return 0;
  DML_partition_allsitedata_out(writer, get, count, size, word_size, arg, layout);
  return DML_partition_close_out(writer);
}

// Reading

DML_RecordReader* DML_partition_open_in(LRL_RecordReader* record, std::size_t size, std::size_t buffer_sites,
                                        const DML_Layout* layout, DML_SiteList* sites, int volfmt, int serpar,
                                        DML_Checksum* checksum)
{
  return openTransfer<DML_RecordReader>(record, size, buffer_sites, layout, sites, volfmt, serpar, checksum);
}

static void fill(DML_RecordReader& r, std::span<const DML_SiteRank> ranks, std::size_t n, std::size_t size)
{
  const auto seek = [&](DML_SiteRank rank) { return LRL_seek_read_record(r.record, rank * size); };
  const auto read = [&](std::size_t first, std::size_t n) {
    const std::uint64_t bytes = LRL_read_bytes(r.record, r.buffer.get() + first * size, n * size);
    r.nbytes += bytes;
    if (bytes == n * size) return;
    std::printf("%s(%d) read error\n", "DML_partition_in", r.layout->this_node);
    r.failed = true;
  };
  if (r.atFile() && !r.failed) r.eachRun(ranks, n, seek, read);
  r.filled = n;
  r.used = 0;
}

static int sitesIn(DML_RecordReader& r, std::span<const DML_SiteRank> ranks, DML_Put put, const Datum& d)
{
  r.findOwners(ranks);
  if (r.parallel)
    fill(r, ranks, ranks.size(), d.size);
  else if (r.used == r.filled)
    fill(r, ranks, std::min(r.capacity, r.left), d.size);

  char* slots = r.buffer.get() + r.used * d.size;
  for (const int owner : r.owners)
    if (owner != r.ionode) r.route(slots, d.size, owner, r.ionode, owner);
  r.eachOwnSite(ranks, slots, d.size, [&](char* datum, DML_SiteRank rank, int index) {
    DML_checksum_accum(r.checksum, rank, datum, d.size);
    d.reverse(datum);
    put(datum, index, d.count, d.arg);
  });
  r.used += ranks.size();
  r.left -= std::min(r.left, ranks.size());
  return r.failed;
}

int DML_partition_sitedata_in(DML_RecordReader* reader, DML_Put put, DML_SiteRank rank, int count, std::size_t size,
                              int word_size, void* arg, const DML_Layout*)
{
  return sitesIn(*reader, {&rank, 1}, put, {count, size, word_size, arg});
}

int DML_partition_allsitedata_in(DML_RecordReader* reader, DML_Put put, int count, std::size_t size, int word_size,
                                 void* arg, const DML_Layout*)
{
  reader->eachPiece([&](const auto& ranks) { sitesIn(*reader, ranks, put, {count, size, word_size, arg}); });
  return reader->failed;
}

std::uint64_t DML_partition_close_in(DML_RecordReader* reader)
{
  const std::unique_ptr<DML_RecordReader> closing(reader);
  return reader->failed ? 0 : reader->nbytes;
}

std::uint64_t DML_partition_in(LRL_RecordReader* record, DML_Put put, int count, std::size_t size, int word_size,
                               void* arg, const DML_Layout* layout, DML_SiteList* sites, int volfmt, int serpar,
                               DML_Checksum* checksum)
{
  DML_RecordReader* reader =
      DML_partition_open_in(record, size, DML_max_buf_sites(size, 1), layout, sites, volfmt, serpar, checksum);
  if (!reader) return 0;
  if (DML_partition_allsitedata_in(reader, put, count, size, word_size, arg, layout) != 0)
    std::printf("%s(%d) DML_seek_read_buf returns error\n", __func__, layout->this_node);
  return DML_partition_close_in(reader);
}

// Fields in one file for each node, which holds that node's sites in the order of their local indices.

using OwnSites = std::unique_ptr<DML_SiteList, decltype(&DML_free_sitelist)>;

static OwnSites ownSites(const DML_Layout* layout)
{
  OwnSites sites(DML_init_sitelist(Ibis_MULTIFILE, Ibis_SERIAL, layout), DML_free_sitelist);
  if (sites) DML_fill_sitelist(sites.get(), Ibis_MULTIFILE, Ibis_SERIAL, layout);
  return sites;
}

std::uint64_t DML_multifile_out(LRL_RecordWriter* record, DML_Get get, int count, std::size_t size, int word_size,
                                void* arg, const DML_Layout* layout, DML_Checksum* checksum)
{
  return DML_partition_out(record, get, count, size, word_size, arg, layout, ownSites(layout).get(), Ibis_MULTIFILE,
                           Ibis_SERIAL, checksum);
}

std::uint64_t DML_multifile_in(LRL_RecordReader* record, DML_Put put, int count, std::size_t size, int word_size,
                               void* arg, const DML_Layout* layout, DML_Checksum* checksum)
{
  return DML_partition_in(record, put, count, size, word_size, arg, layout, ownSites(layout).get(), Ibis_MULTIFILE,
                          Ibis_SERIAL, checksum);
}
