/*
 * Gathers the registration of sequential sources, so that one call covers simple mesons, simple
 * baryons, derivative mesons and photon vertices. A new family has to join the list in
 * registerAll(), or this call will not make its names known to the factory.
 */
#include "meas/seqsource/seqsource_aggregate_w.h"

#include "meas/seqsource/deriv_meson_seqsrc_w.h"
#include "meas/seqsource/photon_seqsrc_w.h"
#include "meas/seqsource/simple_baryon_seqsrc_w.h"
#include "meas/seqsource/simple_meson_seqsrc_w.h"
#include "registration.h"

namespace Kestrel::HadronSeqSourceEnv {
bool registerAll()
{
  static bool registered = false;
  return registerOnce(registered, {
                                      SimpleMesonSeqSourceEnv::registerAll,
                                      SimpleBaryonSeqSourceEnv::registerAll,
                                      DerivMesonSeqSourceEnv::registerAll,
                                      PhotonRhoSeqSourceEnv::registerAll,
                                  });
}
} // namespace Kestrel::HadronSeqSourceEnv
