// Stored quark propagators with what their records say, as the measurements of hadrons take them.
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

  const LatticePropagator& field() const; // the propagator itself, which stays in the store

  // The quark's time axis: its direction, the slice of the source, and the boundary condition. Each function throws
  // std::string for a record that does not say it.
  int decayDir() const;
  int sourceSlice() const; // from 0 to Lt - 1
  int timeBoundary() const;
};

struct AllSinkProps_t
{
  SinkPropContainer_t first_prop, second_prop;
};

// The ids of two propagators that an input pairs.
struct Props_t
{
  std::string first_id, second_id;

  void members(Members& m)
  {
    m.required("first_id", first_id);
    m.required("second_id", second_id);
  }
};

// Whether a record has to name the displacements of source and sink. Where it need not, a missing one is "NONE".
enum class Displacements { OPTIONAL, REQUIRED };

// Reads the record of a stored propagator with a smeared sink, all but what it says about the quark's action. Throws
// std::string, and std::bad_cast for an object of another type.
SinkPropContainer_t readSinkRecord(const std::string& prop_id, Displacements displacements = Displacements::OPTIONAL);

// Adds the mass and the boundary condition, which the record's action says.
void readQuark(SinkPropContainer_t& prop);

// The source's site, from which momenta count their phases. A wall that names none has the origin of its slice; any
// other source without a site throws std::string.
multi1d<int> sourceSite(const SinkPropContainer_t& prop);

// Ends the run unless two propagators agree in time axis, boundary condition in time, and source slice.
void checkTimeAxis(const SinkPropContainer_t& first, const SinkPropContainer_t& other);
// Ends the run unless the propagators of a pair agree in their time axis and in the kinds of source and sink.
void checkPair(const AllSinkProps_t& pair);

// --- What the output and the console say ---

void printLattice();

// Writes masses and source slice of the first pair, then headers, norms and kinds of all pairs. If listed, each pair
// has an "elem" of its own in every group.
void writePairs(XMLWriter& xml, const std::vector<AllSinkProps_t>& pairs, bool listed);

// The kinds of source and sink as the names of output groups have them: "Point", "Shell" or "Wall". Another kind ends
// the run.
struct ShortNames
{
  explicit ShortNames(const SinkPropContainer_t& prop);
  std::string prefix() const { return source + "_" + sink; }
  const std::string source, sink;
};
} // namespace Kestrel
