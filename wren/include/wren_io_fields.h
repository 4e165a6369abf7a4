// Lattice fields and site constants in plain binary files: the numbers of one site after those of another.
#pragma once

#include "wren_io.h"
#include "wren_xmlio_fields.h"

#include <array>
#include <cstring>
#include <memory>
#include <vector>

namespace Wren {

// The sites of a file in its order: a box with the first coordinate running fastest. Its place in the lattice may cross
// the lattice's edges, which is periodic: a file can hold a part of the lattice, or the lattice several times.
struct SiteOrder
{
  Coords extents = toCoords(Layout::lattSize());
  Coords origin{};
  bool checkerboards = false; // first the sites whose coordinates in the box have an even sum, then the others
  int fields = 1;             // the whole box for one field, then for the next
};

namespace Internal {

// The data of a file's sites on their way between the file and the nodes, a quarter of a megabyte at a time. All rows
// of sites that a node owns in a piece travel in one message, and whoever sends goes on with the next pieces meanwhile.
class SitePieces
{
public:
  SitePieces(const SiteOrder& order, std::size_t size, std::size_t nmemb);

  // The next piece of the file, false after the last one.
  bool next();
  void read(BinaryReader& file);  // to the nodes that own its sites
  void write(BinaryWriter& file); // from them

  // f(field, site, data) for this node's sites in the piece.
  template <class F> WREN_INLINE void forEachSite(F f)
  {
    const std::size_t bytes = siteBytes; // what f writes could be the members
    const int stride = step;
    for (const Row& row : rows) {
      if (row.node != Layout::nodeNumber()) continue;
      char* data = dataOf(row);
      // Along a row the sites of one parity are neighbours on their node.
      Coords second = row.first;
      second[0] += stride;
      const int index[2] = {Layout::localIndex(row.first), Layout::localIndex(second)};
      const int field = row.field, count = row.count;
      for (int i = 0; i < count; ++i, data += bytes) f(field, index[i % 2] + i / 2 * stride, data);
    }
  }

private:
  // Neighbours in the file that one node owns.
  struct Row
  {
    Coords first;
    int field;
    int count;
    int node;
    std::size_t place; // in its node's part of the piece, counted in sites like all below
  };
  struct Part
  {
    std::size_t start = 0, sites = 0;
  };
  // A piece ordered by owners, and what has been sent from it.
  struct Buffer
  {
    std::unique_ptr<char[]> data;
    std::vector<Skua_msghandle_t> sent;
  };

  void addRow();
  void startLine();
  char* dataOf(int node) { return buffers[current].data.get() + parts[node].start * siteBytes; }
  char* dataOf(const Row& row) { return dataOf(row.node) + row.place * siteBytes; }
  void send(int owner);
  static void awaitSent(Buffer& buffer);

  SiteOrder order;
  std::size_t size, nmemb, siteBytes, capacity;
  int step;                  // between neighbours of a row, along direction 0
  int field = 0, parity = 0; // of the next row
  Coords position{};         // of it in the file's box
  bool atEnd = false;
  std::vector<Row> rows;   // of the piece, in the order of the file
  std::vector<int> owners; // of its sites
  std::vector<Part> parts; // of each node
  std::size_t sites = 0;   // in the piece
  std::array<Buffer, 8> buffers;
  std::size_t current = 0;
  std::unique_ptr<char[]> inFileOrder; // a piece of several owners, on the primary node
};

} // namespace Internal

// put(field, site, data) for every site of this node that the file holds, data being nmemb items of `size` bytes; get
// fills them. Collective, like all that follows.
template <class Put>
WREN_INLINE void readSites(BinaryReader& in, const SiteOrder& order, std::size_t size, std::size_t nmemb, Put put)
{
  for (Internal::SitePieces pieces(order, size, nmemb); pieces.next();) {
    pieces.read(in);
    pieces.forEachSite(put);
  }
}
template <class Get>
WREN_INLINE void writeSites(BinaryWriter& out, const SiteOrder& order, std::size_t size, std::size_t nmemb, Get get)
{
  for (Internal::SitePieces pieces(order, size, nmemb); pieces.next();) {
    pieces.forEachSite(get);
    pieces.write(out);
  }
}

// A field as the bytes of its sites, in the order of their numbers.
WREN_INLINE void readOLattice(BinaryReader& in, char* field, std::size_t size, std::size_t nmemb,
                              const SiteOrder& order = {})
{
  const std::size_t bytes = size * nmemb;
  readSites(in, order, size, nmemb, [=](int, int i, const char* data) { std::memcpy(field + i * bytes, data, bytes); });
}
WREN_INLINE void writeOLattice(BinaryWriter& out, const char* field, std::size_t size, std::size_t nmemb,
                               const SiteOrder& order = {})
{
  const std::size_t bytes = size * nmemb;
  writeSites(out, order, size, nmemb, [=](int, int i, char* data) { std::memcpy(data, field + i * bytes, bytes); });
}

// The same for the one site with these coordinates.
inline void readOLattice(BinaryReader& in, char* field, std::size_t size, std::size_t nmemb, const multi1d<int>& site)
{
  readOLattice(in, field, size, nmemb, SiteOrder{{1, 1, 1, 1}, toCoords(site)});
}
inline void writeOLattice(BinaryWriter& out, const char* field, std::size_t size, std::size_t nmemb,
                          const multi1d<int>& site)
{
  writeOLattice(out, field, size, nmemb, SiteOrder{{1, 1, 1, 1}, toCoords(site)});
}

// --- Typed: every number is one item ---

template <class T> void read(BinaryReader& in, OScalar<T>& x)
{
  in.readArray(reinterpret_cast<char*>(&x.elem()), sizeof(Word<T>), numbers<T>);
}
template <class T> void write(BinaryWriter& out, const OScalar<T>& x)
{
  out.writeArray(reinterpret_cast<const char*>(&x.elem()), sizeof(Word<T>), numbers<T>);
}

// Whole fields, or with a multi1d<int> of coordinates one site.
template <class T, class... Site> void read(BinaryReader& in, OLattice<T>& f, const Site&... site)
{
  readOLattice(in, reinterpret_cast<char*>(&f.elem(0)), sizeof(Word<T>), numbers<T>, site...);
}
template <class T, class... Site> void write(BinaryWriter& out, const OLattice<T>& f, const Site&... site)
{
  writeOLattice(out, reinterpret_cast<const char*>(&f.elem(0)), sizeof(Word<T>), numbers<T>, site...);
}

inline TextReader& operator>>(TextReader& in, Real& x) { return in >> numberIn(x); }

} // namespace Wren
