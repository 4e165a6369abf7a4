// Sequential sources: the sink of a hadron's two-point function with one quark line cut open.
#pragma once

#include "io/members.h"
#include "io/qprop_io.h"
#include "objectfactory.h"

namespace Kestrel {
using ForwardHeaders = multi1d<ForwardProp_t>;

// Where the hadron ends, and with which momentum.
struct HadronSink
{
  multi1d<int> sink_mom = SeqSource_t().sink_mom;
  int t_sink = -1;
  int j_decay = -1;

  void members(Members& m); // refuses values that the lattice does not have
};

// The parameters of the kinds that need no more.
struct SimpleSeqSourceParams : HadronSink
{
  void members(Members& m)
  {
    m.version(1, "Params: parameter version ");
    HadronSink::members(m);
  }
};

// T is LatticePropagator. All operations are collective; they throw std::string or end the run.
template <class T> class HadronSeqSource
{
public:
  virtual ~HadronSeqSource() = default;

  // The source, from the quark lines that stay closed and their records.
  virtual T operator()(const GaugeField& u, const ForwardHeaders& forward_headers, const multi1d<T>& forward_props) = 0;

  // The two-point function in two ways. From the solution S for the source: tr[gamma_5 S^+ gamma_5
  // Gamma(gamma_insertion)] at the site where the forward propagators start.
  Complex tieBack(const GaugeField& u, const SequentialProp_t& seqprop_header, const T& S, int gamma_insertion);
  // And from the forward propagators alone.
  virtual Complex twoPtSink(const GaugeField& u, const ForwardHeaders& forward_headers, const multi1d<T>& forward_props,
                            int gamma_insertion) = 0;

  // A field or formula on the sink's slice, where alone it is evaluated, and zero elsewhere.
  template <LatticeOperand F> T project(const F& q) const
  {
    T projected = zero;
    projected[sinkSlice()] = q;
    return projected;
  }

  // exp(i p (x - t_srce)) for the sink's momentum p.
  LatticeComplex phases() const;

  // The site where all forward propagators start. If they differ the run ends.
  void setTSrce(const ForwardHeaders& forward_headers);

  multi1d<int>& getTSrce() { return t_srce; }
  const multi1d<int>& getTSrce() const { return t_srce; }
  int getTSink() const { return sink.t_sink; }
  const multi1d<int>& getSinkMom() const { return sink.sink_mom; }
  int getDecayDir() const { return sink.j_decay; }

protected:
  explicit HadronSeqSource(const HadronSink& sink);

  const Subset& sinkSlice() const { return slices[sink.t_sink]; }

  // The sum of phases() times corr over the sink's slice.
  Complex momentumProject(const LatticeComplex& corr) const;

private:
  HadronSink sink;
  UnorderedSet slices;
  multi1d<int> t_srce;
};

// By "SeqSourceType".
using HadronSeqSourceFactory = Factory<HadronSeqSource<LatticePropagator>>;

class MesonSeqSourceBase : public HadronSeqSource<LatticePropagator>
{
protected:
  using HadronSeqSource::HadronSeqSource;

  // The one forward propagator. More or fewer end the run, with the name of the caller.
  static const LatticePropagator& check1Args(const char* name, const multi1d<LatticePropagator>& forward_props);

  // tr[gamma_5 antiquark^+ gamma_5 sink quark source] on the sink's slice, and zero elsewhere.
  LatticeComplex mesonTrace(const LatticePropagator& antiquark, int sink, const LatticePropagator& quark,
                            int source) const;

  // s in gamma_5 Gamma(n)^+ gamma_5 = s Gamma(n)
  static int sign_g5adjGfg5(int n);
};

// What query says of every header. Where it is not the same for all, the run ends with the complaint.
multi1d<int> commonToAll(const ForwardHeaders& forward_headers, multi1d<int> (*query)(const ForwardProp_t&),
                         const char* complaint);

template <class Params> Params paramsAt(XMLReader& xml, const std::string& path)
{
  Params params;
  read(xml, path, params);
  return params;
}

// Registers a table of kinds, each row under its name and made by row.create(xml, path).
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
