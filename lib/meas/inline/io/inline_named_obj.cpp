/*
 * Defines the measurements that read, write, create, list and erase objects of the store. Each
 * joins three parts: a parameter type that takes the needed input elements, a plain function that
 * does the work, and a Description with names and messages. InlineNamedObj is the common frame,
 * which opens the output group, announces the step and runs the function under guard. The work
 * functions either call a function map with object_type or go straight to the store and the NERSC
 * routines. The macro near the end binds the parts and defines each registerAll.
 */
#include "meas/inline/io/inline_named_obj.h"

#include "io/enum_io/enum_wrenvolfmt_io.h"
#include "meas/inline/inline_measurement.h"
#include "meas/inline/io/gaussian_obj_funcmap.h"
#include "meas/inline/io/ibis_read_obj_funcmap.h"
#include "meas/inline/io/ibis_write_obj_funcmap.h"
#include "meas/inline/io/object_transfer.h"
#include "meas/inline/io/smew_read_obj_funcmap.h"
#include "meas/inline/io/smew_write_obj_funcmap.h"
#include "meas/inline/io/xml_write_obj_funcmap.h"

namespace Kestrel {
namespace {
// --- Parameters ---

struct ObjectParams : InlineParams
{
  std::string object_id, object_type, file_name;
  Wren_volfmt_t file_volfmt = WRENIO_SINGLEFILE;
};

// Bits to be joined with |, so each is its own power of two: ID | TYPE | READ_FILE is 1 + 2 + 4 =
// 7, and Params<0> takes no elements.
enum Element { ID = 1, TYPE = 2, READ_FILE = 4, WRITTEN_FILE = 8, VOLFMT = 16 };

// Those of a measurement whose input has these elements.
template <int elements> struct Params : ObjectParams
{
  // TYPE counts only together with ID, and VOLFMT only together with a file flag, since each is
  // tested inside the group that the other opens.
  void members(Members& m)
  {
    if (elements & ID)
      m.group("NamedObject", [&] {
        m.required("object_id", object_id);
        if (elements & TYPE) m.required("object_type", object_type);
      });
    if (elements & (READ_FILE | WRITTEN_FILE))
      m.group("File", [&] {
        m.required("file_name", file_name);
        if (elements & VOLFMT) m.required("file_volfmt", file_volfmt);
      });
    // The files are declared only on input, and after the groups, because the names and the type
    // must have been read by then.
    if (!m.reading()) return;
    // Matters only for a written file. Without TYPE the object is a gauge field, as for NERSC
    // files. The prefix also covers names with F or D at the end, such as
    // "Multi1dLatticeColorMatrixF", while "LatticePropagator" gives Content::OBJECT.
    const bool isGaugeField = !(elements & TYPE) || object_type.starts_with("Multi1dLatticeColorMatrix");
    if (elements & READ_FILE) files.reads("file_name", file_name, Content::OBJECT);
    if (elements & WRITTEN_FILE)
      files.writes("file_name", file_name, isGaugeField ? Content::GAUGE_FIELD : Content::OBJECT);
  }
};
using ReadParams = Params<ID | TYPE | READ_FILE>;
using WriteParams = Params<ID | TYPE | WRITTEN_FILE>;
using VolumeParams = Params<ID | TYPE | WRITTEN_FILE | VOLFMT>;

// Adds the direction and range of slices for the Smew writer. Without truncation they cover the
// whole extent in the time direction.
struct InlineSmewWriteNamedObjParams : WriteParams
{
  int j_decay = tDir(), t_start = 0, t_end = 0;
};

void read(XMLReader& xml, const std::string& path, InlineSmewWriteNamedObjParams& params)
{
  // The cast sends the common elements through the general read for WriteParams; the rest of this
  // overload handles the range.
  Wren::read(xml, path, static_cast<WriteParams&>(params));
  // j_decay is still tDir() here, so an extent of 64 gives t_end = 63, the last slice, with
  // t_start at 0.
  params.t_end = Layout::lattSize()[params.j_decay] - 1;

  XMLReader file(xml, path + "/File");
  bool trunc = false;
  Members(file).single("trunc", trunc);
  // Unless trunc is true, a range or direction in the input is ignored and the defaults stand.
  if (!trunc) return;
  read(file, "t_start", params.t_start);
  read(file, "t_end", params.t_end);
  read(file, "j_decay", params.j_decay);
}

// --- The work ---

template <class Transfer> void timed(const char* success, Transfer transfer)
{
  StopWatch watch;
  watch.start();
  transfer();
  watch.stop();
  // Reached only if transfer returns: a step that throws prints no success.
  WrenIO::cout << success << ": time= " << watch.getTimeInSeconds() << " secs" << std::endl;
}

// Has the object written under the name that the step is given.
template <class Write> void writeObject(const ObjectParams& p, Write write)
{
  // files.replace hands the write function the name to write to, so the writers must use that
  // argument and not p.file_name.
  timed("Object successfully written", [&] { p.files.replace(p.file_name, p.file_volfmt, write); });
}

void ibisRead(const ObjectParams& p)
{
  timed("Object successfully read",
        [&] { IbisReadObjCallMap::Instance().callFunction(p.object_type, p.object_id, p.file_name, WRENIO_SERIAL); });
}

void ibisWrite(const ObjectParams& p)
{
  writeObject(p, [&](const std::string& file) {
    IbisWriteObjCallMap::Instance().callFunction(p.object_type, p.object_id, file, p.file_volfmt, WRENIO_SERIAL);
  });
}

void erase(const ObjectParams& p)
{
  TheNamedObjMap::Instance().erase(p.object_id);
  WrenIO::cout << "Object erased" << std::endl;
}

// The writer returns only when every node has closed its file without an error.
void ibisWriteErase(const ObjectParams& p)
{
  // If the write throws, erase is not reached and the object stays in the store.
  ibisWrite(p);
  erase(p);
}

void list(const ObjectParams&)
{
  WrenIO::cout << "Attempt to list all object names" << std::endl;
  TheNamedObjMap::Instance().printIds();
}

void gaussianInit(const ObjectParams& p)
{
  GaussianInitObjCallMap::Instance().callFunction(p.object_type, p.object_id);
}

void smewRead(const ObjectParams& p)
{
  WrenIO::cout << "Attempt to read file name = " << p.file_name << std::endl;
  timed("SMEW Object successfully read",
        [&] { SmewReadObjCallMap::Instance().callFunction(p.object_type, p.object_id, p.file_name); });
}

void smewWrite(const InlineSmewWriteNamedObjParams& p)
{
  writeObject(p, [&](const std::string& file) {
    // For a propagator the function in the map ignores the last three arguments.
    SmewWriteObjCallMap::Instance().callFunction(p.object_type, p.object_id, file, p.j_decay, p.t_start, p.t_end);
  });
}

void nerscRead(const ObjectParams& p)
{
  GaugeField u(Nd);
  XMLReader header;
  readArchiv(header, u, p.file_name);
  // The header of the archive is kept as the record XML; the file XML is only an empty NERSC
  // element.
  storeWithDocuments(p.object_id, std::move(u), EmptyDocument("NERSC"), header);
}

void nerscWrite(const ObjectParams& p)
{
  writeObject(p, [&](const std::string& file) {
    // The input names no type here, so an object that is not a GaugeField shows only now, as a
    // std::bad_cast from getData.
    writeArchiv(TheNamedObjMap::Instance().getData<GaugeField>(p.object_id), file);
  });
}

void xmlWrite(const ObjectParams& p)
{
  writeObject(p, [&](const std::string& file) {
    XMLWriteObjCallMap::Instance().callFunction(p.object_type, p.object_id, file);
  });
}

// --- One frame ---

// What the table says of a measurement.
struct Description
{
  // The order of the fields binds the table below: its designated initializers must come in the
  // same order. Fields with a default may be left out.
  const char *readError, *name, *group;
  const char* action;            // on the console, behind the name
  const char* attempt = nullptr; // there before the object's id, where that goes to the output too
  const char* failure = ": error message: ";
  const char* castFailure = ": cast error";
  bool (*registerMap)() = [] { return true; }; // of the function map that the work calls
};

// description and work are template arguments, so each row of the table gets a class of its own,
// which adds no data members. The reference needs an object with static storage, which the
// constexpr at namespace scope in the macro provides.
template <const Description& description, class Parameters, auto work>
class InlineNamedObj : public InlineMeasurement<Parameters>
{
public:
  static constexpr MeasurementKind kind{.name = description.name,
                                        .group = description.group,
                                        .readError = description.readError,
                                        .ownFile = false,
                                        .closing = MeasurementKind::SUCCESS};
  using InlineMeasurement<Parameters>::InlineMeasurement;

private:
  void func(unsigned long update_no, XMLWriter& xml_out) override
  {
    this->pushGroup(xml_out, update_no);
    WrenIO::cout << kind.name << description.action << std::endl;
    // The list and Gaussian measurements leave attempt null, so they print no such line and write
    // no object_id.
    if (description.attempt) {
      WrenIO::cout << description.attempt << this->params.object_id << std::endl;
      write(xml_out, "object_id", this->params.object_id);
    }
    // Each work function sets the type it accepts: smewWrite needs InlineSmewWriteNamedObjParams
    // for the range, the others take the ObjectParams base.
    const auto step = [&] { work(this->params); };
    this->guard(description.failure, step, description.castFailure);
    pop(xml_out);
  }
};
} // namespace

// --- The table ---

// Defines a measurement with its name and its registration.
#define DEFINE_MEASUREMENT(Measurement, Parameters, work, ...)                                                         \
  namespace Measurement##Env                                                                                           \
  {                                                                                                                    \
    constexpr Description description{.readError = #Measurement "Params: caught Exception reading XML: ",              \
                                      __VA_ARGS__};                                                                    \
    using Measurement = InlineNamedObj<description, Parameters, work>;                                                 \
    const std::string name = description.name;                                                                         \
    bool registerAll()                                                                                                 \
    {                                                                                                                  \
      static bool registered = false;                                                                                  \
      return registerOnce(registered, {description.registerMap, registerMeasurement<Measurement>});                    \
    }                                                                                                                  \
  }

// Each row defines a namespace, here InlineIbisReadNamedObjEnv, with the description, the class,
// name and registerAll. The macro puts readError in front and builds it from the first argument,
// here "InlineIbisReadNamedObjParams: caught Exception reading XML: ". registerAll lists
// registerMap ahead of the measurement, whose work depends on a filled map; rows without a map
// fall back on a function that just returns true.
DEFINE_MEASUREMENT(InlineIbisReadNamedObj, ReadParams, ibisRead, .name = "IBIS_READ_NAMED_OBJECT",
                   .group = "ibis_read_named_obj", .action = ": object reader",
                   .attempt = "Attempt to read object name = ", .failure = ": map call failed: ",
                   .castFailure = ": caught dynamic cast error", .registerMap = IbisReadObjCallMapEnv::registerAll)
DEFINE_MEASUREMENT(InlineIbisWriteNamedObj, VolumeParams, ibisWrite, .name = "IBIS_WRITE_NAMED_OBJECT",
                   .group = "ibis_write_named_obj", .action = ": object writer",
                   .attempt = "Attempt to write object name = ", .registerMap = IbisWriteObjCallMapEnv::registerAll)
DEFINE_MEASUREMENT(InlineIbisWriteEraseNamedObj, VolumeParams, ibisWriteErase, .name = "IBIS_WRITE_ERASE_NAMED_OBJECT",
                   .group = "ibis_write_erase_named_obj", .action = ": object writer",
                   .attempt = "Attempt to write then delete an object name = ",
                   .registerMap = IbisWriteObjCallMapEnv::registerAll)
DEFINE_MEASUREMENT(InlineEraseNamedObj, Params<ID>, erase, .name = "ERASE_NAMED_OBJECT", .group = "erase_named_obj",
                   .action = ": object erase", .attempt = "Attempt to erase object name = ")
DEFINE_MEASUREMENT(InlineListNamedObj, Params<0>, list, .name = "LIST_NAMED_OBJECT", .group = "list_named_obj",
                   .action = ": object list")
DEFINE_MEASUREMENT(InlineGaussianInitNamedObj, Params<ID | TYPE>, gaussianInit, .name = "GAUSSIAN_INIT_NAMED_OBJECT",
                   .group = "gaussian_init_named_obj", .action = ": gaussian init",
                   .registerMap = GaussianInitObjCallMapEnv::registerAll)
DEFINE_MEASUREMENT(InlineSmewReadNamedObj, ReadParams, smewRead, .name = "SMEW_READ_NAMED_OBJECT",
                   .group = "smew_read_named_obj", .action = ": object reader",
                   .attempt = "Attempt to read object name = ", .registerMap = SmewReadObjCallMapEnv::registerAll)
DEFINE_MEASUREMENT(InlineSmewWriteNamedObj, InlineSmewWriteNamedObjParams, smewWrite, .name = "SMEW_WRITE_NAMED_OBJECT",
                   .group = "smew_write_named_obj", .action = ": object writer",
                   .attempt = "Attempt to write object name = ", .registerMap = SmewWriteObjCallMapEnv::registerAll)
DEFINE_MEASUREMENT(InlineNERSCReadNamedObj, Params<ID | READ_FILE>, nerscRead, .name = "NERSC_READ_NAMED_OBJECT",
                   .group = "nersc_read_named_obj", .action = ": object reader",
                   .attempt = "Attempt to read object name = ")
DEFINE_MEASUREMENT(InlineNERSCWriteNamedObj, Params<ID | WRITTEN_FILE>, nerscWrite, .name = "NERSC_WRITE_NAMED_OBJECT",
                   .group = "nersc_write_named_obj", .action = ": object writer",
                   .attempt = "Attempt to write object name = ")
DEFINE_MEASUREMENT(InlineXMLWriteNamedObj, WriteParams, xmlWrite, .name = "XML_WRITE_NAMED_OBJECT",
                   .group = "xml_write_named_obj", .action = ": object writer",
                   .attempt = "Attempt to write object name = ", .registerMap = XMLWriteObjCallMapEnv::registerAll)
#undef DEFINE_MEASUREMENT
} // namespace Kestrel
