/*
 * Computes vertex functions of one stored propagator over paths of links and writes them to a
 * record file. First func makes the links of the fermion state, then it builds the document that
 * describes the file, with readForward adding the propagator's headers and returning its field.
 * The file is opened with this document and NprVertex writes into it. The normal XML output gets
 * its own copy of the parameters, the configuration and the propagator check.
 */
#include "meas/inline/hadron/inline_npr_vertex_w.h"

#include "actions/ferm/fermstates/fermstate_aggregate.h"
#include "io/qprop_io.h"
#include "meas/glue/mesplq.h"
#include "meas/hadron/npr_vertex_w.h"
#include "meas/inline/hadron/link_path_inputs.h"
#include "meas/inline/hadron/slice_norms.h"
#include "meas/inline/hadron/stored_quark.h"
#include "meas/inline/inline_measurement.h"

namespace Kestrel {
namespace {
struct InlineNprVertexParams : InlineParams
{
  struct Param_t
  {
    int links_max = 0;
    GroupXML_t cfs;

    // Also writes the "Param" group of the record file, so a tag added here changes that file's
    // document as well as the input.
    void members(Members& m)
    {
      m.version(1, "NPR_VERTEX: input parameter version ");
      linksMaxMember(m, links_max);
      fermStateMember(m, cfs);
    }
  } param;
  std::string gauge_id, prop_id, file_name;

  void members(Members& m)
  {
    m.required("Param", param);
    m.group("NamedObject", [&] {
      m.required("gauge_id", gauge_id);
      m.required("prop_id", prop_id);
      m.required("file_name", file_name);
    });
    if (m.reading()) files.writes("file_name", file_name);
    m.echo("xml_file", xml_file);
  }
};

class InlineNprVertex : public InlineMeasurement<InlineNprVertexParams>
{
public:
  static constexpr MeasurementKind kind{
      .name = "NPR_VERTEX", .group = "NprVertex", .readError = "InlineNprVertexParams: Caught Exception reading XML: "};
  using InlineMeasurement::InlineMeasurement;

private:
  void func(unsigned long update_no, XMLWriter& xml_out) override
  {
    pushGroup(xml_out, update_no);
    printTitleAndVolume("ExampleNprVertex");
    proginfo(xml_out);
    writeOutputVersion(xml_out, 2);

    WrenIO::cout << "Attempt to initialize the gauge field" << std::endl;
    XMLBufferWriter gauge_xml;
    const GaugeField& stored = gaugeField(params.gauge_id, gauge_xml);
    WrenIO::cout << "cfs=XX" << params.param.cfs.xml << "XX" << std::endl;
    // The plaquette and the vertices are both taken from U, so "Observables" describes the links
    // that enter the result, which can differ from the stored field.
    const GaugeField U = linksOfState(kind.name, params.param.cfs, stored);
    write(xml_out, "Input", params);
    write(xml_out, "Config_info", gauge_xml);
    MesPlq(xml_out, "Observables", U);

    XMLBufferWriter file_xml;
    push(file_xml, "NprVertex");
    write(file_xml, "Param", params.param);
    // Adds tags to the open "NprVertex" group, so the call has to stay between the push and the
    // pop.
    const LatticePropagator& F = readForward(xml_out, file_xml);
    write(file_xml, "Config", gauge_xml);
    pop(file_xml);

    WrenIO::cout << "calculating building blocks" << std::endl;
    // The document is handed over as the file is opened, so its tags have to be closed by now.
    WrenFileWriter file(file_xml, params.file_name, WRENIO_SINGLEFILE, WRENIO_SERIAL, WRENIO_OPEN);
    // The time includes what NprVertex does with the file, but neither its opening nor its
    // closing.
    const double seconds = secondsOf([&] { NprVertex(F, U, params.param.links_max, AllLinkPatterns, file); });
    file.close();
    WrenIO::cout << "finished calculating NprVertex  time= " << seconds << " secs" << std::endl;
    pop(xml_out);
  }

  // Its headers go into the document of the file.
  const LatticePropagator& readForward(XMLWriter& xml_out, XMLWriter& file_xml) const
  {
    WrenIO::cout << "Attempt to parse forward propagator" << std::endl;
    WrenIO::cout << "parsing forward propagator " << params.prop_id << " ... " << std::endl;
    return guard(": forward prop: error message: ", [&]() -> const LatticePropagator& {
      StoredQuark F(params.prop_id);
      // Both headers are fetched before xml_out is touched, so a failure here leaves no
      // half-written "ForwardProp" group in it.
      write(file_xml, "ForwardProp", F.header<KestrelProp_t>("/Propagator/ForwardProp"));
      write(file_xml, "PropSource", F.header<PropSourceConst_t>("/Propagator/PropSource"));

      // The slices run along tDir(), whatever direction the source header names. The log shows
      // slice 0 as a quick check, and the XML gets the whole list.
      const multi1d<Real> check = sliceNorms(F.data, tDir());
      WrenIO::cout << "forward propagator check = " << check[0] << std::endl;
      push(xml_out, "ForwardProp");
      F.writeDocuments(xml_out, "PropXML", "PropRecordXML");
      write(xml_out, "PropCheck", check);
      pop(xml_out);
      WrenIO::cout << "Forward propagator successfully parsed" << std::endl;
      // The reference leaves the scope of F, so data has to refer to the stored object. Were it a
      // copy held by F, the caller would be left with a dangling reference.
      return F.data;
    });
  }
};
} // namespace

const std::string InlineNprVertexEnv::name = InlineNprVertex::kind.name;
bool InlineNprVertexEnv::registerAll()
{
  static bool registered = false;
  // The fermion states are registered too, because func needs one made from the cfs group of the
  // input.
  return registerOnce(registered, {CreateFermStateEnv::registerAll, registerMeasurement<InlineNprVertex>});
}
} // namespace Kestrel
