// The parameters of smearings, displacements, sources, sinks and boundaries, written as they were read.
#include "test_smearing.h"

#include "actions/ferm/fermbcs/schr_fermbc.h"
#include "actions/ferm/fermbcs/simple_fermbc.h"
#include "actions/ferm/fermbcs/twisted_fermbc.h"
#include "actions/gauge/gaugebcs/simple_gaugebc.h"
#include "meas/sinks/pt_sink_smearing.h"
#include "meas/smear/deriv_quark_displacement_s.h"
#include "meas/smear/gamma_displacement.h"
#include "meas/smear/gaus_quark_smearing.h"
#include "meas/smear/no_link_smearing.h"
#include "meas/smear/no_quark_displacement.h"
#include "meas/smear/no_quark_smearing.h"
#include "meas/smear/quark_flavor_s.h"
#include "meas/smear/simple_quark_displacement.h"
#include "meas/sources/dilutezN_source_const.h"
#include "meas/sources/mom_source_const.h"
#include "meas/sources/partwall_source_const.h"
#include "meas/sources/pt_source_const.h"
#include "meas/sources/pt_source_smearing.h"
#include "meas/sources/rndz2wall_source_const.h"
#include "meas/sources/sh_source_smearing.h"
#include "meas/sources/wall_source_const.h"
#include "util/gauge/stout_levels.h"

