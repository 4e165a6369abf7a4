/*
 * Collects the registration functions of the individual modules in one list, so that a program
 * makes all of them known with a single call. The fermion actions come first, then the
 * measurements, each through the registerAll() of its own namespace. No measurement is run or
 * built here.
 */
#include "meas/inline/hadron/inline_hadron_aggregate.h"

#include "actions/ferm/fermacts/fermacts_aggregate.h"
#include "meas/inline/hadron/inline_apply_fermstate_w.h"
#include "meas/inline/hadron/inline_bar3ptfn_w.h"
#include "meas/inline/hadron/inline_building_blocks_w.h"
#include "meas/inline/hadron/inline_hadspec_w.h"
#include "meas/inline/hadron/inline_make_source_ferm_w.h"
#include "meas/inline/hadron/inline_make_source_w.h"
#include "meas/inline/hadron/inline_mesonspec_w.h"
#include "meas/inline/hadron/inline_mres_w.h"
#include "meas/inline/hadron/inline_multi_propagator_w.h"
#include "meas/inline/hadron/inline_noisy_building_blocks_w.h"
#include "meas/inline/hadron/inline_npr_vertex_w.h"
#include "meas/inline/hadron/inline_propagator_ferm_w.h"
#include "meas/inline/hadron/inline_propagator_w.h"
#include "meas/inline/hadron/inline_qpropadd_w.h"
#include "meas/inline/hadron/inline_qpropibis_w.h"
#include "meas/inline/hadron/inline_qqbar_w.h"
#include "meas/inline/hadron/inline_qqqNucNuc_w.h"
#include "meas/inline/hadron/inline_qqq_w.h"
#include "meas/inline/hadron/inline_seqprop_test_w.h"
#include "meas/inline/hadron/inline_seqsource_w.h"
#include "meas/inline/hadron/inline_sink_smear_w.h"
#include "meas/inline/hadron/inline_stag_to_wils.h"
#include "meas/inline/hadron/inline_static_light_spec_w.h"
#include "meas/inline/hadron/inline_stoch_baryon_w.h"
#include "meas/inline/hadron/inline_stoch_meson_w.h"
#include "registration.h"

namespace Kestrel::InlineHadronAggregateEnv {
// A new measurement on Wilson quarks needs its header above and an entry in this list. Naming each
// function explicitly also makes the linker pull in its object file from a static library, where a
// module that nobody refers to would be dropped.
bool registerAll()
{
  // Static, so the flag keeps its value between calls and registerOnce can tell a repeat from the
  // first call.
  static bool registered = false;
  // The same function can be reached by several routes: InlineMresEnv::registerAll, for one, lists
  // WilsonTypeFermActsEnv::registerAll again, which is also the first entry here. An entry must
  // therefore tolerate repeated calls, and the modules with a measurement do so by keeping a flag
  // of their own, as above. Keep that pattern in a new module, or its names could be registered
  // twice.
  return registerOnce(registered, {
                                      WilsonTypeFermActsEnv::registerAll,
                                      InlineFermStateEnv::registerAll,
                                      InlineMakeSourceEnv::registerAll,
                                      InlinePropagatorEnv::registerAll,
                                      InlineMakeSourceFermEnv::registerAll,
                                      InlinePropagatorFermEnv::registerAll,
                                      InlineMultiPropagatorEnv::registerAll,
                                      InlineSeqSourceEnv::registerAll,
                                      InlineSeqPropTestEnv::registerAll,
                                      InlineHadSpecEnv::registerAll,
                                      InlineMesonSpecEnv::registerAll,
                                      InlineStagToWilsEnv::registerAll,
                                      InlineSinkSmearEnv::registerAll,
                                      InlineQQQEnv::registerAll,
                                      InlineQQbarEnv::registerAll,
                                      InlineBuildingBlocksEnv::registerAll,
                                      InlineNoisyBuildingBlocksEnv::registerAll,
                                      InlineBar3ptfnEnv::registerAll,
                                      InlineNprVertexEnv::registerAll,
                                      InlineMresEnv::registerAll,
                                      InlineQpropIbisEnv::registerAll,
                                      InlineQpropAddEnv::registerAll,
                                      InlineQQQNucNucEnv::registerAll,
                                      InlineStaticLightSpecEnv::registerAll,
                                      InlineStochMesonEnv::registerAll,
                                      InlineStochBaryonEnv::registerAll,
                                  });
}
} // namespace Kestrel::InlineHadronAggregateEnv
