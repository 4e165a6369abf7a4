/*
 * Registers the kinds of quark smearing and provides the group that stands for no smearing. The
 * flag in registerAll() is static, so that registerOnce() can tell a repeated call from the first.
 */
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
  XMLBufferWriter xml;
  write(xml, "SmearingParam", NoQuarkSmearingEnv::Params());
  return {xml.printCurrentContext(), NoQuarkSmearingEnv::name, ""};
}
} // namespace Kestrel::QuarkSmearingEnv
