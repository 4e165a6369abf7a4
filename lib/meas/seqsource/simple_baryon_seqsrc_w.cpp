/*
 * Makes sequential sources for the nucleon and the Delta by cutting one quark line out of the
 * baryon's contraction. The site formulas combine the remaining U and D propagators with a
 * projector T and a diquark matrix C. An Insertion pairs such a formula with the full two-point
 * contraction to compare with, and a Kind ties an input name to an Insertion and, for some names,
 * to fixed matrices. operator() applies the formula on the sink's slice and leaves the rest to
 * projectBaryon(), while twoPtSink() contracts complete propagators.
 */
#include "meas/seqsource/simple_baryon_seqsrc_w.h"

#include "meas/hadron/barspinmat_w.h"
#include "meas/hadron/baryon_2pt_w.h"
#include "meas/seqsource/baryon_seqsrc_w.h"
#include "meas/seqsource/baryon_spinmat_funcmap_w.h"
#include "registration.h"

namespace Kestrel::SimpleBaryonSeqSourceEnv {
namespace {
using Params = SimpleSeqSourceParams;

// --- The baryon at one site, with one quark line left open. T projects the baryon, C joins its diquark ---

using Quark = PropagatorSite;
using Spin = SpinMatrixOf<double>;

// Out of line: the formulas hold fifty of these products.
[[gnu::noinline]] Quark operator*(const Spin& a, const Quark& b) { return Wren::operator*(a, b); }
[[gnu::noinline]] Quark operator*(const Quark& a, const Spin& b) { return Wren::operator*(a, b); }

// One of two U lines is cut, so each term keeps one U and one D. Q, CDC and UT serve two terms
// each and are formed once, which matters as this runs at every site of the slice.
Quark nucleonU(const Quark& U, const Quark& D, const Spin& T, const Spin& C)
{
  const Quark Q = quarkContract24(U * C, C * D), CDC = C * D * C, UT = U * T;
  return T * Q + traceSpin(Q) * T - quarkContract13(CDC, UT) - transposeSpin(quarkContract12(UT, CDC));
}

// The D line is cut, so each term holds U twice and D does not appear. The unnamed parameter keeps
// the signature that Insertion::open needs.
Quark nucleonD(const Quark& U, const Quark&, const Spin& T, const Spin& C)
{
  return -quarkContract14(T * U * C, C * U) - transposeSpin(quarkContract12(U * T, C * U * C));
}

// As in nucleonU(), each term keeps one U and one D. The terms are gathered in S and doubled at
// the end, so a term added to S counts twice in the result.
Quark deltaU(const Quark& U, const Quark& D, const Spin& T, const Spin& C)
{
  const Quark UC = U * C, CD = C * D, UT = U * T, TD = T * D, CUC = C * UC, CDC = CD * C, CDT = CD * T;
  const Quark Q = quarkContract24(UC, CD);
  Quark S = T * Q + traceSpin(Q) * T;
  S = S + quarkContract13(CDC, UT) + transposeSpin(quarkContract12(UT, CDC));
  S = S + transposeSpin(quarkContract12(TD, CUC)) + quarkContract24(TD, CUC);
  S = S + quarkContract14(TD * C, C * U);
  S = S + quarkContract14(UC, CDT) + quarkContract13(UC, CDT);
  return S + S;
}

// Only U remains, twice in each term. The result is 2 S + tr(X) T: the trace term stays outside S
// because it has half the weight of the others.
Quark deltaD(const Quark& U, const Quark&, const Spin& T, const Spin& C)
{
  const Quark UC = U * C, CU = C * U, X = quarkContract13(UC, CU);
  Quark S = quarkContract14(T * UC, CU) + transposeSpin(quarkContract12(U * T, C * UC));
  S = S + T * quarkContract24(UC, CU) + X * T;
  return S + S + traceSpin(X) * T;
}

struct Insertion
{
  const char* name;
  int quarks; // of the opened flavour in the baryon; as many forward propagators stay: U and D, or U alone
  Quark (*open)(const Quark& U, const Quark& D, const Spin& T, const Spin& C);
  // Both contractions have to share one signature, because a single pointer type holds either of
  // them.
  decltype(&Baryon2PtContractions::sigma2pt) twoPt;
};
constexpr Insertion BarNuclUTCg5{"BarNuclUTCg5", 2, nucleonU, Baryon2PtContractions::sigma2pt};
constexpr Insertion BarNuclDTCg5{"BarNuclDTCg5", 1, nucleonD, Baryon2PtContractions::sigma2pt};
constexpr Insertion BarDeltaUTsp{"BarDeltaUTsp", 2, deltaU, Baryon2PtContractions::sigmast2pt};
constexpr Insertion BarDeltaDTsp{"BarDeltaDTsp", 1, deltaD, Baryon2PtContractions::sigmast2pt};

// --- The sources ---

class SimpleBaryonSeqSource : public BaryonSeqSourceBase
{
public:
  SimpleBaryonSeqSource(const Insertion& insertion, const Params& params, const SpinMatrix& T, const SpinMatrix& C)
      : BaryonSeqSourceBase(params), insertion(insertion), T(T), C(C)
  {
  }

  LatticePropagator operator()(const GaugeField&, const ForwardHeaders& forward_headers,
                               const multi1d<LatticePropagator>& forward_props) override
  {
    checkArgs(insertion.quarks, forward_props);
    // With quarks = 2 the propagators are U and D in that order. With quarks = 1 the index is 0
    // and D is another name for U, which the D formulas ignore. checkArgs() has to come first,
    // since it makes both indices valid.
    const LatticePropagator &U = forward_props[0], &D = forward_props[insertion.quarks - 1];
    LatticePropagator S;
    // Only the sink's slice of S is written, so later steps can rely on no other site.
    forEachSite(sinkSlice(), [&](int i) { S.elem(i) = insertion.open(U.elem(i), D.elem(i), T.elem(), C.elem()); });
    return projectBaryon(S, forward_headers);
  }

