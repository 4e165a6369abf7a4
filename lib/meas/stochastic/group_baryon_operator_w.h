// The baryon operator "GROUP_BARYON". Operators of a lattice symmetry are sums of elementals: the colour singlet of
// three displaced quarks, each with one spin of the Dirac basis. A text file lists them (group_baryon_file_w.h).
#pragma once

#include "meas/stochastic/baryon_operator.h"
#include "meas/stochastic/group_baryon_params_w.h"

#include <map>

namespace Kestrel::GroupBaryonOperatorEnv {
extern const std::string name;
bool registerAll(); // with the smearings of links, sources and sinks

struct BaryonOperator_t
{
  struct BaryonOperatorInsertion_t
  {
    struct BaryonOperatorIndex_t
    {
      multi1d<multi2d<Complex>> ind; // matrices with a column for each slice
    };
    multi3d<BaryonOperatorIndex_t> op; // by the dilutions of the three quarks
  };

  Seed seed_l, seed_m, seed_r;
  multi1d<multi1d<int>> perms;
  int mom2_max = 0, j_decay = 0;
  multi1d<BaryonOperatorInsertion_t> orderings;

  multi1d<Complex> serialize() const;
};

// A baryon operator with a definite symmetry under the lattice's rotations, as the text file of operators defines it.
struct GroupBaryonOp
{
  BaryonOperator_t op;
  std::string name;
  Params params;
  GaugeField u;
};

struct QuarkInfo_t
{
  int disp_code = 0; // 0, or the direction counted from 1, negative for backward
  int spin = 0;
  int disp_dir = 0;
  int disp_len = 0; // negative for backward
};

class GroupBaryonQQQ : public BaryonOperator<LatticeFermion>
{
public:
  using T = LatticeFermion;
  using QuarkCache = multi1d<std::map<int, T>>; // by position and displacement code

  GroupBaryonQQQ() = default;
  GroupBaryonQQQ(const Params& p, const GaugeField& u); // tries the smearings of source and sink; sets no quarks
  void init(const Params& p, const GaugeField& u);

  // Joins three quark fields to a colour singlet. The member `quarks`, which must be set, says how to displace each
  // field and which spin to take. If isign is MINUS, for a source, the fields are also smeared.
  multi1d<LatticeComplex> operator()(const T& q1, const T& q2, const T& q3, PlusMinus isign) const override;
  LatticeComplex operator()(const T& q1, const T& q2, const T& q3, int, PlusMinus isign) const override;

  // Makes the diluted noise that d describes. Leaves the state of the run's random numbers as it is.
  T operator()(const Params::dilution_t& d) const;

  // Fills cache with the three quarks, in the Dirac basis and displaced. At the source (isign is MINUS) they are then
  // smeared, at the sink they are not.
  void quarkManip(QuarkCache& cache, const T& q1, const T& q2, const T& q3, PlusMinus isign) const;
  void displaceSmearQuarks(QuarkCache& cache, const T& q1, const T& q2, const T& q3, PlusMinus isign) const;
  void smearDisplaceQuarks(QuarkCache& cache, const T& q1, const T& q2, const T& q3,
                           PlusMinus isign) const; // no smearing
  void displaceQuarks(QuarkCache& cache, const multi1d<T>& q, PlusMinus isign) const;

  std::string name; // in front of its messages
  multi1d<QuarkInfo_t> quarks;

  // The number of operators that this three-quark term belongs to, which is the length of coeffs, op_index and ops.
  int num_terms = 0;
  multi1d<Complex> coeffs;
  multi1d<int> op_index;
  multi1d<GroupBaryonOp*> ops; // in an array of the caller of ReadTextInput

  Params params;

private:
  GaugeField u;
  SpinMatrix spin_rot = zero; // into the Dirac basis
};

// Returns the quark at place `index` in abc, cba, acb, bac, bca or cab, for type 0 to 5.
int DilSwap(int type, int a, int b, int c, int index);
// Undoes DilSwap(): returns the quark at place `index` in abc, cba, acb, bac, cab or bca, for type 0 to 5.
int DilSwapInv(int type, int a, int b, int c, int index);
} // namespace Kestrel::GroupBaryonOperatorEnv
