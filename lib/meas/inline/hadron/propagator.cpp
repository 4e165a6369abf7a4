/*
 * Solves for a stored source and stores the solution with a record that joins the parameters of
 * the solve to the source's own record. func sets the course: readSource fetches the source and
 * fills the record buffer, solveOrAbort calls the derived class's solve, and the buffer is
 * attached to the solution only at the end. The source is used by reference and has to stay in the
 * store until the solve is over.
 */
#include "meas/inline/hadron/propagator.h"

#include "meas/inline/hadron/slice_norms.h"
#include "meas/inline/output_head.h"

namespace Kestrel {
bool isSequentialSource(XMLReader& record_xml)
{
  // The paths start at the document root, so a record that merely contains one of these groups
  // deeper down does not count.
  if (record_xml.count("/MakeSource") > 0) return false;
  if (record_xml.count("/SequentialSource") == 0) throw std::string("No appropriate header found");
  return true;
}

void writeSource(XMLWriter& xml_out, const std::string& source_id, const LatticeReal& density)
{
  const multi1d<Real> norms = writeSliceSums(xml_out, "Source_correlator", "source_corr", density, tDir());
  // The sums are of |source|^2, so nothing can cancel between sites: zero on every slice means a
  // zero field. This only warns, and the solve still runs.
  if (std::ranges::all_of(norms, [](const Real& norm) { return toDouble(norm) == 0; }))
    WrenIO::cerr << "Warning: the source " + source_id + " is zero everywhere, and so is its propagator\n";
}

void writeIterations(XMLWriter& xml_out, int ncg_had)
{
  push(xml_out, "Relaxation_Iterations");
  write(xml_out, "ncg_had", ncg_had);
  pop(xml_out);
}

template <class T> void SolveForSource<T>::func(unsigned long update_no, XMLWriter& xml_out)
{
  const auto& [gauge_id, source_id, prop_id] = params.named_obj;
  XMLBufferWriter gauge_xml, record_xml;
  const GaugeField& u = this->gaugeField(gauge_id, gauge_xml);

  this->pushGroup(xml_out, update_no);
  WrenIO::cout << this->kindName() << ": propagator calculation" << std::endl;
  writeHead(xml_out, params, u, gauge_xml, 1);

  WrenIO::cout << "Snarf the source from a named buffer" << std::endl;
  // The lambda names its return type because a deduced one would drop the reference and return a
  // copy of the whole field.
  const T& source =
      this->guard(": error extracting source_header: ", [&]() -> const T& { return readSource(xml_out, record_xml); });
  WrenIO::cout << "Source successfully read and parsed" << std::endl;
  writeSource(xml_out, source_id, localNorm2(source));

  // For a whole propagator a taken id ends the run before the work, for a fermion after it.
  constexpr bool fermion = std::is_same_v<T, LatticeFermion>;
  auto& store = TheNamedObjMap::Instance();
  const auto createObject = [&] { store.create<T>(params.named_obj.prop_id); };
  if (!fermion) this->guard(": error creating prop: ", createObject);
  // A fermion starts from zero, and getData is not evaluated for it, as its object is created only
  // after the solve. The other types move out the field just created, work on it locally and move
  // it back below.
  T solution = fermion ? T(zero) : std::move(store.getData<T>(prop_id));
  const int ncg_had = solveOrAbort(solution, xml_out, source, u);

  writeIterations(xml_out, ncg_had);
  writeSliceNorms(xml_out, "Prop_correlator", "prop_corr", solution, tDir());

  WrenIO::cout << "Start writing propagator info" << std::endl;
  // The fermion's object has to exist before the assignment on the next line looks it up.
  if (fermion) this->guard(": error extracting prop_header: ", createObject);
  store.getData<T>(prop_id) = std::move(solution);
  setObjectXML(prop_id, "propagator", record_xml);
  WrenIO::cout << "Propagator successfully updated" << std::endl;
  pop(xml_out);
}

template <class T> const T& SolveForSource<T>::readSource(XMLWriter& xml_out, XMLBufferWriter& record)
{
  const auto& store = TheNamedObjMap::Instance();
  const std::string& id = params.named_obj.source_id;
  const T& source = store.getData<T>(id);
  XMLReader file_xml, record_xml;
  store.get(id).getFileXML(file_xml);
  store.get(id).getRecordXML(record_xml);

  // The record comes first, so a source with an unknown root throws before its file and record
  // information reach the output.
  makeRecord(record, record_xml, isSequentialSource(record_xml));
  write(xml_out, "Source_file_info", file_xml);
  write(xml_out, "Source_record_info", record_xml);
  return source;
}

template <class T>
void SolveForSource<T>::makeRecord(XMLBufferWriter& record, XMLReader& source_record, bool sequential)
{
  XMLReader source(source_record, sequential ? "/SequentialSource" : "/MakeSource");
  push(record, sequential ? "SequentialProp" : "Propagator");
  write(record, sequential ? "SeqProp" : "ForwardProp", params.param);
  // Only a forward solve records the state information. For a "MakeSource" record the result is
  // "Propagator" with "ForwardProp", then the state information if there is any, then the source.
  if (!sequential && !params.stateInfo.empty()) record << params.stateInfo;
  record << source;
  pop(record);
}

template <class T>
int SolveForSource<T>::solveOrAbort(T& solution, XMLWriter& xml_out, const T& source, const GaugeField& u)
{
  WrenIO::cout << "FermAct = " << params.param.fermact.id << std::endl;
  WrenIO::cout << "Try the various factories" << std::endl;
  try {
    // Only std::string is caught here; other exceptions pass on to the caller. The handler has no
    // value to return and relies on abortRun not coming back.
    return solve(solution, xml_out, source, u);
  } catch (const std::string& e) {
    constexpr bool fermion = std::is_same_v<T, LatticeFermion>;
    WrenIO::cout << this->kindName() << ": caught exception around " << (fermion ? "qprop: " : "quarkprop: ") << e
                 << std::endl;
    abortRun((fermion ? this->kindName() + std::string(": ") : "Error: no fermact found: ") + e);
  }
}

template <class T> void SolveForSource<T>::timed(const std::function<void()>& solver)
{
  WrenIO::cout << "Suitable factory found: compute the quark prop" << std::endl;
  StopWatch watch;
  watch.start();
  // If the solver throws, the exception leaves from here and no time is printed.
  solver();
  watch.stop();
  WrenIO::cout << "Propagator computed: time= " << watch.getTimeInSeconds() << " secs" << std::endl;
}

template class SolveForSource<LatticePropagator>;
template class SolveForSource<LatticeStaggeredPropagator>;
template class SolveForSource<LatticeFermion>;
} // namespace Kestrel