  Complex twoPtSink(const GaugeField&, const ForwardHeaders& forward_headers,
                    const multi1d<LatticePropagator>& forward_props, int) override
  {
    // The whole baryon needs both flavours, so two propagators are expected here even for an
    // insertion on D, whose source takes one.
    checkArgs(2, forward_props);
    // The site has to be set before momentumProject(), whose phases are measured from it.
    setTSrce(forward_headers);
    setBC(forward_headers);
    const LatticePropagator &U = forward_props[0], &D = forward_props[1];
    // Cutting a U line counts both U quarks, so the two-point function to compare with is taken
    // twice; for D the factor is 1.
    return Real(insertion.quarks) * momentumProject(insertion.twoPt(D, U, T, C)); // the single quark goes first
  }

private:
  void checkArgs(int expected, const multi1d<LatticePropagator>& forward_props) const
  {
    if (forward_props.size() == expected) return;
    throw insertion.name + std::string(expected == 1 ? ": expecting 1 prop" : ": expecting 2 props") +
        ", instead passed = " + std::to_string(forward_props.size()) + "\n";
  }

  // Held by reference, so the Insertion has to outlive the source. Those above are constants with
  // static storage; a temporary would dangle. T and C are copies.
  const Insertion& insertion;
  SpinMatrix T, C;
};

// The two matrices, where the input names them.
struct SpinMatTsp_t
{
  GroupXML_t projector, diquark;

  void members(Members& m)
  {
    m.kind("Projector", "name", projector);
    m.kind("DiquarkSpin", "name", diquark);
  }
};

// The group is kept as text, so it is parsed again here, and the function registered under its id
// can read its own parameters from the group's path.
SpinMatrix namedMatrix(const GroupXML_t& group)
{
  std::istringstream text(group.xml);
  XMLReader xml(text);
  return BaryonSpinMatrixMap::Instance().callFunction(group.id, xml, group.path);
}

struct Kind
{
  const char* name;
  const Insertion& insertion;
  SpinMatrix (*T)() = nullptr; // none: from the input
  SpinMatrix (*C)() = nullptr;

  BaryonSeqSourceBase* create(XMLReader& xml, const std::string& path) const
  {
    // T alone decides where the matrices come from, so a row has to give both T and C or neither.
    // Without them the same path is read twice, once for the names of the matrices and once for
    // the sink.
    if (T) return new SimpleBaryonSeqSource(insertion, paramsAt<Params>(xml, path), T(), C());
    const auto named = paramsAt<SpinMatTsp_t>(xml, path);
    const SpinMatrix projector = namedMatrix(named.projector), diquark = namedMatrix(named.diquark);
    return new SimpleBaryonSeqSource(insertion, paramsAt<Params>(xml, path), projector, diquark);
  }
};

using namespace BaryonSpinMats;
// Rows without matrices take them from the input. XI_D_MIXED_NONREL has the same insertion and
// matrices as NUCL_D_MIXED_NONREL; the two differ in name alone.
constexpr Kind kinds[] = {
    {"NUCL-NUCL_U", BarNuclUTCg5},
    {"NUCL-NUCL_D", BarNuclDTCg5},
    {"NUCL_U_UNPOL", BarNuclUTCg5, Tunpol, Cg5},
    {"NUCL_D_UNPOL", BarNuclDTCg5, Tunpol, Cg5},
    {"NUCL_U_POL", BarNuclUTCg5, Tpol, Cg5},
    {"NUCL_D_POL", BarNuclDTCg5, Tpol, Cg5},
    {"NUCL_U_UNPOL_NONREL", BarNuclUTCg5, Tunpol, Cg5NR},
    {"NUCL_D_UNPOL_NONREL", BarNuclDTCg5, Tunpol, Cg5NR},
    {"NUCL_U_POL_NONREL", BarNuclUTCg5, Tpol, Cg5NR},
    {"NUCL_D_POL_NONREL", BarNuclDTCg5, Tpol, Cg5NR},
    {"NUCL_U_MIXED_NONREL", BarNuclUTCg5, Tmixed, Cg5NR},
    {"NUCL_D_MIXED_NONREL", BarNuclDTCg5, Tmixed, Cg5NR},
    {"NUCL_U_MIXED_NONREL_NEGPAR", BarNuclUTCg5, TmixedNegPar, Cg5NRnegPar},
    {"NUCL_D_MIXED_NONREL_NEGPAR", BarNuclDTCg5, TmixedNegPar, Cg5NRnegPar},
    {"XI_D_MIXED_NONREL", BarNuclDTCg5, Tmixed, Cg5NR},
    {"DELTA-DELTA_U", BarDeltaUTsp},
    {"DELTA-DELTA_D", BarDeltaDTsp},
    {"DELTA_U_UNPOL", BarDeltaUTsp, Tunpol, Cgm},
    {"DELTA_D_UNPOL", BarDeltaDTsp, Tunpol, Cgm},
};
} // namespace

bool registerAll()
{
  static bool registered = false;
  // The spin matrices are listed as well because namedMatrix() looks them up by name when a source
  // is created from the input.
  return registerOnce(registered, {BaryonSpinMatrixEnv::registerAll, registerSeqSources<kinds>});
}
} // namespace Kestrel::SimpleBaryonSeqSourceEnv
