/*
 * Measures the spectrum of asqtad quarks on one gauge field. The input is checked against the
 * lattice, the head of the output is written, and one object then runs the stages that the
 * switches ask for. Its stages share the solver, work fields and XML writer, and run in a fixed
 * order: local loops, eight corners, fuzzed hadrons, fuzzed loops. The singlet and the local
 * nucleon need only a local propagator, so they go with the first stage that has one, and a solve
 * of their own is made only if none had.
 */
#include "meas/inline/hadron_s/inline_spectrum_s.h"

#include "actions/ferm/fermacts/asqtad_fermact_s.h"
#include "actions/ferm/fermbcs/simple_fermbc.h"
#include "actions/ferm/fermstates/simple_fermstate.h"
#include "actions/ferm/invert/syssolver_cg_params.h"
#include "actions/gauge/gaugebcs/periodic_gaugebc.h"
#include "meas/inline/hadron_s/util_baryon_s.h"
#include "meas/inline/hadron_s/util_compute_meson_s.h"
#include "meas/inline/output_head.h"
#include "meas/staggered/ks_local_loops.h"

namespace Kestrel {
namespace {
// Correlators run along time. The same number is the index of the time entry in nrow, t_srce and
// the lattice size.
constexpr int j_decay = tDir();

struct InlineStaggeredSpectrumParams : InlineParams
{
  struct Param_t
  {
    bool Meson_local, Baryon_local, Baryon_vary, LocalPion_vary, disconnected_local, disconnected_fuzz;
    bool singletPs_Conn_local, eight_pions, eight_scalars, eight_rhos;
    // These defaults, and that of volume_src, stand when disconnected_local is false, because the
    // input is then not searched for them. The fuzzed loops use them all the same.
    int Number_sample = 10, CFGNO = 10;
    VolSrc volume_src = GAUSSIAN;
    bool gauge_invar_oper, sym_shift_oper, loop_checkpoint;
    int fuzz_width = 0, src_seperation;
    multi1d<int> boundary, nrow, t_srce;

    void members(Members& m)
    {
      // Reads a value but writes nothing when the parameters are echoed, so the "Input" in the
      // output holds only a part of what was read.
      const auto unechoed = [&m](const char* name, auto&& value) {
        if (m.reading()) m.required(name, value);
      };
      int version = 1; // any will do
      m.required("version", version);
      m.required("Meson_local", Meson_local);
      m.required("Baryon_local", Baryon_local);
      m.required("Baryon_vary", Baryon_vary);
      unechoed("LocalPion_vary", LocalPion_vary);
      m.required("disconnected_local", disconnected_local);
      m.required("disconnected_fuzz", disconnected_fuzz);
      unechoed("singletPs_Conn_local", singletPs_Conn_local);
      unechoed("eight_pions", eight_pions);
      unechoed("eight_scalars", eight_scalars);
      unechoed("eight_rhos", eight_rhos);
      m.required("boundary", boundary);
      unechoed("t_srce", t_srce);
      m.required("nrow", nrow);
      // Echoed here, after nrow, although it is read before nrow.
      m.echo("t_srce", t_srce);
      unechoed("sym_shift_oper", sym_shift_oper);
      unechoed("gauge_invar_oper", gauge_invar_oper);
      unechoed("loop_checkpoint", loop_checkpoint);
      unechoed("src_seperation", src_seperation);
      if (!gauge_invar_oper) { // of a gauge fixing that nothing does
        // The values go into temporaries and are dropped, yet the input must hold all three when
        // gauge_invar_oper is false.
        unechoed("GFAccu", Real());
        unechoed("OrPara", Real());
        unechoed("GFMax", int());
      }
      if (disconnected_local) {
        unechoed("Number_sample", Number_sample);
        unechoed("CFGNO", CFGNO);
        unechoed("volume_src", volume_src);
      }
      if (Baryon_vary) unechoed("fuzz_width", fuzz_width);
    }
  } param;

  struct Quark_Prop_t
  {
    AsqtadFermActParams action;
    SysSolverCGParams invParam;

    void members(Members& m)
    {
      m.required("Mass", action.Mass);
      if (m.reading()) m.required("u0", action.u0);
      m.required("RsdCG", invParam.RsdCG);
      m.required("MaxCG", invParam.MaxCG);
      if (m.reading()) checkRsdCG(invParam.RsdCG);
    }
  } quark;

  std::string gauge_id;

