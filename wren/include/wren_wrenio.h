// Lattice record files: one document about the file, then records of a field, an array of fields or site constants,
// each with a document of its own. Every operation is collective but for the queries of the state.
#pragma once

#include "wren_ibis_strings.h"
#include "wren_xmlio.h"

#include <cstddef>
#include <cstring>
#include <memory>
#include <string>

struct Ibis_Reader;
struct Ibis_Writer;

namespace Wren {

// How many files hold the data: one, one for each node, or one for each I/O node.
enum Wren_volfmt_t : int { WRENIO_SINGLEFILE, WRENIO_MULTIFILE, WRENIO_PARTFILE };
// Whether one node opens a file or all do. Has no effect: files are always opened serially.
enum Wren_serialparallel_t : int { WRENIO_SERIAL, WRENIO_PARALLEL };
// Whether to start a new file (WRENIO_CREATE, WRENIO_OPEN) or to add to an old one (WRENIO_APPEND).
enum Wren_filemode_t : int { WRENIO_CREATE, WRENIO_OPEN, WRENIO_APPEND };
enum Wren_iostate_t : int { WRENIO_GOOD = 0, WRENIO_BAD = 256 };

// --- Callbacks of the record library, which move the data of a site, or constants, between object and file ---

template <class T> void WrenOLatticeFactoryGet(char* datum, std::size_t site, int count, void* field)
{
  std::memcpy(datum, &static_cast<OLattice<T>*>(field)->elem(static_cast<int>(site)), count * sizeof(T));
}
template <class T> void WrenOLatticeFactoryGetArray(char* datum, std::size_t site, int, void* fields)
{
  for (const OLattice<T>& f : *static_cast<multi1d<OLattice<T>>*>(fields)) {
    std::memcpy(datum, &f.elem(static_cast<int>(site)), sizeof(T));
    datum += sizeof(T);
  }
}
template <class T> void WrenOScalarFactoryGet(char* datum, std::size_t first, int count, void* constants)
{
  std::memcpy(datum, static_cast<OScalar<T>*>(constants) + first, count * sizeof(T));
}

// Copies `count` site values from the data of a file, whose numbers have the type Number, and converts each number.
// Returns the end of what it has read.
template <class Number, class T> const char* convertNumbers(T* to, const char* datum, int count = 1)
{
  for (int i = 0; i < count * numbers<T>; ++i, datum += sizeof(Number)) {
    Number number;
    std::memcpy(&number, datum, sizeof number);
    numbersOf(*to)[i] = static_cast<Word<T>>(number);
  }
  return datum;
}
template <class T, class Number = Word<T>>
void WrenOLatticeFactoryPut(char* datum, std::size_t site, int count, void* field)
{
  convertNumbers<Number>(&static_cast<OLattice<T>*>(field)->elem(static_cast<int>(site)), datum, count);
}
template <class T, class Number = Word<T>>
void WrenOLatticeFactoryPutArray(char* datum, std::size_t site, int, void* fields)
{
  const char* from = datum;
  for (OLattice<T>& f : *static_cast<multi1d<OLattice<T>>*>(fields))
    from = convertNumbers<Number>(&f.elem(static_cast<int>(site)), from);
}
template <class T, class Number = Word<T>>
void WrenOScalarFactoryPut(char* datum, std::size_t first, int count, void* constants)
{
  convertNumbers<Number>(&static_cast<OScalar<T>*>(constants)[first].elem(), datum, count);
}

namespace Internal {

// Describes a field or constant to the record library: the type of its data, and the functions that copy them to a file
// and back. Files of double and files of single precision are read by different functions.
struct RecordObject
{
  using Transfer = void (*)(char* datum, std::size_t site, int count, void* object);

