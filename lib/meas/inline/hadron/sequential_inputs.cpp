/*
 * Gathers the forward propagators of a hadron, with their headers, and creates the sequential
 * source that a header names.
 */
#include "meas/inline/hadron/sequential_inputs.h"

#include "meas/inline/hadron/slice_norms.h"

namespace Kestrel {
ForwardQuarks::ForwardQuarks(XMLWriter& xml_out, const multi1d<std::string>& ids,
                             const std::function<ForwardProp_t(StoredQuark&)>& headerOf)
    : props(ids.size()), headers(ids.size())
{
  push(xml_out, "Forward_prop_infos");
  for (int i = 0; i < ids.size(); ++i) {
    push(xml_out, "elem");
    StoredQuark quark(ids[i]);
    // Index i links the three arrays: props[i] and headers[i] belong to ids[i]. An id given twice
    // yields two separate copies.
    props[i] = quark.data;
    headers[i] = headerOf(quark);
    write(xml_out, "Propagator_info", quark.record_xml);
    pop(xml_out);
  }
  pop(xml_out);
}

void ForwardQuarks::writeNorms(XMLWriter& xml_out, int j_decay) const
{
  push(xml_out, "Forward_prop_correlators");
  for (const auto& quark : props) writeSliceNorms(xml_out, "elem", "forward_prop_corr", quark, j_decay);
  pop(xml_out);
}

Handle<HadronSeqSource<LatticePropagator>> createSeqSource(const SeqSource_t& header)
{
  // Printed before the creation, so that the console shows the requested kind even if the factory
  // throws.
  WrenIO::cout << "Sequential source = " << header.seqsrc.xml << std::endl;
  WrenIO::cout << "SeqSource = " << header.seqsrc.id << std::endl;
  return Handle(createFromGroup<HadronSeqSourceFactory>(header.seqsrc));
}
} // namespace Kestrel
