/*
 * Keeps one gauge field in the named object store under a fixed id, with initP recording whether
 * it is set. set has to come before get, and reset before another set. Errors that the store
 * throws end the run, with the operation's name in front.
 */
#include "meas/inline/io/default_gauge_field.h"

#include "named_objmap.h"

#include <typeinfo>

namespace Kestrel::InlineDefaultGaugeField {
namespace {
const char* const private_id = "default_gauge_field";
bool initP = false;

[[noreturn]] void fail(const char* operation, const std::string& message) { abortRun(operation, ": ", message); }

template <class Step> void guard(const char* operation, Step step)
{
  try {
    step();
  } catch (const std::bad_cast&) {
    fail(operation, "cast error");
  } catch (const std::string& e) {
    fail(operation, "error message: " + e);
  }
}
} // namespace

std::string getId() { return private_id; }

void set(GaugeField u, XMLBufferWriter& record)
{
  if (initP) fail("set", "gauge field already initialized");
  guard("set", [&] { storeObject(private_id, std::move(u), "gauge", record); });
  // Reached only if the storing worked, as guard ends the run otherwise.
  initP = true;
}

void get(GaugeField& u, XMLBufferWriter& file, XMLBufferWriter& record)
{
  if (!initP) fail("get", "gauge field not initialized");
  guard("get", [&] {
    const auto& store = TheNamedObjMap::Instance();
    u = store.getData<GaugeField>(private_id);
    store.get(private_id).getFileXML(file);
    store.get(private_id).getRecordXML(record);
  });
}

void reset()
{
  auto& store = TheNamedObjMap::Instance();
  // The object can also be erased through the store by its id, so its existence is checked first.
  // The flag is cleared either way.
  if (initP && store.exists(private_id)) guard("reset", [&] { store.erase(private_id); });
  initP = false;
}
} // namespace Kestrel::InlineDefaultGaugeField
