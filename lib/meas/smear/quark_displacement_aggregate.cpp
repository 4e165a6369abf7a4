/*
 * Provides the XML groups from which a quark displacement is made, and registers the kinds they
 * can name. For newer parameters reader() hands on the group it finds or one of kind NONE. For
 * version 1 it writes a group from the old length and direction, so later code meets one form
 * whatever the version.
 */
#include "meas/smear/quark_displacement_aggregate.h"

#include "meas/smear/deriv_quark_displacement_s.h"
#include "meas/smear/deriv_quark_displacement_w.h"
#include "meas/smear/gamma_displacement.h"
#include "meas/smear/no_quark_displacement.h"
#include "meas/smear/quark_flavor_s.h"
#include "meas/smear/simple_quark_displacement.h"
#include "registration.h"

namespace Kestrel::QuarkDisplacementEnv {
bool registerAll()
{
  // Static, so that registerOnce() can tell a repeated call from the first.
  static bool registered = false;
  return registerOnce(registered, {
                                      NoQuarkDisplacementEnv::registerAll,
                                      SimpleQuarkDisplacementEnv::registerAll,
                                      DerivQuarkDisplacementEnv::registerAll,
                                      GammaDisplacementEnv::registerAll,
                                      StaggeredDerivQuarkDisplacementEnv::registerAll,
                                      StaggeredQuarkFlavorOpEnv::registerAll,
                                  });
}

GroupXML_t nullXMLGroup()
{
  XMLBufferWriter xml;
  write(xml, "Displacement", NoQuarkDisplacementEnv::Params());
  return {xml.printCurrentContext(), NoQuarkDisplacementEnv::name, ""};
}

GroupXML_t reader(XMLReader& param, int version)
{
  if (version > 1)
    return param.count("Displacement") > 0 ? readXMLGroup(param, "Displacement", "DisplacementType") : nullXMLGroup();

  // Both entries are optional and default to 0. A length of 2 without a direction thus means 2
  // hops along direction 0, and an input with neither gives the simple kind with length 0, not
  // NONE.
  SimpleQuarkDisplacementEnv::Params simple;
  if (param.count("disp_length") > 0) read(param, "disp_length", simple.disp_length);
  if (param.count("disp_dir") > 0) read(param, "disp_dir", simple.disp_dir);
  XMLBufferWriter xml;
  write(xml, "Displacement", simple);
  return {xml.printCurrentContext(), SimpleQuarkDisplacementEnv::name, ""};
}
} // namespace Kestrel::QuarkDisplacementEnv
