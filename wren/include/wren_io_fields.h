// Lattice fields and site constants in plain binary files: the numbers of one site after those of another.
#pragma once

#include "wren_io.h"
#include "wren_xmlio_fields.h"

#include <array>
#include <cstring>
#include <memory>
#include <vector>

namespace Wren {

// The sites that a file holds, and their order: those of a box, with the first coordinate running fastest. The box may
// cross the edges of the periodic lattice, and even cover it several times.
struct SiteOrder
{
  Coords extents = toCoords(Layout::lattSize());
  Coords origin{};
  bool checkerboards = false; // first the sites whose coordinates in the box have an even sum, then the others
  int fields = 1;             // the whole box for one field, then for the next
};

namespace Internal {

// Moves site data between a file on the primary node and the nodes that own the sites, in pieces of about 256 KiB. Each
// owner gets or gives its part of a piece in one message.
class SitePieces
{
public:
  SitePieces(const SiteOrder& order, std::size_t size, std::size_t nmemb);

  // Goes on to the next piece of the file. Returns false after the last one.
  bool next();
  void read(BinaryReader& file);  // from the file to the nodes that own the sites
  void write(BinaryWriter& file); // from the nodes that own the sites to the file

  // Calls f(field, site, data) for each site in the current piece of the file that this node owns. `field` is the
  // field's number in the file, from 0, and `site` the site's local number.
  template <class F> WREN_INLINE void forEachSite(F f)
  {
    const std::size_t bytes = siteBytes; // a copy, since f could write to the member for all the compiler knows
    const int stride = step;
    for (const Row& row : rows) {
      if (row.node != Layout::nodeNumber()) continue;
      char* data = dataOf(row);
      // Looks up only the row's first two sites. The others follow: along a row, even sites have consecutive numbers,
      // and so have odd ones.
      Coords second = row.first;
      second[0] += stride;
      const int index[2] = {Layout::localIndex(row.first), Layout::localIndex(second)};
      const int field = row.field, count = row.count;
      for (int i = 0; i < count; ++i, data += bytes) f(field, index[i % 2] + i / 2 * stride, data);
    }
  }

private:
  // Sites that follow each other in the file and belong to one node.
  struct Row
  {
    Coords first;
    int field;
    int count;
    int node;
    std::size_t place; // where it begins in its node's part of the piece, counted in sites
  };
  struct Part
  {
    std::size_t start = 0, sites = 0;
  };
  // Memory for one piece of the file, on its way in or out. Sites of one node lie together, to travel in one message.
  struct Buffer
  {
    std::unique_ptr<char[]> data;
    std::vector<Skua_msghandle_t> sent; // messages that may still be reading the data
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
  int field = 0, parity = 0; // of the row that comes next
  Coords position{};         // of that row in the file's box
  bool atEnd = false;
  std::vector<Row> rows;   // of the piece, in the order of the file
  std::vector<int> owners; // the nodes that own sites of the piece
  std::vector<Part> parts; // which part of the piece each node owns
  std::size_t sites = 0;   // in the piece
  std::array<Buffer, 8> buffers;
  std::size_t current = 0;
  std::unique_ptr<char[]> inFileOrder; // a piece of several owners, on the primary node
};

} // namespace Internal

// Reads site values, each of nmemb items of `size` bytes, from a file. Calls put(field, site, data) on the node that
// owns the site, to take its value from `data`. `field` is the field's number in the file, from 0. Collective.
template <class Put>
WREN_INLINE void readSites(BinaryReader& in, const SiteOrder& order, std::size_t size, std::size_t nmemb, Put put)
{
  for (Internal::SitePieces pieces(order, size, nmemb); pieces.next();) {
    pieces.read(in);
    pieces.forEachSite(put);
  }
}

// Writes site values to a file. Calls get(field, site, data) on the node that owns the site, to copy its value to
// `data`. `field` is the field's number in the file, from 0. Collective.
template <class Get>
WREN_INLINE void writeSites(BinaryWriter& out, const SiteOrder& order, std::size_t size, std::size_t nmemb, Get get)
{
  for (Internal::SitePieces pieces(order, size, nmemb); pieces.next();) {
    pieces.forEachSite(get);
    pieces.write(out);
  }
}

// Reads a field from a file, as nmemb items of `size` bytes for each site. Collective.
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

// Reads the value at one site of a field from a file, as nmemb items of `size` bytes. Collective.
inline void readOLattice(BinaryReader& in, char* field, std::size_t size, std::size_t nmemb, const multi1d<int>& site)
{
  readOLattice(in, field, size, nmemb, SiteOrder{{1, 1, 1, 1}, toCoords(site)});
}
inline void writeOLattice(BinaryWriter& out, const char* field, std::size_t size, std::size_t nmemb,
                          const multi1d<int>& site)
{
  writeOLattice(out, field, size, nmemb, SiteOrder{{1, 1, 1, 1}, toCoords(site)});
}

// --- Fields and constants by their own types ---

template <class T> void read(BinaryReader& in, OScalar<T>& x)
{
  in.readArray(reinterpret_cast<char*>(&x.elem()), sizeof(Word<T>), numbers<T>);
}
template <class T> void write(BinaryWriter& out, const OScalar<T>& x)
{
  out.writeArray(reinterpret_cast<const char*>(&x.elem()), sizeof(Word<T>), numbers<T>);
}

// Reads a whole field from a binary file, or the value at one site if its coordinates are given as a multi1d<int>.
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
