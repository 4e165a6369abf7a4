/*
 * Writes whole, cut and repeated lattices to Smew files by one path. Each public writer of a field
 * describes what it wants as a SiteOrder, a box with extents and an origin on the periodic
 * lattice, and writeBox turns that into a header and links. The header gets the box's extents, so
 * readSmew accepts the file only on a lattice of that size.
 */
#include "io/writesmew.h"

#include "io/in_precision.h"

#include <vector>

namespace Kestrel {
namespace {
void checkTexts(const SmewGauge_t& header)
{
  // The added 1 counts the ending zero that writeText puts in the file, so a date may have 98
  // characters of its own.
  const std::size_t date = header.date.size() + 1, banner = header.banner.size() + 1;
  if (date > smewDateSize) Wren_error_exit("Apparently wrong configuration file, date_size=%d", static_cast<int>(date));
  if (banner > smewBannerSize)
    Wren_error_exit("Apparently wrong configuration file, banner_size=%d", static_cast<int>(banner));
}

void writeText(BinaryWriter& out, const std::string& text)
{
  // The loop includes i == size(), where c_str() holds the ending zero. The step through unsigned
  // char keeps each integer within 0 to 255: a byte 0xE9 becomes 233, not -23.
  for (std::size_t i = 0; i <= text.size(); ++i) out << int(static_cast<unsigned char>(text.c_str()[i]));
}

// The part of the periodic lattice that `order` gives, as a lattice of its own.
void writeBox(SmewGauge_t header, const multi1d<LatticeColorMatrix>& u, const SiteOrder& order, const std::string& file,
              const std::string& operation)
{
  // writeSmewHeader checks the texts again, but by then the file has been opened, so this earlier
  // check has to stay.
  checkTexts(header);
  // header is a copy, so the caller's extents are not changed.
  header.nrow = toArray(order.extents);
  const auto links = inPrecisionOf<Multi1dLatticeColorMatrixF>(file, u);
  BinaryWriter out(file);
  writeSmewHeader(out, header);
  writeSites(out, order, sizeof(float), 2 * Nc * Nc, [&](int mu, int i, char* data) {
    // The transposition puts the columns first, as the format has them, and readSmew undoes it
    // with the same operation.
    const ColorMatrixOf<float> transposed = transpose(links[mu].elem(i));
    std::memcpy(data, &transposed, sizeof transposed);
  });
  out.finish(operation);
}
} // namespace

void writeSmewHeader(BinaryWriter& out, const SmewGauge_t& given)
{
  checkTexts(given);
  SmewGauge_t header = given;
  // These three describe what is written here, whatever the given header says. The version must be
  // set before forEachSmewParameter runs, as it selects the list of fields: an old 3 from a file
  // read earlier would leave out most of them.
  header.cfg_version = 7;
  header.Nd = Nd;
  header.Nc = Nc;
  // The sizes include the ending zeros. The 0 fills the third integer, which readHeader reads and
  // ignores.
  out << int(header.date.size() + 1) << int(header.banner.size() + 1) << 0;
  writeText(out, header.date);
  writeText(out, header.banner);
  out << header.cfg_version;
  forEachSmewParameter(header, [&](const auto&... fields) { (out << ... << fields); });
  // The reader expects Nd extents at this point, so nrow must have that many entries.
  for (const int extent : header.nrow) out << extent;
  write(out, header.seed);
  for (int i = 0; i < smewUnusedFloats; ++i) out << 0.0f;
}

void writeSmew(const SmewGauge_t& header, const multi1d<LatticeColorMatrix>& u, const std::string& file)
{
  writeBox(header, u, smewOrder(toCoords(Layout::lattSize())), file, "writeSmew");
}

void writeSmew(XMLBufferWriter& xml, const multi1d<LatticeColorMatrix>& u, const std::string& file)
{
  XMLReader document(xml);
  SmewGauge_t header;
  read(document, "/smew", header);
  writeSmew(header, u, file);
}

void writeSmewTrunc(const SmewGauge_t& header, const multi1d<LatticeColorMatrix>& u, int j_decay, int t_start,
                    int t_end, const std::string& file)
{
  if (j_decay < 0 || j_decay >= Nd)
    Wren_error_exit("writeSmewTrunc: invalid direction for truncation, j_decay=%d", j_decay);
  const int L = Layout::lattSize()[j_decay];
  if (t_start < 0 || t_start >= L) Wren_error_exit("writeSmewTrunc: invalid t_start=%d", t_start);
  if (t_end < 0 || t_end >= L) Wren_error_exit("writeSmewTrunc: invalid t_end=%d", t_end);
  if (t_start == t_end) Wren_error_exit("writeSmewTrunc: invalid t_start=%d t_end=%d", t_start, t_end);

  // Both ends count, and adding L keeps the remainder from being negative. With L = 16, t_start =
  // 14 and t_end = 1, this is 3 + 1 = 4 slices: 14, 15, 0 and 1. From 0 to 15 it is the full 16.
  const int slices = (t_end - t_start + L) % L + 1;
  if (j_decay == 0 && slices % 2 != 0) // half the sites of a line are even, half odd
    Wren_error_exit("writeSmewTrunc: odd extent along direction 0, t_start=%d t_end=%d", t_start, t_end);
  SiteOrder slab = smewOrder(toCoords(Layout::lattSize()));
  slab.extents[j_decay] = slices;
  // The box may run past the edge, as in the case of slices 14 to 1, because writeBox takes the
  // lattice as periodic.
  slab.origin[j_decay] = t_start;
  WrenIO::cout << "writeSmewTrunc"
               << ": trunc lattice = ";
  for (const int extent : slab.extents) WrenIO::cout << " " << extent;
  WrenIO::cout << std::endl;
  writeBox(header, u, slab, file, "writeSmewTrunc");
}

void writeSmewReplica(SmewGauge_t& header, const multi1d<LatticeColorMatrix>& u, int j_decay, int n_replica,
                      const std::string& file)
{
  if (j_decay < 0 || j_decay >= Nd)
    Wren_error_exit("writeSmewReplica: invalid direction for replication, j_decay=%d", j_decay);
  if (n_replica < 1) Wren_error_exit("writeSmewReplica: invalid n_replica=%d", n_replica);
  SiteOrder lattices = smewOrder(toCoords(Layout::lattSize()));
  // A box longer than the lattice repeats it: with 8 sites and n_replica = 3 the extent is 24, and
  // coordinates 8 to 15 hold the links of 0 to 7 again.
  lattices.extents[j_decay] *= n_replica;
  writeBox(header, u, lattices, file, "writeSmewReplica");
  // writeBox worked on its own copy, so this is the only change to the caller's header.
  header.nrow = Layout::lattSize();
}
} // namespace Kestrel