  void members(Members& m)
  {
    m.required("Param", param);
    m.required("Inversion", quark);
    m.group("NamedObject", [&] { m.required("gauge_id", gauge_id); });
    m.echo("xml_file", xml_file);
  }
};

// Builds the solver from the inside out. The boundary conditions go into the maker of fermion
// states, this goes into the action, and the action joins a state made from u with the parameters
// of the inversion. The handles own the objects made with new, so nothing is deleted here.
StaggeredSolver asqtadSolver(const InlineStaggeredSpectrumParams& params, const GaugeField& u)
{
  using T = LatticeStaggeredFermion;
  const Handle<FermBC<T>> fbc(new SimpleFermBC<T>(Handle<GaugeBC<>>(new PeriodicGaugeBC), params.param.boundary));
  const AsqtadFermAct action(Handle<CreateFermState<T>>(new CreateSimpleFermState<T>(fbc)), params.quark.action);
  return StaggeredSolver(action.qprop(Handle<FermState<T>>(action.createState(u)), params.quark.invParam));
}

// The stages of one run. The singlet and the local nucleon take the propagator of corner 0 from the first that has it.
class Spectrum
{
public:
  // Keeps references to params, u and xml_out, which must outlive the object.
  Spectrum(const InlineStaggeredSpectrumParams& params, const GaugeField& u, XMLWriter& xml_out)
      : p(params.param), Mass(params.quark.action.Mass), RsdCG(params.quark.invParam.RsdCG), u(u), xml_out(xml_out),
        solver(asqtadSolver(params, u))
  {
  }

  // The order of the stages sets the order of the output, and also which propagator the local
  // hadrons are made from.
  void measure()
  {
    if (p.disconnected_local) localLoops();
    if (p.eight_pions || p.eight_scalars || p.eight_rhos) eightCorners();
    // The fuzzed links exist only in this block. The fuzzed loops therefore need Baryon_vary or
    // LocalPion_vary besides their own switch.
    if (p.Baryon_vary || p.LocalPion_vary) {
      GaugeField u_smr(Nd);
      DoFuzzing(u, u_smr, j_decay);
      fuzzedHadrons(u_smr);
      if (p.disconnected_fuzz) fuzzedLoops(u_smr);
    }
    // With Baryon_local alone, the propagator is made here. With eight_pions as well, props[0] has
    // served already, the flag is down and this solve is saved.
    if (localHadronsLeft) {
      LatticeStaggeredPropagator P;
      MakeCornerProp(psi, gauge_shift, sym_shift, u, solver, xml_out, RsdCG, Mass, j_decay, P, source);
      localHadrons(P);
    }
  }

private:
  void localLoops()
  {
    push(xml_out, "disconnected_loops");
    ks_local_loops(solver, q_source, psi, u, xml_out, gauge_shift, sym_shift, p.loop_checkpoint, t_length, Mass,
                   p.Number_sample, RsdCG, p.CFGNO, p.volume_src, p.src_seperation, j_decay);
    pop(xml_out);
  }

  void eightCorners()
  {
    // All eight are made even if only one of the three sets is wanted, and they stay in memory
    // until the method returns.
    multi1d<LatticeStaggeredPropagator> props(8);
    build_basic_8_props(props, source, gauge_shift, sym_shift, u, solver, xml_out, RsdCG, Mass, j_decay);
    if (p.eight_pions) compute_8_pions(props, u, gauge_shift, sym_shift, xml_out, j_decay, t_length, t_source);
    if (p.eight_scalars) compute_8_scalars(props, u, gauge_shift, sym_shift, xml_out, j_decay, t_length, t_source);
    if (p.eight_rhos) compute_8_vectors(props, u, gauge_shift, sym_shift, xml_out, j_decay, t_length, t_source);
    localHadrons(props[0]);
  }

  void fuzzedHadrons(const GaugeField& u_smr)
  {
    LatticeStaggeredPropagator P0, P1, P2, P3;
    MakeFuzzedCornerProp(psi, p.fuzz_width, gauge_shift, sym_shift, u, u_smr, solver, xml_out, RsdCG, Mass, j_decay,
                         true, psi_fuzz, P0, P1, P2, P3);
    // P0 is fuzzed at neither end, so it can stand in for a plain corner propagator.
    localHadrons(P0);
    if (p.Baryon_vary) compute_vary_baryon_s(xml_out, t_source, p.fuzz_width, j_decay, t_length, P0, P1, P2, P3);
    if (p.LocalPion_vary)
      compute_vary_ps(P0, P1, P2, P3, u, gauge_shift, sym_shift, xml_out, j_decay, t_length, t_source);
  }

