// Stored objects to files and back, as the measurements move them: bench_named_objects [each] x y z t, into /tmp.
#include "bench.h"
#include "meas/inline/io/gaussian_obj_funcmap.h"
#include "meas/inline/io/ibis_read_obj_funcmap.h"
#include "meas/inline/io/ibis_write_obj_funcmap.h"
#include "meas/inline/io/inline_io_aggregate.h"
#include "meas/inline/io/smew_read_obj_funcmap.h"
#include "meas/inline/io/smew_write_obj_funcmap.h"
#include "meas/inline/io/xml_write_obj_funcmap.h"
#include "named_objmap.h"

#include <filesystem>

using namespace Kestrel;

namespace {
// Stored objects are written to a file and read back through the function maps of the
// measurements, and the speeds are printed. main creates each object under its id, then writeNew
// writes it and readBack reads that same file into an object called copy. Both work on this one
// path, so each read depends on the write just before it.
const std::string file = "/tmp/bench_named_objects";
const std::string prop = "LatticePropagator", links = "Multi1dLatticeColorMatrix"; // types, and ids too

// Into a new file each time: emptying an old one costs the file system more than writing.
template <class Write> void writeNew(const std::string& what, int runs, Write write)
{
  double seconds = 1e30;
  for (int run = 0; run < runs; ++run) {
    // Removing the file must stay outside the timing, so bestTime gets a single run and the
    // minimum is taken here.
    if (Layout::primaryNode()) std::filesystem::remove(file);
    seconds = std::min(seconds, bestTime(1, write));
  }
  if (!Layout::primaryNode()) return;
  const double gigabytes = std::filesystem::file_size(file) / 1e9;
  std::printf("result: %-34s %4.0f MB written %5.2f GB/s\n", what.c_str(), 1e3 * gigabytes, gigabytes / seconds);
}

template <class Read> void readBack(const std::string& what, Read read)
{
  const double seconds = bestTime(4, [&] {
    read();
    // The name has to be free again before the next run stores its copy; the erasing counts in the
    // time.
    TheNamedObjMap::Instance().erase("copy");
  });
  if (Layout::primaryNode())
    std::printf("result: %-42s read    %5.2f GB/s\n", what.c_str(), std::filesystem::file_size(file) / 1e9 / seconds);
}
} // namespace

int main(int argc, char** argv)
{
  Wren_initialize(&argc, &argv);
  createLattice(argc, argv);
  // The maps have to be filled before any callFunction below looks up a type.
  InlineIOAggregateEnv::registerAll();

  for (const std::string& id : {links, prop}) {
    GaussianInitObjCallMap::Instance().callFunction(id, id);
    // The same stored object goes out under two type names, its id and the id with an F.
    for (const std::string& type : {id, id + "F"}) {
      writeNew(type, 4,
               [&] { IbisWriteObjCallMap::Instance().callFunction(type, id, file, WRENIO_SINGLEFILE, WRENIO_SERIAL); });
      readBack(type, [&] { IbisReadObjCallMap::Instance().callFunction(type, "copy", file, WRENIO_SERIAL); });
    }
  }
  writeNew("Smew propagator", 4, [] { SmewWriteObjCallMap::Instance().callFunction(prop, prop, file, 0, 0, 0); });
  readBack("Smew propagator", [] { SmewReadObjCallMap::Instance().callFunction(prop, "copy", file); });
  writeNew("links as XML", 1, [] { XMLWriteObjCallMap::Instance().callFunction(links, links, file); });

  if (Layout::primaryNode()) std::filesystem::remove(file);
  Wren_finalize();
}