  bool global;
  const char *datatype, *precision;
  int numbers, wordSize; // of one site object
  int count;             // of site objects in a datum
  void* object;
  Transfer get, put, putDouble, putFloat;
};

template <class T> void* address(const T& object) { return const_cast<T*>(&object); }

template <class T> RecordObject recordObject(const OLattice<T>& f)
{
  using Names = IbisStringTraits<OLattice<T>>;
  return {false,
          Names::tname,
          Names::tprec,
          numbers<T>,
          sizeof(Word<T>),
          1,
          address(f),
          WrenOLatticeFactoryGet<T>,
          WrenOLatticeFactoryPut<T>,
          WrenOLatticeFactoryPut<T, double>,
          WrenOLatticeFactoryPut<T, float>};
}
template <class T> RecordObject recordObject(const multi1d<OLattice<T>>& f)
{
  using Names = IbisStringTraits<multi1d<OLattice<T>>>;
  return {false,
          Names::tname,
          Names::tprec,
          numbers<T>,
          sizeof(Word<T>),
          f.size(),
          address(f),
          WrenOLatticeFactoryGetArray<T>,
          WrenOLatticeFactoryPutArray<T>,
          WrenOLatticeFactoryPutArray<T, double>,
          WrenOLatticeFactoryPutArray<T, float>};
}
template <class T> RecordObject recordObject(const OScalar<T>* first, int count)
{
  static_assert(sizeof(OScalar<T>) == sizeof(T));
  using Names = IbisStringTraits<OScalar<T>>;
  return {true,
          Names::tname,
          Names::tprec,
          numbers<T>,
          sizeof(Word<T>),
          count,
          const_cast<OScalar<T>*>(first),
          WrenOScalarFactoryGet<T>,
          WrenOScalarFactoryPut<T>,
          WrenOScalarFactoryPut<T, double>,
          WrenOScalarFactoryPut<T, float>};
}
template <class T> RecordObject recordObject(const OScalar<T>& x) { return recordObject(&x, 1); }
template <class T> RecordObject recordObject(const multi1d<OScalar<T>>& x) { return recordObject(x.begin(), x.size()); }

template <class X>
concept Recordable = requires(const X& object)
{
  recordObject(object);
};

} // namespace Internal

// Writes a lattice record file: fields or constants, each with an XML document. close() ends the run if any of them was
// not written: once it returns, the data are safely in the file.
class WrenFileWriter
{
public:
  WrenFileWriter() = default;
  WrenFileWriter(const XMLBufferWriter& file_xml, const std::string& path, Wren_volfmt_t volfmt,
                 Wren_serialparallel_t serpar, Wren_filemode_t mode = WRENIO_OPEN, const std::string& ildgName = {})
  {
    open(file_xml, path, volfmt, serpar, mode, ildgName);
  }
  WrenFileWriter(const XMLBufferWriter& file_xml, const std::string& path, Wren_volfmt_t volfmt,
                 Wren_serialparallel_t serpar, const std::string& ildgName)
      : WrenFileWriter(file_xml, path, volfmt, serpar, WRENIO_OPEN, ildgName)
  {
  }
  WrenFileWriter(const WrenFileWriter&) = delete;
  WrenFileWriter& operator=(const WrenFileWriter&) = delete;
  ~WrenFileWriter();

  // Opens a file for writing. ildgName is the logical name under which a gauge configuration is catalogued.
  void open(const XMLBufferWriter& file_xml, const std::string& path, Wren_volfmt_t volfmt,
            Wren_serialparallel_t serpar, Wren_filemode_t mode = WRENIO_OPEN, const std::string& ildgName = {});
  void open(const XMLBufferWriter& file_xml, const std::string& path, Wren_volfmt_t volfmt,
            Wren_serialparallel_t serpar, const std::string& ildgName)
  {
    open(file_xml, path, volfmt, serpar, WRENIO_OPEN, ildgName);
  }
  void close(); // leaves the state bad

  bool is_open() const { return writer; }
  bool bad() const { return state != WRENIO_GOOD; }
  void clear(Wren_iostate_t newState = WRENIO_GOOD) { state = newState; }

  // Writes a field, an array of fields, or constants as one record. Constants are taken from the primary node; on other
  // nodes an array of them may be empty.
  template <Internal::Recordable X> void write(const XMLBufferWriter& record_xml, const X& object)
  {
    writeRecord(record_xml, Internal::recordObject(object));
  }

private:
  void writeRecord(const XMLBufferWriter& record_xml, const Internal::RecordObject& object);

  Wren_iostate_t state = WRENIO_GOOD;
  Ibis_Writer* writer = nullptr;
  std::string path;
};

// Reads the files that WrenFileWriter writes: fields or constants, each with an XML document. Ends the run if one of
// them cannot be read whole.
class WrenFileReader
{
public:
  WrenFileReader() = default;
  WrenFileReader(XMLReader& file_xml, const std::string& path, Wren_serialparallel_t serpar)
  {
    open(file_xml, path, serpar);
  }

  void open(XMLReader& file_xml, const std::string& path, Wren_serialparallel_t serpar);
  void close(); // leaves the state bad

  bool is_open() const { return reader != nullptr; }
  bool bad() const { return state != WRENIO_GOOD; }
  bool eof() const { return false; }
  void clear(Wren_iostate_t newState = WRENIO_GOOD) { state = newState; }

  // Reads the next record into an object, which must hold as many numbers. Converts between single and double
  // precision. record_xml gets the record's document, or is closed if the record has none.
  template <Internal::Recordable X> void read(XMLReader& record_xml, X& object)
  {
    readRecord(record_xml, Internal::recordObject(object));
  }

private:
  struct Close
  {
    void operator()(Ibis_Reader* reader) const;
  };

  void readRecord(XMLReader& record_xml, const Internal::RecordObject& object);

  Wren_iostate_t state = WRENIO_GOOD;
  std::unique_ptr<Ibis_Reader, Close> reader;
};

template <Internal::Recordable X> void write(WrenFileWriter& out, const XMLBufferWriter& record_xml, const X& object)
{
  out.write(record_xml, object);
}
template <Internal::Recordable X> void read(WrenFileReader& in, XMLReader& record_xml, X& object)
{
  in.read(record_xml, object);
}
inline void close(WrenFileWriter& out) { out.close(); }
inline void close(WrenFileReader& in) { in.close(); }
inline bool is_open(const WrenFileWriter& out) { return out.is_open(); }
inline bool is_open(const WrenFileReader& in) { return in.is_open(); }

} // namespace Wren
