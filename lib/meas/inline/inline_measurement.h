// The frame of every measurement: what is the same for all stands here, so that a measurement's file holds its
// parameters, its work and its results. A whole one:
//
//   namespace Kestrel {
//   namespace {
//   struct InlineQpropNormParams : InlineParams // what its entry in the input holds besides "Frequency", "xml_file"
//   {
//     std::string gauge_id, prop_id;
//
//     void members(Members& m) // for reading and for the echo (io/members.h); or else a read and a write of its own
//     {
//       m.group("NamedObject", [&] {
//         m.required("gauge_id", gauge_id);
//         m.required("prop_id", prop_id);
//       });
//     }
//   };
//
//   class InlineQpropNorm : public InlineMeasurement<InlineQpropNormParams>
//   {
//   public:
//     static constexpr MeasurementKind kind{.name = "QPROP_NORM", .group = "qprop_norm",
//                                           .readError = "InlineQpropNormParams: Caught Exception reading XML: "};
//     using InlineMeasurement::InlineMeasurement;
//
//   private:
//     void func(unsigned long update_no, XMLWriter& xml_out) override
//     {
//       XMLBufferWriter gauge_xml;
//       const auto& u = gaugeField(params.gauge_id, gauge_xml);
//
//       pushGroup(xml_out, update_no);
//       proginfo(xml_out);
//       write(xml_out, "Input", params);
//       write(xml_out, "Config_info", gauge_xml);
//       writeOutputVersion(xml_out, 1);
//       MesPlq(xml_out, "Observables", u);
//
//       guard(": error extracting prop: ", [&] {
//         const auto& prop = TheNamedObjMap::Instance().getData<LatticePropagator>(params.prop_id);
//         write(xml_out, "norm2", norm2(prop));
//       });
//       pop(xml_out);
//     }
//   };
//   } // namespace
//
//   const std::string InlineQpropNormEnv::name = InlineQpropNorm::kind.name;
//   bool InlineQpropNormEnv::registerAll()
//   {
//     static bool registered = false;
//     return registerOnce(registered, {registerMeasurement<InlineQpropNorm>}); // kinds that it makes go before it
//   }
//   } // namespace Kestrel
//
// The aggregate of its family gets one line for its registerAll.
#pragma once

#include "abs_inline_measurement.h"
#include "io/file_uses.h"
#include "io/members.h"
#include "named_objmap.h"
#include "registration.h"
#include "util/info/proginfo.h"

#include <typeinfo>

namespace Kestrel {
struct MeasurementKind
{
  enum Closing { TIMED, SUCCESS, SILENT };

  const char* name;  // in the input, and at the head of the console's lines
  const char* group; // of the output
  const char* readError = "Caught Exception reading XML: ";
  bool ownFile = true;     // "xml_file" moves the output to a file
  Closing closing = TIMED; // what the console shows at the end: time and success, success alone, or nothing
};

struct InlineParams
{
  unsigned long frequency = 0;
  std::string xml_file;
  FileUser files; // is told of every other file that the measurement reads or writes
};

class InlineMeasurementFrame : public AbsInlineMeasurement
{
public:
  void operator()(unsigned long update_no, XMLWriter& xml_out) final;

protected:
  explicit InlineMeasurementFrame(const MeasurementKind& kind) : measurementKind(kind) {}

  // Does the measurement's work and writes its whole output group.
  virtual void func(unsigned long update_no, XMLWriter& xml_out) = 0;

  const char* kindName() const { return measurementKind.name; } // for a body that several kinds share

  // Opens the measurement's output group and writes "update_no" into it.
  void pushGroup(XMLWriter& xml_out, unsigned long update_no) const;

  // A gauge field from the store; record gets the XML that says how it was made. An error ends the run.
  const GaugeField& gaugeField(const std::string& id, XMLBufferWriter& record,
                               const char* failure = ": map call failed: ") const;

  // Runs a step and returns what it returns. An error in it ends the run with the measurement's name, what failed, and
  // the error's own text.
  template <class Step>
  decltype(auto) guard(const char* failure, Step step, const char* castFailure = ": caught dynamic cast error") const
  {
    try {
      return step();
    } catch (const std::bad_cast&) {
      fail(castFailure);
    } catch (const std::string& e) {
      fail(failure + e);
    }
  }

  // Ends the run with a line that starts with the measurement's name.
  [[noreturn]] void fail(const std::string& message) const;

private:
  virtual const InlineParams& common() const = 0;

  const MeasurementKind& measurementKind;
};

// Reads "Frequency", and "xml_file" for the kinds that have a file of their own. Also checks the entries of
// "NamedObject": the XML output repeats them, so none may hold & or <. Throws std::string.
void readInlineParams(XMLReader& xml, const std::string& path, const MeasurementKind& kind, InlineParams& params);
[[noreturn]] void abortReading(const MeasurementKind& kind, const std::string& error);

template <class Params> class InlineMeasurement : public InlineMeasurementFrame
{
public:
  InlineMeasurement(const MeasurementKind& kind, const Params& params) : InlineMeasurementFrame(kind), params(params) {}
  unsigned long getFrequency() const override { return params.frequency; }

  static Params readParams(const MeasurementKind& kind, XMLReader& xml, const std::string& path)
  {
    Params params;
    try {
      readInlineParams(xml, path, kind, params);
      read(xml, path, params);
      params.files.writes("xml_file", params.xml_file, Content::XML_OUTPUT);
    } catch (const std::string& e) {
      abortReading(kind, e);
    }
    return params;
  }

protected:
  const Params params;

private:
  const InlineParams& common() const override { return params; }
};

template <class Measurement> AbsInlineMeasurement* createMeasurement(XMLReader& xml, const std::string& path)
{
  return new Measurement(Measurement::kind, Measurement::readParams(Measurement::kind, xml, path));
}

template <class Measurement> bool registerMeasurement()
{
  return InlineMeasurementFactory::Instance().registerObject(Measurement::kind.name, createMeasurement<Measurement>);
}

// Writes the group "Output_version" with the version of a measurement's output layout.
void writeOutputVersion(XMLWriter& xml_out, int version);
} // namespace Kestrel
