/*
 * Reads and writes archive files of gauge fields: a header of text lines, then Nd link matrices a
 * site. The readArchiv that takes a file name parses the header, reads the links by its sizes, and
 * ends the run unless checksum, mean plaquette and mean link trace agree with it. Its counterpart
 * writeArchiv computes these three from the field and builds the header before it opens the file.
 * These steps contain sums and decisions over all nodes, so every node must make the same calls.
 * The last functions prepare header texts for XML.
 */
#include "wren_iogauge.h"

#include "wren_reductions.h"
#include "wren_rounding.h"
#include "wren_shift.h"
#include "wren_stdio.h"

#include <unistd.h>

#include <bit>
#include <cstdio>
#include <cstdlib>
#include <iomanip>
#include <sstream>

namespace Wren {

using Internal::onAnyNode;

namespace {

constexpr std::size_t headerLineLength = 128; // of a line with its end, for every reader of the format

// Re tr of the plaquettes U_mu(x) U_nu(x+mu) U_mu(x+nu)^+ U_nu(x)^+ and of the links, in units of the unit field's.
void mesplq(Real& w_plaq, Real& link, const multi1d<LatticeColorMatrix>& u)
{
  const double V = Layout::vol();
  w_plaq = link = 0;
  // With nu < mu each plane is counted once. Both operands are paths of two links from x to
  // x+mu+nu, so the inner product closes them to the plaquette.
  for (int mu = 1; mu < Nd; ++mu)
    for (int nu = 0; nu < mu; ++nu)
      w_plaq += innerProductReal(u[nu] * shift(u[mu], FORWARD, nu), u[mu] * shift(u[nu], FORWARD, mu));
  // The unit field gives Nc for each of V * Nd * (Nd - 1) / 2 plaquettes. With Nd = 4 and Nc = 3
  // that is 18 V, and the factor 2 / (36 V) makes it 1.
  w_plaq *= 2 / (V * Nd * (Nd - 1) * Nc);
  for (int mu = 0; mu < Nd; ++mu) link += sum(real(trace(u[mu])));
  link /= V * Nd * Nc;
}

} // namespace

// --- The header ---

std::string timeText(std::time_t time)
{
  const std::string text = std::ctime(&time);
  // ctime ends its text with a newline, which would break a header line.
  return text.substr(0, text.find('\n'));
}

ArchivGauge_t::ArchivGauge_t() : nrow(Layout::lattSize()), boundary(Nd)
{
  boundary = 1;
  const std::time_t now = std::time(nullptr);
  ensemble_id += std::to_string(now);
  creation_date = archive_date = timeText(now);
  char host[128] = "";
  // gethostname may leave a name that it cuts short without a terminator. The zeroed last byte,
  // withheld from it, ends the string in that case.
  gethostname(host, sizeof host - 1);
  creator_hardware = host;
}

// One list of the elements for both directions.
template <class Header, class F> static void forEachElement(Header& header, F f)
{
  f("mat_size", header.mat_size);
  f("float_size", header.float_size);
  f("nrow", header.nrow);
  f("boundary", header.boundary);
  f("w_plaq", header.w_plaq);
  f("link", header.link);
  f("ensemble_id", header.ensemble_id);
  f("ensemble_label", header.ensemble_label);
  f("creator", header.creator);
  f("creator_hardware", header.creator_hardware);
  f("creation_date", header.creation_date);
  f("archive_date", header.archive_date);
  f("sequence_number", header.sequence_number);
}

static std::string hexadecimal(std::uint32_t number)
{
  std::ostringstream text;
  text << std::hex << number;
  return text.str();
}

void read(XMLReader& xml, const std::string& path, ArchivGauge_t& header)
{
  XMLReader group(xml, path);
  forEachElement(header, [&](const char* name, auto& value) { read(group, name, value); });
  std::string checksum;
  // The checksum stays out of the common list because its text is hexadecimal, where the list
  // would treat it as a plain number.
  read(group, "checksum", checksum);
  header.checksum = static_cast<std::uint32_t>(std::strtoul(checksum.c_str(), nullptr, 16));
}

void write(XMLWriter& xml, const std::string& path, const ArchivGauge_t& header)
{
  push(xml, path);
  forEachElement(header, [&](const char* name, const auto& value) { writeHeaderElement(xml, name, value); });
  write(xml, "checksum", hexadecimal(header.checksum));
  pop(xml);
}

// where ends the line of an error.
static void readHeader(BinaryReader& in, ArchivGauge_t& header, const std::string& where)
{
  const auto fail = [&](const auto&... text) { abortRun("readArchivHeader", text..., where); };
  std::string line;
  const auto readLine = [&] {
    in.read(line, headerLineLength);
    WrenIO::cout << line << std::endl;
  };

  // The dimension lines below store into nrow by index, so it needs its Nd elements first.
  header.nrow.resize(Nd);
  WrenIO::cout << "Start of header" << std::endl;
  readLine();
  if (line != "BEGIN_HEADER") abortRun("Missing BEGIN_HEADER", where);

  // Three full rows, 18 reals, are assumed unless a DATATYPE line says otherwise.
  header.mat_size = 18;
  int dimensions = 0;
  // A header without END_HEADER does not loop forever: past the end of the file the lines come
  // back empty, and the test for a key ends the run.
  for (readLine(); line != "END_HEADER"; readLine()) {
    std::string key;
    std::istringstream(line) >> key;
    const std::size_t equals = line.find('=');
    if (key.empty() || equals == std::string::npos) fail(": incorrectly parsed header line=XX", line, "XX");
    // The value starts at the first character after the equals sign that is not a blank, and keeps
    // blanks further on. An empty value is allowed.
    const std::size_t start = line.find_first_not_of(' ', equals + 1);
    const std::string value = start == std::string::npos ? "" : line.substr(start);

    if (key == "DATATYPE") {
      if (value == "4D_SU4_GAUGE") fail(": expecting Nc == 4");
      if (value != "4D_SU3_GAUGE" && value != "4D_SU3_GAUGE_3x3") fail(": unknown gauge type = XX", value, "XX");
      // The shorter type stores two rows of three complex numbers, thus 12 reals; the third row is
      // rebuilt on reading.
      header.mat_size = value == "4D_SU3_GAUGE" ? 12 : 18;
    }
    if (key == "FLOATING_POINT") {
      if (value != "IEEE32BIG" && value != "IEEE32" && value != "IEEE64BIG")
        fail(": unknown floating point type = XX", value, "XX");
      header.float_size = value == "IEEE64BIG" ? 8 : 4;
    }
    if (key == "ENSEMBLE_LABEL") header.ensemble_label = value;
    if (key == "ENSEMBLE_ID") header.ensemble_id = value;
    if (key == "CREATOR") header.creator = value;
    if (key == "CREATOR_MACHINE" || key == "CREATOR_HARDWARE") header.creator_hardware = value;
    if (key == "CREATION_DATE") header.creation_date = value;
    if (key == "ARCHIVE_DATE") header.archive_date = value;

    // Numbers are found with or without blanks around the equals sign.
    double real;
    unsigned long sum;
    int direction, number;
    if (std::sscanf(line.c_str(), "PLAQUETTE = %lf", &real) == 1) header.w_plaq = real;
    if (std::sscanf(line.c_str(), "LINK_TRACE = %lf", &real) == 1) header.link = real;
    if (std::sscanf(line.c_str(), "CHECKSUM = %lx", &sum) == 1) header.checksum = static_cast<std::uint32_t>(sum);
    if (std::sscanf(line.c_str(), "SEQUENCE_NUMBER = %d", &number) == 1) header.sequence_number = number;
    const auto perDirection = [&](const char* format, multi1d<int>& values) {
      // The file counts directions from 1: "DIMENSION_4 = 32" stores 32 in values[3]. Other lines
      // do not match and leave the values alone.
      if (std::sscanf(line.c_str(), format, &direction, &number) != 2) return false;
      if (direction < 1 || direction > Nd) fail(": dimension number out of bounds");
      values[direction - 1] = number;
      return true;
    };
    if (perDirection("DIMENSION_%d = %d", header.nrow)) ++dimensions;
    perDirection("BOUNDARY_%d = %d", header.boundary);
  }
  WrenIO::cout << "End of header" << std::endl;

  // The sizes must be known and equal to the current lattice before links are read, as the layout
  // decides which node gets which site.
  if (dimensions != Nd) fail(": did not find all the lattice sizes");
  if (toCoords(header.nrow) != toCoords(Layout::lattSize()))
    fail(": archive lattice size does not agree with current size");
}

void readArchivHeader(BinaryReader& in, ArchivGauge_t& header) { readHeader(in, header, ""); }

// The header as it stands in a file, on the primary node. A text that would break its line, or that no reader takes,
// ends the run.
static std::string headerText(const ArchivGauge_t& header)
{
  std::ostringstream text;
  text << "BEGIN_HEADER\n";
  const auto line = [&](const std::string& key, const auto& value) {
    std::ostringstream item;
    item << key << " = " << value;
    // At most 127 characters pass, since the reader's buffer of 128 also holds the terminating
    // zero.
    if (item.str().size() >= headerLineLength || item.str().find('\n') != std::string::npos)
      abortRun("writeArchiv: not a header line: ", item.str());
    text << item.str() << '\n';
  };
  line("CHECKSUM", hexadecimal(header.checksum));
  line("LINK_TRACE", toDouble(header.link));
  line("PLAQUETTE", toDouble(header.w_plaq));
  line("DATATYPE", header.mat_size == 12 ? "4D_SU3_GAUGE" : "4D_SU3_GAUGE_3x3");
  line("HDR_VERSION", "1.0");
  line("STORAGE_FORMAT", "1.0");
  for (int mu = 0; mu < Nd; ++mu) line("DIMENSION_" + std::to_string(mu + 1), Layout::lattSize()[mu]);
  for (int mu = 0; mu < Nd; ++mu)
    line("BOUNDARY_" + std::to_string(mu + 1), header.boundary[mu] == 1 ? "PERIODIC" : "ANTIPERIODIC");
  line("ENSEMBLE_ID", header.ensemble_id);
  line("ENSEMBLE_LABEL", header.ensemble_label);
  line("SEQUENCE_NUMBER", header.sequence_number);
  line("CREATOR", header.creator);
  line("CREATOR_HARDWARE", header.creator_hardware);
  line("CREATION_DATE", header.creation_date);
  line("ARCHIVE_DATE", header.archive_date);
  // This is fixed because the links are converted to float before writing, and BinaryWriter stores
  // big-endian bytes.
  line("FLOATING_POINT", "IEEE32BIG");
  text << "END_HEADER\n";
  return text.str();
}

// --- The links: Nd matrices a site, of two or three rows ---

// The conjugate of the cross product of the first two rows, which completes a matrix of SU(3).
WREN_INLINE static void completeThirdRow(PColorMatrix<RComplex<double>, Nc>& u)
{
  // For i = 0 the other columns are 1 and 2, so the element is conj(u01 * u12 - u02 * u11). The
  // unit matrix gives 1 for i = 2 and 0 for the others, as it should.
  for (int i = 0; i < Nc; ++i) {
    const int j = (i + 1) % Nc, k = (i + 2) % Nc;
    u.elem(2, i) = conj(u.elem(0, j) * u.elem(1, k) - u.elem(0, k) * u.elem(1, j));
  }
}

// Not so where a boundary factor has made a link's determinant -1.
static bool twoRowsSuffice(const multi1d<LatticeColorMatrix>& u)
{
  constexpr double tol = 1e-5;
  bool changed = false;
  for (const LatticeColorMatrix& links : u)
    for (int i = 0; i < Layout::sitesOnNode(); ++i) {
      const auto& link = links.elem(i).elem();
      // The third row is rebuilt in a copy, so the field stays as it is and the two rows can be
      // compared.
      auto rebuilt = link;
      completeThirdRow(rebuilt);
      for (int j = 0; j < Nc; ++j) {
        const RComplex<double> d = rebuilt.elem(2, j) - link.elem(2, j);
        changed |= !(d.real() * d.real() + d.imag() * d.imag() <= tol * tol); // also by NaN
      }
    }
  // One deviating link on any node decides for all, since the nodes must agree on the size of a
  // site in the file.
  return !onAnyNode(changed);
}

// 4 matSize reals a site from the file, 576 bytes into the field; returns the sum of this node's 32-bit words.
template <class Float, int matSize> static std::uint32_t readLinks(BinaryReader& in, multi1d<LatticeColorMatrix>& u)
{
  std::uint32_t checksum = 0;
  readSites(in, {}, sizeof(Float), Nd * matSize, [&](int, int i, const char* data) {
    // The same bytes are taken once as reals and once as 32-bit words, by memcpy because data need
    // not be aligned for either. With float and 12 reals a matrix, a site has 192 bytes, or 48
    // words.
    Float links[Nd][matSize];
    std::uint32_t words[sizeof links / 4];
    std::memcpy(links, data, sizeof links);
    std::memcpy(words, data, sizeof words);
    // The sum wraps modulo 2^32, so it depends neither on the order of the words nor on how the
    // sites are spread over nodes.
    for (std::uint32_t word : words) checksum += word;
    for (int mu = 0; mu < Nd; ++mu) {
      std::copy_n(links[mu], matSize, numbersOf(u[mu].elem(i)));
      if (matSize == 12) completeThirdRow(u[mu].elem(i).elem());
    }
  });
  return checksum;
}

static std::uint32_t sumOverNodes(std::uint32_t checksum)
{
  Skua_binary_reduction(&checksum, sizeof checksum, Internal::sumAnUnsigned);
  return checksum;
}

void readArchiv(BinaryReader& in, multi1d<LatticeColorMatrix>& u, std::uint32_t& checksum, unsigned mat_size,
                unsigned float_size)
{
  // The sizes are template arguments of readLinks, so each allowed pair needs its own call below
  // and other sizes must be refused.
  if ((mat_size != 12 && mat_size != 18) || (float_size != 4 && float_size != 8))
    abortRun("readArchiv: unexpected size of matrices or of reals");
  const bool twoRows = mat_size == 12;
  if (float_size == 4)
    checksum = twoRows ? readLinks<float, 12>(in, u) : readLinks<float, 18>(in, u);
  else
    checksum = twoRows ? readLinks<double, 12>(in, u) : readLinks<double, 18>(in, u);
  checksum = sumOverNodes(checksum);
}

void writeArchiv(BinaryWriter& out, const multi1d<LatticeColorMatrix>& u, unsigned mat_size)
{
  // Anything but 12 is written as three full rows.
  const int matSize = mat_size == 12 ? 12 : 18;
  writeSites(out, {}, sizeof(float), Nd * matSize, [&](int, int i, char* data) {
    float links[Nd * 18];
    // The reals are narrowed to float here. Matrices are packed without gaps: with 12 reals the
    // second one starts at links[12], and the unused end of the array is not copied.
    for (int mu = 0; mu < Nd; ++mu) std::copy_n(numbersOf(u[mu].elem(i)), matSize, links + mu * matSize);
    std::memcpy(data, links, Nd * matSize * sizeof(float));
  });
  out.abortRunOnFailure("writeArchiv: error writing configuration");
}

std::uint32_t computeChecksum(const multi1d<LatticeColorMatrix>& u, unsigned mat_size)
{
  if (mat_size != 12 && mat_size != 18) abortRun("computeChecksum", ": unexpected size");
  std::uint32_t checksum = 0;
  for (int mu = 0; mu < Nd; ++mu)
    for (int i = 0; i < Layout::sitesOnNode(); ++i)
      for (unsigned k = 0; k < mat_size; ++k)
        checksum += std::bit_cast<std::uint32_t>(static_cast<float>(numbersOf(u[mu].elem(i))[k]));
  return sumOverNodes(checksum);
}

// --- Whole files ---

void readArchiv(ArchivGauge_t& header, multi1d<LatticeColorMatrix>& u, const std::string& file)
{
  const std::string where = " in file " + file;
  BinaryReader in(file);
  readHeader(in, header, where);
  std::uint32_t checksum;
  readArchiv(in, u, checksum, header.mat_size, header.float_size);
  // Read errors are tested before the checksum, so a file that is too short is reported as such
  // and not as a mismatch.
  in.finish("readArchiv");

  if (checksum != header.checksum)
    abortRun("readArchiv", ": checksum mismatch: new=", checksum, "  header value= ", header.checksum, where);
  Real w_plaq, link;
  // The checksum is blind to the order of words. The plaquette is not, as it needs neighbouring
  // links at their right sites.
  mesplq(w_plaq, link, u);
  const auto check = [&](const char* quantity, const Real& found, const Real& expected) {
    constexpr double tol = 1e-5;
    const bool close = std::abs(toDouble(found) - toDouble(expected)) <= tol; // false for NaN
    if (!close)
      abortRun("readArchiv", ": ", quantity, " out of bounds: new=", toDouble(found),
               "  header value= ", toDouble(expected), where);
  };
  check("plaquette", w_plaq, header.w_plaq);
  check("link", link, header.link);
}

void readArchiv(multi1d<LatticeColorMatrix>& u, const std::string& file)
{
  ArchivGauge_t header;
  readArchiv(header, u, file);
}

void readArchiv(XMLReader& xml, multi1d<LatticeColorMatrix>& u, const std::string& file)
{
  ArchivGauge_t header;
  readArchiv(header, u, file);
  openOnHeader(xml, "NERSC", header, "Error in readArchiv: ");
}

void writeArchiv(ArchivGauge_t& header, const multi1d<LatticeColorMatrix>& u, const std::string& file)
{
  mesplq(header.w_plaq, header.link, u);
  // This must come before the checksum and the header, which both depend on mat_size. The caller's
  // header keeps the change.
  if (header.mat_size == 12 && !twoRowsSuffice(u)) header.mat_size = 18;
  const RoundingToSingle rounding;
  header.checksum = computeChecksum(u, header.mat_size);
  rounding.finish(file);
  bool boundaryKnown = header.boundary.size() == Nd;
  for (int boundary : header.boundary) boundaryKnown &= boundary == 1 || boundary == -1;
  if (!boundaryKnown) abortRun("writeArchiv: unknown boundary type");

  // Only the primary node needs the text: writeArray returns at once on the others, so their empty
  // string does no harm.
  const std::string text = Layout::primaryNode() ? headerText(header) : "";
  BinaryWriter out(file); // an existing file is lost only now that nothing else can go wrong
  out.writeArray(text.data(), 1, text.size());
  writeArchiv(out, u, header.mat_size);
  out.finish("writeArchiv");
}

void writeArchiv(const multi1d<LatticeColorMatrix>& u, const std::string& file)
{
  ArchivGauge_t header;
  writeArchiv(header, u, file);
}

void writeArchiv(XMLBufferWriter& xml, const multi1d<LatticeColorMatrix>& u, const std::string& file)
{
  // Descriptive elements are taken from the caller's document, while plaquette, link trace and
  // checksum are computed anew from the field.
  XMLReader document(xml);
  ArchivGauge_t header;
  read(document, "/NERSC", header);
  writeArchiv(header, u, file);
}

// --- Texts of headers in XML ---

// The bytes of the character that starts here, 0 where there is none that UTF-8 and XML allow.
static std::size_t characterLength(const std::string& text, std::size_t i)
{
  // Bytes past the end read as 0, which is no continuation byte, so a character cut off by the end
  // of the text gives 0.
  const auto byte = [&](std::size_t k) { return k < text.size() ? static_cast<unsigned char>(text[k]) : 0; };
  const unsigned first = byte(i);
  if (first < 0x80) return first >= ' ' || first == '\t' || first == '\n' || first == '\r';
  const std::size_t length = first >= 0xF0 ? 4 : first >= 0xE0 ? 3 : 2;
  // The mask keeps the payload bits of the first byte. For E2 82 AC the length is 3 and the mask
  // 0x0F, so code goes from 2 to 0x82 and then to 0x20AC.
  std::uint32_t code = first & (0xFF >> (length + 1));
  for (std::size_t k = 1; k < length; ++k) {
    if ((byte(i + k) & 0xC0) != 0x80) return 0;
    code = code << 6 | (byte(i + k) & 0x3F);
  }
  // The smallest code that needs each length. It refuses overlong forms: C0 80 decodes to 0, below
  // 0x80.
  constexpr std::uint32_t smallest[] = {0, 0, 0x80, 0x800, 0x10000};
  // The limits on first refuse stray continuation bytes and bytes from F8 up. The others refuse
  // codes beyond Unicode, surrogates, and the two values that XML excludes.
  const bool character = first >= 0xC0 && first < 0xF8 && code >= smallest[length] && code <= 0x10FFFF &&
                         (code < 0xD800 || code > 0xDFFF) && code != 0xFFFE && code != 0xFFFF;
  return character ? length : 0;
}

std::string textInXML(const std::string& text)
{
  std::string xml;
  // A bad byte becomes one question mark and only that byte is skipped, so the text after it
  // survives: "a", FF, "b" gives "a?b".
  for (std::size_t i = 0, length; i < text.size(); i += std::max<std::size_t>(length, 1)) {
    length = characterLength(text, i);
    if (length == 0)
      xml += '?';
    else if (text[i] == '&')
      xml += "&amp;";
    else if (text[i] == '<')
      xml += "&lt;";
    else if (text[i] == '>')
      xml += "&gt;"; // as in "]]>"
    else
      xml.append(text, i, length);
  }
  return xml;
}

} // namespace Wren
