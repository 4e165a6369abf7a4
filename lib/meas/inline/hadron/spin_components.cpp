/*
 * Reads the input shared by contractions with open spins, finds their propagators by id in the
 * named object store, and serves them in the spin basis asked for. Any rotation is done at
 * construction, so a later lookup only chooses between a rotated copy and the stored field. The
 * norms come from the stored fields and do not depend on the basis.
 */
#include "meas/inline/hadron/spin_components.h"

#include "meas/inline/hadron/slice_norms.h"
#include "util/ferm/diractodr.h"

namespace Kestrel {
namespace {
const LatticePropagator& stored(const std::string& id)
{
  return TheNamedObjMap::Instance().getData<LatticePropagator>(id);
}
} // namespace

void SpinComponentsParams::members(Members& m, const char* fileElement)
{
  m.group("Param", [&] {
    m.version(4);
    m.required("Dirac_basis", Dirac_basis);
  });
  m.group("NamedObject", [&] {
    m.required("gauge_id", gauge_id);
    m.required("prop_ids", prop_ids);
    m.required(fileElement, file);
  });
  if (m.reading()) files.writes(fileElement, file);
}

ForwardProp_t readQuarkHeaders(const std::string& prop_id)
{
  stored(prop_id); // throws for another type
  XMLReader record_xml;
  TheNamedObjMap::Instance().get(prop_id).getRecordXML(record_xml);
  ForwardProp_t headers;
  read(record_xml, "/SinkSmear/PropSink", headers.prop_sink);
  read(record_xml, "/SinkSmear/ForwardProp", headers.forward_prop);
  read(record_xml, "/SinkSmear/PropSource", headers.prop_source);
  return headers;
}

// Keeps a reference to params.prop_ids, so params must outlive this object.
QuarksInBasis::QuarksInBasis(const SpinComponentsParams& params) : ids(params.prop_ids)
{
  if (!params.Dirac_basis) return;
  const SpinMatrix U = DiracToDRMat();
  // An id that is named twice is rotated once: for the ids a, a, b the map holds two fields.
  for (const std::string& id : ids)
    if (!changed.contains(id)) changed[id] = adj(U) * stored(id) * U;
}

const LatticePropagator& QuarksInBasis::operator[](int i) const
{
  return changed.empty() ? stored(ids[i]) : changed.at(ids[i]);
}

void writeQuarkNorms(XMLWriter& xml, const std::string& group, const SpinComponentsParams& params, int i, int j_decay)
{
  push(xml, group);
  write(xml, "correlator_num", i);
  write(xml, "sink_smeared_prop_corr", sliceNorms(stored(params.prop_ids[i]), j_decay));
  pop(xml);
}
} // namespace Kestrel
