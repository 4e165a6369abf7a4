/*
 * Gathers the registration functions of the Wilson-type actions, so that one call makes their
 * names known to the factories. The four- and five-dimensional functions each list the solvers,
 * boundary conditions and fermion states along with the actions, because an action read from an
 * input is built with these. The third function merely calls for the other two. Each function
 * hands its own flag and its list to registerOnce. A new action needs its header included here and
 * its registerAll added to the list for its dimension.
 */
#include "fermacts_aggregate.h"

#include "actions/ferm/fermbcs/fermbc_aggregate.h"
#include "actions/ferm/fermstates/fermstate_aggregate.h"
#include "actions/ferm/invert/multi_syssolver_aggregate.h"
#include "actions/ferm/invert/syssolver_aggregate.h"
#include "clover_fermact.h"
#include "contfrac5d_fermact_array_w.h"
#include "dwf_fermact_array_w.h"
#include "hamber_wu_fermact.h"
#include "nef_fermact_array_w.h"
#include "ovext_fermact_array_w.h"
#include "ovlap_partfrac4d_fermact_w.h"
#include "parwilson_fermact.h"
#include "poly_cheb_fermact.h"
#include "registration.h"
#include "unprec_dwftransf_fermact_w.h"
#include "unprec_ovlap_contfrac5d_fermact_array_w.h"
#include "wilson_fermact.h"

namespace Kestrel {
// Enough for a program that uses only four-dimensional actions. The solvers listed are those for
// operators on a single field, not on an array of slices.
bool WilsonTypeFermActs4DEnv::registerAll()
{
  // The flag outlives the call and belongs to this function alone, so registering the
  // four-dimensional actions does not mark the five-dimensional ones as done.
  static bool registered = false;
  // The list holds the functions themselves, not their results: building it registers nothing yet.
  return registerOnce(registered, {
                                      LinOpSysSolverEnv::registerAll,
                                      MdagMSysSolverEnv::registerAll,
                                      MdagMMultiSysSolverEnv::registerAll,
                                      WilsonTypeFermBCEnv::registerAll,
                                      CreateFermStateEnv::registerAll,
                                      EvenOddPrecWilsonFermActEnv::registerAll,
                                      UnprecWilsonFermActEnv::registerAll,
                                      OvlapPartFrac4DFermActEnv::registerAll,
                                      EvenOddPrecParWilsonFermActEnv::registerAll,
                                      UnprecParWilsonFermActEnv::registerAll,
                                      EvenOddPrecCloverFermActEnv::registerAll,
                                      UnprecCloverFermActEnv::registerAll,
                                      EvenOddPrecSLICFermActEnv::registerAll,
                                      UnprecHamberWuFermActEnv::registerAll,
                                      PolyChebFermActEnv::registerAll,
                                  });
}

// The solvers here are the Array variants, for fields with a fifth dimension. The boundary
// conditions and the states are the same as in the four-dimensional list, because a
// five-dimensional action also starts from a four-dimensional state. A program that registers both
// dimensions therefore names these two entries twice, and they have to bear that.
bool WilsonTypeFermActs5DEnv::registerAll()
{
  // Separate from the flag of the four-dimensional function, so the two can be called in either
  // order.
  static bool registered = false;
  // UnprecDWFTransfFermActEnv stands in this list and not in the four-dimensional one, so a
  // program that needs it has to call this function or the combined one.
  return registerOnce(registered, {
                                      LinOpSysSolverArrayEnv::registerAll,
                                      MdagMSysSolverArrayEnv::registerAll,
                                      MdagMMultiSysSolverArrayEnv::registerAll,
                                      WilsonTypeFermBCEnv::registerAll,
                                      CreateFermStateEnv::registerAll,
                                      EvenOddPrecDWFermActArrayEnv::registerAll,
                                      UnprecDWFermActArrayEnv::registerAll,
                                      EvenOddPrecNEFFermActArrayEnv::registerAll,
                                      UnprecNEFFermActArrayEnv::registerAll,
                                      UnprecOvlapContFrac5DFermActArrayEnv::registerAll,
                                      UnprecHTContFrac5DFermActArrayEnv::registerAll,
                                      EvenOddPrecHtContFrac5DFermActArrayEnv::registerAll,
                                      EvenOddPrecOvlapContFrac5DFermActArrayEnv::registerAll,
                                      UnprecOvDWFermActArrayEnv::registerAll,
                                      EvenOddPrecOvDWFermActArrayEnv::registerAll,
                                      UnprecOvExtFermActArrayEnv::registerAll,
                                      EvenOddPrecOvExtFermActArrayEnv::registerAll,
                                      UnprecZoloNEFFermActArrayEnv::registerAll,
                                      EvenOddPrecZoloNEFFermActArrayEnv::registerAll,
                                      EvenOddPrecKNOFermActArrayEnv::registerAll,
                                      UnprecDWFTransfFermActEnv::registerAll,
                                      OvExtTuningStrategyAggregateEnv::registerAll,
                                  });
}

// For programs that accept an action of either dimension.
bool WilsonTypeFermActsEnv::registerAll()
{
  // This flag covers only the combined call. The two functions below keep flags of their own, so
  // calling one of them directly beforehand does no harm to this one's bookkeeping.
  static bool registered = false;
  return registerOnce(registered, {
                                      WilsonTypeFermActs4DEnv::registerAll,
                                      WilsonTypeFermActs5DEnv::registerAll,
                                  });
}
} // namespace Kestrel
