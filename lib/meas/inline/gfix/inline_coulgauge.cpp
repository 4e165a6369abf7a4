/*
 * Fixes the gauge of a copy of a named gauge field and stores the result under a second id, so the
 * input field stays available unchanged. The measurement writes its head from the field before
 * fixing, then transforms the copy, checks its unitarity, measures its plaquettes and hands it to
 * the store.
 */
#include "meas/inline/gfix/inline_coulgauge.h"

#include "meas/gfix/coulgauge.h"
#include "meas/glue/mesplq.h"
#include "meas/inline/output_head.h"
#include "util/gauge/unit_check.h"

namespace Kestrel::InlineCoulGaugeEnv {
namespace {
struct Params : InlineParams
{
  Real GFAccu;
  int GFMax;
  bool OrDo;
  Real OrPara;
  int j_decay; // no direction: Landau gauge
  std::string gauge_id, gfix_id;

  void members(Members& m)
  {
    m.group("Param", [&] {
      m.version(1, "Input version ");
      m.required("GFAccu", GFAccu);
      m.required("GFMax", GFMax);
      m.required("OrDo", OrDo);
      m.required("OrPara", OrPara);
      m.required("j_decay", j_decay);
    });
    m.group("NamedObject", [&] {
      m.required("gauge_id", gauge_id);
      m.required("gfix_id", gfix_id);
    });
  }
};

class InlineMeas : public InlineMeasurement<Params>
{
public:
  static constexpr MeasurementKind kind{.name = "COULOMB_GAUGEFIX",
                                        .group = "CoulGauge",
                                        .readError = "COULOMB_GAUGEFIX: Caught Exception reading XML: ",
                                        .ownFile = false};
  using InlineMeasurement::InlineMeasurement;

private:
  // A missing gauge field and a taken id are reported by the main program.
  void func(unsigned long update_no, XMLWriter& xml_out) override
  {
    // Declared by value on purpose: coulGauge works in place, and a reference would alter the
    // stored input for later measurements.
    GaugeField u = TheNamedObjMap::Instance().getData<GaugeField>(params.gauge_id);
    XMLBufferWriter gauge_xml;
    TheNamedObjMap::Instance().get(params.gauge_id).getRecordXML(gauge_xml);

    pushGroup(xml_out, update_no);
    WrenIO::cout << kind.name << ": coulomb gauge fix" << std::endl;
    writeHead(xml_out, params, u, gauge_xml, 1);

    int n_gf;
    // Overwrites u with the fixed field and sets n_gf, which is written below as the number of
    // iterations.
    coulGauge(u, n_gf, params.j_decay, params.GFAccu, params.GFMax, params.OrDo, params.OrPara);
    push(xml_out, "Gauge_fixing_parameters");
    write(xml_out, "GFAccu", params.GFAccu);
    write(xml_out, "GFMax", params.GFMax);
    write(xml_out, "iterations", n_gf);
    pop(xml_out);

    unitarityCheck(u);
    // Plaquettes are gauge invariant, so these should agree with those of the input field up to
    // rounding.
    MesPlq(xml_out, "Gfix_observables", u);
    // u is moved from and must not be used afterwards. The record stored with it is the input
    // field's own; the fixing parameters stand in xml_out.
    storeObject(params.gfix_id, std::move(u), "gauge", gauge_xml);
    pop(xml_out);
  }
};
} // namespace

const std::string name = InlineMeas::kind.name;
bool registerAll()
{
  static bool registered = false;
  return registerOnce(registered, {registerMeasurement<InlineMeas>});
}
} // namespace Kestrel::InlineCoulGaugeEnv
