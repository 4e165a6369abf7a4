#include "wren_wrenio.h"

#include "ibis.h"
#include "wren_layout.h"
#include "wren_rounding.h"
#include "wren_stdio.h"
#include "wren_util.h"

#include <exception>
#include <filesystem>
#include <sstream>
#include <string_view>
#include <utility>

namespace Wren {

namespace {

// --- The layout as the record library asks for it ---

int get_node_number(const int x[]) { return Layout::nodeNumber(Coords{x[0], x[1], x[2], x[3]}); }
int get_node_index(const int x[]) { return Layout::linearSiteIndex(Coords{x[0], x[1], x[2], x[3]}); }
void get_coords(int x[], int node, int index)
{
  const Coords site = Layout::site(node, index);
  std::copy(site.begin(), site.end(), x);
}
int get_sites_on_node(int) { return Layout::sitesOnNode(); }

Ibis_Layout recordLayout()
{
  return {get_node_number,
          get_node_index,
          get_coords,
          get_sites_on_node,
          Layout::lattSize().begin(),
          Nd,
          static_cast<std::size_t>(Layout::vol()),
          static_cast<std::size_t>(Layout::sitesOnNode()),
          Layout::nodeNumber(),
          Layout::numNodes()};
}

// --- Documents. Those of objects that came without one have no root element ---

Ibis_String text(const std::string& document)
{
  Ibis_String string;
  Ibis_string_set(&string, document.c_str());
  return string;
}

bool hasRoot(std::string_view document)
{
  if (document.starts_with("<?xml")) document.remove_prefix(std::min(document.find("?>") + 2, document.size()));
  return document.find('<') != document.npos;
}

// The text is the same on every node.
void openDocument(XMLReader& xml, const Ibis_String& string, const std::string& path)
{
  const char* document = Ibis_string_ptr(&string);
  if (!document || !hasRoot(document)) return xml.close();
  std::istringstream stream(document);
  try {
    xml.open(stream);
  } catch (const std::string& e) {
    throw "a document in file " + path + " cannot be read: " + e;
  }
}

int typeSize(const Internal::RecordObject& x) { return x.numbers * x.wordSize; }

// Readers take a single file before the volumes of the same name: an old one would hide the new ones.
void removeSingleFile(const std::string& path)
{
  std::error_code error;
  bool removed =
      !Layout::primaryNode() || !std::filesystem::is_regular_file(path, error) || std::filesystem::remove(path, error);
  Internal::broadcast(removed);
  if (!removed) abortRun("WrenFileWriter: failed to replace file ", path);
}

} // namespace

// --- Writing ---

void WrenFileWriter::open(const XMLBufferWriter& file_xml, const std::string& name, Wren_volfmt_t volfmt,
                          Wren_serialparallel_t, Wren_filemode_t mode, const std::string& ildgName)
{
  if (volfmt < WRENIO_SINGLEFILE || volfmt > WRENIO_PARTFILE) abortRun("Unknown value for wren_volfmt ", int(volfmt));
  if (mode < WRENIO_CREATE || mode > WRENIO_APPEND) abortRun("Unknown value for wren_mode ", int(mode));
  if (is_open()) close();

  const Ibis_Layout layout = recordLayout();
  const Ibis_String xml = text(file_xml.str());
  Ibis_String ildg = text(ildgName);
  // Always serial: with Ibis_PARALLEL all nodes write into one file, which not every file system gets right.
  const Ibis_WriteFlags flags = {Ibis_SERIAL, mode, 1, ildgName.empty() ? nullptr : &ildg};
  path = name;
  writer = Ibis_open_write(&xml, path.c_str(), volfmt, &layout, &flags);
  state = writer ? WRENIO_GOOD : WRENIO_BAD;
  if (!writer) abortRun("WrenFileWriter: failed to open file ", path);
  if (volfmt != WRENIO_SINGLEFILE && Layout::numNodes() > 1 && mode != WRENIO_APPEND) removeSingleFile(path);
}

void WrenFileWriter::writeRecord(const XMLBufferWriter& record_xml, const Internal::RecordObject& x)
{
  int count = x.count;
  if (x.global) Internal::broadcast(count);
  const std::unique_ptr<Ibis_RecordInfo> info(
      Ibis_create_record_info(x.global, x.datatype, x.precision, Nc, Ns, typeSize(x), count));
  const Ibis_String xml = text(record_xml.str());
  if (writer &&
      Ibis_write(writer, info.get(), &xml, x.get, std::size_t(typeSize(x)) * count, x.wordSize, x.object) == 0)
    return;
  WrenIO::cerr << "WrenFileWriter: error in write" << std::endl;
  state = WRENIO_BAD;
}

void WrenFileWriter::close()
{
  const bool written = !bad(), open = is_open();
  const bool closed = Ibis_close_write(std::exchange(writer, nullptr)) == 0;
  state = WRENIO_BAD;
  if (open && !(written && closed)) abortRun("WrenFileWriter: error writing file ", path);
}

// While an error unwinds the other nodes may be elsewhere: then the file stays as it is, and the run ends.
WrenFileWriter::~WrenFileWriter()
{
  if (is_open() && std::uncaught_exceptions() == 0) close();
}

// --- Reading ---

void WrenFileReader::Close::operator()(Ibis_Reader* reader) const { Ibis_close_read(reader); }

void WrenFileReader::open(XMLReader& file_xml, const std::string& path, Wren_serialparallel_t)
{
  const Ibis_Layout layout = recordLayout();
  Ibis_String xml;
  reader.reset(Ibis_open_read(&xml, path.c_str(), &layout, nullptr));
  state = reader ? WRENIO_GOOD : WRENIO_BAD;
  if (!reader) abortRun("WrenFileReader: failed to open file ", path);
  openDocument(file_xml, xml, path);
}

void WrenFileReader::readRecord(XMLReader& record_xml, const Internal::RecordObject& x)
{
  Ibis_RecordInfo info;
  Ibis_String xml;
  if (!reader) abortRun("Failed to read the Record Info: no file is open");
  const std::string path = Ibis_get_reader_filename(reader.get());
  if (Ibis_read_record_info(reader.get(), &info, &xml) != 0) abortRun("Failed to read the Record Info of file ", path);

  auto put = x.put;
  int wordSize = x.wordSize;
  switch (*Ibis_get_precision(&info)) {
  case 'D':
    WrenIO::cout << "Reading Double Precision" << std::endl;
    put = x.putDouble;
    wordSize = sizeof(double);
    break;
  case 'F':
    WrenIO::cout << "Single Precision Read" << std::endl;
    put = x.putFloat;
    wordSize = sizeof(float);
    break;
  default:
    WrenIO::cout << (x.count == 1 ? "Reading I or U precisions" : "Reading I or U Precision") << std::endl;
  }
  // A field from one datum for the whole lattice would hold it on one site a node; constants from a field run over. So
  // do sites of several objects, and too few constants leave some unread. An array of fields goes by its own length.
  const bool sameCount = Ibis_get_datacount(&info) == x.count || (!x.global && x.count > 1);
  const bool sameKind = sameCount && x.global == (Ibis_get_globaldata(&info) != 0);
  const std::size_t datumSize = std::size_t(x.numbers) * wordSize * x.count;
  const RoundingToSingle rounding;
  if (!sameKind || Ibis_read_record_data(reader.get(), put, datumSize, wordSize, x.object) != 0) {
    state = WRENIO_BAD;
    abortRun("Failed to read data of file ", path);
  }
  rounding.finish(path);
  WrenIO::cout << "Ibis_read_finished" << std::endl;

  const bool isGaugeField = std::string_view(x.datatype).ends_with("_ColorMatrix");
  try {
    openDocument(record_xml, xml, path);
  } catch (const std::string&) {
    if (!isGaugeField) throw;
    WrenIO::cout << "Handling exception" << std::endl; // other programs' configurations may come with any text
  }
}

void WrenFileReader::close()
{
  reader.reset();
  state = WRENIO_BAD;
}

} // namespace Wren
