// Quark propagators as the measurements of hadrons take them from the store: with what their records say.
#pragma once

#include "io/members.h"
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

  const LatticePropagator& field() const; // in the store

  // The time axis. Each throws std::string for a record that has none.
  int decayDir() const;
  int sourceSlice() const; // from 0 to Lt - 1
  int timeBoundary() const;
};

struct AllSinkProps_t
{
  SinkPropContainer_t first_prop, second_prop;
};

// A pair as the input names it.
struct Props_t
{
  std::string first_id, second_id;

  void members(Members& m)
  {
    m.required("first_id", first_id);
    m.required("second_id", second_id);
  }
};

// Whether the record has to name the displacements at both ends, or a missing one is "NONE".
enum class Displacements { OPTIONAL, REQUIRED };

// What the record of a stored "SinkSmear" propagator says, but for its action. Throws std::string, and std::bad_cast
// for an object of another type.
SinkPropContainer_t readSinkRecord(const std::string& prop_id, Displacements displacements = Displacements::OPTIONAL);

// Adds what the quark's action says: mass and boundary condition.
void readQuark(SinkPropContainer_t& prop);

// The site that momenta count their phases from: for a wall that names none, the origin of its slice. Throws
// std::string for another source that has none.
multi1d<int> sourceSite(const SinkPropContainer_t& prop);

// These end the run if the two cannot be contracted with each other. A pair also has to agree in its kinds.
void checkTimeAxis(const SinkPropContainer_t& first, const SinkPropContainer_t& other);
void checkPair(const AllSinkProps_t& pair);

// --- What the output and the console say ---

void printLattice();

// Masses and source slice of the first pair, then headers, norms and kinds of all: if listed, each in an "elem".
void writePairs(XMLWriter& xml, const std::vector<AllSinkProps_t>& pairs, bool listed);

// "Point", "Shell" or "Wall": how the names of output groups say the kinds. Another kind ends the run.
struct ShortNames
{
  explicit ShortNames(const SinkPropContainer_t& prop);
  std::string prefix() const { return source + "_" + sink; }
  const std::string source, sink;
};
} // namespace Kestrel
