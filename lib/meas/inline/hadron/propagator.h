// The measurements that solve for a stored source, for each type of field T: propagator, staggered propagator or
// fermion. Each is a class derived from SolveForSource with its own `kind` and `solve`.
#pragma once

#include "io/qprop_io.h"
#include "io/state_info_io.h"
#include "meas/inline/inline_measurement.h"

#include <functional>

namespace Kestrel {
template <class T> struct PropagatorParams : InlineParams
{
  KestrelProp_t param;
  std::string stateInfo; // for actions whose state has parameters of its own; empty for staggered ones
  struct NamedObject_t
  {
    std::string gauge_id, source_id, prop_id;

    void members(Members& m)
    {
      m.required("gauge_id", gauge_id);
      m.required("source_id", source_id);
      m.required("prop_id", prop_id);
    }
  } named_obj;
};

template <class T> void read(XMLReader& xml, const std::string& path, PropagatorParams<T>& params)
{
  XMLReader entry(xml, path);
  read(entry, "Param", params.param);
  if (std::is_same_v<T, LatticePropagator>) params.stateInfo = readStateInfo(entry, "Param/StateInfo");
  if (std::is_same_v<T, LatticeFermion>) params.stateInfo = readStateInfo(entry, "StateInfo");
  read(entry, "NamedObject", params.named_obj);
}

template <class T> void write(XMLWriter& xml, const std::string& path, const PropagatorParams<T>& params)
{
  push(xml, path);
  write(xml, "Param", params.param);
  if (!params.stateInfo.empty()) xml << params.stateInfo;
  write(xml, "NamedObject", params.named_obj);
  pop(xml);
}

// Returns true if the root of a source's record is "SequentialSource", and false if it is "MakeSource". Throws
// std::string for any other root.
bool isSequentialSource(XMLReader& record_xml);

// Writes the group "Source_correlator", from |source|^2 at each site. Warns of a source that is zero everywhere.
void writeSource(XMLWriter& xml_out, const std::string& source_id, const LatticeReal& density);

// Writes the number of the solver's iterations, as the group "Relaxation_Iterations".
void writeIterations(XMLWriter& xml_out, int ncg_had);

template <class T> class SolveForSource : public InlineMeasurement<PropagatorParams<T>>
{
public:
  using InlineMeasurement<PropagatorParams<T>>::InlineMeasurement;

protected:
  using InlineMeasurement<PropagatorParams<T>>::params;

  // Writes the record of the solution: the parameters of the solve, then a copy of source_record, whose root is
  // "SequentialSource" if `sequential` is true, else "MakeSource". Throws std::string.
  virtual void makeRecord(XMLBufferWriter& record, XMLReader& source_record, bool sequential);

  // Makes the fermion action and its state, and solves for the source. The solver runs inside timed(), which prints its
  // time. Returns the number of iterations; throws std::string.
  virtual int solve(T& solution, XMLWriter& xml_out, const T& source, const GaugeField& u) = 0;
  static void timed(const std::function<void()>& solver);

private:
  void func(unsigned long update_no, XMLWriter& xml_out) override;
  const T& readSource(XMLWriter& xml_out, XMLBufferWriter& record);
  int solveOrAbort(T& solution, XMLWriter& xml_out, const T& source, const GaugeField& u);
};

extern template class SolveForSource<LatticePropagator>;
extern template class SolveForSource<LatticeStaggeredPropagator>;
extern template class SolveForSource<LatticeFermion>;
} // namespace Kestrel
