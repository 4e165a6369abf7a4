// The diluted Z(N) source: some spins, colours and sites of one noise field, which its seed fixes.
#pragma once

#include "io/record_forms.h"
#include "meas/sources/quark_source_construction.h"

namespace Kestrel::DiluteZNQuarkSourceConstEnv {
extern const std::string name;
bool registerAll();

struct Dilution
{
  Seed ran_seed;
  int N = 0;
  multi1d<int> spatial_mask_size;     // a period for each direction but j_decay
  multi1d<multi1d<int>> spatial_mask; // the sites kept: their three coordinates modulo the periods
  multi1d<int> color_mask, spin_mask; // the indices kept
  int j_decay = -1;
  int t_source = -1; // the slice kept
};

struct Params : Dilution
{
  KESTREL_RECORD_FORMS(Params)
  void members(Members& m)
  {
    m.version(1, "Params: parameter version ");
    m.required("ran_seed", ran_seed);
    m.required("N", N);
    m.required("j_decay", j_decay);
    m.required("t_source", t_source);
    m.required("spatial_mask_size", spatial_mask_size);
    m.required("spatial_mask", spatial_mask);
    m.required("color_mask", color_mask);
    m.required("spin_mask", spin_mask);
  }
};

// Returns the part of the noise field eta that the masks of param keep, and zero elsewhere. Invalid masks end the run.
LatticeFermion dilute(const LatticeFermion& eta, const Dilution& param);

// Makes the noise field anew from its seed and returns the part that the masks of param keep. Leaves the state of the
// run's random numbers as it is. Error messages start with who.
LatticeFermion dilutedNoise(const Dilution& param, const std::string& who);

// Makes the diluted Z(N) source. T is a fermion.
template <class T> class SourceConst : public QuarkSourceConstruction<T>
{
public:
  explicit SourceConst(const Params& param) : param(param) {}
  T operator()(const GaugeField& u) const override;

private:
  const Params param;
};
} // namespace Kestrel::DiluteZNQuarkSourceConstEnv
