// Reading and writing configurations of 16 16 16 32 in every format, against the bytes through a plain stream.
#include "bench.h"
#include "io/gauge_io.h"
#include "io/kyugauge_io.h"
#include "io/readsmew.h"
#include "io/writesmew.h"

#include <filesystem>

using namespace Kestrel;

namespace {
// Gauge fields are written and read in four file formats, and the speeds are printed beside a
// plain read and a byte swap of the same bytes. main fills random links once and hands measure a
// writing and a reading lambda for each format. All formats take turns at one path, which the
// primary process removes at the end.
constexpr int runs = 20;

template <class Write, class Read> void measure(const char* format, const std::string& file, Write write, Read read)
{
  // Declarators are evaluated from left to right, so the file exists before the first read and
  // stays for the plain stream below.
  const double writing = bestTime(runs, write), reading = bestTime(runs, read);
  const double gigabytes = Layout::primaryNode() ? std::filesystem::file_size(file) / 1e9 : 0;
  // Only the primary process opens the file for the plain read. The others keep an empty buffer
  // and just meet it at the barriers of bestTime.
  std::vector<char> bytes(Layout::primaryNode() ? std::filesystem::file_size(file) : 0);
  const double plain = bestTime(runs, [&] {
    if (Layout::primaryNode()) std::ifstream(file, std::ios::binary).read(bytes.data(), bytes.size());
  });
  const double swap = bestTime(runs, [&] { WrenUtil::byte_swap(bytes.data(), 4, bytes.size() / 4); });
  if (Layout::primaryNode())
    std::printf("%-6s %4.0f MB: written %5.2f GB/s, read %5.2f GB/s (plain stream %5.2f, byte swap %5.2f)\n", format,
                1e3 * gigabytes, gigabytes / writing, gigabytes / reading, gigabytes / plain, gigabytes / swap);
}
} // namespace

int main(int argc, char** argv)
{
  Wren_initialize(&argc, &argv);
  Layout::setLattSize(toArray({16, 16, 16, 32}));
  Layout::create();
  const std::string file = std::string(argc > 1 ? argv[1] : "/tmp") + "/bench_gauge_io";

  multi1d<LatticeColorMatrix> u(Nd);
  for (LatticeColorMatrix& link : u) gaussian(link);
  measure(
      "NERSC", file,
      [&] {
        BinaryWriter out(file);
        writeArchiv(out, u, 12);
        out.finish("bench");
      },
      [&] {
        BinaryReader in(file);
        std::uint32_t checksum;
        readArchiv(in, u, checksum, 12, 4);
        in.finish("bench");
      });
  measure(
      "KYU", file, [&] { writeKYU(u, file); }, [&] { readKYU(u, file); });
  SmewGauge_t smew;
  measure(
      "Smew", file, [&] { writeSmew(smew, u, file); }, [&] { readSmew(smew, u, file); });
  // The same small document serves as the XML of the file and of the record.
  XMLBufferWriter document;
  write(document, "a", 1);
  XMLReader file_xml, record_xml;
  measure(
      "Plover", file, [&] { writeGauge(document, document, u, file, WRENIO_SINGLEFILE, WRENIO_SERIAL); },
      [&] { readGauge(file_xml, record_xml, u, file, WRENIO_SERIAL); });
  if (Layout::primaryNode()) std::remove(file.c_str());
  Wren_finalize();
}
