/*
 * Turns a staggered propagator, which has colour but no spin, into a four-spin propagator by
 * multiplying each site with a spin matrix. func takes the staggered field and its record from the
 * named object store, finds the source site in the record, creates the output object and lets
 * spreadOverSpins fill it in place. The record is copied to the new object under the root it had,
 * and slice norms are written before and after the conversion.
 */
#include "meas/inline/hadron/inline_stag_to_wils.h"

#include "actions/ferm/fermacts/fermacts_aggregate.h"
#include "io/qprop_io.h"
#include "meas/inline/hadron/slice_norms.h"
#include "meas/inline/inline_measurement.h"
#include "meas/seqsource/source_and_sink.h"
#include "meas/staggered/stag_propShift_s.h"

namespace Kestrel {
namespace {
struct InlineStagToWilsParams : InlineParams
{
  std::string stag_id, wils_id;

  void members(Members& m)
  {
    m.group("NamedObject", [&] {
      m.required("stag_id", stag_id);
      m.required("wils_id", wils_id);
    });
  }
};

// W(x) = Gamma(x) G(x) Gamma(source)^dag, where Gamma(x) has the gamma matrices of x's odd coordinates.
void spreadOverSpins(LatticePropagator& W, const LatticeStaggeredPropagator& G, int sourceCorner)
{
  const SpinMatrix one = 1, source = Gamma(sourceCorner) * one;
  // The factor depends only on which coordinates are odd, so 16 matrices serve the whole lattice.
  // At a site with the same odd coordinates as the source the two gamma products cancel and the
  // factor is the unit matrix.
  std::array<SpinMatrix, 16> spin;
  for (int corner = 0; corner < 16; ++corner) spin[corner] = Gamma(corner) * SpinMatrix(adj(source));
  // Needs no neighbouring sites. The staggered field has a single spin entry, hence elem(0, 0),
  // and its colour matrix is multiplied by the 4x4 spin matrix.
  Layout::forEachSite(
      [&](int i, const Coords& x) { W.elem(i) = spin[cornerOf(x)].elem() * scalar(G.elem(i).elem(0, 0)); });
}

class InlineStagToWils : public InlineMeasurement<InlineStagToWilsParams>
{
public:
  static constexpr MeasurementKind kind{.name = "STAG_TO_WILS",
                                        .group = "stag_to_wils",
                                        .readError = "InlineStagToWilsParams: Caught Exception reading XML: "};
  using InlineMeasurement::InlineMeasurement;

private:
  void func(unsigned long update_no, XMLWriter& xml_out) override
  {
    NamedObjectMap& store = TheNamedObjMap::Instance();
    pushGroup(xml_out, update_no);
    WrenIO::cout << kind.name << ": propagator conversion" << std::endl;
    proginfo(xml_out);
    write(xml_out, "Input", params);
    writeOutputVersion(xml_out, 1);

    WrenIO::cout << "Snarf the staggered propagator from a named buffer" << std::endl;
    XMLReader file_xml, record_xml;
    std::string header;
    Coords x0;
    // The lambda hands out a pointer that is dereferenced here, so G refers to the stored field
    // rather than a copy; that object has to stay in the store until the conversion is done.
    const LatticeStaggeredPropagator& G = *guard(": error extracting source_header: ", [&] {
      const auto* const G = &store.getData<LatticeStaggeredPropagator>(params.stag_id);
      store.get(params.stag_id).getFileXML(file_xml);
      store.get(params.stag_id).getRecordXML(record_xml);
      // A record with only /SinkSmear gives the header SinkSmear; the source is then read from
      // /SinkSmear/PropSource, and the same root is used again for the new record.
      header = record_xml.count("/Propagator") > 0 ? "Propagator" : "SinkSmear";
      if (record_xml.count("/" + header) == 0) throw std::string("No appropriate header found");
      PropSourceConst_t source;
      read(record_xml, "/" + header + "/PropSource", source);
      x0 = toCoords(checkedTSrce(source));
      write(xml_out, "StaggeredProp_file_info", file_xml);
      write(xml_out, "StaggeredProp_record_info", record_xml);
      return G;
    });
    WrenIO::cout << "Staggered propagator successfully read and parsed" << std::endl;
    writeSliceNorms(xml_out, "StaggeredProp_correlator", "stag_prop_corr", G, 3);

    guard(": error creating wils_prop: ", [&] { store.create<LatticePropagator>(params.wils_id); });
    LatticePropagator& W = store.getData<LatticePropagator>(params.wils_id);
    StopWatch watch;
    watch.start();
    WrenIO::cout << "SOURCE: " << x0[0] << " " << x0[1] << " " << x0[2] << " " << x0[3] << " " << std::endl;
    WrenIO::cout << "SOURCE gamma: " << cornerOf(x0) << std::endl;
    spreadOverSpins(W, G, cornerOf(x0));
    watch.stop();
    WrenIO::cout << "Staggered Propagator coverted to Wilson: time= " << watch.getTimeInSeconds() << " secs"
                 << std::endl;
    // Each spin factor is unitary with squared norm 4, so a site's squared norm in W is four times
    // that in G.
    writeSliceNorms(xml_out, "WilsonProp_correlator", "wils_corr", W, 3);

    guard(": error extracting prop_header: ", [&] {
      WrenIO::cout << "Start writing propagator info" << std::endl;
      XMLReader content(record_xml, "/" + header);
      XMLBufferWriter record;
      write(record, header, content);
      setObjectXML(params.wils_id, "propagator", record);
      WrenIO::cout << "Propagator successfully updated" << std::endl;
    });
    pop(xml_out);
  }
};
} // namespace

const std::string InlineStagToWilsEnv::name = InlineStagToWils::kind.name;
bool InlineStagToWilsEnv::registerAll()
{
  static bool registered = false;
  return registerOnce(registered, {WilsonTypeFermActsEnv::registerAll, registerMeasurement<InlineStagToWils>});
}
} // namespace Kestrel