  void fuzzedLoops(const GaugeField& u_smr)
  {
    push(xml_out, "disconnected_loops");
    ks_fuzz_loops(solver, q_source, psi, psi_fuzz, u, u_smr, xml_out, gauge_shift, sym_shift, p.loop_checkpoint,
                  t_length, Mass, p.Number_sample, RsdCG, p.CFGNO, p.volume_src, p.fuzz_width, p.src_seperation,
                  j_decay);
    pop(xml_out);
  }

  void localHadrons(const LatticeStaggeredPropagator& P)
  {
    // Reads and clears the flag in one step, so a second call returns at once. With eight_rhos,
    // Baryon_vary and Baryon_local set, the eight corners write the local nucleon and the call
    // from fuzzedHadrons does nothing.
    if (!std::exchange(localHadronsLeft, false)) return;
    if (p.singletPs_Conn_local)
      compute_singlet_ps(psi, P, source, gauge_shift, sym_shift, u, solver, xml_out, RsdCG, Mass, j_decay, t_source,
                         t_length);
    if (p.Baryon_local) compute_local_baryon_s(xml_out, t_source, j_decay, t_length, P);
  }

  static constexpr stag_src_enum source = GAUGE_INVAR_LOCAL_SOURCE;
  // Must stay declared before the members whose initialisers read it, since members are set up in
  // the order of their declaration.
  const InlineStaggeredSpectrumParams::Param_t& p;
  const bool gauge_shift = p.gauge_invar_oper, sym_shift = p.sym_shift_oper;
  const int t_length = p.nrow[j_decay], t_source = p.t_srce[j_decay];
  const Real Mass, RsdCG;
  const GaugeField& u;
  XMLWriter& xml_out;
  const StaggeredSolver solver;
  LatticeStaggeredFermion q_source, psi, psi_fuzz;
  // False from the start if neither is wanted, which also keeps measure() from making a propagator
  // for them.
  bool localHadronsLeft = p.singletPs_Conn_local || p.Baryon_local;
};

class InlineStaggeredSpectrum : public InlineMeasurement<InlineStaggeredSpectrumParams>
{
public:
  static constexpr MeasurementKind kind{.name = "SPECTRUM_S", .group = "spectrum_s"};
  using InlineMeasurement::InlineMeasurement;

private:
  // Runs before the gauge field is fetched, so that bad input ends the measurement before any
  // output or solve.
  void checkParams() const
  {
    const auto& p = params.param;
    // The sizes come first, because the checks below index the lists by j_decay and func prints
    // nrow[0] to nrow[3]. Longer lists pass.
    for (const auto& [name, list] : {std::pair{"nrow", p.nrow}, {"t_srce", p.t_srce}, {"boundary", p.boundary}})
      if (list.size() < Nd) fail(": " + std::string(name) + " needs four entries, not " + std::to_string(list.size()));
    const int T = Layout::lattSize()[j_decay];
    // This entry becomes t_length, the length of the correlators. The entries for space are not
    // compared with the lattice; they are only printed and echoed.
    if (p.nrow[j_decay] != T)
      fail(": nrow has " + std::to_string(p.nrow[j_decay]) + " time slices, the lattice " + std::to_string(T));
    // Times count from 0: with T = 32, the times 0 to 31 pass and 32 fails.
    if (p.t_srce[j_decay] < 0 || p.t_srce[j_decay] >= T)
      fail(": t_srce has the time " + std::to_string(p.t_srce[j_decay]) + ", outside the lattice");
    if (p.Number_sample < 1) fail(": Number_sample must be at least 1, not " + std::to_string(p.Number_sample));
  }

  void func(unsigned long update_no, XMLWriter& xml_out) override
  {
    checkParams();
    XMLBufferWriter gauge_xml;
    const GaugeField& u = gaugeField(params.gauge_id, gauge_xml);

    const multi1d<int>& nrow = params.param.nrow;
    WrenIO::cout << kind.name << ": Spectroscopy for Staggered-like fermions" << std::endl;
    WrenIO::cout << "Gauge group: SU(" << Nc << ")" << std::endl;
    WrenIO::cout << "Volume: " << nrow[0] << " x " << nrow[1] << " x " << nrow[2] << " x " << nrow[3] << std::endl;

    pushGroup(xml_out, update_no);
    writeHead(xml_out, params, u, gauge_xml, 1);
    // The temporary lives until the end of this statement, so the solver and the work fields are
    // gone before the group is closed.
    Spectrum(params, u, xml_out).measure();
    pop(xml_out);
  }
};
} // namespace

const std::string InlineStaggeredSpectrumEnv::name = InlineStaggeredSpectrum::kind.name;
bool InlineStaggeredSpectrumEnv::registerAll()
{
  static bool registered = false;
  return registerOnce(registered, {registerMeasurement<InlineStaggeredSpectrum>});
}
} // namespace Kestrel
