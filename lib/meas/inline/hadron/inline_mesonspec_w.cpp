/*
 * Builds each meson correlator as a weighted sum of quark-antiquark traces, with spin matrices
 * that the input selects. measureAll() calls measure() once per correlator. That reads the
 * propagators of all terms, checks them against the first one, adds up the traces on the lattice
 * and projects the sum onto momenta. The first term thus fixes the source site, the decay
 * direction and the phases for the whole correlator.
 */
#include "meas/inline/hadron/inline_mesonspec_w.h"

#include "handle.h"
#include "meas/hadron/hadron_correlators.h"
#include "meas/hadron/spin_insertion.h"
#include "meas/hadron/spin_insertion_aggregate.h"
#include "meas/inline/hadron/spectrum.h"

namespace Kestrel {
namespace {
struct CorrelatorTerms_t : Props_t // the quark, and what becomes the antiquark
{
  GroupXML_t source_spin_insertion, sink_spin_insertion;
  Real factor;

  void members(Members& m)
  {
    Props_t::members(m);
    m.kind("SourceSpinInsertion", "SpinInsertionType", source_spin_insertion);
    m.kind("SinkSpinInsertion", "SpinInsertionType", sink_spin_insertion);
    m.required("factor", factor);
  }
};

struct Labels
{
  std::string source_particle, source_wavetype, sink_particle, sink_wavetype;

  void members(Members& m)
  {
    m.required("source_particle", source_particle);
    m.required("source_wavetype", source_wavetype);
    m.required("sink_particle", sink_particle);
    m.required("sink_wavetype", sink_wavetype);
  }
};

struct Correlators_t : Labels
{
  multi1d<CorrelatorTerms_t> correlator_terms;

  void members(Members& m)
  {
    Labels::members(m);
    m.required("correlator_terms", correlator_terms);
    // measure() takes pairs[0] as its reference, so at least one term must exist. The thrown
    // object is a std::string.
    if (correlator_terms.size() == 0) throw "correlator_terms is empty for source_particle " + source_particle;
  }
};

struct InlineMesonSpecParams : InlineParams
{
  int mom2_max;       // the largest squared momentum, in integers
  bool avg_equiv_mom; // the mean over momenta that differ by signs and order
  std::string gauge_id;
  multi1d<Correlators_t> correlators;

  void members(Members& m)
  {
    m.group("Param", [&] {
      m.version(1);
      m.required("mom2_max", mom2_max);
      m.required("avg_equiv_mom", avg_equiv_mom);
    });
    m.group("NamedObject", [&] {
      m.required("gauge_id", gauge_id);
      m.required("correlators", correlators);
    });
    m.echo("xml_file", xml_file);
  }
};

// The factory builds the insertion that the group names; the handle owns it just for this call.
LatticePropagator inserted(const GroupXML_t& group, const LatticePropagator& quark)
{
  const Handle<SpinInsertion<LatticePropagator>> insertion(
      createFromGroup<SpinInsertionFactory<LatticePropagator>>(group));
  return (*insertion)(quark);
}

class InlineMesonSpec : public Spectrum<InlineMesonSpecParams>
{
public:
  static constexpr MeasurementKind kind{.name = "MESON_SPECTRUM",
                                        .group = "MesonSpectrum",
                                        .readError = "InlineMesonSpecParams: Caught Exception reading XML: "};
  using Spectrum::Spectrum;

private:
  void func(unsigned long update_no, XMLWriter& xml_out) override
  {
    measureAll(
        update_no, xml_out, " MESONSPEC: Meson spectroscopy for Wilson-like fermions", 3, params.correlators,
        [&](const Correlators_t& correlator, const GaugeField&) { measure(xml_out, correlator); },
        "xml_file = " + params.xml_file);
  }

  void measure(XMLWriter& xml_out, const Correlators_t& correlator) const
  {
    Members output(xml_out);
    // Copies only the base part, so the four labels are written without the terms. The copy is
    // also needed because members() is not const and correlator is.
    Labels(correlator).members(output);

    const multi1d<CorrelatorTerms_t>& terms = correlator.correlator_terms;
    std::vector<AllSinkProps_t> pairs;
    for (const CorrelatorTerms_t& term : terms) pairs.push_back(readAllSinks(term, Displacements::REQUIRED));
    const SinkPropContainer_t& reference = pairs[0].first_prop;
    const multi1d<int> t_srce = sourceSite(reference);
    // One set of phases and one source slice serve all terms, so each propagator has to agree with
    // the reference before anything is summed.
    for (const auto& [first, second] : pairs) {
      checkTimeAxis(reference, first);
      checkTimeAxis(reference, second);
    }
    const SftMom phases(params.mom2_max, t_srce, params.avg_equiv_mom, reference.decayDir());
    writePairs(xml_out, pairs, true);

    push(xml_out, "Mesons");
    // Summed before the Fourier transform, which is linear, so one transform does for all terms.
    // Two terms with factors 1 and -1 give the difference of their traces.
    LatticeComplex C = zero;
    for (int n = 0; n < terms.size(); ++n)
      guard(": Caught Exception inserting: ", [&] {
        const LatticePropagator &S1 = pairs[n].first_prop.field(), &S2 = pairs[n].second_prop.field();
        const LatticePropagator quark = inserted(terms[n].source_spin_insertion, S1);
        // By gamma_5 hermiticity, gamma_5 S2^+ gamma_5 is the propagator from sink back to source,
        // so no second inversion is needed.
        const LatticePropagator antiquark = inserted(terms[n].sink_spin_insertion, Gamma(15) * adj(S2) * Gamma(15));
        C += terms[n].factor * trace(antiquark * quark);
      });
    writeMomenta(xml_out, "mesprop", phases, fromSource(phases.sft(C), reference.sourceSlice()));
    pop(xml_out);
  }
};
} // namespace

const std::string InlineMesonSpecEnv::name = InlineMesonSpec::kind.name;
bool InlineMesonSpecEnv::registerAll()
{
  static bool registered = false;
  // inserted() looks up its spin insertions in a factory, which SpinInsertionEnv has to fill
  // first.
  return registerOnce(registered, {SpinInsertionEnv::registerAll, registerMeasurement<InlineMesonSpec>});
}
} // namespace Kestrel
