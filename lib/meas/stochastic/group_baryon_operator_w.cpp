/*
 * Evaluates an elemental, the colour singlet of three displaced quarks with one spin component
 * each. The call operator hands the quarks to quarkManip, which rotates them to the Dirac basis,
 * displaces them and, at the source, smears them. They come back in a cache keyed by position and
 * displacement code, from which the chosen spins are taken and contracted. Before that, init must
 * have set the links and the rotation, and quarks must have been filled, which the constructors do
 * not do. DilSwap and DilSwapInv permute quark labels independently of all this.
 */
#include "meas/stochastic/group_baryon_operator_w.h"

#include "handle.h"
#include "meas/ends/quark_source_sink.h"
#include "meas/sinks/sink_smearing_aggregate.h"
#include "meas/smear/displacement.h"
#include "meas/sources/dilutezN_source_const.h"
#include "meas/sources/source_smearing_aggregate.h"
#include "registration.h"
#include "util/ferm/diractodr.h"

namespace Kestrel::GroupBaryonOperatorEnv {
namespace {
Handle<QuarkSourceSink<LatticeFermion>> createSmearing(const GroupXML_t& group, const GaugeField& u)
{
  return Handle<QuarkSourceSink<LatticeFermion>>(createFromGroup<QuarkSourceSinkFactory<LatticeFermion>>(group, u));
}

BaryonOperator<LatticeFermion>* groupBaryon(XMLReader& xml, const std::string& path, const GaugeField& u)
{
  return new GroupBaryonQQQ(Params(xml, path), u);
}

int permuted(bool inverse, int type, int a, int b, int c, int index)
{
  if (type < 0 || type > 5 || index < 0 || index > 2) {
    std::string message = inverse ? "Say what?" : "say what?";
    for (const int n : {type, a, b, c, index}) message.append(" ").append(std::to_string(n));
    abortRun(message);
  }
  const int triples[6][3] = {{a, b, c}, {c, b, a}, {a, c, b}, {b, a, c}, {b, c, a}, {c, a, b}};
  // Types 0 to 3 swap at most two places and undo themselves, while the cyclic types 4 and 5 undo
  // each other. Type 4 turns abc into bca, and type 5 applied to bca gives abc again. The order
  // must match the rows of triples.
  constexpr int inverseOf[6] = {0, 1, 2, 3, 5, 4};
  return triples[inverse ? inverseOf[type] : type][index];
}
} // namespace

const std::string name = "GROUP_BARYON";
bool registerAll()
{
  static bool registered = false;
  // The smearings are registered along with the operator because its constructor creates one for
  // the source and one for the sink by name.
  return registerOnce(registered, {LinkSmearingEnv::registerAll, QuarkSourceSmearingEnv::registerAll,
                                   QuarkSinkSmearingEnv::registerAll,
                                   [] { return registerKind<BaryonOperatorFactory, groupBaryon>(name); }});
}

multi1d<Complex> BaryonOperator_t::serialize() const
{
  using Ordering = BaryonOperatorInsertion_t;
  return packOrderings(orderings, &Ordering::op, &Ordering::BaryonOperatorIndex_t::ind, [](long values) {
    return ": size mismatch in BaryonOperator_t serialization " + std::to_string(values);
  });
}

GroupBaryonQQQ::GroupBaryonQQQ(const Params& p, const GaugeField& links)
{
  init(p, links);
  try {
    WrenIO::cout << "Source quark smearing type = " << params.source_smearing.source.id << std::endl;
    // The smearing is discarded at once. Making it here shows a bad smearing group at construction
    // instead of at the first evaluation.
    createSmearing(params.source_smearing.source, u);
    WrenIO::cout << "Sink quark smearing type = " << params.sink_smearing.sink.id << std::endl;
    createSmearing(params.sink_smearing.sink, u);
  } catch (const std::string& e) {
    abortRun(name + ": Caught Exception smearing: " + e);
  }
}

void GroupBaryonQQQ::init(const Params& p, const GaugeField& links)
{
  params = p;
  u = links;
  // DiracToDRMat leads out of the Dirac basis, so its adjoint leads into it.
  spin_rot = adj(DiracToDRMat());
}

void GroupBaryonQQQ::displaceQuarks(QuarkCache& cache, const multi1d<T>& q, PlusMinus isign) const
{
  // A default-constructed elemental, or one made from Params alone, has no quarks yet, and the
  // loop below would index an empty array.
  if (quarks.size() != 3)
    abortRun(GroupBaryonOperatorEnv::name + ": an elemental without its three quarks cannot be evaluated");
  cache.resize(3);
  for (int i = 0; i < 3; ++i) {
    // The cache takes a copy, which displacement then changes in place through the reference, so
    // the caller's field stays as it was.
    T& quark = cache[i][quarks[i].disp_code] = q[i];
    if (isign == PLUS || isign == MINUS) displacement(u, quark, quarks[i].disp_len, quarks[i].disp_dir);
  }
}

void GroupBaryonQQQ::smearDisplaceQuarks(QuarkCache& cache, const T& q1, const T& q2, const T& q3,
                                         PlusMinus isign) const
{
  multi1d<T> r(3);
  // The rotation acts on spin alone and the links on colour alone, so rotating before the
  // displacement gives the same field as rotating after it.
  r[0] = spin_rot * q1, r[1] = spin_rot * q2, r[2] = spin_rot * q3;
  displaceQuarks(cache, r, isign);
}

void GroupBaryonQQQ::displaceSmearQuarks(QuarkCache& cache, const T& q1, const T& q2, const T& q3,
                                         PlusMinus isign) const
{
  // In spite of the method's name, the displacement comes first and the smearing acts on the
  // displaced quarks. The two do not commute in general, so the order is part of the operator's
  // definition.
  smearDisplaceQuarks(cache, q1, q2, q3, isign);
  const auto smear = createSmearing(params.source_smearing.source, u);
  for (auto& displaced : cache)
    for (auto& [code, quark] : displaced) (*smear)(quark);
}

void GroupBaryonQQQ::quarkManip(QuarkCache& cache, const T& q1, const T& q2, const T& q3, PlusMinus isign) const
{
  if (isign == MINUS) return displaceSmearQuarks(cache, q1, q2, q3, isign);
  if (isign == PLUS) return smearDisplaceQuarks(cache, q1, q2, q3, isign);
  // Reached only if isign is neither MINUS nor PLUS.
  abortRun(name + ": illegal isign");
}

// The component is ignored, because an elemental has just one.
LatticeComplex GroupBaryonQQQ::operator()(const T& q1, const T& q2, const T& q3, int, PlusMinus isign) const
{
  QuarkCache cache;
  quarkManip(cache, q1, q2, q3, isign);
  // The lookup uses the same code under which displaceQuarks stored the quark. The spin is an
  // index in the Dirac basis, which is why the fields had to be rotated first.
  const auto f = [&](int i) { return peekSpin(cache[i].at(quarks[i].disp_code), quarks[i].spin); };
  return colorContract(f(0), f(1), f(2));
}

multi1d<LatticeComplex> GroupBaryonQQQ::operator()(const T& q1, const T& q2, const T& q3, PlusMinus isign) const
{
  multi1d<LatticeComplex> b(1);
  b[0] = (*this)(q1, q2, q3, 0, isign);
  return b;
}

LatticeFermion GroupBaryonQQQ::operator()(const Params::dilution_t& d) const
{
  return DiluteZNQuarkSourceConstEnv::dilutedNoise(
      {d.ran_seed, d.N, d.spatial_mask_size, d.spatial_mask, d.color_mask, d.spin_mask, d.j_decay, d.t_source}, name);
}

int DilSwap(int type, int a, int b, int c, int index) { return permuted(false, type, a, b, c, index); }
int DilSwapInv(int type, int a, int b, int c, int index) { return permuted(true, type, a, b, c, index); }
} // namespace Kestrel::GroupBaryonOperatorEnv
