/*
 * Helpers for measurements along paths of links: input members, a console title, and the gauge
 * links behind the fermion boundary conditions.
 */
#include "meas/inline/hadron/link_path_inputs.h"

#include "actions/ferm/fermstates/fermstate_aggregate.h"
#include "meas/inline/output_head.h"

namespace Kestrel {
void linksMaxMember(Members& m, int& links_max)
{
  m.required("links_max", links_max);
  // Both ends are allowed: 0 and 65535 pass, -1 and 65536 throw.
  if (links_max < 0 || links_max > 65535)
    throw "links_max should be from 0 to 65535 but is " + std::to_string(links_max);
}

void fermStateMember(Members& m, GroupXML_t& cfs)
{
  m.kind("FermState", "Name", cfs, CreateFermStateEnv::nullXMLGroup);
}

void printTitleAndVolume(const char* title)
{
  WrenIO::cout << " " << title << std::endl;
  printVolume();
}

GaugeField linksOfState(const std::string& measurement, const GroupXML_t& cfs, const GaugeField& u)
{
  try {
    const Handle createState(createFromGroup<CreateFermStateFactory<LatticeFermion>>(cfs));
    // The result is returned by value, so the caller does not depend on the state or its creator,
    // which end with this block.
    return Handle((*createState)(u))->getLinks();
  } catch (const std::string& e) {
    abortRun(measurement + ": map call failed: " + e);
  } catch (...) {
    abortRun(measurement + ": caught generic exception ");
  }
}
} // namespace Kestrel
