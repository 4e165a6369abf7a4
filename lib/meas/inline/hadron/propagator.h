// The measurements that solve for a stored source, for each type of field T: propagator, staggered propagator or
// fermion. One of them is a class derived from this with its `kind` and its `solve`.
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

// Whether a record's root is "SequentialSource", not "MakeSource". Any other throws std::string.
bool isSequentialSource(XMLReader& record_xml);

// Writes the group "Source_correlator", from |source|^2 at each site. Warns of a source that is zero everywhere.
void writeSource(XMLWriter& xml_out, const std::string& source_id, const LatticeReal& density);

// The group "Relaxation_Iterations".
void writeIterations(XMLWriter& xml_out, int ncg_had);

template <class T> class SolveForSource : public InlineMeasurement<PropagatorParams<T>>
{
public:
  using InlineMeasurement<PropagatorParams<T>>::InlineMeasurement;

protected:
  using InlineMeasurement<PropagatorParams<T>>::params;

  // From the record of the source, whose root is "SequentialSource" or else "MakeSource", that of the solution. Here:
  // the parameters of the solve, then all that the source's record holds. Throws std::string.
  virtual void makeRecord(XMLBufferWriter& record, XMLReader& source_record, bool sequential);

  // Makes the action and its state, and solves within timed(). Returns the iterations; throws std::string.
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
