/*
 * Computes three-point functions of all currents at once and stores them as nested binary records.
 * FormFac() puts the source's gamma matrix into the sequential propagator, so currents() needs
 * just one spin matrix a site for the sixteen local currents and two a direction for the split
 * ones. The resulting fields are projected to momenta and slices, shifted to start at the source,
 * and sorted into records. The read and write functions must keep the same order of fields, as the
 * stream holds no names.
 */
#include "meas/hadron/formfac_w.h"

#include "meas/hadron/hadron_correlators.h"
#include "meas/hadron/quark_rows.h"
#include "wren_io_fields.h"

namespace Kestrel {
namespace {
// The gamma matrices with a point-split current: vector and axial of each direction in turn.
constexpr std::array<int, 2 * Nd> splitGammas{1, 14, 2, 13, 4, 11, 8, 7};

// The sixteen local currents and then the point-split ones, in one pass over the sites.
multi1d<LatticeComplex> currents(const GaugeField& u, const LatticeQuarkRows& A, const LatticeQuarkRows& S)
{
  std::vector<CarriedQuark> UA, US;
  for (int mu = 0; mu < Nd; ++mu) {
    UA.emplace_back(u[mu], A, FORWARD, mu);
    US.emplace_back(u[mu], S, FORWARD, mu);
  }

  // Room for one carried quark at a time: openSpins() has finished with it before the next at()
  // may overwrite it.
  alignas(64) QuarkRows scratch;
  multi1d<LatticeComplex> J(numGammas + splitGammas.size());
  forEachSiteNearTheLast([&](int i) {
    const auto local = openSpins(A.elem(i), S.elem(i));
    for (int n = 0; n < numGammas; ++n) J[n].elem(i) = scalar(scalar(gammaTrace(n, local)));
    for (int mu = 0; mu < Nd; ++mu) {
      // Here A comes from x + mu and S from x; in down it is the reverse. The sum below therefore
      // applies (1 + Gamma) / 2 to up and (Gamma - 1) / 2 to down, and both gamma matrices of a
      // direction share the two.
      const auto up = openSpins(UA[mu].at(i, scratch), S.elem(i));
      const auto down = openSpins(A.elem(i), US[mu].at(i, scratch));
      for (const int k : {2 * mu, 2 * mu + 1})
        J[numGammas + k].elem(i) =
            scalar(scalar(0.5 * (gammaTrace(0, up - down) + gammaTrace(splitGammas[k], up + down))));
    }
  });
  return J;
}

template <class T> void read(BinaryReader& bin, multi1d<T>& array)
{
  int size;
  read(bin, size);
  array.resize(size);
  for (T& entry : array) read(bin, entry);
}
} // namespace

void FormFac(FormFac_insertions_t& form, const GaugeField& u, const LatticePropagator& quark_propagator,
             const LatticePropagator& seq_quark_prop, int gamma_insertion, const SftMom& phases, int t0)
{
  const LatticeQuarkRows A = withSourceGamma(Gamma(15) * seq_quark_prop * Gamma(15), gamma_insertion);
  multi1d<Correlator> J = phases.sft(currents(u, A, byColorRows(quark_propagator)));
  for (Correlator& corr : J) corr = fromSource(corr, t0);

  form.formFacs.resize(numGammas);
  for (int n = 0; n < numGammas; ++n) {
    // The position in splitGammas gives the place of the split current in J: n = 14 stands at
    // position 1, so its values are in J[16 + 1]. A matrix that is not found gets no
    // nonlocal_current.
    const auto split = std::ranges::find(splitGammas, n);
    form.formFacs[n].gamma_value = n;
    form.formFacs[n].momenta.resize(phases.numMomenta());
    for (int m = 0; m < phases.numMomenta(); ++m) {
      FormFac_momenta_t& record = form.formFacs[n].momenta[m];
      record.inser_mom = phases.momentum(m);
      record.local_current = J[n][m];
      if (split != splitGammas.end()) record.nonlocal_current = J[numGammas + (split - splitGammas.begin())][m];
    }
  }
}

void write(BinaryWriter& bin, const FormFac_momenta_t& record)
{
  // Writes the constant and not record.magic, so the mark in the stream doesn't depend on what the
  // record holds.
  write(bin, FormFac_momenta_t::mark);
  write(bin, record.inser_mom);
  write(bin, record.local_current);
  // An empty array still writes its length, 0, so records with and without a split current have
  // the same layout.
  write(bin, record.nonlocal_current);
}

void write(BinaryWriter& bin, const FormFac_insertion_t& record)
{
  write(bin, record.gamma_value);
  write(bin, record.momenta);
}

void write(BinaryWriter& bin, const FormFac_insertions_t& record)
{
  write(bin, record.version);
  write(bin, record.formFacs);
}

void read(BinaryReader& bin, FormFac_momenta_t& record)
{
  read(bin, record.magic);
  // Checked before any length is read, so that a stream out of step ends the run here and doesn't
  // size the arrays below.
  if (record.magic != FormFac_momenta_t::mark) abortRun("read(FormFac_momenta_t): magic number invalid");
  read(bin, record.inser_mom);
  read(bin, record.local_current);
  read(bin, record.nonlocal_current);
}

void read(BinaryReader& bin, FormFac_insertion_t& record)
{
  read(bin, record.gamma_value);
  read(bin, record.momenta);
}

void read(BinaryReader& bin, FormFac_insertions_t& record)
{
  read(bin, record.version);
  read(bin, record.formFacs);
}
} // namespace Kestrel
