// The baryon operator "NUCLEON": b[s] = eps_abc (q1_a^T C gamma_5 q2_b) q3_c[s], of smeared quarks.
#pragma once

#include "handle.h"
#include "io/members.h"
#include "meas/smear/quark_smearing.h"
#include "meas/stochastic/baryon_operator.h"

namespace Kestrel::SimpleBaryonOperatorEnv {
extern const std::string name;
bool registerAll(); // without the smearings, which BaryonOperatorEnv::registerAll brings

struct Params
{
  GroupXML_t source_quark_smearing, sink_quark_smearing, link_smearing;

  Params() = default;
  Params(XMLReader& xml, const std::string& path); // a mistake ends the run
  void writeXML(XMLWriter& xml, const std::string& path) const { write(xml, path, *this); }
  void members(Members& m);
};

class BarNuclCg5 : public BaryonOperator<LatticeFermion>
{
public:
  using T = LatticeFermion;

  BarNuclCg5(const Params& p, const GaugeField& u);

  multi1d<LatticeComplex> operator()(const T& q1, const T& q2, const T& q3, PlusMinus isign) const override;
  LatticeComplex operator()(const T&, const T&, const T&, int, PlusMinus) const override; // ends the run

  // Computes the nucleon operator for all dilutions at once: smears each dilution once, forms each diquark once, and
  // takes one global sum.
  Orderings project(Lines lines, const multi1d<multi1d<int>>& perms, PlusMinus isign, const SftMom& phases,
                    const std::function<void(int)>& announce) const override;

  // Sets q to the three quarks, smeared as for the source or the sink.
  void quarkManip(multi1d<T>& q, const T& q1, const T& q2, const T& q3, PlusMinus isign) const;

private:
  const QuarkSmearing<T>& smearing(PlusMinus isign) const;

  Params params;
  GaugeField u; // smeared
  Handle<QuarkSmearing<T>> sourceQuarkSmearing, sinkQuarkSmearing;
};
} // namespace Kestrel::SimpleBaryonOperatorEnv
