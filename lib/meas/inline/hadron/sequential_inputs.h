// What the measurements that make a sequential source and that test its solution share.
#pragma once

#include "handle.h"
#include "meas/inline/hadron/stored_quark.h"
#include "meas/seqsource/hadron_seqsource.h"

#include <functional>

namespace Kestrel {
// Copies of a hadron's forward propagators.
struct ForwardQuarks
{
  // Copies the propagators from the store and writes their records as "Forward_prop_infos". headerOf reads a
  // propagator's header from its record. Throws std::string or std::bad_cast.
  ForwardQuarks(XMLWriter& xml_out, const multi1d<std::string>& ids,
                const std::function<ForwardProp_t(StoredQuark&)>& headerOf);

  // Writes each propagator's norm on every slice across j_decay, as "Forward_prop_correlators".
  void writeNorms(XMLWriter& xml_out, int j_decay) const;

  multi1d<LatticePropagator> props;
  ForwardHeaders headers;
};

// Makes the sequential source of the kind that the header names, and prints that kind. Throws std::string.
Handle<HadronSeqSource<LatticePropagator>> createSeqSource(const SeqSource_t& header);
} // namespace Kestrel
