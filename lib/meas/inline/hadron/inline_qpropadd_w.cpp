/*
 * Stores a weighted sum of two named propagators under a third name. Both terms are looked up
 * first, then the result is created in the named object map and filled in place, and at the end it
 * is given the documents of the first term.
 */
#include "meas/inline/hadron/inline_qpropadd_w.h"

#include "meas/inline/inline_measurement.h"

namespace Kestrel {
namespace {
struct QpropAddParams : InlineParams
{
  Real factorA, factorB;
  std::string propA, propB, propApB;

  void members(Members& m)
  {
    m.group("NamedObject", [&] {
      m.required("factorA", factorA);
      m.required("propA", propA);
      m.required("factorB", factorB);
      m.required("propB", propB);
      m.required("propApB", propApB);
    });
  }
};

class InlineQpropAdd : public InlineMeasurement<QpropAddParams>
{
public:
  static constexpr MeasurementKind kind{.name = "QPROPADD",
                                        .group = "qpropadd",
                                        .readError = "Params: Caught Exception reading XML: ",
                                        .ownFile = false,
                                        .closing = MeasurementKind::SILENT};
  using InlineMeasurement::InlineMeasurement;

private:
  void func(unsigned long update_no, XMLWriter& xml_out) override
  {
    pushGroup(xml_out, update_no);
    WrenIO::cout << kind.name << ": propagator transformation utility" << std::endl;
    write(xml_out, "Input", params);

    WrenIO::cout << "Snarf the props from a named buffer" << std::endl;
    auto& store = TheNamedObjMap::Instance();
    // The guard is handed a pointer, which is dereferenced outside it, so the propagator is not
    // copied on its way out of the lambda.
    const auto term = [&](const std::string& id) -> const LatticePropagator& {
      return *guard(": error extracting source_header: ", [&] { return &store.getData<LatticePropagator>(id); });
    };
    // Looked up before the result is created, so a failure here comes before propApB exists.
    const LatticePropagator &A = term(params.propA), &B = term(params.propB);

    guard(": ", [&] { store.create<LatticePropagator>(params.propApB); });
    // Factors of 1 and -1 give the difference of the two. A and B are references taken before the
    // new entry was added, so the map must not move its objects when it grows.
    store.getData<LatticePropagator>(params.propApB) = params.factorA * A + params.factorB * B;
    XMLBufferWriter file_xml, record_xml;
    // The sum passes for a propagator like propA to whoever reads its documents. The factors and
    // the name of propB are in the "Input" group of this measurement and not in these documents.
    store.get(params.propA).getFileXML(file_xml);
    store.get(params.propA).getRecordXML(record_xml);
    store.get(params.propApB).setFileXML(file_xml);
    store.get(params.propApB).setRecordXML(record_xml);
    WrenIO::cout << "Propagator sum successfully stored" << std::endl;

    pop(xml_out);
    WrenIO::cout << "QpropAdd ran successfully" << std::endl;
  }
};
} // namespace

const std::string InlineQpropAddEnv::name = InlineQpropAdd::kind.name;
bool InlineQpropAddEnv::registerAll()
{
  static bool registered = false;
  return registerOnce(registered, {registerMeasurement<InlineQpropAdd>});
}
} // namespace Kestrel
