#include "meas/smear/quark_smearing_aggregate.h"

#include "meas/smear/gaus_quark_smearing.h"
#include "meas/smear/no_quark_smearing.h"
#include "registration.h"

namespace Kestrel::QuarkSmearingEnv {
bool registerAll()
{
  static bool registered = false;
  return registerOnce(registered, {
                                      NoQuarkSmearingEnv::registerAll,
                                      GausQuarkSmearingEnv::registerAll,
                                  });
}

GroupXML_t nullXMLGroup()
{
  const std::string kind = NoQuarkSmearingEnv::name;
  return {groupOfKind("SmearingParam", "wvf_kind", kind).xml, kind, ""};
}
} // namespace Kestrel::QuarkSmearingEnv
