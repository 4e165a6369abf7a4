// Sequential sources: the sink of a hadron's two-point function with one quark line cut open.
#pragma once

#include "io/members.h"
#include "io/qprop_io.h"
#include "objectfactory.h"

namespace Kestrel {
using ForwardHeaders = multi1d<ForwardProp_t>;

// The sink of a hadron: its time slice and its momentum.
struct HadronSink
{
  multi1d<int> sink_mom = SeqSource_t().sink_mom;
  int t_sink = -1;
  int j_decay = -1;

  void members(Members& m); // refuses values that the lattice does not have
};

// The parameters of a sequential source that needs no more than the slice and the momentum of the sink.
struct SimpleSeqSourceParams : HadronSink
{
  void members(Members& m)
  {
    m.version(1, "Params: parameter version ");
    HadronSink::members(m);
  }
};

// Makes the sequential source of one kind of hadron. T is LatticePropagator. Everything is collective; an error throws
// std::string or ends the run.
template <class T> class HadronSeqSource
{
public:
  virtual ~HadronSeqSource() = default;

  // Makes the sequential source. forward_props are the propagators of the quarks that stay when one line is cut open,
  // one for each flavour, and forward_headers their records.
  virtual T operator()(const GaugeField& u, const ForwardHeaders& forward_headers, const multi1d<T>& forward_props) = 0;

  // The hadron's two-point function from S, the solution for the sequential source: tr[gamma_5 S^+ gamma_5
  // Gamma(gamma_insertion)] at the site where the forward propagators start.
  Complex tieBack(const GaugeField& u, const SequentialProp_t& seqprop_header, const T& S, int gamma_insertion);
  // The hadron's two-point function from the forward propagators alone, to compare with tieBack().
  virtual Complex twoPtSink(const GaugeField& u, const ForwardHeaders& forward_headers, const multi1d<T>& forward_props,
                            int gamma_insertion) = 0;

  // The field or formula q on the sink's slice, and zero elsewhere. q is evaluated on that slice alone.
  template <LatticeOperand F> T project(const F& q) const
  {
    T projected = zero;
    projected[sinkSlice()] = q;
    return projected;
  }

  // exp(i p (x - y)) at every site x, for the sink's momentum p and the site y where the quarks start.
  LatticeComplex phases() const;

  // Sets the site where the quarks start, from the records of the forward propagators. The run ends if these differ.
  void setTSrce(const ForwardHeaders& forward_headers);

  multi1d<int>& getTSrce() { return t_srce; }
  const multi1d<int>& getTSrce() const { return t_srce; }
  int getTSink() const { return sink.t_sink; }
  const multi1d<int>& getSinkMom() const { return sink.sink_mom; }
  int getDecayDir() const { return sink.j_decay; }

protected:
  explicit HadronSeqSource(const HadronSink& sink);

  const Subset& sinkSlice() const { return slices[sink.t_sink]; }

  // Projects corr to the sink's momentum: sums it over the sink's slice, times phases().
  Complex momentumProject(const LatticeComplex& corr) const;

private:
  HadronSink sink;
  UnorderedSet slices;
  multi1d<int> t_srce;
};

// Makes a sequential source from an XML group, by the group's "SeqSourceType".
using HadronSeqSourceFactory = Factory<HadronSeqSource<LatticePropagator>>;

class MesonSeqSourceBase : public HadronSeqSource<LatticePropagator>
{
protected:
  using HadronSeqSource::HadronSeqSource;

  // Returns the propagator if there is exactly one. Else the run ends, with a line that starts with name.
  static const LatticePropagator& check1Args(const char* name, const multi1d<LatticePropagator>& forward_props);

  // tr[gamma_5 antiquark^+ gamma_5 Gamma(sink) quark Gamma(source)] on the sink's slice, and zero elsewhere.
  LatticeComplex mesonTrace(const LatticePropagator& antiquark, int sink, const LatticePropagator& quark,
                            int source) const;

  // The sign s in gamma_5 Gamma(n)^+ gamma_5 = s Gamma(n).
  static int sign_g5adjGfg5(int n);
};

// Returns the value of query(header), which has to be the same for all headers. Else the run ends with the complaint.
multi1d<int> commonToAll(const ForwardHeaders& forward_headers, multi1d<int> (*query)(const ForwardProp_t&),
                         const char* complaint);

template <class Params> Params paramsAt(XMLReader& xml, const std::string& path)
{
  Params params;
  read(xml, path, params);
  return params;
}

// Registers the sequential source of every entry e in a table: e.create(xml, path) makes the source with the name
// e.name.
template <const auto& table, std::size_t row = 0> bool registerSeqSources()
{
  const auto create = [](XMLReader& xml, const std::string& path) -> HadronSeqSource<LatticePropagator>* {
    return table[row].create(xml, path);
  };
  bool success = HadronSeqSourceFactory::Instance().registerObject(table[row].name, create);
  if constexpr (row + 1 < std::size(table)) success &= registerSeqSources<table, row + 1>();
  return success;
}
} // namespace Kestrel
