// The archive format of gauge configurations: a text header, then all links of one site after those of another.
#pragma once

#include "wren_io_fields.h"
#include "wren_util.h"

#include <ctime>

namespace Wren {

struct ArchivGauge_t
{
  ArchivGauge_t(); // for this lattice, this machine and now

  multi1d<int> nrow;
  multi1d<int> boundary;      // of each direction: 1 periodic, -1 antiperiodic
  Real w_plaq = 0, link = 0;  // mean plaquette and link trace, 1 on the unit field
  unsigned mat_size = 12;     // reals of one link: 12 for the first two rows, 18 for all three
  unsigned float_size = 4;    // bytes of a real in the file that was read; written are always 4
  std::uint32_t checksum = 0; // the sum of the links' 32-bit words
  int sequence_number = 0;
  std::string ensemble_id = "X", ensemble_label = "NERSC archive";
  std::string creator = "Wren++", creator_hardware;
  std::string creation_date, archive_date;
};

void read(XMLReader& xml, const std::string& path, ArchivGauge_t& header);
void write(XMLWriter& xml, const std::string& path, const ArchivGauge_t& header);

// Reads a configuration into u, which has to hold Nd fields, and checks what the header says of the lattice, the
// checksum, the mean plaquette and the link trace. Any failure ends the run.
void readArchiv(ArchivGauge_t& header, multi1d<LatticeColorMatrix>& u, const std::string& file);
void readArchiv(multi1d<LatticeColorMatrix>& u, const std::string& file);

// Reads a configuration and opens xml on its header, as a document with the root element "NERSC".
void readArchiv(XMLReader& xml, multi1d<LatticeColorMatrix>& u, const std::string& file);

// Writes a configuration, Nd links for each site, after setting the plaquette, link trace and checksum in its header.
// Any failure ends the run.
void writeArchiv(ArchivGauge_t& header, const multi1d<LatticeColorMatrix>& u, const std::string& file);
void writeArchiv(const multi1d<LatticeColorMatrix>& u, const std::string& file);

// Writes a configuration with the header that the document holds in its root element "NERSC".
void writeArchiv(XMLBufferWriter& xml, const multi1d<LatticeColorMatrix>& u, const std::string& file);

// Reads the header of a configuration and leaves the reader at the first link.
void readArchivHeader(BinaryReader& in, ArchivGauge_t& header);
void readArchiv(BinaryReader& in, multi1d<LatticeColorMatrix>& u, std::uint32_t& checksum, unsigned mat_size,
                unsigned float_size);
void writeArchiv(BinaryWriter& out, const multi1d<LatticeColorMatrix>& u, unsigned mat_size);
std::uint32_t computeChecksum(const multi1d<LatticeColorMatrix>& u, unsigned mat_size); // of what writeArchiv writes

std::string timeText(std::time_t time); // a date and time as headers have them

// --- Headers as XML ---

// Turns a text from a file's header into the text of an XML element: "&", "<" and ">" are escaped, and bytes that XML
// cannot hold become "?".
std::string textInXML(const std::string& text);

template <class T> void writeHeaderElement(XMLWriter& xml, const char* name, const T& value)
{
  if constexpr (std::is_same_v<T, std::string>)
    write(xml, name, textInXML(value));
  else
    write(xml, name, value);
}

// Turns a file's header into an XML document with the root element `group`, and opens the reader on it. On failure,
// ends the run with the text `failure` and the reason.
template <class Header>
void openOnHeader(XMLReader& xml, const std::string& group, const Header& header, const char* failure)
{
  XMLBufferWriter document;
  write(document, group, header);
  try {
    xml.open(document);
  } catch (const std::string& reason) {
    abortRun(failure, reason);
  }
}

} // namespace Wren
