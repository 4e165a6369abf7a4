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

  // Returns the direction of time. Throws std::string if the propagator's record has none from 0 to 3.
  int decayDir() const;
  int sourceSlice() const;  // from 0 to Lt - 1
  int timeBoundary() const; // the quark's boundary condition in time, from bc; throws std::string if bc has none
};

struct AllSinkProps_t
{
  SinkPropContainer_t first_prop, second_prop;
};

// The ids of two propagators that make a hadron.
struct Props_t
{
  std::string first_id, second_id;

  void members(Members& m)
  {
    m.required("first_id", first_id);
    m.required("second_id", second_id);
  }
};

// Whether a propagator's record must name the displacements of source and sink. If not, the default is "NONE".
enum class Displacements { OPTIONAL, REQUIRED };

// Reads the record of a stored propagator with a smeared sink, all but what it says about the quark's action. Throws
// std::string, and std::bad_cast for an object of another type.
SinkPropContainer_t readSinkRecord(const std::string& prop_id, Displacements displacements = Displacements::OPTIONAL);

// Sets prop.mass and prop.bc from the action in the propagator's record.
void readQuark(SinkPropContainer_t& prop);

// Returns the source's site, the origin of momentum phases. A wall source needs none and gets (0, 0, 0) on its slice;
// any other source without one throws std::string.
multi1d<int> sourceSite(const SinkPropContainer_t& prop);

// Ends the run unless two propagators agree in time axis, boundary condition in time, and source slice.
void checkTimeAxis(const SinkPropContainer_t& first, const SinkPropContainer_t& other);
// Ends the run unless the propagators of a pair agree in their time axis and in the kinds of source and sink.
void checkPair(const AllSinkProps_t& pair);

// --- What the output and the console say ---

void printLattice();

// Writes the records, norms, sources and sinks of pairs of propagators, and the masses and source slice of the first
// pair. listed puts each pair into an "elem".
void writePairs(XMLWriter& xml, const std::vector<AllSinkProps_t>& pairs, bool listed);

// A propagator's source and sink as "Point", "Shell" or "Wall", for output names like "Shell_Point". Other types end
// the run.
struct ShortNames
{
  explicit ShortNames(const SinkPropContainer_t& prop);
  std::string prefix() const { return source + "_" + sink; }
  const std::string source, sink;
};
} // namespace Kestrel
