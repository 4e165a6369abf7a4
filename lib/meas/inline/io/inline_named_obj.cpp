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

enum Element { ID = 1, TYPE = 2, READ_FILE = 4, WRITTEN_FILE = 8, VOLFMT = 16 };

// Those of a measurement whose input has these elements.
template <int elements> struct Params : ObjectParams
{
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
    if (!m.reading()) return;
    const bool isGaugeField = !(elements & TYPE) || object_type.starts_with("Multi1dLatticeColorMatrix");
    if (elements & READ_FILE) files.reads("file_name", file_name, Content::OBJECT);
    if (elements & WRITTEN_FILE)
      files.writes("file_name", file_name, isGaugeField ? Content::GAUGE_FIELD : Content::OBJECT);
  }
};
using ReadParams = Params<ID | TYPE | READ_FILE>;
using WriteParams = Params<ID | TYPE | WRITTEN_FILE>;
using VolumeParams = Params<ID | TYPE | WRITTEN_FILE | VOLFMT>;

struct InlineSmewWriteNamedObjParams : WriteParams
{
  int j_decay = Nd - 1, t_start = 0, t_end = 0;
};

void read(XMLReader& xml, const std::string& path, InlineSmewWriteNamedObjParams& params)
{
  Wren::read(xml, path, static_cast<WriteParams&>(params));
  params.t_end = Layout::lattSize()[params.j_decay] - 1;

  XMLReader file(xml, path + "/File");
  bool trunc = false;
  Members(file).single("trunc", trunc);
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
  WrenIO::cout << success << ": time= " << watch.getTimeInSeconds() << " secs" << std::endl;
}

// Has the object written under the name that the step is given.
template <class Write> void writeObject(const ObjectParams& p, Write write)
{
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
    SmewWriteObjCallMap::Instance().callFunction(p.object_type, p.object_id, file, p.j_decay, p.t_start, p.t_end);
  });
}

void nerscRead(const ObjectParams& p)
{
  GaugeField u(Nd);
  XMLReader header;
  readArchiv(header, u, p.file_name);
  storeWithDocuments(p.object_id, std::move(u), EmptyDocument("NERSC"), header);
}

