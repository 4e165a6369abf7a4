// Pairs of quark propagators as the measurements of hadrons take them from the store: with what their records say.
#pragma once

#include "io/qprop_io.h"

namespace Kestrel {
struct SinkPropContainer_t
{
  ForwardProp_t forward_prop_header;
  std::string prop_id;
  Real mass;
  multi1d<int> bc;                           // the boundary condition of the quark in every direction
  std::string source_type, source_disp_type; // kinds of smearing and displacement
  std::string sink_type, sink_disp_type;
};

struct AllSinkProps_t
{
  SinkPropContainer_t first_prop, second_prop;
};

// What the record of a stored "SinkSmear" propagator says, but for its action. Throws std::string, and std::bad_cast
// for an object of another type.
SinkPropContainer_t readSinkRecord(const std::string& prop_id);

// Adds what the quark's action says: mass and boundary condition.
void readQuark(SinkPropContainer_t& prop);

// Both of a pair. guard(step) runs a step whose errors end the run.
template <class Guard>
AllSinkProps_t readAllSinks(const std::string& first_id, const std::string& second_id, Guard guard)
{
  const auto readSinkProp = [&guard](const std::string& id) {
    WrenIO::cout << "Attempt to parse forward propagator = " << id << std::endl;
    SinkPropContainer_t prop = guard([&id] { return readSinkRecord(id); });
    readQuark(prop);
    WrenIO::cout << "Forward propagator successfully parsed" << std::endl;
    return prop;
  };
  SinkPropContainer_t first = readSinkProp(first_id);
  return {std::move(first), readSinkProp(second_id)};
}

// The site that momenta count their phases from: for a wall that names none, the origin of its slice. Throws
// std::string for another source that has none.
multi1d<int> sourceSite(const SinkPropContainer_t& prop);

// Ends the run if the two cannot be contracted with each other.
void checkPair(const AllSinkProps_t& pair);

// "Point", "Shell" or "Wall": how the names of output groups say a kind. Another kind ends the run.
std::string shortSourceName(const std::string& source_type);
std::string shortSinkName(const std::string& sink_type);
} // namespace Kestrel
