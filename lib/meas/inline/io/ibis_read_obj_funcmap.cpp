/*
 * Loads an object from a record file and puts it into the store together with the XML of the file
 * and of the record. Fields go through IbisReadField, which converts the precision after reading;
 * EigenInfo has its own reader, because its data is spread over several records. registerAll ties
 * each type name to one of these functions.
 */
#include "meas/inline/io/ibis_read_obj_funcmap.h"

#include "io/in_precision.h"
#include "meas/inline/io/object_transfer.h"
#include "util/ferm/eigeninfo.h"
#include "util/gauge/unit_check.h"

namespace Kestrel::IbisReadObjCallMapEnv {
namespace {
// The numbers pass through the precision of Via, whichever the file has.
template <class T, class Via = T>
void IbisReadField(const std::string& id, const std::string& file, Wren_serialparallel_t serpar)
{
  constexpr bool isGaugeField = std::is_same_v<T, GaugeField>;
  Via found;
  // The array starts empty and must have its Nd links before the record is read into it.
  if constexpr (isGaugeField) found.resize(Nd);
  XMLReader file_xml, record_xml;
  WrenFileReader(file_xml, file, serpar).read(record_xml, found);
  T field = inPrecision<T>(std::move(found));
  if constexpr (isGaugeField) requireFiniteFile(field, file);
  storeWithDocuments(id, std::move(field), file_xml, record_xml);
}

int numberOfModes(XMLReader& xml, const std::string& file)
{
  try {
    int n_vec;
    read(xml, "/NumElem/n_vec", n_vec);
    // Thrown as a std::string so that the catch below reports it like an error from read. A count
    // of 0 is accepted and gives empty arrays.
    if (n_vec < 0) throw "/NumElem/n_vec is negative: " + std::to_string(n_vec);
    return n_vec;
  } catch (const std::string& e) {
    abortRun("Caught Exception while reading XML: " + e + " in file " + file);
  }
}

// The entry comes first: a taken id shows before many vectors are read.
void IbisReadEigenInfo(const std::string& id, const std::string& file, Wren_serialparallel_t serpar)
{
  XMLReader file_xml, number_xml, record_xml, unused_xml;
  WrenFileReader in(file_xml, file, serpar);
  NamedObjectMap& store = TheNamedObjMap::Instance();
  store.create<EigenInfo>(id);
  // The names refer to the stored object itself, so the reads below fill it in place.
  auto& [eigenvalues, eigenvectors, largestEigenvalue] = store.getData<EigenInfo>(id);

  // The reads follow the order in which IbisWriteEigenInfo writes: the largest eigenvalue with the
  // count in its XML, the eigenvalues, then one record for each vector.
  read(in, number_xml, largestEigenvalue);
  const int N = numberOfModes(number_xml, file);

  eigenvalues.resize(N);
  read(in, record_xml, eigenvalues);
  WrenIO::cout << "Read " << N << "Evals " << std::endl;
  for (int i = 0; i < N; ++i) WrenIO::cout << "Eval[" << i << "] = " << eigenvalues[i] << std::endl;

  eigenvectors.resize(N);
  for (LatticeFermion& psi : eigenvectors) read(in, unused_xml, psi);
  store.get(id).setFileXML(file_xml);
  store.get(id).setRecordXML(record_xml);
}
} // namespace

bool registerAll()
{
  return registerTypes<IbisReadObjCallMap>({
      {"LatticePropagator", IbisReadField<LatticePropagator>},
      {"LatticePropagatorF", IbisReadField<LatticePropagator, LatticePropagatorF>},
      {"LatticePropagatorD", IbisReadField<LatticePropagator>},
      {"LatticeFermion", IbisReadField<LatticeFermion>},
      {"Multi1dLatticeColorMatrix", IbisReadField<GaugeField>},
      {"Multi1dLatticeColorMatrixF", IbisReadField<GaugeField, Multi1dLatticeColorMatrixF>},
      {"Multi1dLatticeColorMatrixD", IbisReadField<GaugeField>},
      {"EigenInfo", IbisReadEigenInfo},
  });
}
} // namespace Kestrel::IbisReadObjCallMapEnv