void nerscWrite(const ObjectParams& p)
{
  writeObject(p, [&](const std::string& file) {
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

struct Texts
{
  const char *name, *group, *readError;
  const char* action;            // on the console, behind the name
  const char* attempt = nullptr; // there before the object's id, where that goes to the output too
  const char* failure = ": error message: ";
  const char* castFailure = ": cast error";
};

template <const Texts& texts, class Parameters, auto work> class InlineNamedObj : public InlineMeasurement<Parameters>
{
public:
  static constexpr MeasurementKind kind{.name = texts.name,
                                        .group = texts.group,
                                        .readError = texts.readError,
                                        .ownFile = false,
                                        .closing = MeasurementKind::SUCCESS};
  using InlineMeasurement<Parameters>::InlineMeasurement;

private:
  void func(unsigned long update_no, XMLWriter& xml_out) override
  {
    this->pushGroup(xml_out, update_no);
    WrenIO::cout << kind.name << texts.action << std::endl;
    if (texts.attempt) {
      WrenIO::cout << texts.attempt << this->params.object_id << std::endl;
      write(xml_out, "object_id", this->params.object_id);
    }
    const auto step = [&] { work(this->params); };
    this->guard(texts.failure, step, texts.castFailure);
    pop(xml_out);
  }
};

// With the function map that it calls.
template <class Measurement, auto... registerMap> bool registerWith()
{
  static bool registered = false;
  return registerOnce(registered, {registerMap..., registerMeasurement<Measurement>});
}
} // namespace

// --- The table ---

namespace InlineIbisReadNamedObjEnv {
constexpr Texts texts{"IBIS_READ_NAMED_OBJECT",
                      "ibis_read_named_obj",
                      "InlineIbisReadNamedObjParams: caught Exception reading XML: ",
                      ": object reader",
                      "Attempt to read object name = ",
                      ": map call failed: ",
                      ": caught dynamic cast error"};
using InlineIbisReadNamedObj = InlineNamedObj<texts, ReadParams, ibisRead>;
const std::string name = texts.name;
bool registerAll() { return registerWith<InlineIbisReadNamedObj, IbisReadObjCallMapEnv::registerAll>(); }
} // namespace InlineIbisReadNamedObjEnv

namespace InlineIbisWriteNamedObjEnv {
constexpr Texts texts{"IBIS_WRITE_NAMED_OBJECT", "ibis_write_named_obj",
                      "InlineIbisWriteNamedObjParams: caught Exception reading XML: ", ": object writer",
                      "Attempt to write object name = "};
using InlineIbisWriteNamedObj = InlineNamedObj<texts, VolumeParams, ibisWrite>;
const std::string name = texts.name;
bool registerAll() { return registerWith<InlineIbisWriteNamedObj, IbisWriteObjCallMapEnv::registerAll>(); }
} // namespace InlineIbisWriteNamedObjEnv

namespace InlineIbisWriteEraseNamedObjEnv {
constexpr Texts texts{"IBIS_WRITE_ERASE_NAMED_OBJECT", "ibis_write_erase_named_obj",
                      "InlineIbisWriteEraseNamedObjParams: caught Exception reading XML: ", ": object writer",
                      "Attempt to write then delete an object name = "};
using InlineIbisWriteEraseNamedObj = InlineNamedObj<texts, VolumeParams, ibisWriteErase>;
const std::string name = texts.name;
bool registerAll() { return registerWith<InlineIbisWriteEraseNamedObj, IbisWriteObjCallMapEnv::registerAll>(); }
} // namespace InlineIbisWriteEraseNamedObjEnv

namespace InlineEraseNamedObjEnv {
constexpr Texts texts{"ERASE_NAMED_OBJECT", "erase_named_obj",
                      "InlineEraseNamedObjParams: caught Exception reading XML: ", ": object erase",
                      "Attempt to erase object name = "};
using InlineEraseNamedObj = InlineNamedObj<texts, Params<ID>, erase>;
const std::string name = texts.name;
bool registerAll() { return registerWith<InlineEraseNamedObj>(); }
} // namespace InlineEraseNamedObjEnv

namespace InlineListNamedObjEnv {
constexpr Texts texts{"LIST_NAMED_OBJECT", "list_named_obj",
                      "InlineListNamedObjParams: caught Exception reading XML: ", ": object list"};
using InlineListNamedObj = InlineNamedObj<texts, Params<0>, list>;
const std::string name = texts.name;
bool registerAll() { return registerWith<InlineListNamedObj>(); }
} // namespace InlineListNamedObjEnv

namespace InlineGaussianInitNamedObjEnv {
constexpr Texts texts{"GAUSSIAN_INIT_NAMED_OBJECT", "gaussian_init_named_obj",
                      "InlineGaussianInitNamedObjParams: caught Exception reading XML: ", ": gaussian init"};
using InlineGaussianInitNamedObj = InlineNamedObj<texts, Params<ID | TYPE>, gaussianInit>;
const std::string name = texts.name;
bool registerAll() { return registerWith<InlineGaussianInitNamedObj, GaussianInitObjCallMapEnv::registerAll>(); }
} // namespace InlineGaussianInitNamedObjEnv

namespace InlineSmewReadNamedObjEnv {
constexpr Texts texts{"SMEW_READ_NAMED_OBJECT", "smew_read_named_obj",
                      "InlineSmewReadNamedObjParams: caught Exception reading XML: ", ": object reader",
                      "Attempt to read object name = "};
using InlineSmewReadNamedObj = InlineNamedObj<texts, ReadParams, smewRead>;
const std::string name = texts.name;
bool registerAll() { return registerWith<InlineSmewReadNamedObj, SmewReadObjCallMapEnv::registerAll>(); }
} // namespace InlineSmewReadNamedObjEnv

namespace InlineSmewWriteNamedObjEnv {
constexpr Texts texts{"SMEW_WRITE_NAMED_OBJECT", "smew_write_named_obj",
                      "InlineSmewWriteNamedObjParams: caught Exception reading XML: ", ": object writer",
                      "Attempt to write object name = "};
using InlineSmewWriteNamedObj = InlineNamedObj<texts, InlineSmewWriteNamedObjParams, smewWrite>;
const std::string name = texts.name;
bool registerAll() { return registerWith<InlineSmewWriteNamedObj, SmewWriteObjCallMapEnv::registerAll>(); }
} // namespace InlineSmewWriteNamedObjEnv

namespace InlineNERSCReadNamedObjEnv {
constexpr Texts texts{"NERSC_READ_NAMED_OBJECT", "nersc_read_named_obj",
                      "InlineNERSCReadNamedObjParams: caught Exception reading XML: ", ": object reader",
                      "Attempt to read object name = "};
using InlineNERSCReadNamedObj = InlineNamedObj<texts, Params<ID | READ_FILE>, nerscRead>;
const std::string name = texts.name;
bool registerAll() { return registerWith<InlineNERSCReadNamedObj>(); }
} // namespace InlineNERSCReadNamedObjEnv

namespace InlineNERSCWriteNamedObjEnv {
constexpr Texts texts{"NERSC_WRITE_NAMED_OBJECT", "nersc_write_named_obj",
                      "InlineNERSCWriteNamedObjParams: caught Exception reading XML: ", ": object writer",
                      "Attempt to write object name = "};
using InlineNERSCWriteNamedObj = InlineNamedObj<texts, Params<ID | WRITTEN_FILE>, nerscWrite>;
const std::string name = texts.name;
bool registerAll() { return registerWith<InlineNERSCWriteNamedObj>(); }
} // namespace InlineNERSCWriteNamedObjEnv

namespace InlineXMLWriteNamedObjEnv {
constexpr Texts texts{"XML_WRITE_NAMED_OBJECT", "xml_write_named_obj",
                      "InlineXMLWriteNamedObjParams: caught Exception reading XML: ", ": object writer",
                      "Attempt to write object name = "};
using InlineXMLWriteNamedObj = InlineNamedObj<texts, WriteParams, xmlWrite>;
const std::string name = texts.name;
bool registerAll() { return registerWith<InlineXMLWriteNamedObj, XMLWriteObjCallMapEnv::registerAll>(); }
} // namespace InlineXMLWriteNamedObjEnv
} // namespace Kestrel