namespace {
// The elements are those that the record writes, in its order.
template <class Params, class... Elements> void expectEcho(const Elements&... elements)
{
  // Joins the elements in the order of the arguments. The fold has no value for an empty pack, so
  // at least one element is needed.
  const std::string text = (elements + ...);
  // The same text is both input and expected output, so a value that is lost, reordered or
  // replaced by a default on the way shows up.
  EXPECT_EQ(echoOf<Params>(text), tag("Group", text));
}

const std::string v1 = tag("version", 1), v2 = tag("version", 2);
// The negative length checks that the sign survives.
const std::string hop = tag("DisplacementType", "SIMPLE_DISPLACEMENT") + tag("disp_length", -2) + tag("disp_dir", 1);
const std::string gauss =
    tag("wvf_kind", "GAUGE_INV_GAUSSIAN") + tag("wvf_param", 1.5) + tag("wvfIntPar", 4) + tag("no_smear_dir", 2);

TEST(KindRecords, OfSmearingsAndDisplacements)
{
  expectEcho<NoLinkSmearingEnv::Params>(v1, tag("LinkSmearingType", "NONE"));
  expectEcho<NoQuarkSmearingEnv::Params>(tag("wvf_kind", "NONE"));
  expectEcho<NoQuarkDisplacementEnv::Params>(tag("DisplacementType", "NONE"));
  expectEcho<GausQuarkSmearingEnv::Params>(gauss);
  expectEcho<SimpleQuarkDisplacementEnv::Params>(hop);
  expectEcho<GammaDisplacementEnv::Params>(tag("gamma", 11));

  // These parameters hand the type back as it was given; ANY is enough to see that.
  const std::string head = v1 + tag("DisplacementType", "ANY");
  expectEcho<StaggeredDerivQuarkDisplacementEnv::Params>(head, tag("deriv_length", 3));
  // Direction and length have different values here, so exchanging the two would be noticed; the
  // same holds for mu and nu below.
  expectEcho<DerivQuarkDisplacementEnv::ParamsDir>(head, tag("deriv_dir", 2), tag("deriv_length", 3));
  expectEcho<StaggeredQuarkFlavorOpEnv::Params>(head);
  expectEcho<StaggeredQuarkFlavorOpEnv::ParamsOneIndex>(head, tag("mu", 2));
  expectEcho<StaggeredQuarkFlavorOpEnv::ParamsTwoIndex>(head, tag("mu", 3), tag("nu", 1));
}

TEST(KindRecords, OfSourcesAndSinks)
{
  // The groups for link smearing and displacement are carried along whole, so what stands inside
  // them must come back as well.
  const std::string links = tag("LinkSmearing", tag("LinkSmearingType", "ANY")), moved = tag("Displacement", hop),
                    point = v2 + tag("SourceType", "POINT_SOURCE") + tag("j_decay", 1);
  // The constant source records its site t_srce; the smearing of a point source below has the same
  // head without it.
  expectEcho<PointQuarkSourceConstEnv::Params>(point, tag("t_srce", "1 2 3 0"), links, moved);
  expectEcho<PointQuarkSourceSmearingEnv::Params>(point, links, moved);
  expectEcho<PointQuarkSinkSmearingEnv::Params>(v2, tag("SinkType", "POINT_SINK"), links, moved);
  // The shell source keeps another order than the point source: the smearing and the displacement
  // come before the links, and j_decay follows them.
  expectEcho<ShellQuarkSourceSmearingEnv::Params>(tag("version", 3), tag("SourceType", "SHELL_SOURCE"),
                                                  tag("SmearingParam", gauss), moved, links, tag("j_decay", 1),
                                                  tag("quark_smear_lastP", "false"));

  // A seed is written as four elements. The value 77 fits into the first and leaves the others
  // zero, which is also what setrn(77) must lead to further down.
  const std::string slice = tag("j_decay", 2) + tag("t_source", 5),
                    seed =
                        tag("ran_seed", tag("Seed", tag("elem", 77), tag("elem", 0), tag("elem", 0), tag("elem", 0)));
  expectEcho<WallQuarkSourceConstEnv::Params>(v1, slice);
  // Direction 3 stands before direction 0 to show that the list keeps the order of the input and
  // is not sorted.
  expectEcho<PartialWallQuarkSourceConstEnv::Params>(
      v1, tag("FixedDirs", tag("elem", tag("dir", 3), tag("coord", 1)), tag("elem", tag("dir", 0), tag("coord", 2))));
  expectEcho<MomWallQuarkSourceConstEnv::Params>(v1, tag("mom", "1 -2 0 3"), tag("t_dir", 2));
  // The masks are lists of different lengths, and the spatial one is a list of sites with three
  // coordinates each.
  expectEcho<DiluteZNQuarkSourceConstEnv::Params>(v1, seed, tag("N", 4), slice, tag("spatial_mask_size", "1 2 3"),
                                                  tag("spatial_mask", tag("elem", "0 1 2"), tag("elem", "0 0 1")),
                                                  tag("color_mask", "0 2"), tag("spin_mask", "3"));

  setLattice(4, 4, 4, 4);
  RNG::setrn(77); // noise on a wall records where the random numbers stand
  // The input has no seed, but the record has one between the version and the slice, so expectEcho
  // with its single text cannot be used here.
  EXPECT_EQ(echoOf<RandZ2WallQuarkSourceConstEnv::Params>(v1 + slice), tag("Group", v1, seed, slice));
}

TEST(KindRecords, OfBoundariesAndStates)
{
  std::string factors;
  // The real parts 0 to 3 tell the four directions apart. Like the other fractions in these
  // records, -0.5 is exact in binary, so its text comes back unchanged.
  for (int mu = 0; mu < Nd; ++mu) factors += tag("elem", tag("re", mu), tag("im", -0.5));
  expectEcho<SimpleGaugeBCParams>(tag("boundary", factors));

  // The signs for fermions are one list of numbers, while the gauge boundary above needs an
  // element with re and im for each direction.
  const std::string signs = tag("boundary", "1 0 1 -1");
  expectEcho<SimpleFermBCParams>(tag("FermBC", "SIMPLE_FERMBC"), signs);
  // Three phases go with three directions, and the directions are out of order so that sorting
  // them would show.
  expectEcho<TwistedFermBCParams>(tag("FermBC", "TWISTED_FERMBC"), signs, tag("phases_by_pi", "0.5 -1 0.25"),
                                  tag("phases_dir", "2 0 3"));

  const std::string ends = tag("SchrPhiMult", 0.5) + tag("decay_dir", 1) + tag("loop_extent", 2);
  expectEcho<SchrGaugeBCParams>(ends);
  // The fermion boundary writes the elements of the gauge boundary first and adds theta after
  // them.
  expectEcho<SchrFermBCParams>(ends, tag("theta", "0.5 0 0.25"));
  // An orthog_dir of -1 names no direction and has to be kept as it is.
  expectEcho<StoutFermStateParams>(tag("rho", 0.125), tag("n_smear", 2), tag("orthog_dir", -1));
}
} // namespace
