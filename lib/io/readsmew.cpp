/*
 * Reads a Smew gauge configuration in one forward pass: the sizes of two texts, the texts, the
 * version, that version's parameters, extents, seed and unused numbers, then the links. readHeader
 * has to consume exactly what stands before the links, since readSites goes on where it stops. It
 * also compares the dimensions, colours and extents with the running program, on whose lattice the
 * site order is built.
 */
#include "io/readsmew.h"

#include <vector>

namespace Kestrel {
namespace {
// Characters stand as integers of four bytes, the text ends at the first zero.
std::string readText(BinaryReader& in, int size)
{
  // The whole field is read even if the text ends early, so that the stream then stands at the
  // next field.
  std::vector<int> characters(size);
  in.readArray(reinterpret_cast<char*>(characters.data()), sizeof(int), size);
  std::string text;
  for (const int c : characters) {
    if (static_cast<char>(c) == 0) break;
    text += static_cast<char>(c);
  }
  return text;
}

void readHeader(BinaryReader& in, SmewGauge_t& header, const std::string& file)
{
  const auto fail = [&](const auto&... text) { abortRun("readSmew", text..., " in file ", file); };
  int dateSize, bannerSize, reserved;
  in >> dateSize >> bannerSize >> reserved;
  in.abortRunOnFailure("readSmew");
  // The sizes become buffer lengths in readText, so they are checked first. A date has at least
  // its ending zero, hence 1, while a banner may be missing altogether.
  if (dateSize < 1 || dateSize > smewDateSize) fail(": apparently wrong SMEW configuration file, date_size=", dateSize);
  if (bannerSize < 0 || bannerSize > smewBannerSize)
    fail(": apparently wrong SMEW configuration file, banner_size=", bannerSize);
  header.date = readText(in, dateSize);
  header.banner = readText(in, bannerSize);

  in >> header.cfg_version;
  in.abortRunOnFailure("readSmew");
  // The version decides which parameters follow, so it has to be valid before they are read:
  // version 7 has eight numbers more than version 6.
  if (header.cfg_version < 1 || header.cfg_version > 7)
    fail(": SMEW configuration file version is invalid: version", header.cfg_version);
  // The fold reads the fields from left to right, straight into header, in the order in which
  // forEachSmewParameter passes them.
  forEachSmewParameter(header, [&](auto&... fields) { (in >> ... >> fields); });
  // Files up to version 3 hold one beta and one kappa, which serve for both uses: a BetaMC of 5.5
  // gives a BetaMD of 5.5. Version 4 has read its own values by now.
  if (header.cfg_version <= 3) {
    header.BetaMD = header.BetaMC;
    header.KappaMD = header.KappaMC;
  }
  if (header.cfg_version <= 4) header.FermTypeP = 1;

  header.nrow.resize(Nd);
  for (int& extent : header.nrow) in >> extent;
  read(in, header.seed);
  // These numbers are read only to move the stream on to the first link.
  std::vector<float> unused(smewUnusedFloats);
  in.readArray(reinterpret_cast<char*>(unused.data()), sizeof(float), unused.size());
  in.abortRunOnFailure("readSmew");

  if (header.Nd != Nd) fail(": num dimensions different from SMEW config file: header.Nd=", header.Nd);
  if (header.Nc != Nc) fail(": number of colors specified different from SMEW config file: header.Nc=", header.Nc);
  for (int mu = 0; mu < Nd; ++mu)
    if (header.nrow[mu] != Layout::lattSize()[mu])
      fail(": lattice size specified different from configuration file: nrow[", mu, "]=", header.nrow[mu]);
}
} // namespace

void readSmew(SmewGauge_t& header, multi1d<LatticeColorMatrix>& u, const std::string& file)
{
  BinaryReader in(file);
  readHeader(in, header, file);
  u.resize(Nd);
  const SiteOrder order = smewOrder(toCoords(Layout::lattSize()));
  // Each link is 2 * Nc * Nc floats, a real and an imaginary part for each entry: 18 floats, or 72
  // bytes, if Nc is 3.
  readSites(in, order, sizeof(float), 2 * Nc * Nc, [&](int mu, int i, const char* data) {
    ColorMatrixOf<float> transposed;
    // Copying the bytes avoids any assumption that data is aligned for a matrix.
    std::memcpy(&transposed, data, sizeof transposed);
    convert(u[mu].elem(i), transpose(transposed));
  });
  in.finish("readSmew");
}

void readSmew(XMLReader& xml, multi1d<LatticeColorMatrix>& u, const std::string& file)
{
  SmewGauge_t header;
  readSmew(header, u, file);
  openOnHeader(xml, "smew", header, "readSmew: Error in readsmew: ");
}
} // namespace Kestrel
