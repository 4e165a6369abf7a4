/*
 * Answers questions about a fermion action from its stored XML text. Each query parses the text
 * anew and gets a reader placed at the action's own path, so element names are relative to that.
 * Errors thrown as std::string are logged and passed on to the caller.
 */
#include "io/fermact_queries.h"

#include "io/param_io.h"

namespace Kestrel {
namespace {
template <class Query> auto askFermAct(const GroupXML_t& fermact, Query query)
{
  std::istringstream text(fermact.xml);
  XMLReader xml(text);
  XMLReader action(xml, fermact.path);
  try {
    return query(action);
  } catch (const std::string& e) {
    WrenIO::cerr << "Error reading fermact: " << e << std::endl;
    throw;
  }
}

[[noreturn]] void throwMissing(const std::string& message)
{
  WrenIO::cerr << message << std::endl;
  throw message;
}
} // namespace

Real getMass(const GroupXML_t& fermact)
{
  return askFermAct(fermact, [](XMLReader& action) {
    // The first name present wins, so Mass overrides Kappa if both are given; only Kappa is
    // converted.
    for (const std::string name : {"Mass", "Kappa", "m_q"}) {
      if (action.count(name) == 0) continue;
      Real value;
      read(action, name, value);
      return name == "Kappa" ? kappaToMass(value) : value;
    }
    throwMissing("Neither Mass nor Kappa found");
  });
}

multi1d<int> getFermActBoundary(const GroupXML_t& fermact)
{
  return askFermAct(fermact, [](XMLReader& action) {
    multi1d<int> boundary(Nd);
    // The first place with an answer decides. Within one place, explicit factors come before a
    // periodic name, which sets all Nd factors to 1.
    for (const std::string place : {"FermState/FermionBC", "FermionBC", "FermState", "."}) {
      if (action.count(place + "/boundary") > 0) {
        read(action, place + "/boundary", boundary);
        return boundary;
      }
      if (action.count(place + "/FermBC[.='PERIODIC_FERMBC']") +
              action.count(place + "/Name[.='PERIODIC_FERM_STATE']") >
          0) {
        boundary = 1;
        return boundary;
      }
    }
    throwMissing("Error: neither FermionBC group nor boundary found");
  });
}
} // namespace Kestrel
